import { html, nothing, type TemplateResult } from 'lit';
import { currencySign, formatted, type Amount } from '#base/amount.ts';
import { text, type TextKey } from '#base/texts.ts';
import { documentHeader } from '#documents/header.ts';
import { pageHead } from '#ui/page-head.ts';
import { amount } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import '../parts/document-summary.ts';

declare global {
  interface Elements { idEditDoc: DocumentEditor }
}

/** The document in progress with its rows. */
@screen('idEditDoc')
export class DocumentEditor extends Screen {
  protected override render(): TemplateResult {
    const { isDocERP, VIPRZ } = documentHeader.value!;
    return html`
      ${pageHead(text(isDocERP ? 'mob.G_VisualizzaDoc' : 'mob.G_EditDoc'), { ids: { back: 'idBackFromEditDoc', title: 'idEditDocTitleLabel' } })}
      <ion-content>
        <document-summary id="idRiepilogoTestaContainer"></document-summary>
      </ion-content>
      ${VIPRZ === 'N' ? nothing : html`<ion-footer>${this.totals()}</ion-footer>`}`;
  }

  private totals(): TemplateResult {
    const { tot_imp, tot_iva, tot_doc, tot_spe, cod_div } = documentHeader.value!;
    const sum = (label: TextKey, figure: Amount, look = ''): TemplateResult =>
      html`<div><span>${text(label)}</span>${amount(formatted(figure), currencySign(cod_div), look)}</div>`;
    return html`
      <div class="totals">
        ${Number(tot_spe) > 0 ? sum('mob.Doc_TotSpese', tot_spe) : nothing}
        ${sum('mob.Doc_TotImponibile', tot_imp)}${sum('mob.Doc_TotIVA', tot_iva)}${sum('mob.Doc_TotDocumento', tot_doc, 'total')}
      </div>`;
  }
}
