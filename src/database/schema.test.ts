import { expect, test } from 'vitest';
import type { Database } from './database.ts';
import { structure } from './description.ts';
import type { Value } from './engine.ts';
import { createIndexes } from './indexes.ts';
import { memoryDatabase } from './memory.ts';
import schema from './schema.sql?raw';
import { oneOf, sql } from './sql.ts';
import { upgrade } from './upgrade.ts';
import views from './views.sql?raw';

/** Creates the database that schema.sql and views.sql describe. */
async function described(): Promise<Database> {
  const db = await memoryDatabase(0);
  await db.run(sql`DROP TABLE cfg_prop`);
  for (const text of (schema + views).split(/;$/m)) if (text.trim()) await db.run({ text, params: [] });
  await createIndexes(db);
  return db;
}

test('the upgrade leads to the tables and indexes of schema.sql, and to the views of views.sql', async () => {
  expect(await structure(await memoryDatabase())).toEqual(await structure(await described()));
});

/** Adds a row. Columns without a value contain their own name, so that the test notices when a view confuses two of them. */
async function add(db: Database, table: string, given: Record<string, Value>): Promise<void> {
  const columns = await db.select<{ name: string }>(sql`SELECT name FROM pragma_table_info(${table}) WHERE pk = 0 OR name IN ${oneOf(Object.keys(given))}`);
  const values = columns.map(({ name }) => name in given ? given[name]! : `${table}.${name}`);
  await db.run({ text: `INSERT INTO ${table} (${columns.map(({ name }) => `"${name}"`).join()}) VALUES (${values.map(() => '?').join()})`, params: values });
}

/** Adds two companies that use the same ids for different things. The tests look at company 1. */
async function fill(db: Database): Promise<Database> {
  const alfa = { tipo: 'S', id_sogg: '7', id_qel: null, titolo: null, cell: null };
  await add(db, 'anasog', { ...alfa, id: 1, id_az_mrv: 1, rag_soc_1: 'Alfa', rag_soc_2: null });
  await add(db, 'anasog', { ...alfa, id: 2, id_az_mrv: 2, rag_soc_1: 'Beta' });
  const gamma = { tipo: 'P', id_sogg: '', id_qel: 9 };
  await add(db, 'anasog', { ...gamma, id: 3, id_az_mrv: 2, rag_soc_1: 'Delta' });
  await add(db, 'anasog', { ...gamma, id: 4, id_az_mrv: 1, rag_soc_1: 'Gamma' });
  await add(db, 'anasog', { ...alfa, id: 10, id_az_mrv: 1, id_sogg: '12', id_qel: 0, rag_soc_1: 'Once a prospect' });
  const rossi = { tipo: 'C', id_az_mrv: 1, rag_soc_1: 'Rossi', rag_soc_2: 'Mario', id_sogg: null, email: '' };
  await add(db, 'anasog', { ...rossi, id: 5, id_qel: 20, manager_id_json: 0, manager_id_json_sog: '7', titolo: 'Ing.' });
  await add(db, 'anasog', { ...rossi, id: 6, id_qel: 21, manager_id_json: 9, manager_id_json_sog: '0' });
  await add(db, 'anasog', { ...rossi, id: 7, id_qel: 22, manager_id_json: null, manager_id_json_sog: '7' });
  await add(db, 'anasog', { ...rossi, id: 8, id_qel: 23, manager_id_json: 0, manager_id_json_sog: '0' });
  await add(db, 'anasog', { tipo: 'U', id: 9, id_az_mrv: 1, id_qel: 30 });
  for (const email of ['info@alfa.it', 'orders@alfa.it']) await add(db, 'indirizzi_mail_rubr', { id_sogg: '7', id_qel: null, id_az_mrv: 1, email });

  for (const id_az_mrv of [1, 2]) {
    await add(db, 'articoli', { id_articolo: '100', id_az_mrv, descr_art: `Bolt of ${id_az_mrv}`, visibile_sn: 'S' });
    await add(db, 'articoli', { id_articolo: '101', id_az_mrv, visibile_sn: null });
    await add(db, 'colori', { id_colore: '5', id_az_mrv, des_colore: `Red of ${id_az_mrv}` });
    for (const cod_esercizio of ['E25', 'E26']) await add(db, 'art_colori', { id_articolo: '100', id_colore: '5', id_az_mrv, cod_esercizio });
  }
  await add(db, 'art_alt', { id_articolo: '100', id_colore: '5', id_az_mrv: 1 });
  await add(db, 'catalogo_art', { id_articolo: '100' });
  await add(db, 'workflow_link', { id_wf_r_to: 3 });
  await add(db, 'workflow_link', { id_wf_r_to: 4 });
  await add(db, 'workflow_r', { id_workflow_r: 3 });

  await add(db, 'documenti', { id_app: 1, id_mrv: 50, id_ditta: 1, id_sogg: '7', id_prosp: 0 });
  await add(db, 'documenti', { id_app: 2, id_mrv: null, id_ditta: 1, id_sogg: '', id_prosp: 9 });
  await add(db, 'documenti', { id_app: 3, id_doc_erp: '', id_ditta: 2, id_sogg: '8', id_prosp: null, modificato_sn: 'S' });
  await add(db, 'documenti', { id_app: 4, id_mrv: null, id_doc_erp: '', id_ditta: 1, id_sogg: '', id_prosp: 0 });
  await add(db, 'documenti_r', { id_rigo_app: 1, id_testa_app: 1, id_articolo: '100', id_colore: '5', note: null });
  await add(db, 'documenti_r', { id_rigo_app: 2, id_testa_app: 1, id_articolo: '999', des_artsos: null });
  await add(db, 'documenti_r', { id_rigo_app: 3, id_testa_app: 3, id_articolo: '100', id_colore: null });
  for (const id_taglia of ['M', 'L']) await add(db, 'documenti_r_tg', { id_rigo_app: 1, id_taglia });
  for (const esito_invio of [null, null, 'OK', 'ERR']) await add(db, 'mail_doc', { id_doc_app: 1, esito_invio });
  return db;
}

