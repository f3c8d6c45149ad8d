/*
 * Drives the case screens in a browser as a user would and compares what is drawn with what is
 * stored. The screen modules are imported for their effect alone, and open then names a screen by
 * a string. Its promise is dropped with void, so a test goes on while the screen stands, and polls
 * for what should appear. Where a test needs stored cases, downloadCases runs first, before the
 * screen is opened and before the server address is changed.
 */
import { signal } from '@preact/signals-core';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { recordOf } from '#base/reading.ts';
import { text } from '#base/texts.ts';
import '#contacts/picker/screens/subject-picker.ts';
import { settaAziendaDefault } from '#core/company/company.ts';
import { callServer } from '#core/server/calls.ts';
import { address } from '#core/server/request.ts';
import { replaceSettings } from '#core/settings.ts';
import { getSyncRunning } from '#core/synchronising.ts';
import { db } from '#database/db.ts';
import { sql } from '#database/sql.ts';
import { connection } from '#device/network.ts';
import '#planning/resources/screens/resource-search.ts';
import { find, open } from '#ui/stack.ts';
import { serverAddress } from '../../backoffice/switches.ts';
import { logInTo } from '../../test/log-in.ts';
import { button, keepBusy, show } from '../../test/page.ts';
import './detail/screens/case-detail.ts';
import { readCase } from './detail/read.ts';
import { downloadCases } from './download/run.ts';
import './edit/screens/case-form.ts';
import './edit/screens/note-editor.ts';
import { noFilter, type CaseFilter } from './filter/rules/filter.ts';
import { idPra_salvaFiltro } from './filter/saved.ts';
import './filter/screens/case-filter.ts';
import './filter/screens/class-values.ts';
import './filter/screens/save-filter.ts';
import { isRefreshing } from './list/refresh.ts';
import './list/screens/case-list.ts';
import { openCase } from './open-case.ts';
import './search/screens/found-cases.ts';
import './workflow/screens/advance.ts';
import './workflow/screens/assignee-search.ts';

// The log-in is awaited before anything is shown, so the screens that a test opens find company 1
// logged in.
beforeEach(async () => {
  await logInTo(db, 1);
  show();
});
// A refresh belongs to the module and not to a screen, so it can outlast the test that caused it.
// Without its own limit waitUntil would give up after one second, too early for a slow server.
afterEach(() => vi.waitUntil(() => !isRefreshing(), { timeout: 40_000 })); // otherwise the next test would get the rest

/**
 * Gives an empty list while the panel isn't open, so a poll can begin before it is drawn. Titles
 * that occur twice stay twice, which is why some tests compare sets and others count.
 */
const titles = (): string[] => [...find('pratichePanel')?.querySelectorAll('.case .row-title') ?? []].map(({ textContent }) => textContent.trim());

// The three rows and the sign of loading have to be there together: this shows that the list is
// drawn from the tables first and doesn't wait for the server.
test('the stored cases can be opened while the list is being synchronised, and new ones appear in it', async () => {
  await downloadCases(db, 1, { subjects: false });
  // Takes away cases that the download has just brought, so that the refresh has something to add:
  // the list begins with 3 titles and must grow beyond 30.
  await db.run(sql`DELETE FROM pratiche_t WHERE id_pratica_t > 100003`);
  // The slow address is set only now, because the download above would otherwise be slowed down
  // too.
  address.value = serverAddress(['slow']);
  void open('pratichePanel', {});
  await expect.poll(titles).toHaveLength(3);
  await expect.element(page.getByLabelText(text('mob.Load_Loading'))).toBeVisible();
  expect(getSyncRunning()).toBe(false); // nobody has to wait for it, so the back button works
  await expect.poll(() => titles().length).toBeGreaterThan(30);
});

