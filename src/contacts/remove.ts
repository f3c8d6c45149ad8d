import { removeOwnPrices } from '#articles/prices/own-prices.ts';
import { text } from '#base/texts.ts';
import { withCases } from '#cases/of-person.ts';
import { removeClassesOf } from '#core/classes/download.ts';
import { unsent } from '#core/company/unsent.ts';
import type { Sql } from '#database/database.ts';
import { oneOf, sql, type Query } from '#database/sql.ts';
import { ask } from '#ui/dialogs.ts';
import { unsentOf } from './belongings.ts';
import { idColumn, type Kind } from './person.ts';
import { markIncomplete } from './store.ts';
import { removeTerms } from './terms.ts';

/**
 * Deletes people that the server no longer lists, with everything that the address book keeps of them. Customers are given by their `id_sogg`, others by `id_qel`.
 * People with a change, a document or anything else that is unsent stay as they are. Their names are returned.
 */
export const removePeople = (db: Sql, company: number, kind: Kind, ids: readonly string[]): Promise<string[]> => db.transaction(async (db) => {
  const id = idColumn(kind);
  const people = await db.select<{ id: string; name: string; isChanged: 0 | 1 | null }>(sql`
    SELECT CAST(${id} AS TEXT) AS id, rag_soc_ric AS name, ${unsent.anasog.is} AS isChanged
    FROM anasog WHERE tipo = ${kind} AND id_az_mrv = ${company} AND ${id} IN ${oneOf(ids)} ORDER BY rag_soc_ric, id`);
  const isSubject = kind === 'S' || kind === 'P';
  const withUnsent = isSubject ? await unsentOf(db, company, kind, people.map(({ id }) => id)) : new Set();
  const stays = ({ id, isChanged }: typeof people[number]): boolean => isChanged === 1 || withUnsent.has(id);
  const gone = people.filter((person) => !stays(person)).map(({ id }) => id);
  await db.run(sql`DELETE FROM anasog WHERE tipo = ${kind} AND id_az_mrv = ${company} AND ${id} IN ${oneOf(gone)}`);
  if (isSubject) await removeDetails(db, company, kind, gone);
  return people.filter(stays).map(({ name }) => name);
});

/**
 * Does this after a download of the address book. The customers and prospects of cases stay, because the work on a case needs them, also if they are not in the
 * user's address book. They are incomplete from now on: when they are listed again, they are downloaded again.
 */
export const removeUnlisted = (db: Sql, company: number, kind: Kind, ids: readonly string[]): Promise<string[]> => db.transaction(async (db) => {
  const needed = new Set(await neededForCases(db, company, kind, ids));
  await markIncomplete(db, company, kind, [...needed]);
  return removePeople(db, company, kind, ids.filter((id) => !needed.has(id)));
});

/** Finds the customers and prospects of cases and, after them, their contact persons. */
async function neededForCases(db: Sql, company: number, kind: Kind, ids: readonly string[]): Promise<string[]> {
  if (kind === 'U') return [];
  if (kind !== 'C') return withCases(db, company, kind, ids);
  const kept = (kind: Kind): Query => sql`SELECT ${idColumn(kind)} FROM anasog WHERE tipo = ${kind} AND id_az_mrv = ${company} AND whenlog_mrv IS NULL`;
  const contacts = await db.select<{ id: string }>(sql`
    SELECT CAST(id_qel AS TEXT) AS id FROM anasog WHERE tipo = 'C' AND id_az_mrv = ${company} AND id_qel IN ${oneOf(ids)}
      AND (manager_id_json_sog IN (${kept('S')}) OR manager_id_json IN (${kept('P')}))`);
  return contacts.map(({ id }) => id);
}

/** Tells the user, without waiting for him, who stays although the server no longer lists them. */
export function tellKept(names: readonly string[]): void {
  if (names.length > 0) void ask(text('mob.G_Attenzione'), `${text('mob.Rubr_KeptUnsent')}<br>${names.join(', ')}`);
}

/** Deletes what the address book keeps of customers or prospects that are gone, or are something else now. */
export async function removeDetails(db: Sql, company: number, kind: 'S' | 'P', ids: readonly string[]): Promise<void> {
  const remove = (from: Query): Promise<number> => db.run(sql`DELETE FROM ${from} IN ${oneOf(ids)}`);
  await remove(sql`object_sincro WHERE id_ditta = ${company} AND tp_object = ${`SOG_${kind}`} AND id_object`);
  await remove(sql`sog_age WHERE id_ditta = ${company} AND tp_anag = ${kind} AND id_anag`);
  await removeTerms(db, company, kind, ids);
  if (kind === 'P') {
    await remove(sql`indirizzi_mail_rubr WHERE id_az_mrv = ${company} AND ifnull(id_sogg, '') = '' AND id_qel`);
    return;
  }
  await remove(sql`destinatari WHERE id_ditta = ${company} AND id_sogg`);
  await remove(sql`indirizzi_mail_rubr WHERE id_az_mrv = ${company} AND id_sogg`);
  await removeClassesOf(db, { area: 'sog', company }, ids);
  await removeOwnPrices(db, company, ids);
  await remove(sql`scadenze WHERE id_az_mrv = ${company} AND id_sogg`);
  await remove(sql`sog_listini WHERE id_az_mrv = ${company}
    AND id_soggetto NOT IN (SELECT CAST(id_sogg AS TEXT) FROM info_com WHERE id_ditta = ${company} AND idProsp IS NOT NULL) -- prospects still use them
    AND id_soggetto`);
}
