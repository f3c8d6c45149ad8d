import { beforeEach, expect, test } from 'vitest';
import type { Database } from '#database/database.ts';
import { memoryDatabase } from '#database/memory.ts';
import { sql } from '#database/sql.ts';
import { removePeople } from './remove.ts';

let db: Database;
beforeEach(async () => { db = await memoryDatabase(); });

type Kind = 'S' | 'P';
type Row = Readonly<Record<string, string | number>>;

/** Adds a row to each table that refers to customers or prospects. */
const rowsOf = (kind: Kind, company: number, id: string): Readonly<Record<string, Row>> => ({
  anasog: { tipo: kind, rag_soc_1: 'X', id_az_mrv: company, [kind === 'S' ? 'id_sogg' : 'id_qel']: id },
  indirizzi_mail_rubr: { id_az_mrv: company, [kind === 'S' ? 'id_sogg' : 'id_qel']: id },
  info_com: { id_ditta: company, ...(kind === 'S' ? { id_sogg: id } : { id_sogg: 1, idProsp: id }) },
  object_sincro: { id_ditta: company, area: '_RUBR', tp_object: `SOG_${kind}`, id_object: id },
  sog_age: { id_ditta: company, tp_anag: kind, id_anag: id },
  ...(kind === 'S' && {
    attributi: { id_az_mrv: company, area: 'sog', id_oggetto: id },
    cod_pag_ven: { id_ditta: company, id_sogg: id, cod_pagamento: 'RB' },
    destinatari: { id_ditta: company, id_sogg: id, id_destinatario: 1 },
    listini_art: { id_az_mrv: company, id_soggetto: id },
    scadenze: { id_az_mrv: company, id_sogg: id },
    sog_listini: { id_az_mrv: company, id_soggetto: id, id_listino: 1 },
  }),
});

async function store(kind: Kind, company: number, id: string): Promise<void> {
  for (const [table, row] of Object.entries(rowsOf(kind, company, id))) {
    await db.runMany(`INSERT INTO ${table} (${Object.keys(row).join()}) VALUES (${Object.keys(row).map(() => '?').join()})`, [Object.values(row)]);
  }
}

const content = () => Promise.all(Object.keys(rowsOf('S', 1, '')).map((table) => db.select({ text: `SELECT * FROM ${table}`, params: [] })));

test.each<[Kind, Kind]>([['S', 'P'], ['P', 'S']])('with a person everything that belongs to it is deleted, and nothing of others (%s)', async (kind, other) => {
  await store(kind, 1, '105');
  await store(kind, 2, '104');
  await store(other, 1, '104');
  const before = await content();
  await store(kind, 1, '104');
  expect(await removePeople(db, 1, kind, ['104'])).toEqual([]);
  expect(await content()).toEqual(before);
});

test('the price lists of a deleted customer stay when a prospect uses them', async () => {
  await store('S', 1, '1');
  await store('P', 1, '71');
  await removePeople(db, 1, 'S', ['1']);
  expect(await db.select(sql`SELECT id_soggetto FROM sog_listini`)).toEqual([{ id_soggetto: '1' }]);
});