/** Lists all values that the views show. */
async function shown(db: Database): Promise<string[]> {
  const views = await db.select<{ view: string; columns: string }>(sql`
    SELECT view, group_concat('"' || column || '"', ', ') AS columns
    FROM (SELECT v.name AS view, c.name AS column FROM sqlite_schema v JOIN pragma_table_info(v.name) c WHERE v.type = 'view' ORDER BY 1, 2) GROUP BY view`);
  return (await Promise.all(views.map(async ({ view, columns }) => {
    const rows = await db.select<Record<string, Value>>({ text: `SELECT ${columns} FROM ${view} ORDER BY ${columns}`, params: [] });
    return [`${view} has ${rows.length} rows`, ...rows.flatMap((row) => Object.entries(row).map(([column, value]) => `${view}.${column}: ${value}`))];
  }))).flat();
}

test.each([239, 260])('the views show the same as those of views.sql, although an app of version %i has left others', async (version) => {
  const lines = await shown(await fill(await described()));
  expect(lines.filter((line) => line.endsWith('has 0 rows'))).toEqual([]);
  const db = await fill(await memoryDatabase());
  const names = await db.select<{ name: string }>(sql`SELECT name FROM sqlite_schema WHERE type = 'view'`);
  for (const { name } of names) {
    await db.run({ text: `DROP VIEW ${name}`, params: [] });
    await db.run({ text: `CREATE VIEW ${name} AS SELECT * FROM documenti_r`, params: [] });
  }
  await db.run(sql`UPDATE cfg_prop SET valore = ${String(version)} WHERE codice = 'DBVER'`);
  await upgrade(db, undefined, {});
  expect(await shown(db)).toEqual(lines);
});

test('a view shows each record once, with the names that its own company uses', async () => {
  const db = await fill(await memoryDatabase());
  expect(await db.select(sql`SELECT id_rigo_app, descr_art, des_colore FROM vsg_doc_r ORDER BY 1`)).toEqual([
    { id_rigo_app: 1, descr_art: 'Bolt of 1', des_colore: 'Red of 1' },
    { id_rigo_app: 2, descr_art: null, des_colore: null },
    { id_rigo_app: 3, descr_art: 'Bolt of 2', des_colore: null },
  ]);
  expect(await db.select(sql`SELECT id_rigo_app, id_taglia FROM vsg_doc_r_tg ORDER BY 1, 2`)).toEqual([
    { id_rigo_app: 1, id_taglia: 'L' }, { id_rigo_app: 1, id_taglia: 'M' }, { id_rigo_app: 2, id_taglia: null }, { id_rigo_app: 3, id_taglia: null },
  ]);
  expect(await db.select(sql`SELECT id_app, trim(rag_soc) AS name, inviato_sn, nr_mail_non_inv, nr_mail_err FROM vsg_documenti ORDER BY 1`)).toMatchObject([
    { name: 'Alfa', inviato_sn: 'S', nr_mail_non_inv: 2, nr_mail_err: 1 },
    { name: 'Gamma anasog.rag_soc_2', inviato_sn: 'N', nr_mail_non_inv: null, nr_mail_err: null },
    { name: null, inviato_sn: 'N' },
    { name: null },
  ]);
  expect(await db.select(sql`SELECT id_app, sog, prp FROM vsg_documenti_erp ORDER BY 1`)).toEqual([
    { id_app: 1, sog: 'Alfa', prp: null }, { id_app: 2, sog: null, prp: 'Gamma' },
  ]);
  expect(await db.select(sql`SELECT id, manager_name FROM vsg_anasog WHERE tipo = 'C' ORDER BY 1`)).toEqual([
    { id: 5, manager_name: 'Alfa' }, { id: 6, manager_name: 'Gamma' }, { id: 7, manager_name: '' }, { id: 8, manager_name: '' },
  ]);
});

test('a customer is shown with its phone numbers, mail addresses and contact persons', async () => {
  const db = await fill(await memoryDatabase());
  const rows = await db.select<{ dato: string }>(sql`
    SELECT id_dato, dato FROM vsg_contatti WHERE manager_id_json_sog = '7' AND tipo_s = 'S' AND id_dato <> 2 ORDER BY tipo DESC, nome, id_dato, tipo_dato`);
  expect(rows.map(({ dato }) => dato.trim())).toEqual([
    'Alfa', 'anasog.tel', 'info@alfa.it', 'orders@alfa.it',
    'Ing. Mario Rossi', 'anasog.tel', 'anasog.cell',
    'anasog.titolo Mario Rossi', 'anasog.tel', 'anasog.cell',
  ]);
});
