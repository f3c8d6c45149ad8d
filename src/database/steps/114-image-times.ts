import { keys } from '#base/keys.ts';
import type { Sql } from '../database.ts';
import { imageDate } from '../flags.ts';
import { sql, type Query } from '../sql.ts';
import { vsgDocR } from './113-stock.ts';
import { lastSyncs } from './last-syncs.ts';

const imageDates = () => [...keys.keys()].filter((key) => key.startsWith('DataImg_'))
  .map((key) => parseInt(key.slice('DataImg_'.length))).map((company) => ({ company, time: imageDate(company).value }));

/** Images become a separate area. Its first time is that of the articles. */
export default async function (db: Sql): Promise<Query[]> {
  const syncs = [...imageDates(), ...await lastSyncs(db, '_ARTI')];
  return [
    sql`DROP VIEW IF EXISTS vsg_doc_r`,
    vsgDocR,
    ...syncs.map(({ company, time }) => sql`
      INSERT INTO cfg_prop (codice, valore, id_az_mrv, ambiente, whenlog) VALUES ('LSYNC', ${`${time}|_IMAG`}, ${company}, 'P', ${Date.now()})`),
  ];
}

export async function after(): Promise<void> {
  for (const { company } of imageDates()) imageDate(company).value = 0;
}
