// Sends a document with its rows, sizes, notes and signed PDFs.
import { Failure } from '#base/failure.ts';
import { text, type TextKey } from '#base/texts.ts';
import { idP_spedisciProspectToMrv } from '#contacts/prospects/send.ts';
import { isDocumentEdited } from '#core/company/unsent.ts';
import { withDevice, WS_POST } from '#core/server/calls.ts';
import { unanswered } from '#core/server/request.ts';
import { readSent } from '#core/server/unreadable.ts';
import type { Sql } from '#database/database.ts';
import { update } from '#database/insert.ts';
import type { DocumentiRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { isInErp } from '../rules/document.ts';
import type { Outcome } from '../rules/outcomes.ts';
import { contentOf, type Content } from '../storage/content.ts';
import { recordFailure } from '../storage/errors.ts';
import { caseOf } from '../storage/links.ts';
import { noteTaken } from '../storage/merge.ts';
import { readNotes } from '../storage/notes.ts';
import { rowsWithSizes } from '../storage/record.ts';
import { isUnchanged, triedOrders } from '../storage/unanswered.ts';
import { recogniseSent, whenFree } from './recognise.ts';
import { replyRecord, storeReply, type Reply } from './reply.ts';
import { sendSignedPdfs } from './signed-pdfs.ts';

async function read(db: Sql, id: number, missing: TextKey = 'mob.Doc_DocNonRiconosciuto'): Promise<DocumentiRow> {
  const [document] = await db.select<DocumentiRow>(sql`SELECT * FROM documenti WHERE id_app = ${id}`);
  if (!document) throw new Failure(text(missing));
  return document;
}

/** A document, and as the server gets it. */
interface Sent { readonly document: DocumentiRow; readonly record: object }

async function readWhole(db: Sql, id: number): Promise<Sent & { readonly content: Content }> {
  const document = await read(db, id);
  return { document, content: await contentOf(db, document), record: await recordOf(db, document) };
}

const isWaiting = ({ modificato_sn, tentato_invio }: DocumentiRow): boolean => modificato_sn === 'S' || tentato_invio === 'S';

/**
 * Sends a document, after its prospect if the server doesn't know this yet. It fails if there is no answer. With `isNoted` nobody reads the answer at once: an
 * error or a remark is stored as an error, for the list of documents. With an objection it fails, unless the server has the document already.
 */
export async function sendDocument(db: Sql, id: number, isNoted: boolean, objection = ''): Promise<Outcome> {
  const asked = await read(db, id);
  return whenFree(db, id, async () => {
    if (Number(asked.id_prosp) < 0) await idP_spedisciProspectToMrv(db, asked.id_prosp!, { company: asked.id_ditta! });
    const known = await read(db, id);
    const isGone = await recogniseSent(db, known).catch((error: Error) => unansweredFor(db, known, error));
    if (isGone) return deletedOnServer(db, await read(db, id, 'mob.Doc_DeletedByOffice'), isNoted);
    const { document, content, record } = await db.transaction((db) => readWhole(db, id)); // the user may be changing it right now
    const outcome = async (errors: readonly string[], resync = false): Promise<Outcome> => ({ files: await sendSignedPdfs(db, id), document: await read(db, id), errors, resync });
    if (isInErp(document)) return outcome(document.modificato_sn === 'S' ? [text('mob.Doc_InErp')] : []);
    if (isWaiting(asked) && document.modificato_sn !== 'S') { // it has been sent meanwhile, or its missing answer was found
      await update(db, 'documenti', { tentato_invio: 'N' }, sql`id_app = ${id}`);
      return outcome([]);
    }
    if (objection) throw new Failure(objection);
    const attempt = { sent: document.whenlog, content, prospect: document.id_prosp };
    const { errors, errmsg_noauth, resync, isTaken, whenlog = null } = await triedOrders.sending([[id, attempt]], () => deliver(db, { document, record }, isNoted));
    if (errmsg_noauth) throw new Failure(`${text('mob.G_InvioFallito')} (${errmsg_noauth})`);
    if (isTaken) await noteTaken(db, id, { whenlog, content });
    return outcome(errors, resync === 'S');
  });
}

/** The user decides what becomes of an order that the office has deleted. Until then it is not sent. */
async function deletedOnServer(db: Sql, document: DocumentiRow, isNoted: boolean): Promise<Outcome> {
  const error = text('mob.Doc_DeletedByOffice');
  await update(db, 'documenti', { tentato_invio: 'N' }, sql`id_app = ${document.id_app}`);
  if (isNoted) await recordFailure(db, document.id_app, error);
  return { document, errors: [error], files: '', resync: false, isDeleted: true };
}

/** Posts a document and stores the answer, which it returns with the texts for the user. */
async function deliver(db: Sql, sent: Sent, isNoted: boolean): Promise<Reply & Pick<Outcome, 'errors'> & { readonly isTaken: boolean }> {
  const { document, document: { id_app: id, tentato_invio } } = sent;
  const reply = await post(db, sent);
  const isTaken = Boolean(reply.id_app && (reply.id_mrv || reply.id_doc_erp));
  const { errmsg: mrv = isTaken ? '' : text('mob.G_InvioFallito'), errmsg_erp: erp = '', testo: remark = '' } = reply;
  if (reply.id_app && !reply.errmsg_noauth) await storeReply(db, document, reply, { mrv: mrv || (isNoted ? remark : ''), erp });
  else await update(db, 'documenti', { tentato_invio }, isUnchanged(document));
  if (isNoted && !reply.id_app) await recordFailure(db, id, mrv);
  return { ...reply, isTaken, errors: [mrv, erp, mrv || erp ? '' : remark].filter(Boolean) };
}

/** Until the answer is stored, the document counts as sent without an answer: the app may be killed before. */
async function post(db: Sql, { document, record }: Sent): Promise<Reply> {
  const payload = withDevice({ aziende: String(document.id_ditta), newdoc: record });
  await keepWish(db, document);
  try {
    const reply = readSent(replyRecord, await WS_POST(db, 'res/mobile/RestMobile/putDoc', payload, 'redoc'), 'putDoc');
    if (!reply) throw unanswered();
    return reply;
  } catch (error) {
    return unansweredFor(db, document, error as Error);
  }
}

/** Has the next synchronisation send the changes that the user wants to send now. Without any there is nothing to send again: the office may correct the order meanwhile. */
const keepWish = (db: Sql, document: DocumentiRow): Promise<number> => update(db, 'documenti', { tentato_invio: 'S' }, sql`${isUnchanged(document)} AND ${isDocumentEdited}`);

/** Stores that there is no answer. */
async function unansweredFor(db: Sql, document: DocumentiRow, error: Error): Promise<never> {
  const failure = `${text('mob.G_InvioFallito')} (${error.message})`;
  await recordFailure(db, document.id_app, failure);
  await keepWish(db, document);
  throw new Failure(failure, { cause: error });
}

/**
 * A document as the server wants it: without a value, a member of the header is an empty text, and one of a row is missing. A size costs what its row does, unless the
 * office has given it a price of its own.
 */
async function recordOf(db: Sql, document: DocumentiRow): Promise<object> {
  const rows = await rowsWithSizes(db, document.id_app);
  const note = await readNotes(document.id_app);
  return {
    ...Object.fromEntries(Object.entries(document).map(([column, value]) => [column, value ?? ''])),
    id_pratica_t: await caseOf(db, document) ?? '',
    note: note.length > 0 ? note : '[]',
    righe: rows.map((row) => ({ ...filled(row), taglie: row.taglie.map((size) => filled({ ...size, unitario: size.unitario || row.unitario })) })),
  };
}

const filled = (row: object): object => Object.fromEntries(Object.entries(row).filter(([, value]) => value !== null && value !== ''));
