// Stores the catalogue of quotas. Their suites are ordinary articles, which the download of the articles stores, too.
import { removeArticles } from '#articles/download/store.ts';
import { lastOfEach } from '#base/last-of-each.ts';
import { cut } from '#core/server/blocks.ts';
import type { Sql } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import { oneOf, sql } from '#database/sql.ts';
import { counted } from '#ui/progress-bars.ts';
import { bedsOf, isFull, quotaColumns, quotaValues, type Element } from '../rules/catalogue.ts';

const BLOCK = 1000;

const insertQuota = `INSERT INTO per_hlv_holval (${quotaColumns.join()}) VALUES (${quotaColumns.map(() => '?').join()})`;

/** Replaces the quotas of a company. The old catalogue stays if anything fails. */
export async function importCatalogue(db: Sql, company: number, elements: readonly Element[]): Promise<void> {
  const quotas = elements.filter(({ ir, pesi }) => ir && !pesi);
  const suites = lastOfEach(quotas.filter(({ ca }) => ca), ({ ir }) => ir);
  const classes = isFull(elements) ? suites : [];
  await counted('mob.G_Contratti', quotas.length + suites.length + classes.length, (done) => db.transaction(async (db) => {
    const inBlocks = async <T>(items: readonly T[], store: (block: readonly T[]) => Promise<unknown>): Promise<void> => {
      for (const block of cut(items, BLOCK)) {
        await store(block);
        done(block.length);
      }
    };
    if (isFull(elements)) await removeOthers(db, company, quotas);
    await storeTerms(db, elements);
    await storeWeights(db, elements);
    await db.run(sql`DELETE FROM per_hlv_holval`);
    await inBlocks(quotas, (block) => db.runMany(insertQuota, block.map(quotaValues)));
    await inBlocks(suites, (block) => storeSuites(db, company, block));
    await storeBeds(db, quotas);
    await inBlocks(classes, (block) => storeClasses(db, company, block));
  }));
}

/** Removes the suites of the last catalogue that are not in this one, its weights and its payment terms. */
async function removeOthers(db: Sql, company: number, quotas: readonly Element[]): Promise<void> {
  const gone = await db.select<{ id: string }>(sql`
    SELECT DISTINCT id_articolo AS id FROM per_hlv_holval JOIN articoli USING (id_articolo)
    WHERE id_az_mrv = ${company} AND id_articolo NOT IN ${oneOf([...new Set(quotas.map(({ ir }) => ir!))])}`);
  await removeArticles(db, company, gone.map(({ id }) => id));
  await db.run(sql`DELETE FROM per_hlv_pesi_molt`);
  await db.run(sql`DELETE FROM pagamenti_scad`);
}

async function storeSuites(db: Sql, company: number, suites: readonly Element[]): Promise<void> {
  const rows = suites.map(({ ir, ca }) => {
    const [cod_art = null, descr_art = null] = ca!.split(';', 2);
    return { id_az_mrv: company, id_articolo: String(ir), cod_art, descr_art, visibile_sn: 'S' };
  });
  const stored = await db.select<{ id: string }>(sql`
    SELECT id_articolo AS id FROM articoli WHERE id_az_mrv = ${company} AND id_articolo IN ${oneOf(rows.map(({ id_articolo }) => id_articolo))}`);
  const known = new Set(stored.map(({ id }) => id));
  await db.runMany("UPDATE articoli SET cod_art = ?, descr_art = ?, visibile_sn = 'S' WHERE id_az_mrv = ? AND id_articolo = ?",
    rows.filter(({ id_articolo }) => known.has(id_articolo)).map(({ cod_art, descr_art, id_articolo }) => [cod_art, descr_art, company, id_articolo]));
  await insert(db, 'articoli', rows.filter(({ id_articolo }) => !known.has(id_articolo)));
}

async function storeBeds(db: Sql, quotas: readonly Element[]): Promise<void> {
  const rows = lastOfEach(bedsOf(quotas), ({ id_articolo, cod_ditta, um_a }) => [id_articolo, cod_ditta, um_a].join());
  await db.runMany('DELETE FROM art_conv_um WHERE id_articolo = ? AND cod_ditta IS ? AND um_a = ?',
    rows.map(({ id_articolo, cod_ditta, um_a }) => [id_articolo!, cod_ditta!, um_a!]));
  await insert(db, 'art_conv_um', rows);
}

async function storeClasses(db: Sql, company: number, suites: readonly Element[]): Promise<void> {
  const rows = suites.flatMap(({ ir, cs = [] }) => lastOfEach(cs, ({ ct }) => ct).map(({ c, d, ct }) =>
    ({ id_oggetto: String(ir), id_az_mrv: company, area: 'art', cod_cls: ct, codice: c, descrizione: d })));
  await db.run(sql`
    DELETE FROM attributi WHERE id_az_mrv = ${company} AND area = 'art'
    AND id_oggetto IN ${oneOf(suites.map(({ ir }) => ir!))} AND cod_cls IN ${oneOf([...new Set(rows.map(({ cod_cls }) => cod_cls))])}`);
  await insert(db, 'attributi', rows);
}

/** The members of a payment term, in the order of the columns. */
const termMembers = ['cp', 'pr', 'ctp', 'tds', 'gm', 'sas', 'sab', 'svi', 'cca', 'cct', 'ngs', 'pis', 'dtp'];

/** Replaces the terms of the payment codes that are in the catalogue. */
async function storeTerms(db: Sql, elements: readonly Element[]): Promise<void> {
  const terms = lastOfEach(elements.flatMap(({ paga_scad = [] }) => paga_scad), ({ cp, pr }) => `${cp} ${pr}`);
  await db.run(sql`DELETE FROM pagamenti_scad WHERE cod_pag IN ${oneOf(terms.map(({ cp }) => cp!))}`);
  await db.runMany(`
    INSERT INTO pagamenti_scad (
      cod_pag, prog, cod_tipo_pag, tp_d_scadenza, giorno_mese, sn_add_spese, sn_add_bolli, sn_vista, cod_causale, cod_cat_cont2, n_giorni_scad, peso_imp_scad,
      des_tipo_pag) VALUES (${termMembers.map(() => '?').join()})`, terms.map((term) => termMembers.map((member) => term[member] ?? null)));
}

async function storeWeights(db: Sql, elements: readonly Element[]): Promise<void> {
  const weights = lastOfEach(elements.flatMap(({ pesi = [] }) => pesi), ({ cs }) => cs);
  await db.run(sql`DELETE FROM per_hlv_pesi_molt WHERE cod_str IN ${oneOf(weights.map(({ cs }) => cs))}`);
  await db.runMany('INSERT INTO per_hlv_pesi_molt (cod_str, peso) VALUES (?, ?)', weights.map(({ cs, pm }) => [cs, pm]));
}
