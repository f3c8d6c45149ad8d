import type { Sql } from '../database.ts';
import { importaAgenti } from '../flags.ts';
import { sql, type Query } from '../sql.ts';
import { withMails } from './161-mail-addresses.ts';
import { lastSyncs } from './last-syncs.ts';

/** Agents and their subjects. Companies with an address book get them from its files. */
export default async function (db: Sql): Promise<Query[]> {
  importaAgenti.value = (await lastSyncs(db, '_RUBR')).map(({ company }) => String(company));
  return [
    sql`CREATE TABLE pra_contatti (
      id_pra_contatto INTEGER PRIMARY KEY AUTOINCREMENT,
      id_contatto INTEGER,
      id_pratica INTEGER
    )`,
    sql`DROP VIEW IF EXISTS vsg_contatti`,
    withMails(sql`upper(a.tipo)`, sql`, iif(upper(a.tipo) = 'S', a.id_sogg, a.id_qel) AS id_anag`),
    sql`CREATE TABLE agenti (
      id_age INTEGER PRIMARY KEY AUTOINCREMENT,
      id_ditta INTEGER,
      codice VARCHAR(10),
      ragsoc VARCHAR(255)
    )`,
    sql`CREATE TABLE sog_age (
      id_sog_age INTEGER PRIMARY KEY AUTOINCREMENT,
      id_ditta INTEGER,
      id_anag VARCHAR(25),
      tp_anag VARCHAR(1),
      cod_age VARCHAR(10)
    )`,
  ];
}
