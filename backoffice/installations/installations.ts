// The calls for the installations of cases and the work on them.
import { article } from '../articles/demo.ts';
import { nextId, Refusal, type Caller, type Calls } from '../call.ts';
import { casesOf, caseWith, linkDocument, wantedCase } from '../cases/demo.ts';
import { summary } from '../cases/search.ts';
import { changeDocument, documentIds } from '../documents/demo.ts';
import { asksFor, heeding } from '../words.ts';
import { installationOf, workOf, type Work } from './demo.ts';

interface SentWork extends Work { readonly id_pratica_art_app: number; readonly id_pratica_t: number; readonly note: string | null }

/** Takes over a new or changed row, and returns its id. One that was sent before is recognised by its id on the device. */
function take(who: Caller, sent: SentWork): number {
  const { id_pratica_art_app: app, id_pratica_t: id, ...columns } = sent;
  const all = workOf(who, wantedCase(who, id).id);
  const at = all.findIndex((row) => (sent.id_pratica_art ? row.id_pratica_art === sent.id_pratica_art : row.app === app));
  const id_pratica_art = all[at]?.id_pratica_art ?? nextId(who, `work of ${id}`, id * 100_000 + 50_000);
  all.splice(at < 0 ? all.length : at, 1, { ...columns, id_pratica_t: id, app, id_pratica_art, pratiche_doc: all[at]?.pratiche_doc ?? [] });
  return id_pratica_art;
}

function remove(who: Caller, id: number): void {
  const all = workOf(who, Math.floor(id / 100_000));
  const at = all.findIndex(({ id_pratica_art }) => id_pratica_art === id);
  if (at >= 0) all.splice(at, 1);
}

function inviaPraticheArt({ pratiche_art, pratiche_art_canc }: { pratiche_art: SentWork[]; pratiche_art_canc: number[] }, who: Caller): object {
  const notes = pratiche_art.map(({ note }) => note).join(' ');
  return heeding(who, notes, `work ${pratiche_art.map(({ id_pratica_art_app }) => id_pratica_art_app).join()}`, () => {
    if (asksFor('#erp-error', notes)) return { status_insedit: 'KO', status_delete: 'KO' };
    const isNew = ({ id_pratica_art }: SentWork): boolean => !id_pratica_art;
    const ids = pratiche_art.map((sent) => [sent, take(who, sent)] as const);
    for (const id of pratiche_art_canc) remove(who, id);
    return { status_insedit: 'OK', status_delete: 'OK', id_inseriti: Object.fromEntries(ids.filter(([sent]) => isNew(sent)).map(([sent, id]) => [sent.id_pratica_art_app, id])) };
  });
}

interface NewDocument {
  readonly id_pratica_t: number;
  readonly tipo_doc: string;
  readonly cod_pagamento: string;
  readonly id_esercizio: number | string;
  readonly data_generazione: number;
  /** The ids of the rows of work. */
  readonly array_ricambi: readonly number[];
}

/** Makes a sales document from work on a case. */
function generaDocRicambi({ id_pratica_t: id, tipo_doc, cod_pagamento, id_esercizio, data_generazione, array_ricambi }: NewDocument, who: Caller): object {
  const rows = workOf(who, id).filter(({ id_pratica_art }) => array_ricambi.includes(id_pratica_art));
  if (rows.length < array_ricambi.length) throw new Refusal('Righe non trovate');
  if (rows.some(({ sn_doc_generato }) => sn_doc_generato === 'S')) throw new Refusal('Alcune righe sono già in un documento');
  const number = documentIds(who).size + 1;
  const server = 500_000 + number;
  const total = rows.reduce((sum, { imp_netto_rigo }) => sum + Number(imp_netto_rigo), 0);
  const { idSogg, idPro } = caseWith(who, id)!.fields;
  changeDocument(who, String(server), { fields: {
    ...{ id_pratica_t: id }, id_mrv: server, id_ditta: who.company, id_sogg: idSogg, id_prosp: idPro, cod_doc: tipo_doc, nr_doc_web: number, dt_ord: data_generazione, cod_pag: cod_pagamento,
    id_ese_stag: String(id_esercizio), stato: 'C', tot_imp: total as never, tot_iva: total * 0.22 as never,
    righe: rows.map(({ id_articolo, um, qta, importo, p1, p2, p3, id_iva }, i) => ({
      id_rigo_mrv: server * 100 + i, id_articolo: String(id_articolo), cod_art: article(who, String(id_articolo))?.cda, cod_um: um, qta, unitario: importo, p1, p2, p3, id_iva: String(id_iva), tipo_r: 'A', tp_movimento: 'N', tp_prezzo: 'P',
    }) as never),
  } });
  linkDocument(who, id, { id: server, code: tipo_doc, number, date: data_generazione });
  for (const row of rows) Object.assign(row, { sn_doc_generato: 'S', pratiche_doc: [{ id_pratica_doc: server, cod_doc: tipo_doc, nr_doc_web: number }] });
  return { risultato: [{ id_pratica_doc: server, cod_doc: tipo_doc, nr_doc: String(number), ids_pra_doc: array_ricambi }] };
}

const attributes = ['Portata', 'Velocità'].map((titolo, i) => ({ titolo, valore_esploso: ['480 kg, 6 persone', '0,63 m/s'][i]! }));

/** The other cases of the same installation. The demo says that a customer has only one. */
const others = ({ id_pratica_escl }: { id_pratica_escl?: number }, who: Caller): object => ({
  risultato: casesOf(who).filter(({ id, fields }) => fields.idImp && id !== id_pratica_escl).slice(0, 4).map(summary),
});

export const installations: Calls = {
  'res/mobile/Impianti/getImpiantoByIdPratica': { root: 'pra_imp', post: ({ id_pra }: { id_pra: number }, who) => installationOf(who, id_pra) },
  'res/mobile/Impianti/getAttributi': { root: 'attr', post: () => ({ risultato: attributes }) },
  'res/mobile/Impianti/getPraticheImpianto': { root: 'praimp', post: others },
  'res/mobile/Impianti/inviaPraticheArt': { root: 'pra_art', post: inviaPraticheArt },
  'res/mobile/Impianti/checkMatricole': { // a serial number contains a digit
    root: 'imp_matr', post: ({ matricole }: { matricole: string[] }) => ({ risultato: matricole.filter((serial) => serial && !/\d/.test(serial)) }),
  },
  'res/mobile/Impianti/generaDocRicambi': { root: 'doc_ricambi', post: generaDocRicambi },
};
