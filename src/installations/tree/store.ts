// Stores the installation of a case as the server has sent it.
import { Failure, step } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import { insert, insertOne } from '#database/insert.ts';
import type { PraticheArtRow } from '#database/rows.ts';
import { oneOf, sql } from '#database/sql.ts';
import { componentRow, fileRows, groupRow, includesWholeCase, workIn, workRow, type InstallationRecord, type WorkRecord } from './record.ts';
import { removeInstallations, removeWork } from './remove.ts';

/** Replaces the stored installation of a case, and the operations of its company. Work that the user has changed stays: the next upload adds what the office has corrected. */
export const idImp_salvaImpiantiSuDB = (db: Sql, id: number, company: number, { info, risultato, operazioni }: InstallationRecord): Promise<void> =>
  step('INS_IMP_T', db.transaction(async (db) => {
    if (!info || !risultato) throw new Failure(text('mob.G_ImpossibileCaricareDati')); // half an answer replaces nothing
    await removeInstallations(db, oneOf([id]));
    await storeWork(db, id, workIn({ risultato }));
    await storeTree(db, id, info, risultato);
    if (!operazioni) return; // some servers leave out empty lists
    await db.run(sql`DELETE FROM cfg_tab WHERE id_ditta = ${company} AND id_cfg_tab_def = 'OPER'`);
    await insert(db, 'cfg_tab', operazioni.map((operation) => ({ ...operation, id_cfg_tab_def: 'OPER', id_ditta: company })));
  }));

type Sent<Member extends keyof InstallationRecord> = NonNullable<InstallationRecord[Member]>;

async function storeTree(db: Sql, id: number, { codice, descrizione, indirizzo, nr_pratiche, allegati }: Sent<'info'>, nodes: Sent<'risultato'>): Promise<void> {
  const tree = await insertOne(db, 'pra_impianti_t', { id_pratica_t: id, codice, descrizione, indirizzo, nr_pratiche });
  const placed = nodes.map((node, position) => ({ node, position }));
  await insert(db, 'pra_impianti_rag', placed.filter(({ node }) => node.id_imp_rag).map(({ node, position }) => groupRow(node, { tree, position })));
  await insert(db, 'pra_impianti_r', placed.filter(({ node }) => !node.id_imp_rag && node.id_imp_r).map(({ node, position }) => componentRow(node, { tree, position })));
  const groups = await db.select<{ key: number; position: number }>(sql`SELECT id_pra_imp_rag_app AS key, ordinamento AS position FROM pra_impianti_rag WHERE id_pra_imp_t_app = ${tree}`);
  const components = await db.select<{ key: number; position: number }>(sql`SELECT id_pra_imp_r_app AS key, ordinamento AS position FROM pra_impianti_r WHERE id_pra_imp_t_app = ${tree}`);
  await insert(db, 'impianto_allegati', [
    ...fileRows(allegati, { id_pra_imp_t_app: tree }),
    ...groups.flatMap(({ key, position }) => fileRows(nodes[position]!.allegati, { id_pra_imp_rag_app: key })),
    ...components.flatMap(({ key, position }) => fileRows(nodes[position]!.allegati, { id_pra_imp_r_app: key })),
  ]);
  await insert(db, 'pra_impianti_rag_commesse', groups.flatMap(({ key, position }) => (nodes[position]!.comme ?? []).map((job) => ({ ...job, id_pra_imp_rag_app: key }))));
}

const isChanged = ({ sn_modificato, sn_eliminato }: PraticheArtRow): boolean => sn_modificato === 'S' || sn_eliminato === 'S';

/** Stores the work that the server knows, and removes what it no longer has. What the user has changed stays. */
async function storeWork(db: Sql, id: number, records: readonly WorkRecord[]): Promise<void> {
  const ids = records.map(({ id_pratica_art }) => id_pratica_art);
  const sent = new Set<number | null>(ids);
  const there = await db.select<PraticheArtRow>(sql`
    SELECT * FROM pratiche_art WHERE id_pratica_art IS NOT NULL AND (id_pratica_t = ${id} OR id_pratica_art IN ${oneOf(ids)})`);
  const isGone = ({ id_pratica_art, id_pratica_imp_r }: PraticheArtRow): boolean => !sent.has(id_pratica_art) && (id_pratica_imp_r !== null || includesWholeCase(records));
  await removeWork(db, there.filter((row) => !isChanged(row) && isGone(row)).map(({ id_pratica_art_app }) => id_pratica_art_app));
  const changed = new Set(there.filter(isChanged).map(({ id_pratica_art }) => id_pratica_art));
  await replaceWork(db, id, records.filter(({ id_pratica_art }) => !changed.has(id_pratica_art)));
  await linkWork(db, records);
}

/** Stores rows as the server has them. They keep their ids on the device, because a screen may have one open. */
async function replaceWork(db: Sql, id: number, records: readonly WorkRecord[]): Promise<void> {
  const there = await db.select<{ id: number; key: number }>(sql`
    SELECT id_pratica_art AS id, id_pratica_art_app AS key FROM pratiche_art WHERE id_pratica_art IN ${oneOf(records.map(({ id_pratica_art }) => id_pratica_art))}`);
  const keys = new Map(there.map(({ id, key }) => [id, key]));
  await removeWork(db, there.map(({ key }) => key));
  await insert(db, 'pratiche_art', records.map((record) => ({ ...workRow(id, record), id_pratica_art_app: keys.get(record.id_pratica_art) })));
  await db.runMany('INSERT INTO pratiche_art_matr (id_pratica_art_app, matricola) SELECT id_pratica_art_app, ? FROM pratiche_art WHERE id_pratica_art = ?',
    records.flatMap(({ id_pratica_art, matricole = [] }) => matricole.map((serial) => [serial, id_pratica_art])));
}

/** Stores which documents were made from rows of work. */
export async function linkWork(db: Sql, records: readonly Pick<WorkRecord, 'id_pratica_art' | 'pratiche_doc'>[]): Promise<void> {
  await db.run(sql`DELETE FROM pratiche_art_doc WHERE id_pratica_art IN ${oneOf(records.map(({ id_pratica_art }) => id_pratica_art))}`);
  await insert(db, 'pratiche_art_doc', records.flatMap(({ id_pratica_art, pratiche_doc = [] }) =>
    pratiche_doc.map(({ nr_doc_web, ...document }) => ({ ...document, id_pratica_art, nr_doc: nr_doc_web }))));
}

/** Stores rows of work as the server has them, whatever the user has changed in them. */
export const storeFromServer = (db: Sql, id: number, records: readonly WorkRecord[]): Promise<void> => db.transaction(async (db) => {
  await replaceWork(db, id, records);
  await linkWork(db, records);
});
