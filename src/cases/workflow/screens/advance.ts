import { arrowForwardOutline, searchOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { setting } from '#core/company/company.ts';
import { act } from '#ui/act.ts';
import '#ui/fields/select-field.ts';
import type { SelectField } from '#ui/fields/select-field.ts';
import { FormScreen } from '#ui/form-screen.ts';
import { icon } from '#ui/pieces.ts';
import { screen } from '#ui/screen.ts';
import { back, open } from '#ui/stack.ts';
import type { CaseListRow } from '../../case.ts';
import type { Assignee } from '../advance.ts';
import type { StepLink } from '../next-steps.ts';

declare global {
  interface Elements { praticaAvanzaInoltra: AdvancePanel }
}

interface Wanted {
  readonly head: CaseListRow;
  /** The way that the case takes. Without one it is forwarded. */
  readonly link?: StepLink;
}

/** Me, a group or a user. */
type Kind = 'M' | 'G' | 'U';

/** Asks who gets a case and what this person should know. */
@screen('praticaAvanzaInoltra')
export class AdvancePanel extends FormScreen<Wanted, Assignee> {
  override readonly panel = true;
  override readonly low = true;
  override readonly firm = true;
  @state() private kind: Kind = 'U';
  @state() private chosen: { readonly id: number; readonly name: string } | undefined;
  @state() private note = '';

  protected override entries(): unknown {
    return [this.kind, this.chosen, this.note];
  }

  override initialize(): void {
    const { id_ute_predef: id, cognome_nome_ute_predef: name = '' } = this.params.link ?? {};
    if (id) this.chosen = { id, name };
  }

  protected override render(): TemplateResult {
    const { head, link } = this.params;
    return html`
      <header class="panel-head">
        <h2>${text(link ? 'mob.Pra_AvanzaPratica' : 'mob.Pra_InoltraPratica')}</h2>
        ${link ? html`<span>${head.titolo_wf_r} ${icon(arrowForwardOutline)} <b>${link.titolo_r}</b></span>` : html`<span>${head.numero}</span>`}
      </header>
      <div class="panel-body">
        ${link?.avanza_e_prendi === 'S' ? html`
          <ion-toggle id="checkAvaPrendiInCarico" justify="space-between" .checked=${this.isMe()} @ionChange=${this.takeOver}>${text('mob.Pra_PrendiInCarico')}</ion-toggle>` : nothing}
        <div class="fields">
          ${link ? nothing : html`
            <select-field id="inoltraAMeUteGrpSelect" label=${text('mob.Pra_InoltraA')} .value=${this.kind} @ionChange=${this.setKind}
              .options=${[['M', text('mob.Pra_Me')], ['G', text('mob.Pra_Gruppo')], ['U', text('mob.Pra_Utente')]]}></select-field>`}
          ${this.assignee()}
          <label class="field long">
            <span class="label">${text('mob.Pra_Note')}</span>
            <textarea rows="4" maxlength="250" .value=${this.note} @input=${({ target }: Event) => { this.note = (target as HTMLTextAreaElement).value; }}></textarea>
          </label>
        </div>
      </div>
      <footer class="panel-foot">
        <button type="button" class="btn" @click=${back}>${text('mob.Pra_Annulla')}</button>
        <button type="button" class="btn main" @click=${() => act(async () => this.confirm())}>${text('mob.Pra_Conferma')}</button>
      </footer>`;
  }

  private readonly me = Number(setting('id_utente'));

  private isMe(): boolean {
    return this.chosen?.id === this.me && this.kind === 'U';
  }

  private readonly takeOver = ({ target }: Event & { target: HTMLIonToggleElement }): void => {
    if (target.checked !== this.isMe()) this.chosen = target.checked ? { id: this.me, name: text('mob.Pra_Me') } : undefined;
  };

  private readonly setKind = ({ target }: Event & { target: SelectField }): void => {
    this.kind = target.value as Kind;
    this.chosen = undefined;
  };

  /** The field for a group or user. When a case takes its next step, the workflow may have decided already. */
  private assignee(): TemplateResult | typeof nothing {
    const { link } = this.params;
    const isFree = !link || link.can_sel_ute === 'S';
    if (this.kind === 'M' || !(isFree || this.chosen)) return nothing;
    const label = link ? text('mob.Pra_AssegnaA') : `${text(this.kind === 'G' ? 'mob.Pra_selezionaGruppo' : 'mob.Pra_selezionaUtente')}*`;
    return html`
      <button type="button" class="field ${link ? 'long' : ''}" id="cercaUteGrpBtn" ?disabled=${!isFree} @click=${this.search}>
        <span class="label">${label}</span><span class="chosen">${this.chosen?.name}${icon(searchOutline)}</span>
      </button>`;
  }

  private readonly search = async (): Promise<void> => {
    const { head, link } = this.params;
    const found = await open('ricercaUteGrpAvanzaInoltraPra', {
      company: head.id_ditta!, id: head.id_pratica_t, kind: this.kind === 'G' ? 'G' : 'U', ...(link && { target: link.id_wf_r_to }),
    });
    if (found) this.chosen = { id: found.id_ute_grp, name: found.descrizione };
  };

  private confirm(): void {
    const { kind, chosen, note } = this;
    if (!this.params.link && kind !== 'M' && !chosen) throw new Failure(text('mob.Pra_CampiObbligatoriMancanti'));
    this.close({ note, ...(chosen && { name: chosen.name, [kind === 'G' ? 'group' : 'user']: chosen.id }) });
  }
}
