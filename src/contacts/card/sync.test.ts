import { beforeEach, expect, test } from 'vitest';
import { text } from '#base/texts.ts';
import { company } from '#core/company.ts';
import { address } from '#core/request.ts';
import type { Database } from '#database/database.ts';
import { memoryDatabase } from '#database/memory.ts';
import { sql } from '#database/sql.ts';
import { getDeviceUUID } from '#device/identity.ts';
import { sizes } from '../../../backoffice/company.ts';
import { change } from '../../../backoffice/people.ts';
import { serverAddress } from '../../../backoffice/switches.ts';
import { logIn } from '../../../test/log-in.ts';
import { syncContacts } from '../download/contacts.ts';
import { datiSog, idExt_caricaInfoComSogPerId, infoComm } from '../subject.ts';
import { idSO_syncSingolaAnagrafica } from './sync.ts';

let db: Database;
beforeEach(async () => {
  db = await memoryDatabase();
  company.value = { ...company.value, id: 1 };
  await logIn(db);
});

const changeOnServer = (kind: 'S' | 'P' | 'C', id: string, next: Parameters<typeof change>[3]) => change({ uuid: getDeviceUUID(), company: 1, size: sizes.small }, kind, id, next);
const sync = (id: string, kind: 'S' | 'P' = 'S') => idSO_syncSingolaAnagrafica(db, { company: 1, kind, id, terms: true, classes: true });

/** Everything stored of everybody but a customer, as one text. */
const others = async (id: string) => JSON.stringify(await Promise.all([
  db.select(sql`SELECT * FROM anasog WHERE id_sogg <> ${id} AND manager_id_json_sog <> ${id} OR id_az_mrv = 2 ORDER BY id`),
  db.select(sql`SELECT * FROM info_com WHERE id_sogg <> ${id} OR id_ditta = 2 ORDER BY rowid`),
  db.select(sql`SELECT * FROM sog_age WHERE id_anag <> ${id} OR id_ditta = 2 ORDER BY id_anag, cod_age`),
  db.select(sql`SELECT id_ditta, codice, ragsoc FROM agenti ORDER BY id_ditta, codice`),
  db.select(sql`SELECT * FROM attributi WHERE id_oggetto <> ${id} OR id_az_mrv = 2 ORDER BY id_cls, codice`),
]));

test('one customer is brought up to date, and nobody else is touched', async () => {
  await syncContacts(db, 1);
  await syncContacts(db, 2);
  await idExt_caricaInfoComSogPerId(db, '104', 'S');
  const before = await others('104');
  changeOnServer('S', '104', { fields: { fn: 'New name' }, terms: { cdp: 'NEW', blocco: 'N' } });
  changeOnServer('S', '105', { fields: { fn: 'Somebody else' } });
  await sync('104');
  expect(await others('104')).toBe(before);
  expect(datiSog.value?.rag_soc_1).toBe('New name');
  expect(infoComm.value?.cdp).toBe('NEW');
  expect(infoComm.value?.agerif?.length).toBeGreaterThan(0);
});
