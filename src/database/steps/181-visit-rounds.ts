import { sql } from '../sql.ts';

/** Visit rounds and their stops. */
export default [
  sql`CREATE TABLE giri_t (
    id_giro_t INTEGER,
    id_ditta INTEGER,
    cod_agente VARCHAR(25),
    descrizione VARCHAR(255)
  )`,
  sql`CREATE TABLE giri_r (
    id_giro_r_sog INTEGER,
    id_giro_r INTEGER,
    id_giro_t INTEGER,
    ricorrenza VARCHAR(1),
    id_soggetto VARCHAR(25),
    id_destinatario VARCHAR(25)
  )`,
];
