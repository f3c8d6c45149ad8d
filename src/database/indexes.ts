// Indexes for the queries of the app, in addition to those of the upgrade steps. For each of them there is a query in indexes.test.ts.
import type { Sql } from './database.ts';
import { sql } from './sql.ts';
import { statistics } from './statistics.ts';

export const indexes = [
  'anasog (id_az_mrv, rag_soc_ric, cod_sog)',
  'anasog (manager_id_json_sog)',
  'art_alt (id_articolo, id_az_mrv)',
  'art_alt (id_az_mrv, cod_alternativo)',
  'art_colori (id_articolo, id_az_mrv)',
  'art_conv_um (cod_ditta, id_articolo)',
  'art_tp_dec (id_articolo)',
  'art_tp_dec_col (id_articolo, id_colore)',
  'articoli (id_articolo, id_az_mrv, visibile_sn, descr_art, cod_art)', // all that sorting the articles of a catalogue's node needs
  'articoli (id_az_mrv, cod_art, visibile_sn, descr_art)',
  'articoli (id_az_mrv, visibile_sn, descr_art, cod_art)',
  'attributi (id_az_mrv, area, cod_cls, codice)', // never (area, cod_cls, …): SQLite would use it for the quotas of the contracts, which would take minutes
  'attributi (id_oggetto, cod_cls, area, id_az_mrv)',
  'cat_art_r (id_cat_art_t)',
  'cat_sog_r (id_cat_sog_t)',
  'catalogo_art (id_catalogo, id_articolo)',
  'catalogo_art (id_padre, id_articolo)',
  'cfg_prop (codice, id_az_mrv)',
  'cfg_tab (id_cfg_tab_def, id_padre)',
  'cod_pag_ven (id_sogg, id_ditta)',
  'colori (id_colore, id_az_mrv)',
  'confezioni (cod_ditta, id_articolo)',
  'destinatari (id_sogg, id_ditta)',
  'documenti (id_ditta, dt_ord DESC, cod_doc DESC)',
  'documenti (id_ditta, dt_ord DESC, cod_doc)',
  'documenti (id_ditta, id_doc_erp)',
  'documenti (id_ditta, id_prosp)',
  'documenti (id_ditta, id_sogg)',
  'documenti (id_mrv)',
  'documenti_all (id_doc_testa)',
  'documenti_r (id_articolo)',
  'documenti_r (id_testa_app, id_articolo)',
  'documenti_r (id_testa_mrv)',
  'documenti_r_tg (id_rigo_app)',
  'impianto_allegati (id_pra_imp_r_app)',
  'impianto_allegati (id_pra_imp_rag_app)',
  'impianto_allegati (id_pra_imp_t_app)',
  'indirizzi_mail_doc (id_mail_doc)',
  'info_com (id_sogg, id_ditta)',
  'info_com (idProsp)',
  'iva_divisione (id_sogg, id_ditta)',
  'listini_art (id_articolo, id_az_mrv, id_listino)',
  'listini_art (id_az_mrv, id_listino_app)',
  'listini_art (id_soggetto, id_articolo, id_az_mrv) WHERE id_soggetto IS NOT NULL', // most prices don't belong to a customer
  'magazzino (id_articolo, id_az_mrv)',
  'mail_doc (id_doc_app)',
  'mail_doc (id_doc_mrv)',
  'pra_contatti (id_pratica)',
  'pra_impianti_r (id_pra_imp_r)',
  'pra_impianti_r (id_pra_imp_t_app)',
  'pra_impianti_rag (id_pra_imp_r)',
  'pra_impianti_rag (id_pra_imp_t_app)',
  'pra_impianti_rag_commesse (id_pra_imp_rag_app)',
  'pra_impianti_t (id_pratica_t)',
  'pratica_quest (id_pratica)',
  'pratica_quest (id_quest_compila)',
  'pratiche_art (id_pratica_art)',
  'pratiche_art (id_pratica_imp_r)',
  'pratiche_art (id_pratica_t)',
  'pratiche_art (rif_id_doc_r)',
  'pratiche_art_doc (id_pratica_art)',
  'pratiche_art_matr (id_pratica_art_app)',
  'pratiche_doc (id_doc_app)',
  'pratiche_doc (id_doc_erp)',
  'pratiche_doc (id_doc_mrv)',
  'pratiche_doc (id_pratica_t)',
  'pratiche_note (id_pra_r_app)',
  'pratiche_note (id_pratica_note)',
  'pratiche_note (id_pratica_r)',
  'pratiche_r (id_pratica_t)',
  'pratiche_t (id_ditta)',
  'pratiche_t (id_pratica_t)',
  'pratiche_t_log (id_pra_t_app)',
  'quest_compila_all (id_quest_compila)',
  'quest_compila_attr (id_quest_compila)',
  'quest_compila_r (id_quest_compila)',
  'quest_domande (id_questionario)',
  'quest_scelte (id_domanda)',
  'quest_scelte (id_scelta)',
  'scadenze (id_sogg, id_az_mrv)',
  'sco_r_ven (id_sogg, id_ditta)',
  'sco_t_ven (id_sogg, id_ditta)',
  'sog_age (id_ditta, tp_anag, cod_age)',
  'sog_age (id_ditta, tp_anag, id_anag)',
  'sog_listini (id_soggetto, id_az_mrv)',
  'tab_scm (ditta, id_cat_sog_t, id_cat_art_t)',
  'tab_scm (id_tab_scm)',
];

/** The name of an index contains its columns: "documenti_id_ditta_id_sogg". */
export const nameOf = (index: string): string => index.slice(0, index.indexOf(')')).replace(/\W+/g, '_');

/** Creates the indexes, and gives SQLite statistics: without them it assumes that the id of a company finds a single row. Every start calls this. */
export async function createIndexes(db: Sql): Promise<void> {
  const there = await db.select<{ name: string; tbl_name: string }>(sql`
    SELECT name, tbl_name FROM sqlite_schema WHERE type = 'index' AND tbl_name NOT LIKE '%hlv%' -- the contracts take care of their own`);
  const wanted = indexes.map(nameOf);
  const outdated = there.filter(({ name, tbl_name }) => !wanted.includes(name) && name.startsWith(`${tbl_name}_`)
    || name === 'list_art_index'); // an upgrade step creates this one, but it misleads SQLite into reading whole price lists
  const isComplete = wanted.every((index) => there.some(({ name }) => name === index));
  if (isComplete && outdated.length === 0 && await knowsStatistics(db)) return; // reading is faster than writing the same again
  await db.transaction(async (db) => {
    for (const { name } of outdated) await db.run({ text: `DROP INDEX ${name}`, params: [] });
    for (const index of indexes) await db.run({ text: `CREATE INDEX IF NOT EXISTS ${nameOf(index)} ON ${index}`, params: [] });
    await db.run(sql`ANALYZE sqlite_schema`); // creates the table of statistics
    await db.run(sql`DELETE FROM sqlite_stat1`);
    await db.runMany('INSERT INTO sqlite_stat1 (tbl, idx, stat) VALUES (?, ?, ?)', statistics);
    await db.run(sql`ANALYZE sqlite_schema`); // loads the statistics
  });
}

async function knowsStatistics(db: Sql): Promise<boolean> {
  const known = await db.select<object>(sql`SELECT tbl, idx, stat FROM sqlite_stat1 ORDER BY tbl, idx`);
  return JSON.stringify(known.map(Object.values)) === JSON.stringify(statistics);
}
