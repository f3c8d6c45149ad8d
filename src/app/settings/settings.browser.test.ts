import { beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { text } from '#base/texts.ts';
import { idS_getDitteUtente } from '#core/configuration/download.ts';
import { address } from '#core/server/request.ts';
import { accessToken } from '#core/server/tokens.ts';
import { db } from '#database/db.ts';
import { insert } from '#database/insert.ts';
import { sql } from '#database/sql.ts';
import { isMasked, wayOut } from '#ui/mask.ts';
import { open } from '#ui/stack.ts';
import german from '../../../resources/json/glossarioDE.json';
import { serverAddress, type Switch } from '../../../backoffice/switches.ts';
import { logIn } from '../../../test/log-in.ts';
import '../app.css';
import './screens/main-settings.ts';

const fill = (label: string, value: string): Promise<void> => page.getByLabelText(label, { exact: true }).fill(value);
const tap = (name: string): Promise<void> => page.getByRole('button', { name, exact: true }).click();
const seen = (message: string) => expect.element(page.getByText(message)).toBeVisible();

beforeEach(async () => {
  await logIn(db);
  await idS_getDitteUtente(db);
  void open('mainSettings');
});

test('the password is changed if both entries are equal, and the app is logged in with it', async () => {
  const token = accessToken.value;
  await fill(text('mob.G_OldPassword'), 'demo');
  await fill(text('mob.G_NewPassword'), 'better');
  await fill(text('mob.G_ConfirmPassword'), 'bettor');
  await tap(text('mob.G_CambiaPassword'));
  await seen(text('mob.G_PasswordsDiffer'));
  await tap(text('mob.G_Ok'));

  await fill(text('mob.G_ConfirmPassword'), 'better');
  await tap(text('mob.G_CambiaPassword'));
  await seen(text('mob.G_PasswordCambiata'));
  expect(accessToken.value).not.toBe(token);
});

test('the same server without https is accepted after a question', async () => {
  const other = address.value;
  const before = address.value = other.replace('http:', 'https:');
  await fill('url', other);
  await fill('pwd', 'demo');
  await tap(text('mob.G_AggiornaCredenziali'));
  await seen(text('mob.G_UrlCambiatoAlert'));
  await tap(text('mob.G_No'));
  expect(address.value).toBe(before);
  await tap(text('mob.G_AggiornaCredenziali'));
  await tap(text('mob.G_Yes'));
  await seen(text('mob.G_DatiAggiornati'));
  expect(address.value).toBe(other);
});

const changeAddress = async (on: Switch): Promise<void> => {
  await fill('url', serverAddress(['behind', on]));
  await fill('pwd', 'demo');
  await tap(text('mob.G_AggiornaCredenziali'));
};
const changeLanguage = async (on: Switch): Promise<void> => {
  await tap(text('mob.G_Lingue'));
  address.value = serverAddress([on]);
  await page.getByText('Deutsch').click();
};

test.each([
  ['the login at another address', 'slow=loginApp', changeAddress],
  ['the companies at another address', 'slow=getDitteUtente', changeAddress],
  ['the texts of another language', 'slow=getLangPers', changeLanguage],
] as const)('whoever doesn’t wait for %s keeps everything as it was', async (_, on, change) => {
  const settings = () => db.select(sql`SELECT codice, valore FROM cfg_prop WHERE codice IN ('url', 'accessToken', 'LANGD')`);
  const before = [await settings(), accessToken.value];
  await change(on);
  await tap(text('mob.G_Annulla'));
  await expect.poll(() => { wayOut()?.(); return isMasked(); }).toBe(false); // the first tap may have come just when the server had answered to the login
  expect([await settings(), accessToken.value]).toEqual(before);
  expect(document.querySelector('ion-alert')).toBeNull();
});

test('whoever doesn’t wait for the login with a new password is told that it was changed', async () => {
  const token = accessToken.value;
  address.value = serverAddress(['slow=loginApp']);
  for (const [label, value] of [['mob.G_OldPassword', 'demo'], ['mob.G_NewPassword', 'better'], ['mob.G_ConfirmPassword', 'better']] as const) await fill(text(label), value);
  await tap(text('mob.G_CambiaPassword'));
  await tap(text('mob.G_Annulla'));
  await seen(text('mob.G_PasswordCambiata'));
  expect(accessToken.value).toBe(token);
});

test('the news are shown', async () => {
  await tap(text('mob.G_Novita'));
  await expect.element(page.getByText('Versione 260')).toBeVisible();
});

test('a company can be left out of the synchronisation; the language changes at once, but not with a server that is too old', async () => {
  await page.getByText('Demo Servizi Srl').click();
  await expect.poll(() => db.select(sql`SELECT id_az_mrv FROM aziende WHERE syncro = 'S'`)).toEqual([{ id_az_mrv: 1 }, { id_az_mrv: 3 }]);
  await tap(text('mob.G_Lingue'));
  address.value = serverAddress(['missing']);
  await page.getByText('Français').click();
  await seen(text('mob.Doc_FunzioneNonDisponibileSuMrv'));
  await tap(text('mob.G_Ok'));
  address.value = serverAddress();
  await page.getByText('Deutsch').click();
  await seen(german['mob.G_Selan']);
});

test('whoever deletes his data is told what would be lost, and can still keep it', async () => {
  await insert(db, 'anasog', [{ tipo: 'P', rag_soc_1: 'Unsent', modificato: 1, id_az_mrv: 1 }]);
  await tap(text('mob.G_CancDatiUte'));
  await seen(`${text('mob.CD_Prosp')}: 1`);
  await tap(text('mob.G_Annulla'));
  expect(await db.select(sql`SELECT id FROM anasog`)).toHaveLength(1);
});
