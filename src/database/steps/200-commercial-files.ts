import { sql } from '../sql.ts';

const first = sql`nullif(nullif(trim(rag_soc_1), '--'), '')`;
const second = sql`nullif(nullif(trim(rag_soc_2), '--'), '')`;

/** The name by which a person is searched. For contact persons and users it begins with the surname. */
export const searchName = sql`CASE
  WHEN ${second} IS NULL THEN upper(${first})
  WHEN ${first} IS NULL THEN upper(${second})
  WHEN tipo IN ('C', 'U') THEN trim(upper(rag_soc_2) || ' ' || rag_soc_1)
  ELSE trim(upper(rag_soc_1) || ' ' || rag_soc_2)
END`;
export const person = sql`
  id, rag_soc_1, rag_soc_2, tel, tel2, cell, email, email2, fax, localita, indirizzo, provincia, nazione, mansione, carica, tipo, id_qel, id_sogg,
  id_json, manager_id_json, manager_id_json_sog, id_az_mrv, ambiente, piva, cod_sog, tp_sog`;
export const details = sql`cod_fisc, iban, whenlog_mrv, whenlog, ctsc, cap, dban, modificato, titolo`;
export const names = sql`${searchName} AS rag_soc_ric, CASE
    WHEN tipo = 'C' AND manager_id_json = 0 THEN (SELECT rag_soc_1 FROM anasog s WHERE s.id_sogg = anasog.manager_id_json_sog)
    WHEN tipo = 'C' AND manager_id_json_sog = '0' THEN (SELECT rag_soc_1 FROM anasog p WHERE p.id_qel = anasog.manager_id_json AND p.tipo = 'P')
    WHEN tipo <> 'C' THEN ''
  END AS manager_name`;

/** Moves the terms and consignees of subjects from files into tables. */
export { moveCommercialFiles as after } from './commercial-files.ts';

export default [
  sql`ALTER TABLE anasog ADD COLUMN note VARCHAR(255)`,
  sql`CREATE INDEX IF NOT EXISTS tp_idaz_ids_idc ON anasog (tipo, id_az_mrv, id_sogg, id_qel)`,
  sql`DROP VIEW IF EXISTS vsg_anasog`,
  sql`CREATE VIEW vsg_anasog AS SELECT ${person}, note, attivo_sn, ${names}, ${details} FROM anasog`,
];
