import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { text } from '#base/texts.ts';
import { company } from '#core/company/company.ts';
import { db } from '#database/db.ts';
import { sql } from '#database/sql.ts';
import { find, open } from '#ui/stack.ts';
import '../address-book/screens/main-contacts.ts';
import '../address-book/screens/visit-round-filter.ts';
import { listing } from '../listed.ts';
import { searchText } from '../search.ts';
import { idRubr_getAnagrafica } from '../subject.ts';
import { dayName, visitDay, weekdayOf } from './rules/day.ts';
import './screens/subject-visits.ts';
import { giri_cercaGiriVisite } from './stops.ts';

const button = (name: string) => page.getByRole('button', { name });

const DAY = 86_400_000;
afterEach(() => vi.useRealTimers());

/** Plans visits of these agents to two customers for today, the second customer first. */
async function plan(...agents: readonly string[]): Promise<void> {
  company.value = { ...company.value, id: 1 };
  await db.run(sql`
    INSERT INTO anasog (tipo, id_az_mrv, id_sogg, rag_soc_1, rag_soc_ric) VALUES ('S', 1, '104', 'Bianchi', 'BIANCHI'), ('S', 1, '105', 'Neri', 'NERI')`);
  for (const [i, agent] of agents.entries()) {
    await db.run(sql`INSERT INTO agenti (id_ditta, codice, ragsoc) VALUES (1, ${agent}, ${`Agent ${agent}`})`);
    await db.run(sql`INSERT INTO giri_t (id_giro_t, id_ditta, cod_agente) VALUES (${i}, 1, ${agent})`);
    await db.runMany('INSERT INTO giri_r (id_giro_r_sog, id_giro_t, ricorrenza, ordinamento, id_soggetto) VALUES (?, ?, ?, ?, ?)',
      [[10 * i + 1, i, String(weekdayOf(new Date())), 2, '104'], [10 * i + 2, i, String(weekdayOf(new Date())), 1, '105']]);
  }
}

const listed = async () => (await listing.value.page(0, 50)).map(({ rag_soc_1 }) => rag_soc_1);

test('the only agent gets the visits of today with one tap', async () => {
  await plan('A1');
  void open('giriVisiteFilter');
  await expect.element(page.getByText('Agent A1')).toBeVisible();
  await button(text('mob.Ris_Ricerca')).click();
  await expect.poll(listed).toEqual(['Neri', 'Bianchi']);
  expect(find('giriVisiteFilter')).toBeUndefined();
});

test('with several agents one must be chosen, and stays chosen the next time', async () => {
  await plan('A1', 'A2');
  void open('giriVisiteFilter');
  await button(text('mob.Ris_Ricerca')).click();
  await expect.element(page.getByText(text('mob.CD_SelezionareUnAgente'))).toBeVisible();
  await button(text('mob.G_Ok')).click();
  await button(text('mob.CD_Agente')).click();
  await page.getByRole('option', { name: 'Agent A2' }).click();
  await button(text('mob.Ris_Ricerca')).click();
  await expect.poll(listed).toEqual(['Neri', 'Bianchi']);
  void open('giriVisiteFilter');
  await expect.element(page.getByText('Agent A2')).toBeVisible();
  await button(text('mob.CD_Cancella')).click();
  await expect.element(page.getByText('Agent A2')).not.toBeInTheDocument();
});

test('a tap marks a visit as made, and another one takes the mark away', async () => {
  await plan('A1');
  void open('giroVisiteSoggettoPanel', (await idRubr_getAnagrafica(db, 'S', '105', 1))[0]!);
  const visits = () => db.select(sql`SELECT id_soggetto, id_destinatario, dt_visita, id_ditta FROM visitati`);
  const stop = button(dayName(visitDay(new Date())));
  await stop.click();
  await expect.element(page.getByText(text('mob.G_Visitato'))).toBeVisible();
  expect(await visits()).toEqual([{ id_soggetto: 105, id_destinatario: null, dt_visita: visitDay(new Date()), id_ditta: 1 }]);
  await stop.click();
  await expect.poll(visits).toEqual([]);
});

test('a round that is left open overnight is that of the next day in the morning, and so are its marks', async () => {
  await plan('A1');
  const [now, tomorrow] = [new Date(), new Date(Date.now() + DAY)];
  await db.run(sql`UPDATE giri_r SET ricorrenza = ${String(weekdayOf(tomorrow))} WHERE id_soggetto = '104'`);
  searchText.value = 'ross';
  void open('mainContacts');
  giri_cercaGiriVisite(db, { agent: 'A1', day: String(weekdayOf(now)), visited: 'N' });
  await expect.element(button('Neri')).toBeVisible();
  expect(searchText.value).toBe(''); // it would look as if the round were its result
  vi.useFakeTimers({ toFake: ['Date'], now: tomorrow });
  document.dispatchEvent(new Event('visibilitychange'));
  await expect.element(button('Bianchi')).toBeVisible();
  await button(`${text('mob.G_Visitato')}: ${text('mob.G_Oggi')}`).click();
  await expect.poll(() => db.select(sql`SELECT id_soggetto, dt_visita FROM visitati`)).toEqual([{ id_soggetto: 104, dt_visita: visitDay(tomorrow) }]);
});
