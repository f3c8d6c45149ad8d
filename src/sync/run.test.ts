import { beforeEach, expect, test, vi } from 'vitest';
import { text } from '#base/texts.ts';
import { idSca_aggiornaSyncScadAuto } from '#contacts/deadlines/automatic.ts';
import { idS_getDitteUtente } from '#core/company/download.ts';
import { getJsonLastSyncroDate } from '#core/last-sync.ts';
import { address } from '#core/server/request.ts';
import { getSyncRunning } from '#core/synchronising.ts';
import type { Database } from '#database/database.ts';
import { memoryDatabase } from '#database/memory.ts';
import { sql } from '#database/sql.ts';
import { connection } from '#device/network.ts';
import { answer } from '../../backoffice/answer.ts';
import { serverAddress } from '../../backoffice/switches.ts';
import { logIn } from '../../test/log-in.ts';
import { idS_eseguiAziendeSyncAll } from './run.ts';

let db: Database;
/** The calls that the server got: their names, the companies that they are about, and when. */
let calls: { readonly name: string; readonly company: string; readonly time: number }[];
beforeEach(async () => {
  db = await memoryDatabase();
  await logIn(db);
  await idS_getDitteUtente(db);
  calls = [];
  vi.stubGlobal('fetch', (url: string, init?: RequestInit) => {
    const { pathname, searchParams } = new URL(url);
    const { docIn: [{ area = '', aziende = area }] } = JSON.parse(searchParams.get('docIn') ?? init!.body as string);
    calls.push({ name: pathname.split('/').at(-1)!, company: String(aziende), time: Date.now() });
    return answer(new Request(url, init));
  });
});

const synchronised = (): string => Object.keys(getJsonLastSyncroDate()).sort().join(' ');
/** What the areas asked first of each company. */
const asked = (name: string): string[] => [...new Set(calls.filter((call) => call.name === name).map(({ company }) => company))];

test('a run brings the chosen companies, and the next one what has changed since it began', async () => {
  await idS_eseguiAziendeSyncAll(db, [2]);
  expect(synchronised()).toBe('2|_RUBR');
  await idSca_aggiornaSyncScadAuto(db, true);
  await db.run(sql`UPDATE aziende SET syncro = 'N' WHERE id_az_mrv = 2`);
  await idS_eseguiAziendeSyncAll(db, [1, 2]);
  expect(synchronised()).toBe('1|_GIRI 1|_RUBR 1|_SURF 2|_RUBR');
  expect(asked('getDitteUtente')).toEqual(['appver', 'az', 'sog']);
  expect(asked('syncRubrica')).toEqual(['2', '1']); // the second is switched off by now

  const first = calls.find(({ name, company }) => name === 'syncRubrica' && company === '1')!.time;
  const since = getJsonLastSyncroDate()['1|_RUBR'];
  expect(Number(since)).toBeLessThanOrEqual(first);
  calls = [];
  await idS_eseguiAziendeSyncAll(db, [1]);
  expect(asked('syncRubrica')[0]).toBe(`1|${since}`);
});

test('a run that breaks off says where, and the next one completes it', async () => {
  address.value = serverAddress(['cut-off=getGirovisiteSync']);
  await expect(idS_eseguiAziendeSyncAll(db, [1, 2])).rejects.toThrow(`${text('mob.G_ImpossibileCaricareDati')} ( GVIS - 0`);
  expect([synchronised(), getSyncRunning()]).toEqual(['1|_RUBR 2|_RUBR', false]);
  address.value = serverAddress();
  await idS_eseguiAziendeSyncAll(db, [1, 2]);
  expect(synchronised()).toBe('1|_GIRI 1|_RUBR 2|_RUBR');
});

test('there is one run at a time, and none without a network', async () => {
  const running = idS_eseguiAziendeSyncAll(db, [2]);
  await expect(idS_eseguiAziendeSyncAll(db, [2])).rejects.toThrow(text('mob.G_SyncInCorso'));
  await running;
  connection.value = 'none';
  await expect(idS_eseguiAziendeSyncAll(db, [2])).rejects.toThrow(text('mob.G_NoConnAlert'));
  connection.value = 'wifi';
  await idS_eseguiAziendeSyncAll(db, [2]);
});
