// A working day with the released app, on each of the systems that it is made for.
import { readFile, mkdtemp, readdir, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { inject, test } from 'vitest';
import { serverAddress } from '../backoffice/switches.ts';
import { pathOf } from '../handset/files.ts';
import { Phone } from '../handset/phone.ts';
import { User } from '../handset/user.ts';

test.concurrent.for(['android', 'ios'] as const)('a day on %s', async (system, { expect, onTestFinished }) => {
  const folder = await mkdtemp(join(tmpdir(), `${system}-`));
  const phone = await Phone.switchOn(system, { app: inject('url'), folder });
  onTestFinished(async () => {
    await phone.switchOff();
    await rm(folder, { recursive: true });
  });
  const user = new User(phone);
  /** What another app has been given. */
  const handed = async () => {
    await expect.poll(() => phone.handed.length).toBe(1);
    return phone.handed.pop()!;
  };

  await user.during('the login', async () => {
    await user.type('Url', serverAddress([], inject('url')));
    await user.type('User', 'demo');
    await user.type('Password', 'demo');
    await user.tap('Login');
  });

  await user.during('the synchronisation, while he looks at his messages', async () => {
    await user.tap('Sincronizza tutto');
    await phone.leaveFor(1000);
    await user.see('Sincronizzazione terminata');
    await user.tap('Indietro');
  });

  await user.during('an order that is written without a network', async () => {
    await phone.connect(false);
    await user.tap('Rubrica');
    await user.type('Codice/Ragione sociale', '000612');
    await user.tap('Ferramenta Vitale, 000612');
    await user.tap('DOCUMENTI');
    await user.tap('Nuovo documento');
    await user.tap('VEN - Vendita firmata');
    await user.tap('Salva');
    await user.tap('Articoli');
    await user.tap('Visualizza tutti');
    await user.tap('Quantità 0');
    await user.tap('+1');
    await user.tap('OK');
    await user.tap('Indietro');
  });

  await user.during('its signature', async () => {
    await user.tap('Firma');
    await user.see('Firma nello spazio sottostante');
    await user.draw([80, 500], [160, 420], [200, 520], [300, 440]);
    await user.tap('Conferma');
    await user.tap(/^VEN-.*pdf$/);
    const { filePath, files } = await handed();
    const print = await readFile(pathOf(filePath ?? files[0]), 'latin1');
    expect([print.startsWith('%PDF-'), print.includes('%%EOF')]).toEqual([true, true]);
    await user.tap('Indietro');
  });

  await user.during('its attachments, and when it is sent', async () => {
    await user.tap('Allegati');
    await user.tap('Nuovo allegato');
    await user.tap('Scatta foto');
    await user.tap('Ok');
    await user.tap('Nuovo allegato');
    await user.tap('Galleria');
    await user.tap('Ok');
    await user.see('Perché città');
    await user.tap('Indietro');
    await phone.connect(true);
    await user.tap('Invia');
    await user.tap('Sì');
    await user.see('Invio completato');
    await user.tap('Ok');
    await user.see('Inviato');
  });

  await user.during('a case, after the phone was switched off', async () => {
    await phone.open();
    await user.tap('Pratiche');
    await user.tap(`Sostituzione pulsantiera secondo piano, ${new Date().getFullYear()}/3`);
    await user.tap('Nuova nota');
    await user.type('Nota', 'Perché "città" è più € – Łódź');
    await user.tap('Salva');
    await user.see('Perché "città" è più € – Łódź');
    await user.tap('Allegati');
    await user.tap('Nuovo allegato');
    await user.tap('Foto');
    await user.tap('Scatta foto');
    await user.tap('Ok');
    await user.see(/^\d\d-\d\d-\d{4} \d\d\.\d\d/);
    await user.tap('Verbale di verifica periodica');
    expect(await handed()).toMatchObject(system === 'android' ? { by: 'FileOpener', contentType: 'application/pdf' } : { by: 'Browser' });
  });

  await user.during('a notification about another company', async () => {
    await phone.tapNotification('Pratica 2026/2', 'Ti è stata assegnata', { area: 'PRA', idDitta: 2, idPraticaT: 200002 });
    await user.see('Rumore in cabina durante la salita');
    await (system === 'android' ? phone.back() : user.tap('Indietro'));
    await user.see('Sostituzione pulsantiera secondo piano');
  });

  await user.during('an activity that he ends with a tag', async () => {
    await phone.open();
    await user.tap('Planning');
    await user.tap('Leggi Tag');
    await phone.holdTag('04A2');
    await user.see('Terminare l');
    await user.tap('No');
    await user.tap('Indietro');
  });

  await user.during('a mandate, whose documents he mails', async () => {
    await user.tap('Aziende');
    await user.tap('Demo Vacanze Srl');
    await user.tap('Contratti');
    await user.tap('Nuovo');
    await user.tap('Nuovo Mandato');
    await user.tap('Operazione');
    await user.tap('RIV - Rivendita');
    await user.tap('Avanti');
    await user.tap('Cerca Permuta');
    await user.tap('Hotel Compatibili');
    await user.tap('H2 - Beta');
    await user.tap('Ricerca');
    await user.tap(/^Beta/);
    await user.tap('Avanti');
    await user.see('Riepilogo');
    await user.tap('Avanti');
    await user.tap('Scatta foto');
    await user.see('INT_1');
    await user.tap('Modifica');
    await user.type('Cod. Fiscale *', '00000001115');
    await user.tap('Salva');
    await user.tap('Avanti');
    await user.see('Autorizzazioni');
    await user.tap('Avanti');
    await user.tap('Invia Mail');
    await user.tap('Sì');
    const { subject, attachments } = await handed();
    expect([subject, attachments.length]).toEqual([expect.stringMatching(/^Invio contratto:\d+ - RIV$/), 4]);
  });

  await user.during('the deletion of his data, which leaves only an empty database and what customers sign', async () => {
    await phone.open();
    await user.tap('Impostazioni');
    await user.tap('Cancella dati utente');
    await user.tap('Elimina');
    await phone.page.getByLabel('Url').waitFor(); // the app starts again
    await expect.poll(async () => {
      const entries = await readdir(folder, { recursive: true, withFileTypes: true });
      const files = entries.filter((entry) => entry.isFile()).map(({ parentPath, name }) => join(parentPath, name)).filter((path) => !path.startsWith(join(folder, 'browser')));
      const contents = await Promise.all(files.map((path) => readFile(path, 'latin1')));
      return files.filter((path, i) => !path.includes('Contratti_Firmati_BCK') && (!path.includes('.db') || contents[i]!.includes('Ferramenta Vitale')));
    }).toEqual([]);
  });

  expect(phone.errors.filter((error) => !/\/(smarrite|guasti)\//.test(decodeURIComponent(error)))).toEqual([]); // pictures that the server doesn't have
  expect(phone.rejected.filter((call) => !call.startsWith('Filesystem.mkdir'))).toEqual([]); // the app creates folders without asking whether they exist
});
