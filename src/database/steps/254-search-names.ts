import { sql } from '../sql.ts';
import { details, person, searchName } from './200-commercial-files.ts';
import { downloadAgain } from './last-syncs.ts';

const name = sql`ifnull(a.rag_soc_2, '') || ' ' || a.rag_soc_1`;
const titledName = sql`ifnull(nullif(a.titolo, '') || ' ', '') || ${name}`;

/** The name of the customer or prospect that a contact person works for. */
export const managerName = sql`CAST(ifnull(CASE
    WHEN a.tipo = 'C' AND a.manager_id_json = 0 THEN
      (SELECT s.rag_soc_1 FROM anasog s WHERE s.tipo = 'S' AND s.id_az_mrv = a.id_az_mrv AND s.id_sogg = a.manager_id_json_sog)
    WHEN a.tipo = 'C' AND a.manager_id_json_sog = '0' THEN
      (SELECT p.rag_soc_1 FROM anasog p WHERE p.tipo = 'P' AND p.id_az_mrv = a.id_az_mrv AND p.id_qel = a.manager_id_json)
  END, '') AS TEXT) AS manager_name`;

/** The search name is stored, and the address book gets indexes for its queries. */
export default [
  sql`ALTER TABLE anasog ADD COLUMN rag_soc_ric VARCHAR(1000) NULL`,
  sql`UPDATE anasog SET rag_soc_ric = ${searchName}`,
  downloadAgain('_RUBR'), // SQLite has capitals only for plain letters
  sql`CREATE INDEX idAzRagSocRic ON anasog (id_az_mrv, rag_soc_ric)`,
  sql`CREATE INDEX manager ON anasog (manager_id_json, manager_id_json_sog, tipo)`,
  sql`CREATE INDEX id_qel_manag ON anasog (id_qel, tipo)`,
  sql`CREATE INDEX id_sog_manag ON anasog (id_sogg)`,
  sql`CREATE INDEX ragsoc_az ON anasog (rag_soc_1, rag_soc_2, id_az_mrv)`,
  sql`CREATE INDEX id_anag_az ON indirizzi_mail_rubr (id_sogg, id_qel, id_az_mrv)`,
  sql`DROP VIEW IF EXISTS vsg_contatti`,
  sql`DROP VIEW IF EXISTS vsg_anasog`,
  sql`CREATE VIEW vsg_anasog AS SELECT ${person}, note, attivo_sn, ${details}, rag_soc_ric, ${managerName} FROM anasog a`,
  sql`CREATE VIEW vsg_contatti AS
    WITH kind (tipo_dato) AS (VALUES ('0nome'), ('1tel'), ('2cell'), ('3email'))
    SELECT a.id AS id_dato, CAST(0 AS INTEGER) AS tipo, a.manager_id_json, a.manager_id_json_sog, CAST(upper(trim(${name})) AS TEXT) AS nome,
      CAST(CASE tipo_dato WHEN '0nome' THEN ${titledName} WHEN '1tel' THEN a.tel WHEN '2cell' THEN a.cell ELSE a.email END AS TEXT) AS dato,
      CAST(tipo_dato AS TEXT) AS tipo_dato,
      CAST(coalesce(
        (SELECT s.rag_soc_1 FROM anasog s WHERE s.tipo = 'S' AND s.id_az_mrv = a.id_az_mrv AND s.id_sogg = a.manager_id_json_sog),
        (SELECT p.rag_soc_1 FROM anasog p WHERE p.tipo = 'P' AND p.id_az_mrv = a.id_az_mrv AND p.id_qel = a.manager_id_json)
      ) AS TEXT) AS manager_name,
      CAST(iif(ifnull(a.manager_id_json, '') IN (0, '') AND ifnull(a.manager_id_json_sog, '') NOT IN ('0', ''), 'S', 'P') AS TEXT) AS tipo_s,
      CAST(iif(tipo_dato = '0nome', a.carica, NULL) AS TEXT) AS carica, CAST(NULL AS TEXT) AS des_tipo_indirizzo, CAST(NULL AS TEXT) AS nota,
      CAST(a.id_qel AS TEXT) AS id_anag
    FROM anasog a JOIN kind
    WHERE a.tipo = 'C' AND (tipo_dato = '0nome' OR dato <> '')
    UNION
    SELECT a.id, CAST(1 AS INTEGER), a.id_qel, a.id_sogg, CAST(upper(trim(${name})) AS TEXT),
      CAST(CASE tipo_dato
        WHEN '0nome' THEN ${titledName} WHEN '1tel' THEN a.tel WHEN '2cell' THEN a.cell ELSE iif(a.tipo = 'S', m.email, a.email)
      END AS TEXT) AS dato,
      CAST(tipo_dato AS TEXT), NULL, CAST(a.tipo AS TEXT), NULL, m.des_tipo_indirizzo, m.nota, CAST(iif(a.tipo = 'S', a.id_sogg, a.id_qel) AS TEXT)
    FROM anasog a JOIN kind
    LEFT JOIN indirizzi_mail_rubr m ON a.tipo = 'S' AND tipo_dato = '3email'
      AND m.id_sogg = a.id_sogg AND m.id_qel IS a.id_qel AND m.id_az_mrv = a.id_az_mrv
    WHERE a.tipo IN ('S', 'P', 'U') AND (tipo_dato = '0nome' OR dato <> '')`,
];
