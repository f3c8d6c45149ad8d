import { expect, test } from 'vitest';
import { memoryDatabase } from '../memory.ts';
import { sql } from '../sql.ts';
import { upgrade } from '../upgrade.ts';

/** The tables that are built again, with the columns that become texts. */
const tables: Record<string, string[]> = {
  art_colori: ['id_articolo'], art_conv_um: ['id_articolo'], art_tp_dec: ['id_articolo'], art_tp_dec_col: ['id_articolo', 'id_colore'],
  articoli: ['id_articolo'], catalogo: ['idl'], catalogo_art: ['id_articolo'], colori: ['id_colore'], confezioni: ['id_art_conf', 'id_articolo'],
  documenti_r: ['id_articolo', 'id_colore'], documenti_r_tg: [], listini_art: ['id_listino', 'id_articolo', 'id_colore', 'id_sconto'],
  magazzino: ['id_articolo'], scadenze: ['id_sogg'], sog_listini: ['id_listino'],
};

test('every row keeps its values and ids; the ids of the server become texts', async () => {
  const db = await memoryDatabase(125);
  const rows = async () => Promise.all(Object.keys(tables).map((table) => db.select<Record<string, unknown>>({ text: `SELECT * FROM ${table}`, params: [] })));
  for (const table of Object.keys(tables)) {
    const columns = await db.select(sql`SELECT name FROM pragma_table_info(${table})`);
    await db.run({ text: `INSERT INTO ${table} VALUES (${columns.map((_, i) => 1000 + i).join()})`, params: [] }); // a different value in each column
  }
  await upgrade(db, 127);
  const before = await rows();
  await upgrade(db, 128);
  expect(await rows()).toEqual(Object.values(tables).map((texts, i) =>
    before[i]!.map((row) => ({ ...row, ...Object.fromEntries(texts.map((name) => [name, String(row[name])])) }))));
  expect(await db.select(sql`SELECT name FROM sqlite_schema WHERE name LIKE '%_bck' OR name = 'list_art_index'`)).toEqual([{ name: 'list_art_index' }]);
});
