// The first start on a phone on which an older app was used.
import { mkdir, mkdtemp, readFile, rename, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, inject, test } from 'vitest';
import { text } from '#base/texts.ts';
import { Database } from '#database/database.ts';
import { sql } from '#database/sql.ts';
import { getAppVersion } from '#device/identity.ts';
import { serverAddress } from '../backoffice/switches.ts';
import { Phone } from '../handset/phone.ts';
import { User } from '../handset/user.ts';
import { interrupted } from './database/interrupted.ts';
import { openIn } from './database/memory.ts';
import { PluginProcess } from './database/plugin.ts';

/** The older app on each phone. One already has the database version of this app. */
const versions = { android: getAppVersion(), ios: 255 };

/** Makes the data of this app that of an older one, which was killed while it wrote to its database. Until the returned function is called, it can't be read. */
async function makeOlder(phone: Phone): Promise<() => Promise<void>> {
  const isAndroid = phone.system === 'android';
  const databases = join(phone.folder, isAndroid ? 'databases' : 'Library/LocalDatabase');
  const process = new PluginProcess();
  const db = new Database(await openIn(databases, process));
  await db.run(sql`UPDATE cfg_prop SET valore = ${String(versions[phone.system])} WHERE codice = 'DBVER'`);
  await db.select(sql`PRAGMA journal_mode = DELETE`);
  await process.kill();
  const path = join(databases, 'anagrafica.db');
  const [file, journal] = interrupted(await readFile(path));
  await writeFile(path, file);
  await rm(join(phone.folder, 'browser'), { recursive: true }); // it had another web view
  await rm(join(databases, 'keys.db'));
  if (isAndroid) {
    await rename(join(phone.folder, 'files'), join(phone.folder, 'older'));
    await mkdir(join(phone.folder, 'files'));
    await rename(join(phone.folder, 'older'), join(phone.folder, 'files/files'));
  }
  return () => writeFile(`${path}-journal`, journal);
}

test.for(['android', 'ios'] as const)('what an older app has not yet sent is still there on %s and can be sent, and the user goes on without a network', async (system, { onTestFinished }) => {
  const folder = await mkdtemp(join(tmpdir(), `${system}-`));
  const on = { app: inject('url'), folder };
  let phone = await Phone.switchOn(system, on);
  onTestFinished(async () => {
    await phone.switchOff();
    await rm(folder, { recursive: true });
  });
  let user = new User(phone);
  const openDocuments = async (): Promise<void> => {
    await user.tap('Rubrica');
    await user.type('Codice/Ragione sociale', '000612');
    await user.tap('Ferramenta Vitale, 000612');
    await user.tap('DOCUMENTI');
  };
  await user.during('the first synchronisation', async () => {
    await user.type('Url', serverAddress([], inject('url')));
    await user.type('User', 'demo');
    await user.type('Password', 'demo');
    await user.tap('Login');
    await user.tap('Sincronizza tutto');
    await user.see('Sincronizzazione terminata');
    await user.tap('Indietro');
  });
  await user.during('an order that is not sent', async () => {
    await phone.connect(false);
    await openDocuments();
    for (const name of ['Nuovo documento', 'VEN - Vendita firmata', 'Salva', 'Articoli', 'Visualizza tutti', 'Quantità 0', '+1', 'OK', 'Indietro', 'Firma']) await user.tap(name);
    await user.see('Firma nello spazio sottostante');
    await user.draw([80, 500], [160, 420], [200, 520]);
    for (const name of ['Conferma', 'Indietro', 'Allegati', 'Nuovo allegato', 'Scatta foto', 'Ok']) await user.tap(name);
    await user.see('Nuovo allegato');
  });
  await phone.switchOff();

  const repair = await makeOlder(phone);
  phone = await Phone.switchOn(system, on);
  user = new User(phone);
  await user.during('the update', async () => {
    await user.see(text('mob.G_StartFailed')); // and the app doesn't go on with an empty database
    await phone.back();
    await phone.connect(false);
    await repair();
    await user.tap(text('mob.G_Riprova'));
    if (versions[system] === getAppVersion()) return;
    await user.see(`Start Updating from ${versions[system]} to ${getAppVersion()}`);
    await user.tap('Ok');
  });
  await user.during('another order', async () => {
    await openDocuments();
    for (const name of ['Nuovo documento', 'VEN - Vendita firmata', 'Salva', 'Indietro']) await user.tap(name);
    await user.see(/^Vendita firmata 2/);
  });
  await user.during('the sending of the first order', async () => {
    await phone.connect(true);
    for (const name of [/^Vendita firmata 1/, 'Invia', 'Sì']) await user.tap(name);
    await user.see('Invio completato');
    await user.tap('Ok');
    await user.see('Inviato');
    expect(await phone.page.getByText('Da inviare').count()).toBe(1); // the other one
  });
});
