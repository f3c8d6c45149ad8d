import { beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { dayOf } from '#base/dates.ts';
import { text } from '#base/texts.ts';
import { runningRow } from '#activities/running.ts';
import '#activities/screens/activities.ts';
import '#activities/screens/row-editor.ts';
import '#activities/screens/job-tree.ts';
import { att_getAttivitaGiorno, att_getAttivitaPerId, att_getDettaglioAttivita } from '#activities/server.ts';
import { company } from '#core/company/company.ts';
import { address } from '#core/server/request.ts';
import { db } from '#database/db.ts';
import { attempt } from '#ui/act.ts';
import { find, open } from '#ui/stack.ts';
import { serverAddress } from '../../backoffice/switches.ts';
import { logIn } from '../../test/log-in.ts';
import { button } from '../../test/page.ts';
import './screens/event-choice.ts';
import { att_nuovaAttivitaDaTag } from './tags.ts';

const read = (udid: string): Promise<void> => attempt(() => att_nuovaAttivitaDaTag(db, { udid, payload: '' }));
const [van, site, ropes] = ['04a2', '04b8', '04b7'];

beforeEach(async () => {
  await logIn(db);
  company.value = { ...company.value, id: 1, modules: ['_PLAN', '_CONS'], settings: { id_utente: '7', SNDOC: 'S', SNORD: 'S', RFIDB: 'S' } };
  await endYesterdays();
});

/** Yesterday's row still runs. The first tag asks when it ended. */
async function endYesterdays(): Promise<void> {
  const done = read(ropes);
  await button(text('mob.G_Yes')).click();
  await button(text('mob.G_Ok')).click();
  await expect.poll(() => find('attivitaInsR')).toBeDefined();
  await button(text('mob.Att_TempoTot')).click();
  for (const key of ['0', '1', '3', '0']) await button(key).click();
  document.querySelector<HTMLElement>('.key.ok')!.click();
  await expect.poll(() => find('numpad2')).toBeUndefined();
  await button(text('mob.Att_Salva')).click();
  await done;
  expect(runningRow()).toMatchObject({ des_tag_imp: '4471/D Padiglione D' });
  await read(ropes);
  expect(runningRow()).toBeUndefined();
}

test('the tag of a resource starts work on an event of today, and stops it; another tag asks first', async () => {
  const started = read(van);
  await button(text('mob.Att_Avvia')).click();
  await started;
  expect(runningRow()).toMatchObject({ des_tag_ris: 'Furgone GK 482 LP' });
  const refused = read(ropes);
  await button(text('mob.G_No')).click();
  await refused;
  expect(runningRow()).toMatchObject({ des_tag_ris: 'Furgone GK 482 LP' });
  const { id_att_r, id_att_t } = runningRow()!;
  const next = read(ropes);
  await button(text('mob.G_Yes')).click();
  await next;
  const row = (await att_getDettaglioAttivita(db, id_att_t)).find((row) => row.id_att_r === id_att_r);
  expect(row).toMatchObject({ tot_minuti: 1, note_fi: text('mob.Att_NotaChiusuraAutoPerTag') });
  expect(runningRow()).toMatchObject({ des_tag_imp: '4471/D Padiglione D' });
});

test('work on an event that began yesterday is recorded today, and goes on in the same activity', async () => {
  const activities: number[] = [];
  for (let time = 1; time <= 2; time++) {
    const started = read(site);
    await page.getByRole('button', { name: /Cantiere stazione/ }).click();
    await page.getByRole('button', { name: 'Ammodernamento ascensore 1' }).click();
    await page.getByRole('button', { name: 'Cabina' }).click();
    await page.getByRole('button', { name: 'Smontaggio' }).click();
    await page.getByRole('button', { name: 'Rimozione' }).click();
    await started;
    const activity = await att_getAttivitaPerId(db, runningRow()!.id_att_t);
    expect(activity).toMatchObject({ tp: 'C', dt_ini: dayOf(Date.now()), tito_eve: 'Cantiere stazione, binario 3' });
    activities.push(activity!.id_att_t!);
    await read(site);
  }
  expect(activities[1]).toBe(activities[0]);
});

test('the tag of an installation offers no event of another company that has the same id', async () => {
  const started = read(site);
  await expect.element(page.getByRole('button', { name: /Cantiere stazione/ })).toBeVisible();
  expect(page.getByText(/Collaudo/).elements()).toHaveLength(0);
  find('eventChoice')!.close();
  await started;
});

test('after a refusal, a choice that is given up, or an unknown tag the next one works', async () => {
  address.value = serverAddress(['refused=getDettaglioEvento']);
  const refused = read(ropes);
  await expect.element(page.getByText('Richiesta rifiutata')).toBeVisible();
  await button(text('mob.G_Ok')).click();
  await refused;
  address.value = serverAddress();
  const unknown = read('ffff');
  await expect.element(page.getByText('( TAG - 0 )')).toBeVisible();
  await button(text('mob.G_Ok')).click();
  await unknown;
  const given = read(site);
  await expect.poll(() => find('eventChoice')).toBeDefined();
  find('eventChoice')!.close();
  await given;
  await read(ropes);
  expect(runningRow()).toBeDefined();
});

test('an open list of activities follows the tags, and a stop whose answer is lost counts', async () => {
  void open('attivitaList', {});
  await expect.element(page.getByRole('button', { name: /Interna/ })).toBeVisible();
  await read(ropes);
  await expect.element(page.getByText(text('mob.Att_Running'))).toBeVisible();
  address.value = serverAddress(['lost=creaAttivitaR']);
  await read(ropes);
  await expect.element(page.getByText(text('mob.Att_AttivitaTerminata'))).toBeVisible();
  await expect.element(page.getByText(text('mob.Att_Running'))).not.toBeInTheDocument();
  expect(runningRow()).toBeUndefined();
});

test('a start whose answer is lost counts, because the next tag would stop it', async () => {
  address.value = serverAddress(['lost=creaAttivita', 'lost=creaAttivitaR']);
  const before = (await att_getAttivitaGiorno(db, Date.now())).length;
  await read(ropes);
  await expect.element(page.getByText(text('mob.Att_AttivitaAvviata'))).toBeVisible();
  expect([runningRow()?.des_tag_imp, (await att_getAttivitaGiorno(db, Date.now())).length - before]).toEqual(['4471/D Padiglione D', 0]);
});
