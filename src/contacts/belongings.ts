// What other subsystems keep of customers and prospects. Nothing that is unsent may be deleted with them, and everything follows them to a new id.
import * as cases from '#cases/of-person.ts';
import * as contracts from '#contracts/of-person.ts';
import type { OfPerson, SubjectKey } from '#core/of-person.ts';
import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';
import * as documents from '#documents/of-person.ts';
import { replaceRecent } from './recent.ts';

/** A subsystem whose records name customers or prospects is listed here. */
const owners: readonly OfPerson[] = [documents, cases, contracts];

/** Returns those of the given customers or prospects that have something unsent. */
export const unsentOf = async (db: Sql, company: number, tipo: SubjectKey['tipo'], ids: readonly string[]): Promise<ReadonlySet<string>> =>
  new Set((await Promise.all(owners.map((owner) => owner.unsentOf(db, company, tipo, ids)))).flat());

/** The prospects of a company that have documents, cases or anything else. */
export const namedProspects = async (db: Sql, company: number): Promise<number[]> =>
  [...new Set((await Promise.all(owners.map((owner) => owner.namedProspects(db, company)))).flat())];

/** Whether a prospect has documents, cases or anything else. */
export const isNamed = async (db: Sql, company: number, prospect: number): Promise<boolean> => (await namedProspects(db, company)).includes(prospect);

/** Gives everything of a prospect to its new id, or to the customer that it has become, also its contact persons and its place among those opened last. */
export async function follow(db: Sql, company: number, prospect: number, now: SubjectKey): Promise<void> {
  for (const owner of owners) await owner.follow(db, company, prospect, now);
  const manager = now.tipo === 'S' ? sql`manager_id_json = 0, manager_id_json_sog = ${String(now.id)}` : sql`manager_id_json = ${now.id}`;
  await db.run(sql`UPDATE anasog SET ${manager} WHERE tipo = 'C' AND id_az_mrv = ${company} AND manager_id_json = ${prospect}`);
  replaceRecent(company, prospect, now);
}

/** Removes what belongs to a customer or prospect that the server no longer knows. */
export async function removeBelongings(db: Sql, company: number, subject: SubjectKey): Promise<void> {
  for (const owner of owners) await owner.remove?.(db, company, subject);
}
