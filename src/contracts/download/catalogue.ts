// Stores the catalogue of quotas. Their suites are ordinary articles, which the download of the articles stores, too.
import { removeArticles } from '#articles/download/store.ts';
import { Failure } from '#base/failure.ts';
import { lastOfEach } from '#base/last-of-each.ts';
import { text } from '#base/texts.ts';
import { cut } from '#core/server/blocks.ts';
import { readSent } from '#core/server/unreadable.ts';
import type { Sql } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import { oneOf, sql } from '#database/sql.ts';
import { counted } from '#ui/progress-bars.ts';
import { bedsOf, catalogue, isFull, quotaRow, type PaymentTerm, type QuotaRecord } from '../rules/catalogue.ts';

const BLOCK = 1000;

/** Replaces the quotas of a company by those in a file of the server. The old catalogue stays if anything fails. The result is "again" if the file has changes only. */
export async function importCatalogue(db: Sql, company: number, sent: unknown): Promise<void | 'again'> {
  const elements = readSent(catalogue, sent, 'holval.json')?.conthv ?? [];
  if (elements.length === 0) throw new Failure(`${text('mob.G_ImpossibileCaricareDati')} (COD1)`);
  const quotas = elements.flatMap(({ quota }) => quota ?? []);
  const entries = lastOfEach(quotas, ({ ir, ip }) => `${ir} ${ip}`);
  const suites = lastOfEach(quotas.filter(({ ca }) => ca), ({ ir }) => ir);
  const classes = isFull(elements) ? suites : [];
  await counted('mob.G_Contratti', entries.length + suites.length + classes.length, (done) => db.transaction(async (db) => {
    const inBlocks = async <T>(items: readonly T[], store: (block: readonly T[]) => Promise<unknown>): Promise<void> => {
      for (const block of cut(items, BLOCK)) {
        await store(block);
        done(block.length);
      }
    };
    if (isFull(elements)) await removeOthers(db, company, quotas);
    await storeTerms(db, elements.flatMap(({ paga_scad = [] }) => paga_scad));
    const weights = lastOfEach(elements.flatMap(({ pesi = [] }) => pesi), ({ cs }) => cs);
    await db.run(sql`DELETE FROM per_hlv_pesi_molt WHERE cod_str IN ${oneOf(weights.map(({ cs }) => cs))}`);
    await insert(db, 'per_hlv_pesi_molt', weights.map(({ cs, pm }) => ({ cod_str: cs, peso: pm })));
    await db.run(sql`DELETE FROM per_hlv_holval`); // a file with changes only replaces all quotas, too
    await inBlocks(entries, (block) => insert(db, 'per_hlv_holval', block.map(quotaRow)));
    await inBlocks(suites, (block) => storeSuites(db, company, block));
    await storeBeds(db, quotas);
    await inBlocks(classes, (block) => storeClasses(db, company, block));
  }));
  return isFull(elements) ? undefined : 'again';
}

/** Removes the suites of the last catalogue that are not in this one, its weights and its payment terms. */
async function removeOthers(db: Sql, company: number, quotas: readonly QuotaRecord[]): Promise<void> {
  const gone = await db.select<{ id: string }>(sql`
    SELECT DISTINCT id_articolo AS id FROM per_hlv_holval JOIN articoli USING (id_articolo)
    WHERE id_az_mrv = ${company} AND id_articolo NOT IN ${oneOf([...new Set(quotas.map(({ ir }) => ir))])}`);
  await removeArticles(db, company, gone.map(({ id }) => id));
  await db.run(sql`DELETE FROM per_hlv_pesi_molt`);
  await db.run(sql`DELETE FROM pagamenti_scad`);
}

async function storeSuites(db: Sql, company: number, suites: readonly QuotaRecord[]): Promise<void> {
  const rows = suites.map(({ ir, ca }) => {
    const [cod_art = null, descr_art = null] = ca!.split(';', 2);
    return { id_az_mrv: company, id_articolo: ir, cod_art, descr_art, visibile_sn: 'S' };
  });
  const stored = await db.select<{ id: string }>(sql`
    SELECT id_articolo AS id FROM articoli WHERE id_az_mrv = ${company} AND id_articolo IN ${oneOf(rows.map(({ id_articolo }) => id_articolo))}`);
  const known = new Set(stored.map(({ id }) => id));
  await db.runMany("UPDATE articoli SET cod_art = ?, descr_art = ?, visibile_sn = 'S' WHERE id_az_mrv = ? AND id_articolo = ?",
    rows.filter(({ id_articolo }) => known.has(id_articolo)).map(({ cod_art, descr_art, id_articolo }) => [cod_art, descr_art, company, id_articolo]));
  await insert(db, 'articoli', rows.filter(({ id_articolo }) => !known.has(id_articolo)));
}

async function storeBeds(db: Sql, quotas: readonly QuotaRecord[]): Promise<void> {
  const rows = lastOfEach(bedsOf(quotas), ({ id_articolo, cod_ditta, um_a }) => [id_articolo, cod_ditta, um_a].join());
  await db.runMany('DELETE FROM art_conv_um WHERE id_articolo = ? AND cod_ditta IS ? AND um_a = ?',
    rows.map(({ id_articolo, cod_ditta = null, um_a }) => [id_articolo!, cod_ditta, um_a!]));
  await insert(db, 'art_conv_um', rows);
}

async function storeClasses(db: Sql, company: number, suites: readonly QuotaRecord[]): Promise<void> {
  const rows = suites.flatMap(({ ir, cs = [] }) =>
    cs.map(({ c, d = c, ct }) => ({ id_oggetto: ir, id_az_mrv: company, area: 'art', cod_cls: ct, codice: c, descrizione: d })));
  await db.run(sql`
    DELETE FROM attributi WHERE id_az_mrv = ${company} AND area = 'art'
    AND id_oggetto IN ${oneOf(suites.map(({ ir }) => ir))} AND cod_cls IN ${oneOf([...new Set(rows.map(({ cod_cls }) => cod_cls))])}`);
  await insert(db, 'attributi', rows);
}

/** Replaces the terms of the payment codes that are in the catalogue. */
async function storeTerms(db: Sql, sent: readonly PaymentTerm[]): Promise<void> {
  const terms = lastOfEach(sent, ({ cp, pr }) => `${cp} ${pr}`);
  await db.run(sql`DELETE FROM pagamenti_scad WHERE cod_pag IN ${oneOf(terms.map(({ cp }) => cp))}`);
  await insert(db, 'pagamenti_scad', terms.map((term) => ({
    cod_pag: term.cp, prog: term.pr, cod_tipo_pag: term.ctp, tp_d_scadenza: term.tds, giorno_mese: term.gm, sn_add_spese: term.sas, sn_add_bolli: term.sab,
    sn_vista: term.svi, cod_causale: term.cca, cod_cat_cont2: term.cct, n_giorni_scad: term.ngs, peso_imp_scad: term.pis, des_tipo_pag: term.dtp,
  })));
}
