// What the prints of documents say.
import { big, idO_arrotonda, rounded, type Amount } from '#base/amount.ts';
import { dateText } from '#base/dates.ts';
import { percent } from '#base/discounts.ts';
import { text, type TextKey } from '#base/texts.ts';
import type { SubjectData } from '#contacts/subject.ts';
import type { DocumentiRRow } from '#database/rows.ts';
import type { VatCode } from '../../configuration.ts';
import type { DocumentHeader } from '../../header.ts';
import type { Markup, Values } from './template.ts';

/** The number that the back office has given, or else that of the app. */
export const numberOf = ({ nr_doc_erp, nr_doc_web }: Pick<DocumentHeader, 'nr_doc_erp' | 'nr_doc_web'>): number | null => nr_doc_erp || nr_doc_web;

const day = (time: number | null | undefined): string => (time ? dateText(time) : '');

const totals = ({ tot_doc, tot_iva, tot_imp }: DocumentHeader): Values =>
  ({ tot_doc: idO_arrotonda(tot_doc || 0, 2), tot_iva: idO_arrotonda(tot_iva || 0, 2), tot_imp: idO_arrotonda(tot_imp || 0, 2) });

/** The head of a document. `equipment` is the table of the installations that it is about. */
export function headValues(header: DocumentHeader, subject: SubjectData, equipment: Markup): Values {
  const { codSoggetto, ragSoggetto, cod_doc, des_doc, dt_ord, dt_cons, id_dest, dest_rs1, dest_rs2, dest_ind, dest_loc } = header;
  const { rif_sogg, des_dep, suff, cod_ese_stag, des_ese_stag, cod_pag, des_pag, titolo, numero } = header;
  return {
    codSoggetto, desSoggetto: ragSoggetto, ragSocAllSog: subject.rag_soc_ric, ragSoc1: subject.rag_soc_1, ragSoc2: subject.rag_soc_2,
    indirizzoSogg: subject.indirizzo, localitaSogg: subject.localita, provinciaSogg: subject.provincia, capSog: subject.cap,
    codDoc: cod_doc, desDoc: des_doc, nrDoc: numberOf(header), dataDoc: day(dt_ord), dtCons: day(dt_cons), ...totals(header),
    ...(id_dest || dest_rs1 ? { dest_rs1, dest_rs2, dest_ind, dest_loc } : { dest_rs1: 'IDEM', dest_rs2: '', dest_ind: '', dest_loc: '' }),
    rif_sogg, des_dep, suff, cod_ese_stag, des_ese_stag, cod_pag, des_pag, titoloPra: titolo ?? '', numeroPra: numero ?? '', info_impianto: equipment,
  };
}

export const footValues = (header: DocumentHeader, agent: string): Values =>
  ({ ...totals(header), cod_pag: header.cod_pag, des_pag: header.des_pag, agente: agent, dtCons: day(header.dt_cons) });

/** A row with what other tables know of it. */
export interface PrintedRow extends DocumentiRRow {
  readonly descr_art: string | null;
  readonly cod_tp_taglia: string | null;
  readonly cod_colore: string | null;
}

/** A row, as the app shows it: its text, VAT and amount may be others than those of its article. */
export function rowValues(row: PrintedRow, amount: Amount, vat: VatCode | undefined): Values {
  const { cod_art, descr_art, des_artsos, dt_consegna, qta, cod_um, qt2, cod_um2, unitario, note, cod_conf, qta_base, cod_tp_taglia, cod_colore, tp_movimento } = row;
  const number = (value: Amount | null): number | null => (value === null ? null : Number(rounded(big(value), 6))); // without the traces of floating point
  const discounts = [row.p1, row.p2, row.p3, row.p4, row.p5, row.p6].map((discount) => Number(percent(discount))).filter(Boolean);
  return {
    cod_art, descr_art: des_artsos || descr_art, dt_consegna: day(dt_consegna), cod_iva: vat?.cdi, des_iva: vat?.dbi.trim(),
    qta: number(qta), cod_um, qta2: number(qt2), cod_um2, unitario: number(unitario),
    sconti: discounts.map((discount) => `${discount}%`).join(' - '), tot_rigo: idO_arrotonda(amount, 2), note, cod_conf, qta_base: number(qta_base),
    cod_tp_taglia, cod_colore, tp_movimento: tp_movimento === 'O' ? text('mob.Doc_Imp') : tp_movimento === 'B' ? text('mob.Doc_ImpIva') : '',
  };
}

const labels = {
  txt_agente: 'mob.Doc_Agente', txt_dest_rs1: 'mob.Doc_DestRagSoc1', txt_dest_rs2: 'mob.Doc_DestRagSoc2', txt_dest_ind: 'mob.Doc_DestInd',
  txt_des_dep: 'mob.Doc_DestDeposito', txt_suff: 'mob.Doc_Suffisso', txt_codDoc: 'mob.Doc_CodDoc', txt_desSoggetto: 'mob.Doc_Soggetto', txt_nrDoc: 'mob.Doc_NumDoc',
  txt_des_ese_stag: 'mob.Doc_EseStag', txt_colore: 'mob.Doc_Colore', txt_cod_art: 'mob.Doc_CodArticolo', txt_des_pag: 'mob.Doc_Pagamento', txt_note: 'mob.Doc_Note',
  txt_descr_art: 'mob.Doc_Descrizione', txt_cod_iva: 'mob.Doc_IVA', txt_omaggio_imp: 'mob.Doc_OmaggioImp', txt_tot_iva: 'mob.Doc_TotIVA',
  txt_cod_colore: 'mob.Doc_CodColore', txt_data: 'mob.Doc_Data', txt_sconti: 'mob.Doc_Sconti', txt_qta: 'mob.Doc_Quantita', txt_tot_doc: 'mob.Doc_TotDocumento',
  txt_cod_pag: 'mob.Doc_CodPagamento', txt_dt_consegna: 'mob.Doc_DataConsegna', txt_tot_imp: 'mob.Doc_TotImponibile', txt_pr_unitario: 'mob.Doc_PrezzoUnitario',
  txt_rif_sogg: 'mob.Doc_RifSoggetto', txt_imp: 'mob.Doc_Imp', txt_uni: 'mob.Doc_Unitario', txt_qta_conf: 'mob.Doc_QtaConf', txt_qta2: 'mob.Doc_Qta2',
  txt_qta_base: 'mob.Doc_QtaBase', txt_omaggio: 'mob.Doc_Omaggio', txt_destinazione: 'mob.Doc_Destinazione', txt_stEva: 'mob.Doc_StEva', txt_taglia: 'mob.Doc_Taglia',
  txt_cod_tp_taglia: 'mob.Doc_Cod_Taglia', txt_totale: 'mob.Doc_Totale', txt_tot_rigo: 'mob.Doc_Totale', txt_oma_imp_iva: 'mob.Doc_OmaggioImpIva',
  txt_totSpese: 'mob.Doc_TotSpese', txt_cod_um: 'mob.Doc_CodUm', txt_tp_movimento: 'mob.Doc_Omaggio',
} satisfies Record<string, TextKey>;

/** The words that can stand anywhere on the page, and the name of the user. */
export const wordValues = ({ numero, titolo }: Pick<DocumentHeader, 'numero' | 'titolo'>, user: string): Values => ({
  ...Object.fromEntries(Object.entries(labels).map(([name, key]) => [name, text(key)])),
  txt_numeroPratica: numero ? text('mob.Pra_Numero') : '', txt_titoloPratica: titolo ? text('mob.Pra_Titolo') : '', nome_cognome_utente: user,
});
