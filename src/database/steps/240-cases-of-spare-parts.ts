import { sql } from '../sql.ts';
import { downloadAgain } from './last-syncs.ts';

/** Spare parts have the id of their case, which is that of their component or of its grouping. */
export default [
  sql`ALTER TABLE pra_impianti_r ADD COLUMN id_pra_imp_r INTEGER`,
  downloadAgain('_PRCR'),
  sql`ALTER TABLE pratiche_art ADD COLUMN sn_doc_generato VARCHAR(1) DEFAULT 'N'`,
  sql`ALTER TABLE pratiche_art ADD COLUMN id_pratica_t INTEGER`,
  sql`UPDATE pratiche_art SET id_pratica_t = t.id_pratica_t
    FROM pra_impianti_t t JOIN pra_impianti_r r ON r.id_pra_imp_t_app = t.id_pra_imp_t_app
    WHERE r.id_pra_imp_r = pratiche_art.id_pratica_imp_r`,
  sql`UPDATE pratiche_art SET id_pratica_t = t.id_pratica_t
    FROM pra_impianti_t t JOIN pra_impianti_rag g ON g.id_pra_imp_t_app = t.id_pra_imp_t_app
    WHERE g.id_pra_imp_r = pratiche_art.id_pratica_imp_r`,
  sql`CREATE TABLE IF NOT EXISTS pratiche_art_doc (
    id_pratica_art INTEGER NOT NULL,
    id_pratica_doc INTEGER NOT NULL,
    cod_doc VARCHAR(10),
    nr_doc VARCHAR(10)
  )`,
  sql`ALTER TABLE listini_art ADD COLUMN id_divisione INTEGER`,
  downloadAgain('_LIST'),
  sql`ALTER TABLE documenti ADD COLUMN cod_stato VARCHAR(10)`,
];
