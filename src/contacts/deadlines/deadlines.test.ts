import { beforeEach, expect, test, vi } from 'vitest';
import { listOf } from '#base/reading.ts';
import { text } from '#base/texts.ts';
import { syncCompanyArea } from '#core/area.ts';
import { company } from '#core/company/company.ts';
import { idSO_getInfoSyncPuntuale } from '#core/last-sync.ts';
import { address } from '#core/server/request.ts';
import { replaceSettings } from '#core/settings.ts';
import type { Database } from '#database/database.ts';
import { memoryDatabase } from '#database/memory.ts';
import { sql } from '#database/sql.ts';
import { getDeviceUUID } from '#device/identity.ts';
import { payAll } from '../../../backoffice/contacts/deadlines.ts';
import { serverAddress, type Switch } from '../../../backoffice/switches.ts';
import { logIn } from '../../../test/log-in.ts';
import type { Person } from '../person.ts';
import { storePeople } from '../store.ts';
import { idSca_loadScadenze } from '../stored-deadlines.ts';
import { syncedAt } from '../synced.ts';
import { idSca_avviaSyncMirataScad, idSca_syncScadenze } from './download.ts';
import { daysLate } from './rules/days-late.ts';
import { deadlineRecord, deadlineRows, type Deadline, type DeadlineRow } from './rules/rows.ts';

let db: Database;
beforeEach(async () => {
  db = await memoryDatabase();
  company.value = { ...company.value, id: 1 };
});

/** Deadlines as a table: kind, amount, rest, currency, "S" for bank receipts. */
const records = (...rows: readonly (readonly unknown[])[]): readonly Deadline[] =>
  listOf(deadlineRecord)(rows.map(([tt, iss, imr, div = '', rib = 'N'], i) => ({ ids: tt === 'N' ? String(i) : '1', tt, iss, imr, div, rib })), () => {})!;
const shown = (rows: readonly DeadlineRow[]) => rows.map(({ tt, imr, div = '€' }) => [tt, imr, div].join(' '));

test.each([
  ['bank receipts are added to the balance', records(['SZ', '1.800,00', '500,00'], ['N', '100,50', '100,50', '', 'S'], ['N', '200,00', '0,00', '', 'S']),
    ['TT 1.800,00 €', 'SZ 800,50 €', 'RB 300,50 €', 'N 100,50 €', 'N 0,00 €']],
  ['without them the balance stays as it is', records(['SZ', '900,00', '500,00'], ['N', '900,00', '500,00']), ['TT 900,00 €', 'SZ 500,00 €', 'N 500,00 €']],
  ['each currency has its own sums', records(
    ['SZ', '10,00', '10,00'], ['SZ', '7,00', '7,00', 'USD'], ['N', '1.234.567,89', '1,00', 'USD', 'S'], ['N', '0,10', '0,10', '', 'S'], ['N', '0,20', '0,20', '', 'S'],
  ), ['TT 10,00 €', 'SZ 10,30 €', 'RB 0,30 €', 'TT 7,00 USD', 'SZ 1.234.574,89 USD', 'RB 1.234.567,89 USD', 'N 1,00 USD', 'N 0,10 €', 'N 0,20 €']],
  ['amounts may come as numbers, and a deadline for which they cannot be read is left out', records(['SZ', 1800, '500.5'], ['N', '3,00', 'n.d.', '', 'S'], ['N', '1.234', 1234.5, '', 'S']),
    ['TT 1.800,00 €', 'SZ 1.734,50 €', 'RB 1.234,00 €', 'N 1.234,50 €']],
])('%s', (_, sent, expected) => {
  expect(shown(deadlineRows(sent))).toEqual(expected);
});

test('a deadline that comes twice is stored once, as it came last', () => {
  const [balance, before, now] = records(['SZ', '10,00', '10,00'], ['N', '5,00', '5,00', '', 'S'], ['N', '3,00', '3,00', '', 'S']);
  const rows = deadlineRows([balance!, before!, { ...now!, ids: before!.ids! }]);
  expect(shown(rows)).toEqual(['TT 10,00 €', 'SZ 13,00 €', 'RB 3,00 €', 'N 3,00 €']);
});

