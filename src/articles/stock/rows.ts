// The stored stock of articles: a row for each warehouse, account, colour and size.
import type { Amount } from '#base/amount.ts';
import type { Sql } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import type { MagazzinoRow } from '#database/rows.ts';
import { sql, type Query } from '#database/sql.ts';

export type StockRow = Omit<MagazzinoRow, 'id' | 'id_az_mrv' | 'whenlog'>;

/** Reads a row as the server sends it: "471|31||01|ESI|V|PZ|12.5|". */
export function idSMaga_splittaRigaDisp(row: string): StockRow {
  const [id_articolo = '', ...others] = row.split('|');
  const [id_colore = null, id_taglia = null, cod_dep = null, cod_cont = null, tpum = null, um = null, valore = null, dt_inizio = null] =
    others.map((field) => field.trim() || null);
  return {
    id_articolo, id_colore, id_taglia, cod_dep: cod_dep ?? '*', cod_cont, tpum, um,
    valore: valore as Amount | null, dt_inizio: dt_inizio === null ? null : Number(dt_inizio),
  };
}

/** Reads rows that are separated by ";". */
export const stockRows = (text: string): StockRow[] => text.split(';').filter(Boolean).map(idSMaga_splittaRigaDisp);

/** The colours of a company's articles. */
export async function idSMaga_getAllColorsSqlLite(db: Sql, company: number): Promise<ReadonlySet<string | null>> {
  const colours = await db.select<{ id: string }>(sql`SELECT DISTINCT id_colore AS id FROM art_colori WHERE id_az_mrv = ${company}`);
  return new Set([null, ...colours.map(({ id }) => id)]);
}

interface Received {
  readonly rows: readonly StockRow[];
  /** The colours that the company knows. Stock of others is left out. */
  readonly colours: ReadonlySet<string | null>;
  /** Says which of the company's rows are replaced. */
  readonly old: Query;
}

/** Stores the stock that the server has sent. */
export const idSMaga_insDatiMagazzino = (db: Sql, company: number, { rows, colours, old }: Received): Promise<void> => db.transaction(async (db) => {
  const whenlog = Date.now();
  await db.run(sql`DELETE FROM magazzino WHERE id_az_mrv = ${company} AND ${old}`);
  await insert(db, 'magazzino', rows.filter(({ id_colore }) => colours.has(id_colore)).map((row) => ({ ...row, id_az_mrv: company, whenlog })));
});

/** The stored stock of an article in one kind of unit and one account. */
export const idSMaga_getDatiMagazzino = (
  db: Sql, { id_az_mrv, id_articolo, tpum, cod_cont }: Pick<MagazzinoRow, 'id_az_mrv' | 'id_articolo' | 'tpum' | 'cod_cont'>,
): Promise<MagazzinoRow[]> => db.select(sql`
  SELECT * FROM magazzino
  WHERE id_articolo = ${id_articolo} AND id_az_mrv = ${id_az_mrv} AND tpum = ${tpum} AND cod_cont = ${cod_cont} ORDER BY id`);
