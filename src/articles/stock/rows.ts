// The stored stock of articles: a row for each warehouse, account, colour and size.
import { asAmount, asCode, asId, asNumber, listOf, needed, orElse, recordOf, type Read, type Reader } from '#base/reading.ts';
import type { Sql } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import type { MagazzinoRow } from '#database/rows.ts';
import { sql, type Query } from '#database/sql.ts';

/** The parts of a row, in the server's order. */
const parts = {
  id_articolo: needed(asCode), id_colore: asId, id_taglia: asId, cod_dep: orElse(asCode, '*'), cod_cont: asCode, tpum: asCode, um: asCode,
  valore: asAmount, dt_inizio: asNumber,
};
const stockRow = recordOf(parts);
export type StockRow = Read<typeof stockRow>;

/** Cuts a row as the server sends it: "471|31||01|ESI|V|PZ|12.5|". */
function idSMaga_splittaRigaDisp(row: string): Readonly<Record<string, string | undefined>> {
  const values = row.split('|');
  return Object.fromEntries(Object.keys(parts).map((part, i) => [part, values[i]]));
}

/** The server sends all rows in one text, separated by ";". Without any it is empty. */
export const stockRows: Reader<readonly StockRow[]> = (sent, odd) =>
  (typeof sent === 'string' ? listOf(stockRow)(sent.split(';').filter(Boolean).map(idSMaga_splittaRigaDisp), odd) : undefined);

/** The colours of a company's articles. */
export async function idSMaga_getAllColorsSqlLite(db: Sql, company: number): Promise<ReadonlySet<string>> {
  const colours = await db.select<{ id: string }>(sql`SELECT DISTINCT id_colore AS id FROM art_colori WHERE id_az_mrv = ${company}`);
  return new Set(colours.map(({ id }) => id));
}

interface Received {
  readonly rows: readonly StockRow[];
  /** The colours that the company knows. Stock of others is left out. */
  readonly colours: ReadonlySet<string>;
  /** Says which of the company's rows are replaced. */
  readonly old: Query;
}

/** Stores the stock that the server has sent. */
export const idSMaga_insDatiMagazzino = (db: Sql, company: number, { rows, colours, old }: Received): Promise<void> => db.transaction(async (db) => {
  const whenlog = Date.now();
  await db.run(sql`DELETE FROM magazzino WHERE id_az_mrv = ${company} AND ${old}`);
  await insert(db, 'magazzino', rows.filter(({ id_colore }) => !id_colore || colours.has(id_colore)).map((row) => ({ ...row, id_az_mrv: company, whenlog })));
});

/** The stored stock of an article in one kind of unit and one account. */
export const idSMaga_getDatiMagazzino = (
  db: Sql, { id_az_mrv, id_articolo, tpum, cod_cont }: Pick<MagazzinoRow, 'id_az_mrv' | 'id_articolo' | 'tpum' | 'cod_cont'>,
): Promise<MagazzinoRow[]> => db.select(sql`
  SELECT * FROM magazzino
  WHERE id_articolo = ${id_articolo} AND id_az_mrv = ${id_az_mrv} AND tpum = ${tpum} AND cod_cont = ${cod_cont} ORDER BY id`);
