import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { text } from '#base/texts.ts';
import { company } from '#core/company/company.ts';
import { address } from '#core/server/request.ts';
import type { Database } from '#database/database.ts';
import { memoryDatabase } from '#database/memory.ts';
import { sql } from '#database/sql.ts';
import { getDeviceUUID } from '#device/identity.ts';
import { answer } from '../../../backoffice/answer.ts';
import { changeStop } from '../../../backoffice/contacts/visits.ts';
import { serverAddress, type Switch } from '../../../backoffice/switches.ts';
import { logIn } from '../../../test/log-in.ts';
import { giri_syncGiriVisitePerDitta } from './download.ts';
import { dayName, visitDay } from './rules/day.ts';
import { agentsWithRounds, giri_changeVisitato, giri_eliminaVisiteVecchie, roundStops, stopsOf, type Stop } from './stops.ts';

let db: Database;
beforeEach(async () => {
  db = await memoryDatabase();
  company.value = { ...company.value, id: 1 };
});
afterEach(() => {
  vi.useRealTimers();
  delete process.env.TZ;
});

const stored = async () => [
  await db.select(sql`SELECT * FROM giri_t ORDER BY id_giro_t`), await db.select<object>(sql`SELECT * FROM giri_r ORDER BY id_giro_r_sog`),
] as const;

test('the first download brings all rounds, the next ones only changes', async () => {
  await logIn(db);
  await db.run(sql`INSERT INTO giri_t (id_giro_t, id_ditta) VALUES (99, 1), (98, 2)`);
  await db.run(sql`INSERT INTO giri_r (id_giro_r_sog, id_giro_t) VALUES (9900, 99), (9800, 98), (1099, 10)`);
  await giri_syncGiriVisitePerDitta(db, 1);
  const [rounds, stops] = await stored();
  expect(rounds).toMatchObject([{ id_giro_t: 10, id_ditta: 1, cod_agente: 'A01', descrizione: 'Giro di Carlo Bruni' }, {}, {}, { id_giro_t: 98 }]);
  expect(stops).toHaveLength(3 * 56 + 1);

  const since = Date.now() - 1;
  changeStop(getDeviceUUID(), 1000, { tp_log: 'C' });
  changeStop(getDeviceUUID(), 1001, { id_soggetto: '104', id_destinatario: '', ricorrenza: 7 });
  await giri_syncGiriVisitePerDitta(db, 1, since);
  expect(await stored()).toEqual([rounds, stops.slice(1).with(0, expect.objectContaining({ id_soggetto: '104', id_destinatario: null, ricorrenza: '7' }))]);
});

test.each<[Switch, string]>([
  ['refused', 'Richiesta rifiutata'], ['cut-off', text('mob.G_ErroreSconosciuto')],
])('when the server is %s, no round is lost', async (on, reason) => {
  await logIn(db);
  await giri_syncGiriVisitePerDitta(db, 1);
  const before = await stored();
  address.value = serverAddress([on]);
  for (const since of [undefined, 1]) {
    await expect(giri_syncGiriVisitePerDitta(db, 1, since)).rejects.toThrow(`${text('mob.G_ImpossibileCaricareDati')} ( GVIS - 0 - ${reason} )`);
  }
  expect(await stored()).toEqual(before);
});

test('rounds stay when their list or that of their stops is missing, and are asked for again; a stop that comes twice is stored once', async () => {
  await logIn(db);
  await giri_syncGiriVisitePerDitta(db, 1);
  const before = await stored();
  address.value = serverAddress(['without=risultato']);
  expect(await giri_syncGiriVisitePerDitta(db, 1)).toBe('again');
  const onlyRounds = async (_: string, { body }: { body: string }) => Response.json({ giro_vis: body.includes('"prope":"S"') ? { risultato: [10, 11, 12] } : {} });
  vi.stubGlobal('fetch', onlyRounds);
  expect(await giri_syncGiriVisitePerDitta(db, 1)).toBe('again');
  expect(await stored()).toEqual(before);
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    const { giro_vis: { testa, risultato } } = await (await answer(new Request(url, init))).json() as { giro_vis: { testa: object; risultato: object[] } };
    return Response.json({ giro_vis: { testa, risultato: [...risultato, ...risultato] } });
  });
  address.value = serverAddress();
  await giri_syncGiriVisitePerDitta(db, 1);
  expect(await stored()).toEqual(before);
});

/** Sets the clock of the device, in a time zone. */
function at(zone: string, time: string): void {
  process.env.TZ = zone;
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(time) });
}

