// Stores people of the address book that a download brings, with their mail addresses and price lists.
import { unsent } from '#core/company/unsent.ts';
import { getJsonLastSyncroDate } from '#core/last-sync.ts';
import type { Sql } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import type { AnasogRow } from '#database/rows.ts';
import { oneOf, sql } from '#database/sql.ts';
import { unsentCorrections } from './correct.ts';
import { idColumn, type Kind } from './person.ts';
import { keyOf, rowOf, type PersonRecord } from './record.ts';

/** What is stored of a person: unsent changes, data that the server has to send, perhaps again, or all that it has sent. */
export type Stored = 'unsent' | 'incomplete' | 'complete';

/** The stored people of one kind that the server knows, by id. */
export async function knownPeople(db: Sql, company: number, kind: Kind): Promise<Map<string, Stored>> {
  const people = await db.select<{ id: string; stored: Stored }>(sql`
    SELECT CAST(${idColumn(kind)} AS TEXT) AS id, iif(${unsent.anasog.is}, 'unsent', iif(whenlog_mrv IS NULL, 'incomplete', 'complete')) AS stored FROM anasog
    WHERE tipo = ${kind} AND id_az_mrv = ${company} AND ${idColumn(kind)} IS NOT NULL AND ifnull(id_qel, 0) >= 0`);
  return new Map(people.map(({ id, stored }) => [id, stored]));
}

/** Has the address book download people again, with everything that belongs to them, as soon as it lists them. */
export const markIncomplete = (db: Sql, company: number, kind: Kind, ids: readonly string[]): Promise<number> =>
  db.run(sql`UPDATE anasog SET whenlog_mrv = NULL WHERE tipo = ${kind} AND id_az_mrv = ${company} AND ${idColumn(kind)} IN ${oneOf(ids)}`);

/** Stores people of one kind, and replaces those that are there. A person with unsent changes stays as it is. */
export async function storePeople(db: Sql, records: readonly PersonRecord[], company: number): Promise<void> {
  const [first] = records;
  if (!first) return;
  const sent = new Map(records.map((record) => [keyOf(record), record]));
  const key = idColumn(first.ti);
  await db.transaction(async (db) => {
    const known = await db.select<Pick<AnasogRow, 'id' | 'email2' | 'id_iva_pra_man'> & { key: string; isUnsent: 0 | 1 | null }>(sql`
      SELECT id, email2, id_iva_pra_man, CAST(${key} AS TEXT) AS key, ${unsent.anasog.is} AS isUnsent FROM anasog
      WHERE tipo = ${first.ti} AND id_az_mrv = ${company} AND ${key} IN ${oneOf([...sent.keys()])} ORDER BY id DESC`);
    for (const { key, isUnsent } of known) if (isUnsent) sent.delete(key);
    // the row keeps its id, so that screens find the person again, and what the server doesn't send back or wasn't asked for
    const kept = new Map(known.map(({ key, id, email2, id_iva_pra_man }) => [key, { id, email2, id_iva_pra_man }]));
    const corrections = first.ti === 'S' ? await unsentCorrections(db, company, [...sent.keys()]) : undefined;
    await db.run(sql`DELETE FROM anasog WHERE id IN ${oneOf(known.filter(({ key }) => sent.has(key)).map(({ id }) => id))}`);
    await insert(db, 'anasog', [...sent].map(([key, record]) => ({ ...kept.get(key), ...rowOf(record, company), ...corrections?.get(key) })));
    if (first.ti === 'S') await noteNewcomers(db, company, [...sent.keys()].filter((key) => !kept.has(key)));
    await storeMails(db, [...sent.values()].filter(({ ti }) => ti === 'S'), company);
    await storePriceLists(db, [...sent.values()], company);
  });
}

/** Notes that the deadlines of new customers were never downloaded: the company's last download did not include them. */
export async function noteNewcomers(db: Sql, company: number, customers: readonly string[]): Promise<void> {
  if (!getJsonLastSyncroDate()[`${company}|_SURF`]) return;
  await insert(db, 'object_sincro', customers.map((id_object) => ({ area: '_SURF', tp_object: 'SOG_S', id_object, id_ditta: company, whenlog: null })), 'OR REPLACE');
}

async function storeMails(db: Sql, customers: readonly PersonRecord[], company: number): Promise<void> {
  if (customers.length === 0) return;
  await db.run(sql`DELETE FROM indirizzi_mail_rubr WHERE id_az_mrv = ${company} AND id_sogg IN ${oneOf(customers.map(keyOf))}`);
  await insert(db, 'indirizzi_mail_rubr', customers.flatMap(({ ids, idc, lstem = [] }) =>
    lstem.map(({ email, nota, prog, codtp, destp }) => ({
      id_sogg: ids, id_qel: idc, id_az_mrv: company, email, nota, progressivo: prog, cod_tipo_indirizzo: codtp, des_tipo_indirizzo: destp,
    }))));
}

/** Stores which price lists customers have. Without `lis` they stay. A prospect names those of its customer; when it names none, they stay, too. */
export async function storePriceLists(db: Sql, records: readonly Pick<PersonRecord, 'ti' | 'ids' | 'idsrd' | 'lis'>[], company: number): Promise<void> {
  const lists = new Map(records.filter(({ ti, lis }) => (ti === 'S' ? lis : ti === 'P' && lis?.length))
    .map(({ ti, ids, idsrd, lis = [] }) => [(ti === 'S' ? ids : idsrd) ?? '', lis]));
  if (lists.size === 0) return;
  await db.run(sql`DELETE FROM sog_listini WHERE id_az_mrv = ${company} AND id_soggetto IN ${oneOf([...lists.keys()])}`);
  await insert(db, 'sog_listini', [...lists].flatMap(([id_soggetto, lis]) =>
    lis.map(({ prg, idl }) => ({ id_soggetto, id_az_mrv: company, progressivo: prg, id_listino: idl }))));
}
