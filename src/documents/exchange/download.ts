// Downloads documents: those that agents have written on any device, and those of the ERP.
import { Failure, step } from '#base/failure.ts';
import { lastOfEach } from '#base/last-of-each.ts';
import { stored } from '#base/shared.ts';
import { text } from '#base/texts.ts';
import { idO_updateDataPuntuale, subjectSyncTime } from '#core/last-sync.ts';
import type { SubjectKey } from '#core/of-person.ts';
import { inBlocks } from '#core/server/blocks.ts';
import { concernsOnlyThis, refusalOf } from '#core/server/refusal.ts';
import type { ServerError } from '#core/server/request.ts';
import { safelyBefore, serverTime } from '#core/server/time.ts';
import { idExt_getValoreCfgPropByCodice } from '#core/settings.ts';
import type { Sql } from '#database/database.ts';
import type { DocumentiRow } from '#database/rows.ts';
import { oneOf, sql, type Query } from '#database/sql.ts';
import { agreementsOf, missingAgreements } from '#installations/work/agreement.ts';
import { tell } from '#ui/dialogs.ts';
import { typesOf, type DocumentType } from '../configuration.ts';
import { ofSubject } from '../of-person.ts';
import { documentFromServer, documentsListed, ownId, type Listed, type Wanted } from '../online.ts';
import { shortName } from '../rules/number.ts';
import { deleteDocuments } from '../storage/remove.ts';
import type { DocumentRecord } from '../storage/record.ts';
import { storeServerCopy } from '../storage/server-copy.ts';
import { refreshOrders } from './state.ts';

/**
 * Downloads the documents of a company, a subject or a case. Returns those that the server has deleted, but that have to stay because of unsent work. Documents
 * that the server doesn't list are deleted, unless only changes or those of a case are wanted.
 */
export async function downloadDocuments(db: Sql, wanted: Wanted): Promise<string[]> {
  const { company, since, subject, idCase } = wanted;
  const own = sql`id_ditta = ${company} AND ${subject ? ofSubject(subject) : sql`TRUE`}`;
  const known = await db.select<{ id: number }>(sql`SELECT id_app AS id FROM documenti WHERE ${own} AND ${wasSent}`);
  const records = await step('1', documentsListed(db, wanted));
  const listed = records.filter(({ ics, ier }) => ics ?? ier);
  const open = idCase ? [] : subject ? await failedOf(db, company, subject) : failed(company).value;
  await fetchListed(db, company, lastOfEach([...open, ...listed.filter(isThere)], idOf), Boolean(idCase));
  const kept = idCase ? [] : await removeGone(db, own, listed);
  const isComplete = !since && !idCase && listed.length === records.length; // a record without ids may stand for any document
  if (isComplete && (subject || listed.length > 0)) kept.push(...await removeUnlisted(db, known.map(({ id }) => id), listed));
  if (!subject && !idCase) {
    await downloadAgreements(db, company);
    await removeOld(db, company);
  }
  return kept;
}

/** Downloads what has changed in the documents of a customer or prospect since they were last synchronised. */
export async function downloadOfSubject(db: Sql, company: number, subject: SubjectKey): Promise<string[]> {
  const whenlog = serverTime();
  const key = { area: '_DOCU', tp_object: `SOG_${subject.tipo}`, id_object: String(subject.id), id_ditta: company } as const;
  const last = await subjectSyncTime(db, key);
  const kept = await downloadDocuments(db, { company, subject, since: last ? safelyBefore(last) : undefined });
  if (kept.length === 0) await idO_updateDataPuntuale(db, { ...key, whenlog }); // otherwise the next one asks for the same changes again
  return kept;
}

/** Downloads documents that were just sent, because the server has changed them. */
export async function downloadAgain(db: Sql, documents: readonly DocumentiRow[]): Promise<void> {
  for (const company of new Set(documents.map(({ id_ditta }) => id_ditta!))) {
    const listed = documents.filter(({ id_ditta }) => id_ditta === company)
      .map(({ id_mrv, id_doc_erp, cod_doc }) => (id_doc_erp ? { ier: id_doc_erp, cdo: cod_doc ?? undefined } : { ics: String(id_mrv) }));
    await fetchListed(db, company, listed, true);
  }
}

/** The last link of a case for which an agreement was looked for. All links of a case get new numbers when it changes. */
const lastLink = (company: number) => stored(`agreementsUpTo_${company}`, 0);

