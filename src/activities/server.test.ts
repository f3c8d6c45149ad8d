import { afterEach, expect, test, vi } from 'vitest';
import { dateText, dayOf, daysAfter, longMoment, momentAt, noonOf } from '#base/dates.ts';
import { settaAziendaDefault } from '#core/company/company.ts';
import { answer } from '../../backoffice/answer.ts';
import type { Database } from '#database/database.ts';
import { newDevice } from '../../test/log-in.ts';
import { newActivity } from './rules/header.ts';
import { editedRow, newRow } from './rules/row.ts';
import { runningRow } from './running.ts';
import { att_chiudiAttSospesa, att_salvaAttivitaR } from './save.ts';
import { att_getAttivitaGiorno, att_getCfgAttivita, att_getDettaglioAttivita } from './server.ts';

afterEach(() => { delete process.env.TZ; });

const zones = ['Europe/Athens', 'Asia/Kolkata', 'Europe/London', 'America/New_York'];

/** A device in a time zone. The server is in Italy. */
async function deviceIn(here: string): Promise<Database> {
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    process.env.TZ = 'Europe/Rome';
    return answer(new Request(url, init)).finally(() => { process.env.TZ = here; });
  });
  process.env.TZ = here;
  const db = await newDevice();
  await settaAziendaDefault(db, 2);
  return db;
}

test.each(zones)('in %s an activity is recorded on its day, and found there, although the server is in Italy', async (here) => {
  const db = await deviceIn(here);
  const config = await att_getCfgAttivita(db);
  const day = daysAfter(Date.now(), 3);
  const id = await att_salvaAttivitaR(db, { ...newActivity(config, day), tp: 'A' }, newRow(config.cau_rigo![0]!, day, noonOf(day)));
  expect(await att_getAttivitaGiorno(db, day)).toMatchObject([{ id_att_t: id, dt_ini: day }]);
  const [row] = await att_getDettaglioAttivita(db, id!);
  expect(dayOf(row!.dt_ini)).toBe(day);
});

test.each(zones)('in %s a row that is started, ended and corrected keeps its times, although the server is in Italy', async (here) => {
  const db = await deviceIn(here);
  const config = await att_getCfgAttivita(db);
  const times = async (): Promise<string[]> => (await att_getDettaglioAttivita(db, id!)).map(({ dt_ini, dt_fi }) => [dt_ini, dt_fi!].map(longMoment).join(' - '));
  vi.setSystemTime(momentAt(Date.now(), 14 * 60));
  const id = await att_salvaAttivitaR(db, { ...newActivity(config, Date.now()), tp: 'A' }, newRow(config.cau_rigo![0]!, Date.now(), Date.now()));
  vi.setSystemTime(momentAt(Date.now(), 15 * 60));
  await att_chiudiAttSospesa(db, runningRow()!, {});
  const ended = [`${dateText(Date.now())} 14:00 - ${dateText(Date.now())} 15:00`];
  expect(await times()).toEqual(ended);
  const [row] = await att_getDettaglioAttivita(db, id!);
  await att_salvaAttivitaR(db, { ...newActivity(config, Date.now()), id_att_t: id! }, { ...editedRow(row!, config, Date.now()), note: 'Funi' });
  expect(await times()).toEqual(ended);
});