// The test goes through the whole life of a filter: it is put together, saved as the default,
// applied, found again by a new list, and deleted. More than 30 titles mean that no filter holds,
// and a single distinct title means that this one does.
test('a filter finds cases, is saved as the one that the list begins with, and can be deleted', async () => {
  await downloadCases(db, 1, { subjects: false });
  void open('pratichePanel', {});
  await expect.poll(() => titles().length).toBeGreaterThan(30);
  await button(text('mob.Plan_Filtro')).click();
  await page.getByLabelText(text('mob.Pra_TitoloDescrizione')).fill('citofono');
  await button('Intervento').click();
  await page.getByText('Guasto', { exact: true }).click();
  await page.getByRole('option', { name: 'Porte' }).click();
  // The list of values is closed by code, and the chosen pair has to be in the filter form
  // afterwards.
  find('praticheFiltroListCls')!.close();
  await expect.element(page.getByText('Guasto / Porte').last()).toBeVisible();

  await button(text('mob.Pra_Salva')).click();
  await page.getByLabelText(text('mob.Pra_Descrizione'), { exact: true }).fill('Citofoni');
  await page.getByRole('switch', { name: text('mob.Pra_Default') }).click();
  await button(text('mob.Pra_Salva')).last().click();
  await button(text('mob.Ris_Ricerca')).click();
  // Several cases may bear this title, so the set is compared: it says that nothing else is
  // listed, whatever the number of rows.
  await expect.poll(() => new Set(titles())).toEqual(new Set(['Citofono di cabina muto']));

  find('pratichePanel')!.close();
  // Waits until the old panel is gone. Otherwise titles could still read its rows, which are
  // filtered already, and the next check would pass without the saved filter.
  await expect.poll(() => find('pratichePanel')).toBeUndefined();
  void open('pratichePanel', {});
  await expect.poll(() => new Set(titles())).toEqual(new Set(['Citofono di cabina muto']));
  await button(new RegExp(text('mob.Plan_Filtro'))).click();
  await button(text('mob.Pra_Elimina')).click();
  await page.getByRole('alertdialog').getByRole('button', { name: text('mob.Pra_Elimina') }).click();
  await button(text('mob.Ris_Ricerca')).click();
  await expect.poll(() => titles().length).toBeGreaterThan(30);
});

// The saved default asks for another customer and for a narrower choice of cases. If it were
// combined with the given subject, the two cases of customer 111 would not both be listed.
test('the cases of a customer are listed, whoever the list otherwise begins with', async () => {
  await downloadCases(db, 1, { subjects: false });
  await idPra_salvaFiltro(db, { ...noFilter, descrizione: 'Solo Rossi', soggetto: 'Rossi', pratiche_mostrate: 'DICOMPETENZA', filtro_default: 'S' });
  void open('pratichePanel', { subject: { tipo: 'S', id: '111', name: 'Serra' } });
  await expect.poll(titles).toHaveLength(2);
  await button(new RegExp(text('mob.Plan_Filtro'))).click();
  // A field that is surely in the form is awaited first, since elements() below doesn't wait:
  // before the form is drawn it would find nothing and prove nothing.
  await expect.element(page.getByLabelText(text('mob.Pra_Numero'))).toBeVisible();
  expect(page.getByLabelText(text('mob.Pra_Soggetto')).and(page.getByRole('textbox')).elements()).toEqual([]); // it would find nobody else
});

// Both values have id_cls 110 and valore A, and differ only in num_cls. If the removal compared
// the id alone, it would take both or the wrong one; with num_cls, taking out the last leaves
// Valore 1.
test('a value is taken out of its own classification, although the other one has a value with the same id', async () => {
  // The form works on the signal that it is given, so the test can read the result from it without
  // applying the filter.
  const filter = signal<CaseFilter>({ ...noFilter, classes: ([1, 2] as const).map((num_cls) => ({ id_cls: 110, num_cls, valore: 'A', descrizione: `Valore ${num_cls}` })) });
  void open('praticheFiltri', { filter });
  await expect.element(page.getByText('Valore 2')).toBeVisible();
  await button(text('mob.CD_Cancella')).last().click();
  expect(filter.value.classes.map(({ descrizione }) => descrizione)).toEqual(['Valore 1']);
});

// The device is logged in to company 1 while the filter asks for company 2. Both searches have to
// follow the filter, and the requests show whether they do.
test('whoever searches for cases of another company chooses among the customers and resources of that company', async () => {
  // The spy only records the calls and lets them through, so the searches still get real answers.
  const asked = vi.spyOn(globalThis, 'fetch');
  void open('praticheFiltri', { filter: signal<CaseFilter>(noFilter), online: { company: 2, ofOne: false } });
  // Each entry holds the field that opens a search, the button that starts it, and the end of the
  // address that it calls. The last one separates its requests from those that other parts of the
  // page make.
  for (const [field, search, call] of [['#cercaAnagrafica', '#buttonSearch', 'getAnagrafica'], ['#cercaRisorsa', '#btnRicerca', 'ricercaRisorse']] as const) {
    await page.getBySelector(field).click();
    await page.getBySelector(search).click();
    const companies = (): unknown[] => asked.mock.calls.filter(([url]) => (url as string).endsWith(call)).map(([, init]) => JSON.parse(init!.body as string).docIn[0].aziende);
    await expect.poll(companies).toContain(2);
    // This comes after the poll, when a request has surely been made; on an empty list it would
    // hold without saying anything.
    expect(companies()).not.toContain(1);
    // One of the two searches is open in each round: the first name finds it in the first round,
    // the second name in the other. It has to go before the next field can be tapped.
    (find('ricercaSoggettiProspect') ?? find('risorsePanel'))!.close();
  }
});

