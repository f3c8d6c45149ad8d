import type { Sql } from '../database.ts';
import { moveOldFiles, recordsIn } from '../old-files.ts';
import { sql } from '../sql.ts';
import { article } from './123-article-codes.ts';
import { row } from './177-six-discounts.ts';
import { downloadAgain } from './last-syncs.ts';
import { rebuild } from './rebuild.ts';

const source = sql`documenti_r dr
  LEFT JOIN documenti d ON d.id_app = dr.id_testa_app
  LEFT JOIN articoli art ON art.id_az_mrv = d.id_ditta AND art.id_articolo = dr.id_articolo
  LEFT JOIN colori col ON col.id_az_mrv = art.id_az_mrv AND col.id_colore = dr.id_colore`;

/** Spare parts, labour and travel can be changed on the device. Cases are downloaded again, and price lists are moved from files into a table. */
export default [
  ...rebuild(sql`pratiche_art`, sql`
    id_pratica_art_app INTEGER PRIMARY KEY AUTOINCREMENT NOT NULL,
    id_pratica_art INTEGER,
    id_articolo INTEGER NOT NULL,
    id_pratica_imp_r INTEGER NULL,
    data_operazione INTEGER,
    id_pratica_imp_ope INTEGER,
    imp_netto_rigo FLOAT,
    um VARCHAR(50),
    qta INTEGER,
    tot_costo_standard FLOAT,
    tipo_rigo VARCHAR(10),
    costo_unitario VARCHAR(50),
    importo FLOAT,
    des_sconto VARCHAR(100),
    des_art_sost TEXT,
    ora_inizio INTEGER,
    ora_fine INTEGER,
    sn_garanzia VARCHAR(1) NOT NULL DEFAULT 'N',
    des_deposito VARCHAR(255),
    p1 FLOAT,
    p2 FLOAT,
    p3 FLOAT,
    p4 FLOAT,
    p5 FLOAT,
    p6 FLOAT,
    id_utente INTEGER,
    id_iva INTEGER,
    cod_deposito VARCHAR(100),
    note_pub VARCHAR(500),
    note VARCHAR(500),
    info_1 VARCHAR(50),
    tot_ricambi FLOAT,
    sn_modificato VARCHAR(1) DEFAULT 'N',
    sn_eliminato VARCHAR(1) DEFAULT 'N',
    whenlog INTEGER,
    rif_id_doc_r INTEGER`, sql`
    id_pratica_art_app, id_pratica_art, id_articolo, id_pratica_imp_r, data_operazione, imp_netto_rigo, um, qta, tot_costo_standard, tipo_rigo,
    costo_unitario, importo, des_sconto, des_deposito, p1, p2, p3, p4, p5, p6, id_utente, id_iva, cod_deposito, note_pub, note, tot_ricambi`),
  sql`ALTER TABLE cfg_doc_accordi DROP COLUMN versione`,
  sql`ALTER TABLE pratiche_t ADD COLUMN id_cls1_padre INTEGER`,
  sql`ALTER TABLE pratiche_t ADD COLUMN id_cls2_padre INTEGER`,
  downloadAgain('_PRCR'),
  sql`ALTER TABLE documenti_r ADD COLUMN id_rigo_erp INTEGER`,
  downloadAgain('_DOCU'),
  sql`DROP VIEW vsg_doc_r`,
  sql`DROP VIEW vsg_doc_r_tg`,
  sql`CREATE VIEW vsg_doc_r AS
    SELECT ${row}, ${article},
      (SELECT ac.var_col FROM art_colori ac
        WHERE ac.id_az_mrv = art.id_az_mrv AND ac.id_articolo = dr.id_articolo AND ac.id_colore = dr.id_colore LIMIT 1) AS var_col,
      dr.id_rigo_erp
    FROM ${source}`,
  sql`CREATE VIEW vsg_doc_r_tg AS
    SELECT ${row}, ${article}, dtg.id_r_tg_app, dtg.id_taglia, dtg.qta AS qta_taglia, dr.id_rigo_erp
    FROM ${source} LEFT JOIN documenti_r_tg dtg ON dtg.id_rigo_app = dr.id_rigo_app`,
  sql`CREATE TABLE IF NOT EXISTS listini (
    id_listino INTEGER NOT NULL,
    id_ditta INTEGER NOT NULL,
    cod_listino VARCHAR(100),
    des_listino VARCHAR(255),
    tipo_listino VARCHAR(5),
    sn_iva VARCHAR(1),
    fl_scon VARCHAR(1),
    cod_divisa VARCHAR(255),
    tpum VARCHAR(1)
  )`,
];

export const after = (db: Sql): Promise<void> => moveOldFiles({
  folder: 'Ordini/Listini',
  rows: ({ listino }, name) => recordsIn(listino).map((list) => {
    const [company, id] = name.split('.')[0]!.split('_');
    return [id!, company!, list.cod, list.des, list.tp, list.iva, list.fl_scon, list.div, list.tpum];
  }),
  store: (rows) => db.runMany(`
    INSERT INTO listini SELECT ?1, ?2, ?3, ?4, ?5, ?6, ?7, ?8, ?9 WHERE NOT EXISTS (SELECT 1 FROM listini WHERE id_listino = ?1 AND id_ditta = ?2)`, rows),
});
