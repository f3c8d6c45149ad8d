// The contracts of a customer or prospect: it is their holder, or the one who gets the invoices.
import { unsent } from '#core/company/unsent.ts';
import type { SubjectKey } from '#core/of-person.ts';
import type { Sql } from '#database/database.ts';
import { oneOf, sql } from '#database/sql.ts';
import { ofCompany } from './of-company.ts';

/** The parties of a contract, each with the columns of its id and kind. */
const parties = [[sql`id_intest`, sql`tp_intest`], [sql`id_sogfat`, sql`tp_sogfat`]] as const;

/** The table comes with the first contracts. */
export const hasContracts = async (db: Sql): Promise<boolean> => (await db.select(sql`SELECT name FROM sqlite_schema WHERE name = 'contratti_hlv'`)).length > 0;

export async function unsentOf(db: Sql, company: number, tipo: SubjectKey['tipo'], ids: readonly string[]): Promise<string[]> {
  if (!(await hasContracts(db))) return [];
  const found = await Promise.all(parties.map(([party, kind]) => db.select<{ id: string }>(sql`
    SELECT ${party} AS id FROM contratti_hlv WHERE ${ofCompany(company)} AND ${kind} = ${tipo} AND ${party} IN ${oneOf(ids)} AND ${unsent.contratti_hlv.is}`)));
  return found.flat().map(({ id }) => String(id));
}

export async function namedProspects(db: Sql, company: number): Promise<number[]> {
  if (!(await hasContracts(db))) return [];
  const found = await Promise.all(parties.map(([party, kind]) => db.select<{ id: string | number }>(sql`
    SELECT ${party} AS id FROM contratti_hlv WHERE ${ofCompany(company)} AND ${kind} = 'P'`)));
  return found.flat().map(({ id }) => Number(id));
}

export async function follow(db: Sql, company: number, prospect: number, { tipo, id }: SubjectKey): Promise<void> {
  if (!(await hasContracts(db))) return;
  for (const [party, kind] of parties) {
    await db.run(sql`
      UPDATE contratti_hlv SET ${party} = ${String(id)}, ${kind} = ${tipo} WHERE ${ofCompany(company)} AND ${kind} = 'P' AND ${party} = ${String(prospect)}`);
  }
}
