import { sql } from '../sql.ts';
import { vsgDocR } from './177-six-discounts.ts';
import { downloadAgain } from './last-syncs.ts';
import { rebuild } from './rebuild.ts';

/** A colour can be ordered in every season. An article without colours still has its seasons. */
export default [
  sql`DROP VIEW IF EXISTS vsg_art_colori`,
  sql`DROP VIEW IF EXISTS vsg_doc_r`,
  ...rebuild(sql`art_colori`, sql`
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    id_articolo VARCHAR(25) NOT NULL,
    cod_esercizio VARCHAR(10) NOT NULL,
    id_colore VARCHAR(20),
    id_az_mrv INTEGER NOT NULL,
    var_col VARCHAR(20),
    sn_sempre_ord VARCHAR(1)`, sql`id_articolo, cod_esercizio, id_colore, id_az_mrv, var_col`),
  downloadAgain('_ARTI'),
  sql`ALTER TABLE magazzino ADD COLUMN dt_inizio INTEGER`,
  sql`CREATE VIEW vsg_art_colori AS
    SELECT aco.id_articolo, aco.id_colore, aco.cod_esercizio, aco.id_az_mrv, aco.var_col, aco.sn_sempre_ord, col.des_colore, col.cod_colore
    FROM art_colori aco JOIN colori col ON col.id_colore = aco.id_colore AND col.id_az_mrv = aco.id_az_mrv`,
  vsgDocR,
];
