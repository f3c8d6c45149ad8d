import { sql } from '../sql.ts';
import { downloadAgain } from './last-syncs.ts';

/** Spare parts, labour and travel of a case. */
export default [
  sql`ALTER TABLE articoli ADD COLUMN sn_magazzino VARCHAR(1)`,
  sql`ALTER TABLE articoli ADD COLUMN sn_matricole VARCHAR(1)`,
  downloadAgain('_ARTI'),
  sql`CREATE TABLE pratiche_art (
    id_pratica_art_app INTEGER PRIMARY KEY AUTOINCREMENT NOT NULL,
    id_pratica_art INTEGER,
    id_articolo INTEGER NOT NULL,
    id_pratica_imp_r INTEGER NULL,
    data_operazione INTEGER,
    imp_netto_rigo FLOAT,
    um VARCHAR(50),
    qta INTEGER,
    tot_costo_standard FLOAT,
    tipo_rigo VARCHAR(10),
    costo_unitario VARCHAR(50),
    importo FLOAT,
    des_sconto VARCHAR(100),
    p1 FLOAT,
    p2 FLOAT,
    p3 FLOAT,
    p4 FLOAT,
    p5 FLOAT,
    p6 FLOAT,
    id_utente INTEGER,
    id_iva INTEGER,
    cod_deposito VARCHAR(100),
    note_pub VARCHAR(1000),
    note VARCHAR(1000),
    tot_ricambi FLOAT
  )`,
  sql`ALTER TABLE tab_scm ADD COLUMN id_listino_base INTEGER`,
  downloadAgain('_LIST'),
];
