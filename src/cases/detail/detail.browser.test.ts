/*
 * Checks what an open case does when something changes under it: a notification, a step by the
 * office, a lost answer, a refresh or a new connection. The tests play the user through the page,
 * and the office or a synchronisation by calling the functions for steps, notes and sending
 * directly. Such a call changes the same database that the screen shows, and the screen has to
 * follow without being opened again. Each test begins with the cases of company 1 freshly
 * downloaded.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { text } from '#base/texts.ts';
import { settaAziendaDefault } from '#core/company/company.ts';
import { address } from '#core/server/request.ts';
import { replaceSettings } from '#core/settings.ts';
import { db } from '#database/db.ts';
import { sql } from '#database/sql.ts';
import { connection } from '#device/network.ts';
import { attempt } from '#ui/act.ts';
import { find, open } from '#ui/stack.ts';
import { serverAddress } from '../../../backoffice/switches.ts';
import { logInTo } from '../../../test/log-in.ts';
import { button, goBack, show } from '../../../test/page.ts';
import { downloadCases } from '../download/run.ts';
import { idPra_salvaNuovaPratica } from '../edit/save-case.ts';
import { idPra_salvaNotaPratica } from '../edit/save-note.ts';
import '../edit/screens/case-form.ts';
import '../edit/screens/note-editor.ts';
import { openNotifiedCase } from '../notified.ts';
import { openCase } from '../open-case.ts';
import { sendCase } from '../upload/send.ts';
import { idPra_avanzaPratica } from '../workflow/advance.ts';
import '../workflow/screens/advance.ts';
import { readCase } from './read.ts';
import './screens/case-detail.ts';

beforeEach(async () => {
  await logInTo(db, 1);
  await downloadCases(db, 1, { subjects: false });
  show();
});

// Both cases are opened while company 1 is logged in, so the tabs and the stored change have to
// follow the company of the case and not that of the log-in.
test('a notification replaces the case in front by one of another company, which keeps its own settings and changes', async () => {
  void open('AvanzaPratica', { id: 100_001, company: 1 });
  await expect.element(page.getByText(text('mob.G_Online'))).toBeVisible();
  void openNotifiedCase(db, 200_002, 2);
  // Without exact, a number that ends in /2 would also be found at the beginning of /21.
  await expect.element(page.getByText(`${text('mob.Pra_Pratica')} ${new Date().getFullYear()}/2`, { exact: true })).toBeVisible();
  await expect.element(page.getByText(text('mob.G_Online'))).toBeVisible();
  await expect.poll(() => [...find('AvanzaPratica')!.querySelectorAll('.tab')].map(({ textContent }) => textContent.trim()))
    .toEqual([text('mob.Pra_Pratica'), text('mob.Pra_Avanza'), `${text('mob.Pra_Note')} (2)`, text('mob.Pra_Questionari')]);
  await button(text('mob.Pra_ModificaPratica')).click();
  await page.getByLabelText(`${text('mob.Pra_Titolo')}*`).fill('Nella seconda azienda');
  await button(text('mob.G_Salva')).click();
  await expect.element(page.getByRole('heading', { name: 'Nella seconda azienda' })).toBeVisible();
  // A head with an unsent change has an entry in pratiche_t_log. The row is therefore found only
  // once the change was sent, which may be some time after the form has closed.
  await expect.poll(() => db.select(sql`SELECT id_ditta, titolo FROM pratiche_t WHERE id_pratica_t = 200002 AND id_pra_t_app NOT IN (SELECT id_pra_t_app FROM pratiche_t_log)`))
    .toEqual([{ id_ditta: 2, titolo: 'Nella seconda azienda' }]);
});

// The server has taken the step although the device only sees a failure. If the case still offered
// the same way after the message, the user would take it again.
test('when the answer to a step is lost, the case shows where it is now, so that nobody takes the step twice', async () => {
  address.value = serverAddress(['lost-once=avanzaPraticheOnline']);
  void open('AvanzaPratica', { id: 100_002, company: 1 });
  await expect.element(page.getByText(text('mob.G_Online'))).toBeVisible();
  await button(text('mob.Pra_Avanza')).click();
  await page.getByRole('button', { name: 'Verifica in ufficio' }).click();
  await button(text('mob.G_Yes')).click();
  await button(text('mob.Pra_Conferma')).click();
  await button(text('mob.G_Ok')).click();
  // The same words stand for two things, which the role tells apart: as a heading they name the
  // step where the case is now, as a button they are a way that leads there.
  await expect.element(page.getByRole('heading', { name: 'Verifica in ufficio' })).toBeVisible();
  await expect.element(page.getByRole('button', { name: 'Verifica in ufficio' })).not.toBeInTheDocument();
});

// The user has chosen a way and its form is open when the case moves on. The way belongs to the
// earlier step, so the confirmation must end in the message and leave the case at the office's
// step.
test('a way that the user confirms after the office has moved the case is not taken', async () => {
  void open('AvanzaPratica', { id: 100_001, company: 1 });
  await expect.element(page.getByText(text('mob.G_Online'))).toBeVisible();
  await button(text('mob.Pra_Avanza')).click();
  await page.getByRole('button', { name: 'Inizia intervento' }).click();
  await button(text('mob.G_Yes')).click();
  const { head, step } = (await readCase(db, 100_001))!;
  await idPra_avanzaPratica(db, { head, active: step!, online: true, link: { id_wf_r_to: 102 } });
  // Waits until the screen itself shows the new step. The form is thus confirmed when the page
  // already knows of the move, and not in a race with it.
  await expect.element(page.getBySelector('#passoAttualePraticaLabel')).toHaveTextContent('Verifica in ufficio');
  await button(text('mob.Pra_Conferma')).click();
  await expect.element(page.getByText(text('mob.Pra_MovedMeanwhile'))).toBeVisible();
  expect((await readCase(db, 100_001))!.step!.titolo_wf_r).toBe('Verifica in ufficio');
});

// The held answer was made before the step, so it describes the case at the old one. When it
// arrives late it must not undo the step that was stored in the meantime.
test('a step that is made while the case is still being refreshed is sent at the end, and the server says how it goes on', async () => {
  // Keeps the real function, because the stub takes its place in globalThis and would otherwise
  // call itself.
  const { fetch } = globalThis;
  let refresh: (() => void) | undefined;
  // Only the first answer to getPratiche is held: once refresh is set, later ones pass. The
  // request has been answered by then, and it is the page that has to wait.
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    const answer = await fetch(url, init);
    if (url.endsWith('getPratiche') && !refresh) await new Promise<void>((resolve) => { refresh = resolve; });
    return answer;
  });
  void open('AvanzaPratica', { id: 100_001, company: 1 });
  await button(text('mob.Pra_Avanza')).click();
  // As soon as refresh is set, the old answer is there and held. A step made earlier might already
  // be part of it.
  await vi.waitUntil(() => refresh);
  const { head, step } = (await readCase(db, 100_001))!;
  // With online false the step is only stored on the device. It is the refresh, once released,
  // that has to send it and to fetch the next ways from the server.
  await idPra_avanzaPratica(db, { head, active: step!, online: false, link: { id_wf_r_to: 101, titolo_r: 'Intervento', offline: 'S' } });
  refresh!();
  await expect.element(page.getByText(text('mob.G_Online'))).toBeVisible();
  await expect.element(page.getByRole('button', { name: 'Verifica in ufficio' })).toBeVisible();
});

test('a note stays in the history when it is sent while this is shown', async () => {
  await replaceSettings(db, { VSPIA: 'P' }, 1);
  void open('AvanzaPratica', { id: 100_005, company: 1 });
  await button(text('mob.Pra_Passi')).click();
  await expect.element(page.getByText(text('mob.G_Online'))).toBeVisible();
  await expect.poll(() => document.querySelector('#passiPraticaList')).toBeTruthy();
  // The note is saved by code while the history is on the screen, so it appears there only if the
  // history follows the table.
  await idPra_salvaNotaPratica(db, { id_pratica_t: 100_005 }, { note: 'Fune sfilacciata', pubblica: 'N' });
  await expect.element(page.getByText(text('mob.Doc_Da_Inviare'))).toBeVisible();
  await sendCase(db, 100_005); // as a synchronisation does, or the case itself after it was refreshed
  // The mark has to go first. Looking for the note before that would prove nothing, since it was
  // visible already while it waited to be sent.
  await expect.element(page.getByText(text('mob.Doc_Da_Inviare'))).not.toBeInTheDocument();
  await expect.element(page.getByText('Fune sfilacciata')).toBeVisible();
});

test('a new case that its creator may not see closes once the server has it', async () => {
  const id = await idPra_salvaNuovaPratica(db, { tipo: 'S', titolo: '#withdrawn', id_soggetto: '104' });
  void attempt(() => openCase(db, id, 1));
  await expect.element(page.getByText(text('mob.Pra_PraNonVisibOEliminata'))).toBeVisible();
  // Neither check waits, so the screen and the row with the negative id must both be gone by the
  // time the message is read.
  expect([find('AvanzaPratica'), await db.select(sql`SELECT 1 FROM pratiche_t WHERE id_pratica_t < 0`)]).toEqual([undefined, []]);
});

// The case is not removed by the refusal alone: the user taps the button in the message, and then
// the row and the screen go together.
test('a new case that the server refuses is deleted where this is told, and closes', async () => {
  const id = await idPra_salvaNuovaPratica(db, { tipo: 'S', titolo: 'Cliente bloccato #refuse', id_soggetto: '104' });
  void attempt(() => openCase(db, id, 1));
  await expect.element(page.getByText('Richiesta rifiutata')).toBeVisible();
  await button(text('mob.Pra_Elimina')).click();
  await expect.poll(() => find('AvanzaPratica')).toBeUndefined();
  expect(await db.select(sql`SELECT 1 FROM pratiche_t WHERE id_pratica_t < 0`)).toEqual([]);
});

test('a change to a case that was opened without a connection is sent as soon as there is one', async () => {
  connection.value = 'none';
  void openCase(db, 100_001, 1);
  await expect.element(page.getByText(text('mob.G_Offline'), { exact: true })).toBeVisible();
  // The connection returns only after the case was shown as offline, so the open screen has to
  // notice it by itself.
  connection.value = 'wifi';
  await button(text('mob.Pra_Pratica')).click();
  await button(text('mob.Pra_ModificaPratica')).click();
  await page.getByLabelText(`${text('mob.Pra_Titolo')}*`).fill('Di nuovo in rete');
  await button(text('mob.G_Salva')).click();
  await expect.element(page.getByText(text('mob.G_Online'))).toBeVisible();
  // This is not polled: when the case is shown as online, its change must have left already.
  expect(await db.select(sql`SELECT titolo FROM pratiche_t WHERE id_pratica_t = 100001 AND id_pra_t_app NOT IN (SELECT id_pra_t_app FROM pratiche_t_log)`)).toEqual([{ titolo: 'Di nuovo in rete' }]);
});

test('notes on a case that the server doesn’t know yet can be left and found again', async () => {
  connection.value = 'none';
  // The company is changed before the case is made, because the new case is given none of its own
  // and is opened as one of company 2.
  await settaAziendaDefault(db, 2); // here notes can be written without a connection
  const id = await idPra_salvaNuovaPratica(db, { tipo: 'S', titolo: 'Aperta qui', id_soggetto: '104' });
  void open('AvanzaPratica', { id, company: 2 });
  await button(text('mob.Pra_NuovaNotaPra')).click();
  await page.getByRole('textbox', { name: text('mob.Pra_NotaText') }).fill('Da ritrovare');
  await button(text('mob.Pra_SalvaNota')).click();
  await expect.element(page.getByText('Da ritrovare')).toBeVisible();
  // Going to another tab and back makes the notes be shown anew, so the note has to come from the
  // database and not from what the editor left behind.
  await button(text('mob.Pra_Pratica')).click();
  await expect.element(page.getByRole('heading', { name: 'Aperta qui' })).toBeVisible();
  await button(`${text('mob.Pra_Note')} (1)`).click();
  await expect.element(page.getByText('Da ritrovare')).toBeVisible();
});

// Each of these calls is slow by itself, so a tab that waited for the one before it would not be
// able to show its own sign of loading.
test('a server that doesn’t answer keeps nobody: each tab waits for itself, and after some seconds the ways of the stored workflow are offered', async () => {
  address.value = serverAddress(['slow=getPratiche', 'slow=getImpiantoByIdPratica', 'slow=getPassiByIdPratica', 'slow=getNextStepPra']);
  void open('AvanzaPratica', { id: 100_001, company: 1 });
  for (const tab of ['mob.Pra_Impianti', 'mob.Pra_Passi', 'mob.Pra_Avanza'] as const) {
    await button(text(tab)).click();
    await expect.element(page.getByText(text('mob.Load_Loading'))).toBeVisible();
  }
  // The longer limit covers the seconds after which the case stops waiting for the server and
  // offers the stored ways.
  await page.getByRole('button', { name: 'Inizia intervento' }).click({ timeout: 10_000 });
  await button(text('mob.G_Yes')).click();
  await button(text('mob.Pra_Conferma')).click();
  await expect.element(page.getByRole('heading', { name: 'Intervento' })).toBeVisible();
  await goBack();
  // The panel has to be gone right after the step back, even if slow calls are still under way.
  expect(find('AvanzaPratica')).toBeUndefined();
});
