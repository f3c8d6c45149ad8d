// The calls by which devices send documents, and delete them.
import type { DocumentRecord, RowRecord } from '../../src/documents/storage/record.ts';
import type { Note } from '../../src/documents/note.ts';
import { perDevice, type Caller, type Calls, type Who } from '../call.ts';
import { caseWith, linkDocument } from '../cases/demo.ts';
import { person } from '../contacts/people.ts';
import { asksFor, heeding } from '../words.ts';
import { changeDocument, documentWith } from './demo.ts';

interface SentDocument extends Omit<DocumentRecord, 'righe' | 'righe_note' | 'dt_cons2'> {
  readonly id_app: number;
  /** The case that it belongs to. */
  readonly id_pratica_t: number | '';
  readonly dt_cons_2: number | '';
  /** Without notes it is this text. */
  readonly note: readonly Note[] | '[]';
  readonly righe: readonly (Omit<RowRecord, 'qta2'> & { readonly qt2?: RowRecord['qta2'] })[];
}

const FIRST = 500_001;
const sent = perDevice((): string[] => []);

/** An order goes to the ERP under the same number. */
const inErp = (id: number): string => `E${id}`;
/** A document by the id that it had when it was sent, also if it is in the ERP now. */
export const sentDocument = (who: Who, id: number): DocumentRecord | undefined => documentWith(who, String(id)) ?? documentWith(who, inErp(id));

/** The id of a sent document. An order is recognised by its number if the device doesn't know its id, because the answer was lost. */
function idOf(who: Who, { id_mrv, cod_doc, id_ese_stag, nr_doc_web }: SentDocument): number {
  if (id_mrv) return Number(id_mrv);
  const keys = sent(who.uuid);
  const key = [who.company, cod_doc, id_ese_stag, nr_doc_web].join('/');
  const known = keys.findLastIndex((other, i) => other === key && sentDocument(who, FIRST + i));
  return FIRST + (known < 0 ? keys.push(key) - 1 : known);
}

/** The last number of the device for each type and season. */
export function lastNumbers(who: Who): object[] {
  const last = new Map<string, number>();
  for (const [i, key] of sent(who.uuid).entries()) {
    const [company, cod, ies, number] = key.split('/');
    const counter = `${cod}/${ies}`;
    if (Number(company) === who.company && sentDocument(who, FIRST + i)) last.set(counter, Math.max(Number(number), last.get(counter) ?? 0));
  }
  return [...last].map(([counter, val]) => { const [cod, ies] = counter.split('/'); return { cod, ies, val }; });
}

const recordOf = (id: number, { dt_cons_2, note, righe, ...header }: SentDocument): DocumentRecord => ({
  ...header, id_mrv: id, id_doc_erp: '0', dt_cons2: dt_cons_2 || undefined, whenlog: Date.now(), righe_note: note === '[]' ? [] : note,
  righe: righe.map(({ qt2, ...row }, i) => ({ ...row, qta2: qt2, id_rigo_mrv: id * 1000 + i })),
});

const errorText = (testo: string): string => JSON.stringify({ errore: { testo } });

function putDoc({ newdoc }: { newdoc: SentDocument }, who: Caller): object {
  const words = JSON.stringify(newdoc.note);
  const id_app = String(newdoc.id_app);
  if (asksFor('#not-allowed', words)) return { id_app, errmsg_noauth: 'Utente non abilitato' };
  if (asksFor('#refuse', words)) return { id_app, errmsg: errorText('Richiesta rifiutata') };
  return heeding(who, words, `document ${id_app}`, () => {
    const id = idOf(who, newdoc);
    changeDocument(who, String(id), { fields: recordOf(id, newdoc) });
    const isCopied = asksFor('#copy', words);
    const goesToErp = isCopied || asksFor('#to-erp', words);
    const { id_pratica_t: ofCase, cod_doc, nr_doc_web, dt_ord } = newdoc;
    if (ofCase && caseWith(who, ofCase)) linkDocument(who, ofCase, { id, erp: goesToErp ? inErp(id) : undefined, code: cod_doc!, number: nr_doc_web!, date: Number(dt_ord) });
    return {
      id_app, id_mrv: id, id_doc_erp: 0, statoDoc: newdoc.stato, whenlog: documentWith(who, String(id))!.whenlog,
      ...asksFor('#erp-error', words) && { errmsg_erp: errorText('Rifiutato dal gestionale') },
      ...asksFor('#remark', words) && { testo: 'Il documento sarà controllato' },
      ...asksFor('#resync', words) && { resync: 'S' },
      ...goesToErp && toErp(who, id, isCopied),
    };
  });
}

/** Moves a document to the ERP, as the office does it, too. From then on the server lists it by its ERP id only. */
export function toErp(who: Who, id: number, isCopied = false): object {
  const id_doc_erp = inErp(id);
  changeDocument(who, id_doc_erp, { fields: { ...documentWith(who, String(id)), id_doc_erp, nr_doc_erp: id - FIRST + 1 } });
  changeDocument(who, String(id), { gone: true });
  const copy = documentWith(who, id_doc_erp)!;
  return { id_doc_erp, ...isCopied && { doct: { ...copy, rag_soc_sog: copy.id_sogg ? person(who, 'S', copy.id_sogg)?.fn : '' } } };
}

function eliminaDoc({ iddoc }: { iddoc: number }, who: Caller): object {
  if (documentWith(who, inErp(iddoc))) return { esito: 'KO', errmsg: 'Il documento è già nel gestionale' };
  changeDocument(who, String(iddoc), { gone: true });
  return { esito: 'OK' };
}

export const documentSending: Calls = {
  'res/mobile/RestMobile/putDoc': { root: 'redoc', post: putDoc },
  'res/mobile/RestMobile/eliminaDoc': { root: 'deldoc', post: eliminaDoc },
};
