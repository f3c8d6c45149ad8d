import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { text } from '#base/texts.ts';
import '#contacts/card/screens/card-detail.ts';
import { datiSog, idRubr_inizializzaCardDetail } from '#contacts/opened.ts';
import { entryOf } from '#contacts/prospects/rules/entry.ts';
import { idP_salvaProspect } from '#contacts/prospects/save.ts';
import { idP_spedisciProspectToMrv } from '#contacts/prospects/send.ts';
import { idExt_caricaInfoComSogPerId } from '#contacts/subject.ts';
import { db } from '#database/db.ts';
import { insert } from '#database/insert.ts';
import '#document-editor/screens/header-form.ts';
import { find, open } from '#ui/stack.ts';
import { logInTo } from '../../../test/log-in.ts';
import { button, show } from '../../../test/page.ts';
import { idO_getInfoAz } from '../exchange/information.ts';
import './screens/document-list.ts';

const customer = async (id: string) => (await idExt_caricaInfoComSogPerId(db, id, 'S', 1)).subject;

test('a document is for the consignee that is visited, and the card for the same customer, whoever is open in the address book', async () => {
  await logInTo(db, 1);
  await idO_getInfoAz(db);
  await insert(db, 'anasog', ['104', '105'].map((id_sogg) => ({ tipo: 'S', tp_sog: 'C', id_az_mrv: 1, attivo_sn: 'S', id_sogg, rag_soc_1: `Customer ${id_sogg}` })));
  await insert(db, 'destinatari', [{ id_ditta: 1, id_sogg: 104, id_destinatario: 7, ragsoc_1: 'Branch' }]);
  await idRubr_inizializzaCardDetail(db, await customer('105'));
  show();
  void open('documentDetail', { ...await customer('104'), id_destinatario: '7' });
  await button(text('mob.Doc_NuovoDoc')).click();
  await page.getByText('ORD - ').click();
  await expect.poll(() => find('idTestaDocContainer')?.params).toMatchObject({ id_sogg: '104', dest_rs1: 'Branch' });
  find('idTestaDocContainer')!.close();
  await button(text('mob.G_Card')).click();
  await expect.element(page.getByRole('heading', { name: 'Customer 104' })).toBeVisible();
  expect(datiSog.value).toMatchObject({ id_sogg: '104', id_destinatario: '7' });
});

test('the documents of a new prospect are still listed when the server has given it an id', async () => {
  await logInTo(db, 1);
  const prospect = await idP_salvaProspect(db, { entry: { ...entryOf(), rag_soc_1: 'Neri' } });
  await insert(db, 'documenti', [{ id_ditta: 1, id_prosp: prospect, cod_doc: 'ORD', id_doc_erp: '', dt_ord: 1 }]);
  show();
  void open('documentDetail', (await idExt_caricaInfoComSogPerId(db, prospect, 'P')).subject);
  const rows = () => document.querySelectorAll('.row').length;
  await expect.poll(rows).toBe(1);
  await idP_spedisciProspectToMrv(db, prospect);
  await expect.poll(() => find('documentDetail')!.params?.id_qel).toBe(900);
  await expect.poll(rows).toBe(1);
});
