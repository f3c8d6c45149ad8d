import { afterEach, expect, test, vi } from 'vitest';
import { dayOf, daysAfter, noonOf } from '#base/dates.ts';
import { settaAziendaDefault } from '#core/company/company.ts';
import { address } from '#core/server/request.ts';
import { answer } from '../../backoffice/answer.ts';
import { serverAddress } from '../../backoffice/switches.ts';
import { newDevice } from '../../test/log-in.ts';
import { newActivity } from './rules/header.ts';
import { newRow } from './rules/row.ts';
import { att_salvaAttivitaR } from './save.ts';
import { att_getAttivitaGiorno, att_getCfgAttivita, att_getDettaglioAttivita } from './server.ts';

afterEach(() => { delete process.env.TZ; });

test.each(['Europe/Athens', 'Asia/Kolkata', 'Europe/London', 'America/New_York'])('in %s an activity is recorded on its day, and found there, although the server is in Italy', async (here) => {
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    process.env.TZ = 'Europe/Rome';
    return answer(new Request(url, init)).finally(() => { process.env.TZ = here; });
  });
  process.env.TZ = here;
  const db = await newDevice();
  await settaAziendaDefault(db, 2);
  const config = await att_getCfgAttivita(db);
  const day = daysAfter(Date.now(), 3);
  const id = await att_salvaAttivitaR(db, { ...newActivity(config, day), tp: 'A' }, newRow(config.cau_rigo![0]!, day, noonOf(day)));
  expect(await att_getAttivitaGiorno(db, day)).toMatchObject([{ id_att_t: id, dt_ini: day }]);
  const [row] = await att_getDettaglioAttivita(db, id!);
  expect(dayOf(row!.dt_ini)).toBe(day);
});

test('a row that has only a duration needs no start', async () => {
  const db = await newDevice();
  address.value = serverAddress(['without=dt_ini']);
  expect(await att_getDettaglioAttivita(db, 3)).toMatchObject([{ sn_lib: 'S', tot_minuti: 30 }]);
});
