import { expect, test } from 'vitest';
import { createIndexes, indexes, nameOf } from './indexes.ts';
import { memoryDatabase } from './memory.ts';
import { sql } from './sql.ts';

/** The conditions of the app's queries and deletions. Each line is the reason for an index. */
const queries = `
  SELECT id FROM anasog WHERE id_az_mrv = 1 AND (rag_soc_ric LIKE '%a%' OR cod_sog LIKE '%a%') ORDER BY rag_soc_ric, cod_sog, id LIMIT 50
  SELECT * FROM vsg_contatti WHERE manager_id_json_sog = '7'
  SELECT * FROM vsg_art_alt alt JOIN art_alt USING (id_articolo, id_az_mrv)
  DELETE FROM art_alt WHERE id_articolo = '7' AND id_az_mrv = 1
  SELECT * FROM art_alt WHERE id_az_mrv = 1 AND cod_alternativo = '80012345'
  DELETE FROM art_colori WHERE id_articolo = '7' AND id_az_mrv = 1
  SELECT * FROM articoli a LEFT JOIN art_conv_um u ON u.id_articolo = a.id_articolo AND u.um_da = a.um_v AND u.um_a = a.um2_v AND u.cod_ditta = '01'
  DELETE FROM art_tp_dec WHERE id_articolo = '7'
  DELETE FROM art_tp_dec_col WHERE id_articolo = '7' AND id_colore = '5'
  SELECT * FROM vsg_cataloghi_art WHERE id_catalogo = 7 AND id_az_mrv = 1
  SELECT * FROM vsg_articoli WHERE id_az_mrv = 1 AND cod_art = 'A7'
  SELECT id FROM articoli WHERE id_az_mrv = 1 AND visibile_sn = 'S' AND cod_art || descr_art LIKE '%a%' ORDER BY descr_art, id LIMIT 30
  SELECT id FROM articoli WHERE id_az_mrv = 1 AND visibile_sn = 'S' AND cod_art || descr_art LIKE '%a%' ORDER BY cod_art, id LIMIT 30
  SELECT id_oggetto FROM attributi WHERE area = 'art' AND id_az_mrv = 1 AND cod_cls = 'LINE' AND codice = '7'
  SELECT * FROM attributi WHERE id_az_mrv = 1 AND area = 'art' AND id_oggetto = '7' AND cod_cls IN ('LINE', 'SIZE')
  DELETE FROM cat_art_r WHERE id_cat_art_t = '7'
  DELETE FROM cat_sog_r WHERE id_cat_sog_t = '7'
  DELETE FROM catalogo_art WHERE id_padre = 7
  SELECT valore FROM cfg_prop WHERE codice = 'DECPR' AND id_az_mrv = 1
  SELECT * FROM cfg_tab WHERE id_cfg_tab_def = 'OPER' AND id_padre = 7
  DELETE FROM cod_pag_ven WHERE id_sogg = 7 AND id_ditta = 1
  SELECT * FROM vsg_art_colori WHERE id_articolo = '7' AND id_az_mrv = 1
  SELECT * FROM confezioni WHERE cod_ditta = '01' AND id_articolo = '7' AND tp_conf = 'Specifica'
  SELECT * FROM destinatari WHERE id_sogg = 7 AND id_ditta = 1
  SELECT * FROM vsg_documenti WHERE id_app = 7
  SELECT id_app FROM vsg_documenti WHERE id_ditta = 1 AND ifnull(id_doc_erp, '') = '' ORDER BY dt_ord DESC, cod_doc, nr_doc_web DESC, id_app DESC LIMIT 60
  SELECT id_app FROM vsg_documenti WHERE id_ditta = 1 AND id_doc_erp <> '' ORDER BY dt_ord DESC, cod_doc DESC, nr_doc_erp DESC, id_app DESC LIMIT 60
  SELECT * FROM documenti WHERE id_ditta = 1 AND id_doc_erp = '7'
  SELECT * FROM documenti WHERE id_ditta = 1 AND id_prosp = 7
  SELECT * FROM documenti WHERE id_ditta = 1 AND id_sogg = '7'
  SELECT * FROM documenti WHERE id_mrv = 7
  SELECT * FROM documenti_all WHERE id_doc_testa = 7
  SELECT max(id_testa_app) FROM documenti_r WHERE id_articolo = '7'
  SELECT * FROM vsg_doc_r_tg WHERE id_testa_app = 7
  SELECT sum(qta) FROM documenti_r WHERE id_testa_app = 7 AND id_articolo = '7'
  DELETE FROM documenti_r WHERE id_testa_mrv = 7
  DELETE FROM impianto_allegati WHERE id_pra_imp_t_app = 7
  DELETE FROM impianto_allegati WHERE id_pra_imp_rag_app = 7
  DELETE FROM impianto_allegati WHERE id_pra_imp_r_app = 7
  DELETE FROM indirizzi_mail_doc WHERE id_mail_doc = 7
  DELETE FROM info_com WHERE id_sogg = 7 AND id_ditta = 1
  SELECT * FROM info_com WHERE idProsp = 7 AND id_ditta = 1
  DELETE FROM iva_divisione WHERE id_sogg = 7 AND id_ditta = 1
  SELECT * FROM listini_art WHERE id_articolo = '7' AND id_az_mrv = 1
  SELECT * FROM listini_art WHERE id_articolo = '7' AND id_az_mrv = 1 AND id_listino = '5'
  SELECT * FROM listini_art WHERE id_soggetto = '7' AND id_articolo = '7' AND id_az_mrv = 1
  DELETE FROM listini_art WHERE id_az_mrv = 1 AND id_listino_app = '7'
  DELETE FROM listini_art WHERE id_az_mrv = 1 AND id_soggetto = '7'
  DELETE FROM mail_doc WHERE id_doc_mrv = 7
  SELECT * FROM magazzino WHERE id_articolo = '7' AND id_az_mrv = 1 AND cod_cont = 'ESI' AND cod_dep = '*'
  SELECT id_contatto FROM pra_contatti WHERE id_pratica = 7
  SELECT * FROM pra_impianti_r WHERE id_pra_imp_t_app = 7
  SELECT * FROM pra_impianti_rag WHERE id_pra_imp_t_app = 7
  SELECT * FROM pratiche_art a LEFT JOIN pra_impianti_r r ON r.id_pra_imp_r = a.id_pratica_imp_r
  SELECT * FROM pratiche_art a LEFT JOIN pra_impianti_rag g ON g.id_pra_imp_r = a.id_pratica_imp_r
  DELETE FROM pra_impianti_rag_commesse WHERE id_pra_imp_rag_app = 7
  SELECT * FROM pra_impianti_t WHERE id_pratica_t = 7
  SELECT * FROM pratica_quest WHERE id_pratica = 7
  DELETE FROM pratica_quest WHERE id_quest_compila = 7
  SELECT * FROM pratiche_art WHERE id_pratica_t = 7
  SELECT * FROM pratiche_art WHERE id_pratica_art = 7
  SELECT r.*, (SELECT count(*) FROM pratiche_art a WHERE a.id_pratica_imp_r = r.id_pra_imp_r) FROM pra_impianti_r r WHERE id_pra_imp_t_app = 7
  SELECT * FROM pratiche_art WHERE rif_id_doc_r = 7
  DELETE FROM pratiche_art_doc WHERE id_pratica_art = 7
  DELETE FROM pratiche_art_matr WHERE id_pratica_art_app = 7
  SELECT * FROM pratiche_doc WHERE id_doc_app = 7
  DELETE FROM pratiche_doc WHERE id_doc_mrv = 7
  DELETE FROM pratiche_doc WHERE id_doc_erp = 7
  SELECT * FROM pratiche_doc WHERE id_pratica_t = 7
  SELECT * FROM pratiche_note WHERE id_pra_r_app = 7
  UPDATE pratiche_note SET tp_mod = NULL WHERE id_pratica_note = 7
  DELETE FROM pratiche_note WHERE id_pratica_r = 7
  SELECT * FROM pratiche_t t LEFT JOIN pratiche_r r ON r.id_pratica_t = t.id_pratica_t AND r.stato IN ('A', 'L') WHERE t.id_ditta = 1
  SELECT * FROM pratiche_t WHERE id_pratica_t = 7
  DELETE FROM pratiche_t_log WHERE id_pra_t_app = 7
  DELETE FROM quest_compila_all WHERE id_quest_compila = 7
  DELETE FROM quest_compila_attr WHERE id_quest_compila = 7
  SELECT sum(punteggio) FROM quest_compila_r r JOIN quest_scelte s ON s.id_scelta = r.id_scelta WHERE id_quest_compila = 7
  SELECT * FROM quest_domande d JOIN quest_scelte s ON s.id_domanda = d.id_domanda WHERE id_questionario = 7
  SELECT * FROM scadenze WHERE id_az_mrv = 1 AND id_sogg = '7' ORDER BY ord
  DELETE FROM sco_r_ven WHERE id_sogg = 7 AND id_ditta = 1
  DELETE FROM sco_t_ven WHERE id_sogg = 7 AND id_ditta = 1
  SELECT id_anag FROM sog_age WHERE tp_anag = 'S' AND id_ditta = 1 AND cod_age = '7'
  DELETE FROM sog_age WHERE tp_anag = 'S' AND id_ditta = 1 AND id_anag = '7'
  SELECT * FROM sog_listini WHERE id_az_mrv = 1 AND id_soggetto = '7' AND progressivo <> 0
  SELECT * FROM tab_scm WHERE ditta = 1 AND id_cat_sog_t = '7' AND id_cat_art_t = '7'
  UPDATE tab_scm SET sco1 = 5 WHERE id_tab_scm = '7'`.trim().split('\n');

test('each index is used by a query', async () => {
  const db = await memoryDatabase();
  const plans = await Promise.all(queries.map((query) => db.select<{ detail: string }>({ text: `EXPLAIN QUERY PLAN ${query}`, params: [] })));
  const plan = plans.flat().map(({ detail }) => `${detail} `).join('\n');
  expect(indexes.filter((index) => !plan.includes(`INDEX ${nameOf(index)} `))).toEqual([]);
});

test('a start creates missing indexes and drops outdated ones; if there is nothing to do, it writes nothing', async () => {
  const db = await memoryDatabase();
  const writes = async (): Promise<number> => (await db.select<{ n: number }>(sql`SELECT total_changes() AS n`))[0]!.n;
  const names = () => db.select(sql`SELECT name FROM sqlite_schema WHERE type = 'index' ORDER BY name`);
  const [before, all] = [await writes(), await names()];
  await createIndexes(db);
  expect(await writes()).toBe(before);
  await db.run(sql`DROP INDEX documenti_id_mrv`);
  await db.run(sql`CREATE INDEX documenti_id_ute ON documenti (id_ute)`);
  await createIndexes(db);
  expect(await names()).toEqual(all);
});
