import { sql, type Query } from '../sql.ts';
import { contacts, details } from './134-address-book.ts';

interface Contacts { readonly tipo?: Query; readonly mail?: Query; readonly mails?: Query; readonly more?: Query }

/** Lists numbers and addresses of people, one in each row. `tipo` reads the kind of a person, `mail` the mail address from `mails`, and `more` adds columns. */
export const vsgContatti = ({ tipo = sql`upper(a.tipo)`, mail = sql`a.email`, mails = sql``, more = sql`` }: Contacts = {}) => sql`
  CREATE VIEW vsg_contatti AS
  WITH kind (tipo_dato) AS (VALUES ('0nome'), ('1tel'), ('2cell'), ('3email'))
  SELECT DISTINCT a.id AS id_dato, ${tipo} <> 'C' AS tipo, iif(${tipo} = 'C', a.manager_id_json, a.id_qel) AS manager_id_json,
    iif(${tipo} = 'C', a.manager_id_json_sog, a.id_sogg) AS manager_id_json_sog, upper(trim(a.rag_soc_2 || ' ' || a.rag_soc_1)) AS nome,
    CASE tipo_dato
      WHEN '0nome' THEN ifnull(nullif(a.titolo, '') || ' ', '') || a.rag_soc_2 || ' ' || a.rag_soc_1
      WHEN '1tel' THEN a.tel WHEN '2cell' THEN a.cell ELSE ${mail}
    END AS dato,
    tipo_dato, ifnull(s.rag_soc_1, p.rag_soc_1) AS manager_name,
    CASE WHEN ${tipo} <> 'C' THEN a.tipo WHEN a.manager_id_json = 0 AND a.manager_id_json_sog <> '0' THEN 'S' ELSE 'P' END AS tipo_s,
    iif(${tipo} = 'C' AND tipo_dato = '0nome', a.carica, NULL) AS carica${more}
  FROM anasog a JOIN kind
  LEFT JOIN anasog s ON ${tipo} = 'C' AND s.tipo = 'S' AND s.id_sogg = a.manager_id_json_sog AND s.id_az_mrv = a.id_az_mrv
  LEFT JOIN anasog p ON ${tipo} = 'C' AND p.tipo = 'P' AND p.id_qel = a.manager_id_json AND p.id_az_mrv = a.id_az_mrv
  ${mails}
  WHERE ${tipo} IN ('C', 'S', 'P', 'U') AND (tipo_dato = '0nome' OR dato <> '')`;

/** A catalogue can have several price lists. Documents note that they were changed, and people have a title. */
export default [
  sql`ALTER TABLE documenti ADD COLUMN modificato_sn VARCHAR(1)`,
  sql`DROP VIEW IF EXISTS vsg_documenti`,
  sql`CREATE VIEW vsg_documenti AS
    SELECT d.*, iif(d.id_mrv IS NULL OR d.modificato_sn = 'S', 'N', 'S') AS inviato_sn,
      s.rag_soc_1 || ' ' || s.rag_soc_2 AS rag_soc, s.cod_sog, s.tipo
    FROM documenti d
    LEFT JOIN anasog s ON s.tipo IN ('P', 'S') AND (ifnull(d.id_prosp, 0) = 0 AND s.id_sogg = d.id_sogg
      OR ifnull(d.id_sogg, '') IN ('', '0') AND s.id_qel = d.id_prosp AND s.id_az_mrv = d.id_ditta)`,
  sql`ALTER TABLE anasog ADD COLUMN titolo VARCHAR(50)`,
  sql`CREATE TABLE catalogo_listini (
    id_padre INTEGER,
    id_az_mrv INTEGER,
    id_listino VARCHAR(10)
  )`,
  sql`INSERT INTO catalogo_listini SELECT id_padre, id_az_mrv, idl FROM catalogo`,
  sql`ALTER TABLE catalogo DROP COLUMN idl`,
  sql`DROP VIEW IF EXISTS vsg_contatti`,
  vsgContatti(),
  sql`DROP VIEW IF EXISTS vsg_anasog`,
  sql`CREATE VIEW vsg_anasog AS SELECT ${contacts}, a1.fax, ${details}, a1.ctsc, a1.cap, a1.dban, a1.modificato, a1.titolo FROM anasog a1`,
];