// Both taps come before the editor has had time to close. The rows are counted only once it has
// gone, when the first tap has done its work.
test('a second tap doesn\'t write a note twice', async () => {
  await downloadCases(db, 1, { subjects: false });
  void open('AvanzaPratica', { id: 100_001, company: 1 });
  await button(text('mob.Pra_NuovaNotaPra')).click();
  await page.getByRole('textbox', { name: text('mob.Pra_NotaText') }).fill('Una volta');
  await button(text('mob.Pra_SalvaNota')).dblClick();
  await expect.poll(() => find('praticheNotePanel')).toBeUndefined();
  expect(await db.select(sql`SELECT note FROM pratiche_note WHERE note = 'Una volta'`)).toHaveLength(1);
});

test('a note that is saved without a change is not sent again, because the office may have corrected it', async () => {
  await downloadCases(db, 1, { subjects: false });
  // Case 100005 has stored notes, and the first one is passed to the editor, which therefore
  // changes a note instead of writing a new one.
  const { step, notes: [note] } = (await readCase(db, 100_005))!;
  void open('praticheNotePanel', { step: step!, note: note!, mayBePublic: true });
  await button(text('mob.Pra_SalvaNota')).click();
  await expect.poll(() => find('praticheNotePanel')).toBeUndefined();
  // In SQL a comparison with null is not true, so notes whose tp_mod is null or empty drop out
  // here, and a note marked for sending would be found.
  expect(await db.select(sql`SELECT 1 FROM pratiche_note WHERE tp_mod <> ''`)).toEqual([]);
});

// The setting is written for company 1, which has the case, and the default then moves to company
// 2. The tab with its 45 notes has to appear all the same, so the settings must be looked up by
// the company of the case.
test('without the server a case shows what the device knows, and its company decides on its tabs', async () => {
  await downloadCases(db, 1, { subjects: false });
  await replaceSettings(db, { VSPIA: '' }, 1);
  await settaAziendaDefault(db, 2);
  address.value = serverAddress(['missing']);
  void open('AvanzaPratica', { id: 100_005, company: 1 });
  await expect.element(page.getByText(text('mob.G_Offline'))).toBeVisible();
  await button(`${text('mob.Pra_Note')} (45)`).click();
  await expect.element(page.getByText('Ricambio ordinato').first()).toBeVisible();
});

test('opening a case marks it as read; another one of its installation takes its place, but none that nobody knows', async () => {
  await downloadCases(db, 1, { subjects: false });
  // Reads the column anew at each call, so it serves both for the single look before the case is
  // opened and for the poll afterwards.
  const letta = async () => (await db.select<{ letta: number }>(sql`SELECT letta FROM pratiche_t WHERE id_pratica_t = 100001`))[0]!.letta;
  expect(await letta()).toBe(0);
  void open('AvanzaPratica', { id: 100_001, company: 1 });
  await expect.element(page.getByText(text('mob.G_Online'))).toBeVisible();
  await expect.poll(letta).toBe(1);
  await button(text('mob.Pra_Passi')).click();
  await expect.element(page.getByText('Conferma di apertura al cliente')).toBeVisible();

  await button(text('mob.Pra_Impianti')).click();
  await button(new RegExp(text('mob.Pra_PraticheImpianto'))).click();
  await page.getByRole('button', { name: /\/5$/ }).click();
  // This is asked twice: after the change to the other case, and again after a failed attempt to
  // open one, which must leave the screen as it was.
  const isOther = () => expect.element(page.getByText(/^Pratica .*\/5$/)).toBeVisible();
  await isOther();
  await expect(openCase(db, 7, 1)).rejects.toThrow(text('mob.Pra_PraNonVisibOEliminata'));
  await isOther();
});

