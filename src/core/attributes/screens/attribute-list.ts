import { listOutline } from 'ionicons/icons';
import { html, type TemplateResult } from 'lit';
import { text } from '#base/texts.ts';
import { markup } from '#ui/markup.ts';
import { panelHead } from '#ui/page-head.ts';
import { empty, value } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';

declare global {
  interface Elements { listaAttributi: AttributeList }
}

interface Attributes {
  /** The values contain markup from the server. */
  attributi: readonly { readonly titolo: string; readonly valore_esploso?: string | undefined }[];
  titolo?: string;
}

/** Shows attributes and their values. */
@screen('listaAttributi')
export class AttributeList extends Screen<Attributes> {
  override readonly panel = true;

  protected override render(): TemplateResult {
    const { attributi, titolo } = this.params;
    return html`
      ${panelHead(titolo || text('mob.G_Attributi'))}
      <div class="scroll">
        ${attributi.length === 0
          ? empty(listOutline, text('mob.G_NessunAttributo'))
          : html`<dl class="values">${attributi.map((attribute) => value(attribute.titolo, markup(attribute.valore_esploso ?? '')))}</dl>`}
      </div>`;
  }
}