/**
 * Downloads the agreements that cases are linked to, but that were deleted here as old before: the lists of changes don't name them. One that the server doesn't have
 * is not asked for again until its case changes or, with `idCase`, is opened.
 */
export async function downloadAgreements(db: Sql, company: number, idCase?: number): Promise<void> {
  const last = lastLink(company);
  const missing = await db.select<{ link: number; id: string | number; idCase: number }>(
    missingAgreements(company, idCase ? sql`id_pratica_t = ${idCase}` : sql`id_pratica_doc_app > ${last.value}`));
  const types = await typesOf(company);
  let isSettled = !idCase;
  for (const { link, id, idCase: owner } of missing) { // there may be hundreds, and the next download goes on where this one breaks off
    try {
      const ier = await ownId(db, company, owner, String(id));
      if (ier) await storeDocument(db, await documentFromServer(db, company, `ie:${ier}:true`), types);
    } catch (error) {
      if (!concernsOnlyThis(error)) throw error;
      isSettled &&= refusalOf(error) !== undefined; // the user may not be allowed to see it; after any other error it may come the next time
    }
    if (isSettled) last.value = link;
  }
}

/** The documents that the server has listed, but could not deliver. */
const failed = (company: number) => stored<readonly Listed[]>(`documentsFailed_${company}`, []);

/** One of the server and one of the ERP can have the same number. */
const idOf = ({ ics, ier }: Listed): string => ics ?? `ERP ${ier}`;

/** Those of a customer or prospect. */
async function failedOf(db: Sql, company: number, subject: SubjectKey): Promise<readonly Listed[]> {
  const all = failed(company).value;
  if (all.length === 0) return [];
  const listed = new Set((await documentsListed(db, { company, subject })).map(idOf));
  return all.filter((one) => listed.has(idOf(one)));
}

/** The ids of those that can be an order of a customer or prospect: one that has reached the ERP is listed by another id than the device knows. */
export const undelivered = async (db: Sql, company: number, subject: SubjectKey, type: string | null): Promise<string[]> =>
  (await failedOf(db, company, subject)).filter(({ cdo }) => !cdo || cdo === type).map(idOf);

/** Notes whether a document has come, at once: the download may break off. */
function noteDelivery(company: number, one: Listed, hasCome: boolean): void {
  const noted = failed(company);
  const others = noted.value.filter((other) => idOf(other) !== idOf(one));
  const wasNoted = others.length < noted.value.length;
  if (!hasCome) noted.value = [...others, one];
  else if (wasNoted) noted.value = others;
}

/** Whether a document that does not come stops the download. The line may be gone, and if five fail one after the other, the documents are not to blame. */
const isGeneral = (error: unknown, inARow: number): boolean => !concernsOnlyThis(error) || inARow === 5;

/**
 * Downloads and stores documents one by one. The user is told of those that the server can't deliver: they keep no others away, and the next synchronisation asks
 * for them again. Whatever is wrong with a document, it stops only one download.
 */
async function fetchListed(db: Sql, company: number, listed: readonly Listed[], alwaysWithRows: boolean): Promise<void> {
  const types = await typesOf(company);
  const comesWithRows = await rowsWanted(db, company, types);
  const reasons = new Map<Listed, string>();
  let inARow = 0;
  await inBlocks({
    label: 'mob.Load_LoadDocuments', items: listed, size: 1,
    async ask([one]) {
      const { ics, ier } = one!;
      const hasFailedBefore = failed(company).value.some((other) => idOf(other) === idOf(one!));
      try {
        const id = ics ? `ic:${ics}` : `ie:${ier}:${alwaysWithRows || comesWithRows(one!)}`;
        const record = await patiently(() => documentFromServer(db, company, id), hasFailedBefore ? 0 : RETRIES);
        inARow = 0;
        return record;
      } catch (error) {
        const { message } = error as Error;
        noteDelivery(company, one!, false);
        if (!hasFailedBefore && isGeneral(error, ++inARow)) throw new Failure(`${text('mob.G_SincDocInterrotta')}(${message})`, { cause: error });
        reasons.set(one!, message);
        return undefined;
      }
    },
    store: async (record, [one]) => {
      await storeDocument(db, record, types);
      if (!reasons.has(one!)) noteDelivery(company, one!, true);
    },
  });
  if (reasons.size > 0) void tell([text('mob.Doc_NotDelivered'), ...[...reasons].map(([one, reason]) => `${idOf(one)}: ${reason}`)].join('<br>'));
}

