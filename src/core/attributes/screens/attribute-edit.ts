import { html, type TemplateResult } from 'lit';
import { text } from '#base/texts.ts';
import { Screen, screen } from '#ui/screen.ts';
import { isTablet } from '#ui/stack.ts';
import type { Attribute } from '../attribute.ts';

declare global {
  interface Elements { campoAttributoEditPanel: AttributeEdit }
}

/** Edits a text of an attribute, and answers with the new one. */
@screen('campoAttributoEditPanel')
export class AttributeEdit extends Screen<{ attributo: Attribute; valore: string }, string> {
  override readonly panel = true;
  override readonly low = !isTablet();
  override readonly firm = true;

  protected override render(): TemplateResult {
    const { attributo: { titolo, tipo_dato }, valore } = this.params;
    return html`
      <header class="panel-head"><h2>${titolo}</h2></header>
      <form class="panel-body" @submit=${this.save}>
        <label class="field">
          <span class="label">${text('mob.Ris_inserireUnValore')}</span>
          ${tipo_dato === 'T' ? html`<textarea autofocus rows="5" .value=${valore}></textarea>` : html`<input autofocus .value=${valore} />`}
        </label>
      </form>
      <footer class="panel-foot">
        <button type="button" class="btn" @click=${() => this.close()}>${text('mob.G_Annulla')}</button>
        <button type="button" class="btn main" @click=${this.save}>${text('mob.G_Conferma')}</button>
      </footer>`;
  }

  private readonly save = (event: Event): void => {
    event.preventDefault();
    this.close(this.querySelector<HTMLInputElement>('input, textarea')!.value);
  };
}
