import { beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { text } from '#base/texts.ts';
import { company } from '#core/company/company.ts';
import { db } from '#database/db.ts';
import { sql } from '#database/sql.ts';
import { idOrdWriteJSON } from '#device/json-files.ts';
import { connection } from '#device/network.ts';
import { find, open } from '#ui/stack.ts';
import { logIn } from '../../../test/log-in.ts';
import { show } from '../../../test/page.ts';
import { listing } from '../listed.ts';
import { idRub_scriviSogRif } from '../reference-customers.ts';
import type { Person } from '../person.ts';
import './screens/prospect-form.ts';

/** The part of an element that can be typed into or tapped. */
async function part(id: string) {
  const find = () => document.querySelector(`#${id}:is(button), #${id} :is(input, button)`);
  await expect.poll(find).toBeTruthy();
  return page.elementLocator(find()!);
}
const tap = async (id: string) => (await part(id)).click();
const fill = async (fields: Record<string, string>) => { for (const [id, value] of Object.entries(fields)) await (await part(id)).fill(value); };
const choose = async (id: string, name: string) => { await tap(id); await page.getByRole('option', { name }).click(); };
const listed = async () => (await listing.value.page(0, 9))[0] as Person;
const stored = () => db.select(sql`SELECT rag_soc_1, rag_soc_2, nazione, provincia, id_qel, modificato FROM anasog ORDER BY id`);

/** Taps a button that is refused, and returns the reason. */
async function refused(id: string): Promise<string> {
  await tap(id);
  const ok = page.getByRole('button', { name: text('mob.G_Ok') });
  await expect.element(ok).toBeVisible();
  const reason = document.querySelector('ion-alert .alert-message')!.textContent;
  await ok.click();
  await expect.poll(() => document.querySelector('ion-alert')).toBeNull();
  return reason;
}

function work(settings: Record<string, string> = {}, modules: string[] = []): void {
  company.value = { ...company.value, id: 1, settings, modules };
  show();
}

beforeEach(async () => {
  await idOrdWriteJSON('Rubrica/Anagrafica', 'nazioni', { nazioni: [{ iso: 'IT', des: 'Italia' }, { iso: 'AT', des: 'Austria' }, { iso: 'DE', des: 'Germania' }] });
  const prov = [{ sigla: 'ITMO', des: 'Modena', sig_stato: 'IT' }, { sigla: 'ATW', des: 'Wien', sig_stato: 'AT' }];
  await idOrdWriteJSON('Rubrica/Anagrafica', 'provincie', { prov });
  await idRub_scriviSogRif(1, []);
});

test('a prospect can be created and changed without a network, and sent with one', async () => {
  await logIn(db);
  connection.value = 'none';
  work();
  void open('idProspectPanel', 'new');
  await fill({ labelRagSoc1: '  ' });
  expect(await refused('buttonAddProspect')).toBe(text('mob.Rub_ragSoc1Error'));
  await expect.poll(() => document.activeElement!.closest('ion-input')?.id).toBe('labelRagSoc1');
  await fill({ labelRagSoc1: 'Bianchi Srl' });
  expect(await refused('idProspectToBeSend')).toBe(text('mob.G_NoConnAlert'));
  expect(await stored()).toEqual([]);
  await choose('fieldProvincia', 'Modena');
  await tap('buttonAddProspect');
  await expect.poll(listed).toBeTruthy();
  const own = { rag_soc_1: 'Bianchi Srl', rag_soc_2: '', nazione: 'IT', provincia: 'ITMO', id_qel: (await listed()).id_qel, modificato: 1 };
  expect(own.id_qel).toBeLessThan(0);
  expect(await stored()).toEqual([own]);

  void open('idProspectPanel', await listed());
  await expect.element(page.getByText(text('mob.G_SincMai'))).toBeVisible();
  await choose('fieldnazionalita', 'Austria');
  connection.value = 'wifi';
  await tap('idProspectToBeSend');
  await expect.poll(stored).toEqual([{ ...own, nazione: 'AT', provincia: '', id_qel: 900, modificato: 0 }]);
});

test('in a company with contracts a new prospect needs a first name, a surname and an address', async () => {
  work({}, ['_COHV']);
  void open('idProspectPanel', 'new');
  await fill({ labelRagSoc1: 'Anna', labelIndirizzo: 'Via Roma 1', labelLocalita: 'Modena', emailEmail: 'anna@example.it' });
  expect(await refused('buttonAddProspect')).toBe(text('mob.Rub_CognomeError'));
  await fill({ labelRagSoc2: 'Rossi' });
  expect(await refused('buttonAddProspect')).toBe(text('mob.Rub_provinciaError'));
  await choose('fieldnazionalita', 'Germania'); // there are no provinces to choose from
  expect(await refused('buttonAddProspect')).toBe(text('mob.Rub_numeroError'));
  await choose('fieldnazionalita', 'Italia');
  await choose('fieldProvincia', 'Modena');
  expect(await refused('buttonAddProspect')).toBe(text('mob.Rub_numeroError'));
  await expect.poll(() => document.activeElement!.closest('.ion-invalid')?.id).toBe('numberNumeroTel1');
  await tap('numberNumeroTel1');
  await page.getByRole('button', { name: '5', exact: true }).click();
  await page.getByRole('button', { name: 'OK', exact: true }).click();
  expect(document.querySelector('#numberNumeroTel1.ion-invalid')).toBeNull();
  await tap('buttonAddProspect');
  await expect.poll(stored).toMatchObject([{ rag_soc_1: 'Rossi Anna', rag_soc_2: '' }]);

  void open('idProspectPanel', await listed());
  await tap('fieldnazionalita');
  await page.getByRole('button', { name: text('mob.CD_Cancella') }).click(); // without a country there are no provinces either
  await tap('buttonAddProspect');
  await expect.poll(stored).toMatchObject([{ nazione: '', provincia: '' }]);
});

test('the only reference customer is preset for a new prospect, and can be removed again; the holder of a contract has none, and is not listed in the address book', async () => {
  await idRub_scriviSogRif(1, [{ ids: '104', infocom: { idsgg: '104', codsog: '000104', rs1sog: 'Usual Srl', cdp: 'RB' } }]);
  work({ SOGPR: '104,105' });
  void open('idProspectPanel', 'contract');
  await expect.element(await part('idProspSogRifSelect')).not.toHaveTextContent('Usual Srl');
  await fill({ labelRagSoc1: 'Holder' });
  await tap('buttonAddProspect');
  await expect.poll(() => find('idProspectPanel')).toBeUndefined();
  void open('idProspectPanel', 'new');
  await expect.element(await part('idProspSogRifSelect')).toHaveTextContent('000104 - Usual Srl');
  expect(await listed()).toBeUndefined();
  await fill({ labelRagSoc1: 'Neri' });
  await tap('buttonAddProspect');
  await expect.poll(listed).toBeTruthy();
  const terms = () => db.select(sql`SELECT cod_pagamento FROM info_com`);
  expect(await terms()).toEqual([{ cod_pagamento: 'RB' }]);

  void open('idProspectPanel', await listed());
  await tap('idProspSogRifSelect');
  await page.getByRole('button', { name: text('mob.CD_Cancella') }).click();
  await tap('buttonAddProspect');
  await expect.poll(terms).toEqual([]);
});

test('the form asks before unsaved entries are lost; without any it closes at once', async () => {
  await idRub_scriviSogRif(1, [{ ids: '104', infocom: { idsgg: '104', codsog: '000104', rs1sog: 'Usual Srl' } }]);
  work({ SOGPR: '104' });
  const form = () => find('idProspectPanel');
  void open('idProspectPanel', 'new');
  await expect.element(await part('idProspSogRifSelect')).toHaveTextContent('000104 - Usual Srl');
  await tap('buttonAnnullaProspect');
  await expect.poll(form).toBeUndefined();

  void open('idProspectPanel', 'new');
  await expect.element(await part('idProspSogRifSelect')).toHaveTextContent('000104 - Usual Srl');
  await choose('fieldProvincia', 'Modena');
  const answer = async (word: 'mob.Doc_Esci' | 'mob.G_Annulla') => {
    await expect.element(page.getByText(text('mob.Plan_modifNonSalvConferma'))).toBeVisible();
    await page.getByRole('alertdialog').getByRole('button', { name: text(word) }).click();
    await expect.poll(() => document.querySelector('ion-alert')).toBeNull();
  };
  await tap('buttonAnnullaProspect');
  await answer('mob.G_Annulla');
  await expect.element(await part('fieldProvincia')).toHaveTextContent('Modena');
  document.dispatchEvent(new Event('backbutton'));
  await answer('mob.Doc_Esci');
  await expect.poll(form).toBeUndefined();
});

test('a wrong code is marked when its field is left', async () => {
  work();
  void open('idProspectPanel', 'new');
  await fill({ labelPartitaIva: '123' });
  await tap('labelCodFiscale');
  await expect.poll(() => document.querySelector('#labelPartitaIva .error-text')?.textContent).toBe(text('mob.Rub_ivaError'));
});
