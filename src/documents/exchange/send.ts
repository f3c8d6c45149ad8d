// Sends documents when the user wants it: first come the checks and questions, and at the end there is a summary.
import { Failure, worded } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { idS_spedisciDocumento } from '#core/configuration/download.ts';
import { concernsOnlyThis } from '#core/server/refusal.ts';
import type { Sql } from '#database/database.ts';
import { oneOf, sql } from '#database/sql.ts';
import { ask, idOrd_openConfirm, idOrd_openConfirm_3_option } from '#ui/dialogs.ts';
import { masked } from '#ui/mask.ts';
import { open } from '#ui/stack.ts';
import { isInErp } from '../rules/document.ts';
import { mailQuestion, mailSummary, summaryOf, type Outcome } from '../rules/outcomes.ts';
import { recordFailure } from '../storage/errors.ts';
import { idO_controlliPreInvioDoc } from './checks.ts';
import { decideOnDeleted } from './deleted-orders.ts';
import { downloadAgain } from './download.ts';
import { tellLateChanges } from './late-changes.ts';
import { countWaiting, sendMails, withMails } from './mails.ts';
import { sendDocument } from './send-one.ts';
import { completeSigning } from './signed-pdfs.ts';
import { idO_setStatoDoc, refreshOrders } from './state.ts';
import { idO_inviaAllegatiDocNonSincronizzati } from './waiting-files.ts';

/**
 * Checks documents and sends them, with all questions and messages. The answer is no if the user decides against it. `fromEditor` first asks the server whether
 * the app is new enough.
 */
export async function idO_inviaDocumenti(db: Sql, ids: readonly number[], { fromEditor = false } = {}): Promise<boolean> {
  await completeSigning(db, sql`id_app IN ${oneOf(ids)}`);
  const { ready, errors } = await idO_controlliPreInvioDoc(db, ids, ids.length <= 1);
  if (ready.length === 0 ? errors.size === 0 : !await isConfirmed(db, ready)) return false;
  if (fromEditor) await idS_spedisciDocumento(db); // only asks the server
  await idSpedisciDocumento(db, ready, errors.size).finally(() => refreshOrders(db, ready)); // sends the documents
  return true;
}

/** Asks whether to send documents and, if some are provisional, whether to confirm these. */
async function isConfirmed(db: Sql, ids: readonly number[]): Promise<boolean> {
  const provisional = await db.select<{ id: number }>(sql`SELECT id_app AS id FROM documenti WHERE stato = 'P' AND id_app IN ${oneOf(ids)}`);
  if (provisional.length === 0) return idOrd_openConfirm('', text('mob.Doc_ConfermaInvioQel'));
  const question = text(ids.length > 1 ? 'mob.Doc_NonConfermatoMultiAlert' : 'mob.Doc_NonConfermatoAlert');
  const chosen = await idOrd_openConfirm_3_option('', question, [text('mob.Doc_Provvisorio'), text('mob.Doc_Confermato'), text('mob.Doc_Annulla')]);
  if (chosen === 2) await idO_setStatoDoc(db, 'C', provisional.map(({ id }) => id));
  return chosen !== 3;
}

/** Sends documents that have passed the checks, with their mails and attachments. `refused` is the number of those that have not. */
async function idSpedisciDocumento(db: Sql, ids: readonly number[], refused: number): Promise<void> {
  const isSingle = ids.length + refused === 1;
  const { outcomes, summary } = await sendEach(db, ids, refused);
  const deleted = outcomes.filter(({ isDeleted }) => isDeleted).map(({ document }) => document);
  const late = outcomes.find(({ document }) => isInErp(document) && document.modificato_sn === 'S');
  const told = await tellAndMail(db, outcomes, summary, isSingle);
  const there = ids.filter((id) => !deleted.some(({ id_app }) => id_app === id));
  const failed = await idO_inviaAllegatiDocNonSincronizzati(db, sql`id_app IN ${oneOf(there)}`);
  const isToldBelow = isSingle && (late !== undefined || deleted.length > 0); // with the question what becomes of the document
  if (told && !isToldBelow) await ask('', told);
  if (late) await tellLateChanges(db, late.document.id_ditta!);
  if (failed.length > 0) await open('erroriAllegati', failed);
  const changed = outcomes.filter(({ resync }) => resync).map(({ document }) => document);
  await downloadAgain(db, changed).catch(worded((reason) => `${reason} (SPD)`));
  const again = deleted.length > 0 ? await decideOnDeleted(db, deleted) : [];
  if (again.length > 0) await idSpedisciDocumento(db, again, 0);
}

/** Sends documents one after the other. One that fails keeps no other away, and the summary says why; but if the line is gone, the others go on waiting. */
async function sendEach(db: Sql, ids: readonly number[], refused: number): Promise<{ outcomes: readonly Outcome[]; summary: string }> {
  const isSingle = ids.length + refused === 1;
  const outcomes: Outcome[] = [];
  const reasons = new Set<string>();
  const summary = (): string => lines(...reasons, summaryOf(outcomes, refused + ids.length - outcomes.length));
  for (const [i, id] of ids.entries()) {
    try {
      outcomes.push(await masked(`${text('mob.Load_InvioDoc')}... ${i + 1}/${ids.length}`, () => sendDocument(db, id, !isSingle)));
    } catch (error) {
      if (isSingle) throw error;
      const { message } = error as Error;
      await recordFailure(db, id, message);
      reasons.add(message);
      if (!concernsOnlyThis(error)) throw new Failure(lines(summary(), mailSummary(0, await countWaiting(db, outcomes))), { cause: error });
    }
  }
  return { outcomes, summary: summary() };
}

const lines = (...texts: readonly string[]): string => texts.filter(Boolean).join('<br>');

/** Sends the mails of the documents, and returns what the user has to be told at the end. For a single document the user is told at once, and asked. */
async function tellAndMail(db: Sql, outcomes: readonly Outcome[], summary: string, isSingle: boolean): Promise<string> {
  const mailed = await withMails(db, outcomes);
  const isAsked = isSingle && mailed.length > 0;
  if (isAsked && !await idOrd_openConfirm('', `${summary}<br><br>${mailQuestion(mailed[0]!)}`)) return '';
  const waiting = await countWaiting(db, outcomes);
  await sendMails(db, mailed);
  const left = await countWaiting(db, outcomes);
  return lines(isAsked ? '' : summary, mailSummary(waiting - left, left));
}