test('a new case is opened and sent at once, goes to somebody else, and is left then', async () => {
  void open('pratichePanel', {});
  await button(text('mob.Pra_NuovaPratica')).click();
  await button(`${text('mob.Pra_Precompilata')}*`).click();
  await page.getByRole('option', { name: 'Manutenzione impianto' }).click();
  await button(text('mob.G_Salva')).click();
  // The first save is tried without a customer on purpose. The message may stand in either kind of
  // dialog, so both roles are accepted.
  await expect.element(page.getByRole('alertdialog').or(page.getByRole('dialog')).getByText(text('mob.Pra_SoggProspMancante'))).toBeVisible();
  await button(text('mob.G_Ok')).click();
  await page.getByText(text('mob.Plan_NessunSogProspSel')).click();
  await page.getByPlaceholder(text('mob.Att_CercaSogPlaceholder')).fill('000104');
  await button(text('mob.Ris_Ricerca')).click();
  await page.getByRole('button', { name: '000104', exact: false }).click();
  await button(text('mob.Pra_Impianto')).click();
  await page.getByRole('option', { name: 'Scala B' }).click();
  await button(text('mob.G_Salva')).click();

  await button(text('mob.Pra_Avanza')).click();
  await button(text('mob.Pra_InoltraPratica')).click();
  await page.getByText(`${text('mob.Pra_selezionaUtente')}*`).click();
  // The search button of a screen further down in the stack may still be in the page, so the last
  // one is taken, which belongs to the screen in front.
  await button(text('mob.Ris_Ricerca')).last().click();
  await page.getByRole('button', { name: 'Conti Nicolò' }).click();
  await page.getByRole('textbox', { name: text('mob.Pra_Note') }).fill('Conosce il cliente');
  // The first confirmation has to fail without a connection, and the second one sends the same
  // form. The note is not typed again, so it reaches the table only if the form has kept it.
  connection.value = 'none';
  await button(text('mob.Pra_Conferma')).click();
  await button(text('mob.G_Ok')).click();
  connection.value = 'wifi'; // what was typed is still there
  await button(text('mob.Pra_Conferma')).click();
  await expect.poll(() => find('AvanzaPratica')).toBeUndefined();
  // Cases made on the device have negative ids until the server takes them, so an id above 150000
  // shows that this one was sent. The join gives a row for each step, and a single row means that
  // no step was stored twice.
  expect(await db.select(sql`SELECT titolo, id_impianto_t, descr_utente_incaricato, note FROM pratiche_t JOIN pratiche_r USING (id_pratica_t) WHERE id_pratica_t > 150000`))
    .toEqual([{ titolo: 'Manutenzione semestrale', id_impianto_t: 1041, descr_utente_incaricato: 'Conti Nicolò', note: 'Conosce il cliente' }]);
});

// The title is typed before finish is called. It is checked last, after the templates are offered,
// so that their arrival would be noticed if it emptied the form.
test('what a quick user types in a new case before its templates are there stays', async () => {
  const title = page.getByLabelText(`${text('mob.Pra_Titolo')}*`);
  const finish = keepBusy();
  void open('praticheCrea', {});
  await title.fill('Porta rotta');
  await finish();
  await button(`${text('mob.Pra_Precompilata')}*`).click();
  await expect.element(page.getByRole('option', { name: 'Manutenzione impianto' })).toBeVisible();
  await expect.element(title).toHaveValue('Porta rotta');
});

test('what the user has written for a step that the office has overtaken becomes a note, and is sent', async () => {
  await downloadCases(db, 1, { subjects: false });
  await replaceSettings(db, { VSPIA: '', PRDNA: 'S' }, 1);
  void open('AvanzaPratica', { id: 100_001, company: 1 });
  await button(text('mob.Pra_Avanza')).click();
  await expect.element(page.getByText(text('mob.G_Online'))).toBeVisible();
  await button(/Intervento$/).click();
  await button(text('mob.G_Yes')).click();
  await page.getByRole('textbox', { name: text('mob.Pra_Note') }).fill('Fune sfilacciata');
  // The case is moved by a direct call to the server and not by the app's own function for a step,
  // so the device still holds the old step when the user confirms.
  await callServer(db, 'res/mobile/RestMobile/avanzaPraticheOnline', { aziende: '1', id_pra_t: 100_001, id_wf_r_d: 102, note: 'Dall’ufficio' }, 'respratiche', recordOf({}));
  await button(text('mob.Pra_Conferma')).click();
  await expect.element(page.getByText(text('mob.Pra_MovedMeanwhile'))).toBeVisible();
  await button(text('mob.G_Ok')).click();
  await expect.element(button(`${text('mob.Pra_Note')} (1)`)).toBeVisible();
  // A positive id is one from the server, and tp_mod is null when nothing is left to send. The
  // poll is needed because the note is shown before it is sent.
  await expect.poll(() => db.select(sql`SELECT note, tp_mod, id_pratica_note > 0 AS sent FROM pratiche_note WHERE note = 'Fune sfilacciata'`)).toEqual([{ note: 'Fune sfilacciata', tp_mod: null, sent: 1 }]);
});
