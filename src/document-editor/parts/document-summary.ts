// What the header of a document says.
import { html, nothing, type TemplateResult } from 'lit';
import { currencySign, formatted } from '#base/amount.ts';
import { dateText } from '#base/dates.ts';
import { percent } from '#base/discounts.ts';
import { text } from '#base/texts.ts';
import type { DocumentHeader } from '#documents/header.ts';
import { documentState } from '#documents/parts/document-state.ts';
import { value } from '#ui/pieces.ts';
import { showsCredit } from '../rules/access.ts';

/** Whether a document was sent, and what its customer still has to pay. Those of the ERP have neither. */
export const stateLine = (header: DocumentHeader): TemplateResult | typeof nothing =>
  (header.isDocERP ? nothing : html`<div class="states">${documentState(header)}${showsCredit(header) ? credit(header) : nothing}</div>`);

function credit({ esposizione, scaduto, scadDtSync, giorniAlBlocco, cod_div }: DocumentHeader): TemplateResult {
  const sum = (amount: DocumentHeader['scaduto']): string => (scadDtSync ? `${formatted(amount)} ${currencySign(cod_div)}` : text('mob.Doc_NonDisponibile'));
  return html`
    <span>${text('mob.Doc_Esposizione')}: <b>${sum(esposizione)}</b></span>
    ${Number(scaduto) || !scadDtSync ? html`<span class=${scadDtSync ? 'late' : ''}>${text('mob.Doc_Scaduto')}: <b>${sum(scaduto)}</b></span>` : nothing}
    ${giorniAlBlocco < 0 ? html`<b class="late">${text('mob.Doc_BloccoAttivo')}</b>` : nothing}
    ${giorniAlBlocco > 0 ? html`<span>${text('mob.Doc_GiorniAlBlocco')}: <b>${giorniAlBlocco}</b></span>` : nothing}
    ${scadDtSync ? html`<span>(${text('mob.G_AsOf')} ${dateText(scadDtSync, '-')})</span>` : nothing}`;
}

const joined = (...parts: readonly (string | number | null | undefined)[]): string => parts.filter(Boolean).join(' - ');
const day = (time: number | null): string => (time ? dateText(time) : '');

/** Whom the document is for and what it is, which nobody can change. */
export const identity = (header: DocumentHeader): (TemplateResult | typeof nothing)[] => [
  value(text('mob.Doc_Soggetto'), joined(header.codSoggetto, header.ragSoggetto)),
  value(text('mob.Doc_Documento'), joined(header.cod_doc, header.des_doc)),
  value(text('mob.Doc_NumDoc'), header.isDocERP ? header.nr_doc_erp : header.nr_doc_web),
  value(text('mob.Doc_Data'), day(header.dt_ord)),
];

const states: Readonly<Record<string, 'mob.Doc_Provvisorio' | 'mob.Doc_Confermato'>> = { P: 'mob.Doc_Provvisorio', C: 'mob.Doc_Confermato' };

/** Where the goods go, and on which terms. */
export function terms(header: DocumentHeader): (TemplateResult | typeof nothing)[] {
  const { id_dest, dest_rs1, stato, depositi } = header;
  const discounts = [header.p_sco1, header.p_sco2, header.p_sco3].map(percent).filter(Number);
  return [
    value(text('mob.Doc_DestinazioneDiv'), id_dest || dest_rs1 ? joined(dest_rs1, header.dest_rs2, header.dest_ind, header.dest_loc) : ''),
    value(text('mob.Doc_EseStag'), joined(header.cod_ese_stag, header.des_ese_stag)),
    value(text('mob.Doc_DataConsegna'), day(header.dt_cons)),
    value(text('mob.Doc_Pagamento'), joined(header.cod_pag, header.des_pag)),
    value(text('mob.Doc_InizioPag'), day(header.dt_inizio_pag)),
    value(text('mob.Doc_IVA'), header.des_iva),
    value(text('mob.Doc_Sconti'), discounts.map((discount) => `${formatted(discount)}%`).join(' ')),
    value(text('mob.Doc_Deposito'), header.cod_dep && depositi.length !== 1 ? joined(header.cod_dep, header.des_dep) : ''),
    value(text('mob.Doc_Stato'), `${stato} ${text(states[stato] ?? 'mob.Doc_Trasferito')}`),
  ];
}