/** Two companies with customers 104 and 105 and an agent A1. In the first company the agent visits on Monday (1) the customer 104, its consignee, the customer 105 and an unknown one. */
async function plan(): Promise<void> {
  for (const ditta of [1, 2]) {
    await db.runMany(`INSERT INTO anasog (tipo, id_az_mrv, id_sogg, rag_soc_1, rag_soc_ric, indirizzo, localita) VALUES ('S', ?, ?, ?, ?, 'Via Roma 1', 'Pisa')`,
      [[ditta, '104', `Bianchi ${ditta}`, `BIANCHI ${ditta}`], [ditta, '105', `Neri ${ditta}`, `NERI ${ditta}`]]);
    await db.run(sql`INSERT INTO agenti (id_ditta, codice, ragsoc) VALUES (${ditta}, 'A1', ${`Carlo ${ditta}`}), (${ditta}, 'A2', 'Paola')`);
    await db.run(sql`INSERT INTO giri_t (id_giro_t, id_ditta, cod_agente) VALUES (${ditta}, ${ditta}, 'A1')`);
    await db.run(sql`
      INSERT INTO destinatari (id_destinatario, id_ditta, id_sogg, ragsoc_1, ragsoc_2, indirizzo, localita, cod_spedizione)
      VALUES (1041, ${ditta}, 104, 'Cantiere', NULL, 'Via Nuova 2', 'Lucca', 'D1')`);
  }
  await db.runMany('INSERT INTO giri_r (id_giro_r_sog, id_giro_t, ricorrenza, ordinamento, id_soggetto, id_destinatario) VALUES (?, ?, ?, ?, ?, ?)', [
    [1, 1, '1', 3, '104', null], [2, 1, '1', 2, '104', '1041'], [3, 1, '1', 1, '105', ''], [4, 1, '1', 4, '999', null], [5, 1, '7', 1, '104', null],
    [6, 1, '1', 5, '105', '77'], [7, 2, '1', 1, '104', '1041'],
  ]);
}
const monday = { agent: 'A1', day: '1', visited: 'N' } as const;
const names = (stops: readonly Stop[]) => stops.map(({ rag_soc_1, rag_dest }) => rag_dest ?? rag_soc_1);

test('a round lists the customers in the order of their visits, page by page', async () => {
  await plan();
  const unknown = `(${text('mob.G_DestSconosciuto')})`;
  const stops = await roundStops(db, monday);
  expect(names(stops)).toEqual(['Neri 1', 'Cantiere', 'Bianchi 1', unknown]);
  expect(stops).toMatchObject([
    { id_destinatario: null, cod_dest: null, indirizzo: 'Via Roma 1', codice: 'A1', ragsoc: 'Carlo 1' },
    { id_destinatario: '1041', cod_dest: 'D1', indirizzo: 'Via Nuova 2', localita: 'Lucca', id_sogg: '104' }, {},
    { cod_dest: unknown, indirizzo: null, localita: null },
  ]);
  expect(new Set(stops.map(({ id }) => id)).size).toBe(4);
  expect([...names(await roundStops(db, monday, 0, 3)), ...names(await roundStops(db, monday, 3, 3))]).toEqual(names(stops));
  expect(names(await roundStops(db, { ...monday, day: '7' }))).toEqual(['Bianchi 1']);
  expect(await agentsWithRounds(db)).toEqual([{ codice: 'A1', ragsoc: 'Carlo 1' }]);
});

test.each([
  ['Europe/Rome', '2026-12-20T23:30:00Z', 'half past midnight in Italy'],
  ['America/New_York', '2026-12-22T03:00:00Z', 'ten in the evening west of Greenwich'],
])('%s: on Monday the visits are of Monday and stay marked until it is over', async (zone, time) => {
  await plan();
  at(zone, time);
  const [first, second] = await roundStops(db, monday);
  expect(first!.prossima_data_mill).toBe(Date.UTC(2026, 11, 21));
  await giri_changeVisitato(db, second!, true);
  await giri_changeVisitato(db, first!, true);
  await giri_changeVisitato(db, first!, false);
  await giri_eliminaVisiteVecchie(db);
  expect(names(await roundStops(db, monday))).not.toContain('Cantiere');
  expect((await roundStops(db, { ...monday, visited: 'S' })).map(({ selezionato }) => selezionato)).toEqual([null, 1, null, null]);
  company.value = { ...company.value, id: 2 };
  expect(names(await roundStops(db, monday))).toEqual(['Cantiere']);
  company.value = { ...company.value, id: 1 };
  vi.setSystemTime(Date.parse(time) + 86_400_000);
  expect((await roundStops(db, monday))[0]!.prossima_data_mill).toBe(Date.UTC(2026, 11, 28));
});

test('a start with the clock a year ahead deletes no mark of today; old marks are deleted in time', async () => {
  await plan();
  at('Europe/Rome', '2026-12-21T10:00:00Z');
  await db.runMany('INSERT INTO visitati (id_soggetto, dt_visita, id_ditta) VALUES (?, ?, 1)', Array.from({ length: 600 }, (_, i) => [i, Date.UTC(2026, 10, 2)]));
  await giri_changeVisitato(db, (await roundStops(db, monday))[0]!, true);
  const count = async () => (await db.select(sql`SELECT id_soggetto FROM visitati`)).length;
  vi.setSystemTime(Date.UTC(2027, 11, 21));
  await giri_eliminaVisiteVecchie(db);
  expect(await count()).toBe(500);
  vi.setSystemTime(Date.UTC(2026, 11, 21, 11));
  expect(names(await roundStops(db, monday))).not.toContain('Neri 1');
});

test('the visits to a customer are sorted by place and day, also across the end of a month', async () => {
  await plan();
  at('Europe/Rome', '2026-12-30T10:00:00Z');
  const days = (stops: readonly Stop[]) => stops.map(({ rag_dest, prossima_data_mill }) => [rag_dest, new Date(prossima_data_mill).toISOString().slice(0, 10)]);
  expect(days(await stopsOf(db, '104'))).toEqual([[null, '2027-01-03'], [null, '2027-01-04'], ['Cantiere', '2027-01-04']]);
  expect(days(await stopsOf(db, '104', '1041'))).toEqual([['Cantiere', '2027-01-04']]);
});

test('a visit is on its day also where the clocks change at midnight', () => {
  at('Asia/Beirut', '2026-03-29T10:00:00Z');
  expect(dayName(visitDay(new Date()))).toBe('domenica 29 marzo 2026');
});
