import { alertCircleOutline, documentTextOutline, mailOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { big, currencySign, formatted, rounded } from '#base/amount.ts';
import { dateText, shortDate } from '#base/dates.ts';
import { text } from '#base/texts.ts';
import { amount, badge, icon, iconButton, listRow } from '#ui/pieces.ts';
import { deliveryState, documentState } from '../../parts/document-state.ts';
import { totalOf } from '../../rules/document.ts';
import type { ListedDocument } from '../documents.ts';

interface Look {
  /** Whether the row says whose document it is. */
  readonly named: boolean;
  readonly open: () => void;
  readonly showErrors: () => void;
  /** Begins to select documents. */
  readonly select?: (() => void) | undefined;
}

/** A document in a list. */
export function documentRow(document: ListedDocument, { named, open, showErrors, select }: Look): TemplateResult {
  const { id_app, id_doc_erp, cod_doc, number, type, dt_ord, dt_cons, cod_sog, rag_soc, cod_pag, des_pag, stato, nr_mail_non_inv } = document;
  const date = dt_ord ? dateText(dt_ord) : '';
  const heading = [type ?? cod_doc, number].filter(Boolean).join(' ');
  const name = named && rag_soc?.trim(); // the customer may not be on the device
  return listRow({
    kind: [documentTextOutline, text('mob.G_Documenti')],
    code: [cod_doc, name && number, date].filter(Boolean).join(' - '),
    title: name || heading,
    name: `${heading} ${date}`,
    lines: [
      ...name ? [[cod_sog, type].filter(Boolean).join(' - ')] : [],
      [dt_cons && `${text('mob.Doc_Cons')} ${shortDate(dt_cons)}`, cod_pag?.trim(), des_pag?.trim()].filter(Boolean).join(' - '),
    ].filter(Boolean),
    end: html`
      ${id_doc_erp ? deliveryState(document) ?? nothing : id_app && stato ? documentState(document) : badge('plain', documentTextOutline, text('mob.G_Online'))}
      ${nr_mail_non_inv ? icon(mailOutline, text('mob.G_Mail')) : nothing}
      ${isFaulty(document) ? iconButton(alertCircleOutline, text('mob.Doc_ConErrori'), showErrors, 'danger') : nothing}
      ${sums(document)}`,
    open,
    ...select && { hold: select },
  });
}

const isFaulty = ({ err_trasf_mrv, err_trasf_erp, nr_mail_err }: ListedDocument): boolean =>
  err_trasf_mrv === 'S' || err_trasf_erp === 'S' || (nr_mail_err ?? 0) > 0;

/** The names of the sums, which are in columns on tablets. */
export const sumsHead = (): TemplateResult => html`
  <div class="figures head"><span>${text('mob.Doc_Imponibile')}</span><span>${text('mob.Doc_IVA')}</span><span>${text('mob.Doc_Totale')}</span></div>`;

/** The taxable amount, the VAT and the total. Phones have room for one of them: the total or, for a document of the ERP, the taxable amount. */
function sums(document: ListedDocument): TemplateResult {
  const { hidesPrices, id_doc_erp, tot_imp, tot_iva, cod_div } = document;
  const isKnown = !hidesPrices && tot_imp !== null && tot_imp !== undefined;
  const figures = [tot_imp, tot_iva, totalOf(document)].map((sum, i) =>
    (isKnown ? amount(formatted(rounded(big(sum))), currencySign(cod_div), i === (id_doc_erp ? 0 : 2) ? 'main' : '') : amount('--')));
  return html`<span class="figures">${figures}</span>`;
}
