// Documents, cases and contracts name a prospect by his `id_qel`: they hold him back from being deleted, and follow him when the server gives him another id.
import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';

/** A prospect by his `id_qel`, or a customer by his `id_sogg`. */
export interface SubjectKey { readonly tipo: 'P' | 'S'; readonly id: string | number }

/** The parties of a contract, each with the columns of its id and kind. */
const parties = [[sql`id_intest`, sql`tp_intest`], [sql`id_sogfat`, sql`tp_sogfat`]] as const;

/** The table comes with the first contracts. */
const hasContracts = async (db: Sql): Promise<boolean> => (await db.select(sql`SELECT name FROM sqlite_schema WHERE name = 'contratti_hlv'`)).length > 0;

/** The prospects of a company that anything names. */
export async function namedProspects(db: Sql, company: number): Promise<number[]> {
  const naming = [
    sql`SELECT id_prosp AS id FROM documenti WHERE id_ditta = ${company}`,
    sql`SELECT id_prospect FROM pratiche_t WHERE id_ditta = ${company}`,
  ];
  if (await hasContracts(db)) {
    naming.push(...parties.map(([id, kind]) => sql`SELECT CAST(${id} AS INTEGER) FROM contratti_hlv WHERE id_ditta = ${company} AND ${kind} = 'P'`));
  }
  const named = await db.select<{ id: number | null }>(naming.reduce((all, query) => sql`${all} UNION ${query}`));
  return named.flatMap(({ id }) => id || []);
}

/** Whether anything names a prospect. */
export const isNamed = async (db: Sql, company: number, prospect: number): Promise<boolean> => (await namedProspects(db, company)).includes(prospect);

/** Has everything that names a prospect name him by his new id, or the customer that he has become. */
export async function follow(db: Sql, company: number, prospect: number, { tipo, id }: SubjectKey): Promise<void> {
  const [asProspect, asCustomer] = tipo === 'P' ? [id, null] : [null, String(id)];
  await db.run(sql`
    UPDATE documenti SET id_prosp = ${asProspect}, id_sogg = ifnull(${asCustomer}, id_sogg) WHERE id_ditta = ${company} AND id_prosp = ${prospect}`);
  await db.run(sql`
    UPDATE pratiche_t SET id_prospect = ${asProspect}, id_soggetto = ifnull(${asCustomer}, id_soggetto), tipo_anag = ${tipo}
    WHERE id_ditta = ${company} AND id_prospect = ${prospect}`);
  if (!(await hasContracts(db))) return;
  for (const [party, kind] of parties) {
    await db.run(sql`
      UPDATE contratti_hlv SET ${party} = ${String(id)}, ${kind} = ${tipo} WHERE id_ditta = ${company} AND ${kind} = 'P' AND ${party} = ${String(prospect)}`);
  }
}