/** Stores a document that has come, also where it is open. */
async function storeDocument(db: Sql, record: DocumentRecord | undefined, types: readonly DocumentType[]): Promise<void> {
  const id = record && await step('saveDoc 1', storeServerCopy(db, record, { types }));
  if (id) await refreshOrders(db, [id]);
}

const RETRIES = 4;
const PAUSE = 3000;

/** Asks for a document again if no answer comes, or an error that may pass. */
const patiently = <T>(ask: () => Promise<T>, retries: number): Promise<T> => ask().catch(async (error: ServerError) => {
  if (error.refused || retries === 0) throw error;
  await new Promise((resolve) => setTimeout(resolve, PAUSE));
  return patiently(ask, retries - 1);
});

const isGone = (id: string | undefined): id is string => id?.startsWith('-') ?? false;
const isThere = ({ ics, ier }: Listed): boolean => !isGone(ics ?? ier);

/**
 * Says which documents come from the ERP with their rows: those of the types in the company's setting or, without it, of those that the user can write. An
 * order that was written on a device never loses its rows, also when it reaches the ERP.
 */
async function rowsWanted(db: Sql, company: number, types: readonly DocumentType[]): Promise<(one: Listed) => boolean> {
  const setting = await idExt_getValoreCfgPropByCodice(db, 'FCDOC', company);
  const codes = setting ? setting.split(',').map((code) => code.trim()) : types.filter(({ tp_vis }) => tp_vis === 'U').map(({ cod }) => cod);
  const known = await db.select<{ id: string | null; type: string }>(sql`
    SELECT DISTINCT nullif(trim(id_doc_erp), '') AS id, cod_doc AS type FROM documenti WHERE id_ditta = ${company} AND EXISTS (SELECT 1 FROM documenti_r WHERE id_testa_app = id_app)`);
  const ids = new Set(known.map(({ id }) => id));
  const open = new Set(known.filter(({ id }) => !id).map(({ type }) => type));
  return ({ ier, cdo = '' }) => codes.includes(cdo) || open.has(cdo) || ids.has(ier ?? '');
}

/**
 * Deletes what the server has deleted, and returns what has to stay. A document that has reached the ERP is no longer known by its server id, but only the lists of
 * its company and its customer say that it is there.
 */
async function removeGone(db: Sql, own: Query, listed: readonly Listed[]): Promise<string[]> {
  const ids = (member: 'ics' | 'ier'): Query => oneOf(listed.map((one) => one[member]).filter(isGone).map((id) => id.slice(1)));
  if (listed.every(isThere)) return [];
  return removeSent(db, sql`${own} AND (id_doc_erp IN ${ids('ier')} OR (ifnull(id_doc_erp, '') = '' AND id_mrv IN ${ids('ics')}))`, 'gone');
}

/** Deletes the documents that are missing in a complete list, and returns what has to stay. `known` are those that were sent before the list was requested. */
async function removeUnlisted(db: Sql, known: readonly number[], listed: readonly Listed[]): Promise<string[]> {
  const ids = (member: 'ics' | 'ier'): Query => oneOf(listed.flatMap((one) => one[member] ?? []));
  return removeSent(db, sql`
    id_app IN ${oneOf(known)} AND ifnull(CAST(id_mrv AS TEXT), '') NOT IN ${ids('ics')} AND ifnull(id_doc_erp, '') NOT IN ${ids('ier')}`, 'unlisted');
}

const wasSent = sql`(id_mrv IS NOT NULL OR trim(id_doc_erp) <> '')`;

/** Deletes documents that the server has had, and returns the names of those with unsent work, which stay. */
async function removeSent(db: Sql, condition: Query, reason: 'gone' | 'unlisted'): Promise<string[]> {
  await deleteDocuments(db, condition, reason);
  const kept = await db.select<DocumentiRow>(sql`SELECT * FROM documenti WHERE ${condition} AND ${wasSent} ORDER BY id_app`);
  return kept.map(shortName);
}

/** Deletes the documents that are older than the company wants to keep on devices. Agreements stay, because the prices of the work on cases depend on them. */
async function removeOld(db: Sql, company: number): Promise<void> {
  const days = await idExt_getValoreCfgPropByCodice(db, 'DAPPD', company);
  if (!days) return;
  const limit = new Date();
  limit.setHours(0, 0, 0, 0);
  limit.setDate(limit.getDate() - Number(days));
  await deleteDocuments(db, sql`id_ditta = ${company} AND dt_ord < ${limit.getTime()} AND id_app NOT IN (${agreementsOf(company)})`, 'unlisted');
}