test.each([
  ['24/12/2026', 0], ['23/12/2026', 0], ['22/12/2026', 1], ['25/12/2026', -1], ['23/10/2026', 61], ['', 0],
])('on 23 December a payment due on %s is %i days late', (due, days) => {
  expect(daysLate(due, new Date(2026, 11, 23, 0, 30))).toBe(days);
});

/** Customers of the first company. */
const know = (count: number) => db.runMany(`
  INSERT INTO anasog (tipo, id_az_mrv, id_sogg, rag_soc_1) VALUES ('S', 1, ?, 'X')`, Array.from({ length: count }, (_, i) => [String(101 + i)]));
const stored = () => db.select<{ id_sogg: string }>(sql`SELECT id_az_mrv, id_sogg, ord, imr FROM scadenze ORDER BY id`);

test('all customers are asked for, 200 at a time; one that paid has no deadlines, one without changes keeps its deadlines', async () => {
  await know(450);
  await logIn(db);
  const fetched = vi.spyOn(globalThis, 'fetch');
  await idSca_syncScadenze(db, 1);
  expect(fetched.mock.calls.map(([, init]) => JSON.parse(init!.body as string).docIn[0].id_sog.length)).toEqual([200, 200, 50]);
  const before = await stored();
  const since = Date.now() - 1;
  payAll(getDeviceUUID(), '105');
  await idSca_syncScadenze(db, 1, since);
  expect(await stored()).toEqual(before.filter(({ id_sogg }) => id_sogg !== '105'));
});

test('a customer without deadlines differs from one whose deadlines were never downloaded', async () => {
  await logIn(db);
  const known = (id_sogg: string) => syncedAt(db, { tipo: 'S', id_az_mrv: 1, id_sogg } as Person, '_SURF').then(Boolean);
  await know(1);
  const seen = [await known('101')];
  await syncCompanyArea(db, { code: '_SURF', run: idSca_syncScadenze }, 1);
  await storePeople(db, [{ ti: 'S', ids: '101', fn: 'There before' }, { ti: 'S', ids: '105', fn: 'New' }], 1);
  seen.push(await known('101'), await known('105'));
  await idSca_avviaSyncMirataScad(db, ['105']);
  expect([...seen, await known('105')]).toEqual([false, true, false, true]);
});

test('a customer that is new on the device gets all its deadlines, however old they are', async () => {
  await logIn(db);
  await know(5);
  await idSca_syncScadenze(db, 1, Date.now());
  expect((await stored()).map(({ id_sogg }) => id_sogg)).toContain('105');
});

test('the deadlines of a single customer can be downloaded; when that fails, the stored ones stay', async () => {
  await logIn(db);
  await idSca_avviaSyncMirataScad(db, ['105']);
  const before = await stored();
  expect(before.length).toBeGreaterThan(5);
  expect(await idSO_getInfoSyncPuntuale(db)).toMatchObject([{ area: '_SURF', tp_object: 'SOG_S', id_object: '105', id_ditta: 1 }]);
  for (const [on, reason] of [['refused', 'Richiesta rifiutata'], ['cut-off', text('mob.G_ErroreSconosciuto')]] as const) {
    address.value = serverAddress([`${on}=getScadenze` satisfies Switch]);
    await expect(idSca_avviaSyncMirataScad(db, ['105'])).rejects.toThrow(`${text('mob.G_ImpossibileCaricareDati')} ( SCA 3 - ${reason} )`);
  }
  expect(await stored()).toEqual(before);
});

test('late payments of certain kinds do not block the customer', async () => {
  await replaceSettings(db, { PECSC: ' CONT ,, RB' }, 1);
  await db.run(sql`
    INSERT INTO scadenze (id_az_mrv, id_sogg, pag, ord) VALUES (1, '105', 'RB', 4), (1, '105', '', 4), (1, '105', 'CONT', 0), (1, '105', 'BB', 4), (2, '105', 'RB', 4)`);
  const rows = await idSca_loadScadenze(db, '105', 1);
  expect(rows.map(({ pag, sca_bloc }) => [pag, sca_bloc])).toEqual([['CONT', 'N'], ['RB', 'N'], ['', 'S'], ['BB', 'S']]);
});
