import type { Sql } from '../database.ts';
import { forzaSyncRubr } from '../flags.ts';
import { sql, type Query } from '../sql.ts';
import { vsgContatti } from './118-document-lists.ts';
import { vsgDocumentiErp } from './120-row-states.ts';
import { vsgDocumenti } from './128-text-ids.ts';
import { lastSyncs } from './last-syncs.ts';
import { rebuild } from './rebuild.ts';

export const contacts = sql`a1.id, a1.rag_soc_1, a1.rag_soc_2, a1.tel, a1.tel2, a1.cell, a1.email, a1.email2`;
export const details = sql`
  a1.localita, a1.indirizzo, a1.provincia, a1.nazione, a1.mansione, a1.carica, a1.tipo, a1.id_qel, a1.id_sogg, a1.id_json, a1.manager_id_json,
  a1.manager_id_json_sog, a1.id_az_mrv, a1.ambiente, a1.piva, a1.cod_sog, a1.tp_sog, a1.attivo_sn,
  CAST(CASE
    WHEN trim(a1.rag_soc_2) IN ('--', '') AND trim(a1.rag_soc_1) NOT IN ('--', '') THEN trim(upper(a1.rag_soc_1))
    WHEN trim(a1.rag_soc_1) IN ('--', '') AND trim(a1.rag_soc_2) NOT IN ('--', '') THEN trim(upper(a1.rag_soc_2))
    WHEN trim(a1.rag_soc_1) IN ('--', '') THEN NULL
    WHEN a1.tipo IN ('C', 'U') THEN trim(upper(a1.rag_soc_2) || ' ' || a1.rag_soc_1)
    WHEN a1.tipo IS NOT NULL THEN trim(upper(a1.rag_soc_1) || ' ' || a1.rag_soc_2)
  END AS TEXT) AS rag_soc_ric,
  CAST(CASE
    WHEN a1.tipo = 'C' AND a1.manager_id_json = 0 THEN (SELECT rag_soc_1 FROM anasog s WHERE s.id_sogg = a1.manager_id_json_sog)
    WHEN a1.tipo = 'C' AND a1.manager_id_json_sog = '0' THEN (SELECT rag_soc_1 FROM anasog p WHERE p.id_qel = a1.manager_id_json AND p.tipo = 'P')
    WHEN a1.tipo <> 'C' THEN ''
  END AS TEXT) AS manager_name,
  a1.cod_fisc, a1.iban, a1.whenlog_mrv, a1.whenlog`;

/** Removes the columns that the view of the address book computes. The companies with an address book download it in full. */
export default async function (db: Sql): Promise<Query[]> {
  forzaSyncRubr.value = (await lastSyncs(db, '_RUBR')).map(({ company }) => String(company));
  return [
    sql`DROP VIEW IF EXISTS vsg_anasog`,
    sql`DROP VIEW IF EXISTS vsg_contatti`,
    sql`DROP VIEW IF EXISTS vsg_documenti_erp`,
    sql`DROP VIEW IF EXISTS vsg_documenti`,
    ...rebuild(sql`anasog`, sql`
      id INTEGER PRIMARY KEY AUTOINCREMENT,
      rag_soc_1 VARCHAR(255) NOT NULL,
      rag_soc_2 VARCHAR(255),
      tel VARCHAR(255),
      tel2 VARCHAR(255),
      cell VARCHAR(255),
      email VARCHAR(255),
      email2 VARCHAR(255),
      localita VARCHAR(255),
      indirizzo VARCHAR(255),
      provincia VARCHAR(255),
      nazione VARCHAR(20),
      mansione VARCHAR(300),
      tipo VARCHAR(1),
      id_qel INTEGER,
      id_sogg VARCHAR(25),
      id_json INTEGER,
      manager_id_json INTEGER,
      manager_id_json_sog VARCHAR(25),
      id_az_mrv INTEGER,
      ambiente VARCHAR(1) NULL,
      piva VARCHAR(25),
      cod_sog VARCHAR(10),
      tp_sog VARCHAR(3),
      attivo_sn VARCHAR(1),
      carica VARCHAR(255),
      cod_fisc VARCHAR(30),
      iban VARCHAR(27),
      whenlog_mrv INT,
      whenlog INT`, sql`
      rag_soc_1, rag_soc_2, tel, tel2, cell, email, email2, localita, indirizzo, provincia, nazione, mansione, tipo, id_qel, id_sogg, id_json,
      manager_id_json, manager_id_json_sog, id_az_mrv, ambiente, piva, cod_sog, tp_sog, attivo_sn, carica`),
    sql`CREATE VIEW IF NOT EXISTS vsg_anasog AS SELECT ${contacts}, ${details} FROM anasog a1`,
    vsgContatti,
    vsgDocumentiErp,
    vsgDocumenti,
    sql`CREATE INDEX tipo ON anasog (tipo)`,
    sql`CREATE INDEX ragsoc ON anasog (rag_soc_1, rag_soc_2)`,
  ];
}
