import { html } from 'lit';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { dateText, dayOf, daysAfter } from '#base/dates.ts';
import { text } from '#base/texts.ts';
import type { BarcodeReading } from '#articles/barcodes/rules/reading.ts';
import { idArt_estrazioneArticoli } from '#articles/query/list.ts';
import { company } from '#core/company/company.ts';
import { writeReferenceFiles } from '#core/configuration/files.ts';
import { db } from '#database/db.ts';
import { insert } from '#database/insert.ts';
import type { DocumentiRRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import type { Order } from '#documents/header.ts';
import { editRow } from '#documents/rows/edit.ts';
import { idO_apriRighePerArticolo } from '#documents/rows/open-stored.ts';
import { idO_insCancRapido } from '#documents/rows/quick.ts';
import { documentRecord } from '#documents/storage/record.ts';
import '../row/screens/plain-row.ts';
import { amount } from '../../../test/amount.ts';
import { orderWith } from '../../../test/order.ts';
import { button, keepBusy, show } from '../../../test/page.ts';
import './parts/row-grid.ts';

const today = dayOf(Date.now());

let order: Order;
/** An order with 3 bolts for 10 each, 2 of which were returned in another row, and an article that the company no longer has. From tomorrow on bolts cost 12. */
beforeEach(async () => {
  company.value = { ...company.value, id: 1, code: '01', settings: { DECQT: '0', '-DOCPR': 'S', '-DOCSC': 'S' } };
  await writeReferenceFiles({ idaz: 1, iva: JSON.stringify([{ idi: '1', cdi: '22', tpi: '0', pal: '22', dbi: 'IVA 22%' }]) });
  await insert(db, 'aziende', [{ id_az_mrv: 1, cod_ditta: '01', ambiente: 'E' }]);
  await insert(db, 'articoli', [{ id_articolo: 'bolt', id_az_mrv: 1, cod_art: 'B1', descr_art: 'Bolt', visibile_sn: 'S', um_v: 'PZ', um2_v: '', tp_qta: '', cod_tp_taglia: '', cod_iva: '22' }]);
  await insert(db, 'sog_listini', [{ id_az_mrv: 1, id_soggetto: '7', id_listino: '1', progressivo: 1 }]);
  await insert(db, 'listini_art', [[today, 10], [daysAfter(today, 1), 12]].map(([from, prezzo]) => (
    { id_az_mrv: 1, id_listino: '1', id_articolo: 'bolt', prezzo: amount(prezzo!), cod_um: 'PZ', dt_inizio: from!, dt_fine: daysAfter(today, 9) })));
  await insert(db, 'documenti', [{ id_app: 5, id_ditta: 1, id_sogg: '7' }]);
  await insert(db, 'documenti_r', [['bolt', 'B1', 3], ['bolt', 'B1', -2], ['gone', 'X9', 1]].map(([id, code, qta]) => ({
    id_testa_app: 5, id_articolo: String(id), cod_art: String(code), cod_um: 'PZ', qta: amount(Number(qta)), unitario: amount(10), id_iva: '1', tipo_r: 'A', tp_movimento: 'N', dt_consegna: today,
  })));
  order = orderWith({ dt_ord: today, DTCLC: 1, DTNOW: 'N', DTCON: 'S', GERES: 'S' }, { list: '1' });
  show(() => html`<div class="scroll"><row-grid id="idEditDocRowGrid" .order=${order}></row-grid></div>`);
  await vi.waitUntil(() => rows().length === 3);
});

const rows = (): string[] => [...document.querySelectorAll('row-grid tbody tr')].map((row) =>
  [...row.querySelectorAll('.name, .figure')].map(({ textContent }) => textContent.trim()).join(' | '));
const type = async (field: string, ...keys: string[]): Promise<void> => {
  await page.getBySelector(`#${field} button`).click();
  for (const key of ['clear', ...keys, 'ok']) await page.getBySelector(`[data-key="${key}"]`).click();
  await expect.poll(() => document.querySelector('.keypad')).toBeNull();
};
const stored = (): Promise<DocumentiRRow[]> => db.select(sql`SELECT * FROM documenti_r ORDER BY id_rigo_app`);

test('a row is opened and changed; only this row is drawn again', async () => {
  expect(rows()).toEqual(['Bolt | 3PZ | 10,00€/PZ | 30,00€', 'Bolt | -2PZ | 10,00€/PZ | -20,00€', `${text('mob.Doc_ArtNonInAnagrafica')} | 1PZ | 10,00€/PZ | 10,00€`]);
  const drawn: Element[] = [];
  new MutationObserver((changes) => { for (const { target } of changes) drawn.push((target.nodeType === 1 ? target as Element : target.parentElement!).closest('tr')!); })
    .observe(document.querySelector('row-grid tbody')!, { subtree: true, childList: true, characterData: true, attributes: true });
  await button('Bolt').first().click();
  await type('idInsRigaNoTCQtaInsField', '4');
  await type('idInsRigaNoTCSco1Field', '5', '0');
  await button(text('mob.Doc_Salva')).click();
  await expect.poll(() => rows()[0]).toBe('Bolt | 4PZ | 10,00€/PZ | 20,00€');
  expect([...new Set(drawn)]).toEqual([document.querySelector('row-grid tbody tr')]);
  expect(order.value).toMatchObject({ tot_imp: 10 });
});

test('a row that is saved as it was opened doesn\'t have the order sent again, although the editor proposes a date; a scanned quantity counts', async () => {
  await db.run(sql`UPDATE documenti_r SET dt_consegna = NULL`);
  const saved = async () => (await db.select(sql`SELECT modificato_sn, qta, dt_consegna FROM documenti JOIN documenti_r ON id_testa_app = id_app WHERE id_rigo_app = 1`))[0];
  await button('Bolt').first().click();
  await expect.element(page.getByText(dateText(daysAfter(today, 1)))).toBeVisible();
  await button(text('mob.Doc_Salva')).click();
  await expect.poll(() => document.querySelector('#idInsRigaNoTCSaveButton')).toBeNull();
  expect(await saved()).toEqual({ modificato_sn: null, qta: 3, dt_consegna: null });
  const scanned = editRow(order, await idO_apriRighePerArticolo(db, order.value, { row: 1, reading: { qta: '2' } as BarcodeReading }));
  await button(text('mob.Doc_Salva')).click();
  await scanned;
  expect(await saved()).toEqual({ modificato_sn: 'S', qta: 5, dt_consegna: daysAfter(today, 1) });
});

test('no more is taken back than the order has, and the typed quantity disappears', async () => {
  await button('Bolt').first().click();
  await type('idInsRigaNoTCQtaInsField', '1');
  await expect.element(page.getByRole('alertdialog')).toHaveTextContent(text('mob.Doc_QtaInfAltreRighe'));
  await button(text('mob.G_Ok')).click();
  await expect.element(page.getBySelector('#idInsRigaNoTCQtaInsField')).toHaveTextContent('3PZ');
  await button(text('mob.Doc_Cancella')).click();
  await expect.element(page.getByRole('alertdialog')).toHaveTextContent(text('mob.Doc_ImpElimQtaSottoZero'));
  expect(await stored()).toHaveLength(3);
});

test('a copy becomes a new row; another date of delivery brings its price', async () => {
  await button(`${text('mob.Doc_DuplicaRiga')} Bolt`).first().click();
  await button(text('mob.G_Yes')).click();
  await page.getBySelector('#idInsRigaNoTCDtConsPicker button').click();
  const day = daysAfter(today, 2);
  if (new Date(day).getMonth() !== new Date(daysAfter(today, 1)).getMonth()) await button(text('mob.G_NextMonth')).click();
  await button(String(new Date(day).getDate())).click();
  await expect.element(page.getBySelector('#idInsRigaNoTCPriceField')).toHaveTextContent('12,00€/PZ');
  await button(text('mob.Doc_Salva')).click();
  await expect.poll(() => rows()[3]).toBe('Bolt | 3PZ | 12,00€/PZ | 36,00€');
  expect(dateText((await stored())[3]!.dt_consegna!)).toBe(dateText(day));
});

test('the stock of a warehouse is shown in its own unit, also if the row is sold by the box', async () => {
  await db.run(sql`UPDATE documenti_r SET cod_um = 'CF'`);
  await insert(db, 'magazzino', [{ id_articolo: 'bolt', id_az_mrv: 1, cod_dep: '01', cod_cont: 'ESI', tpum: 'V', um: 'PZ', valore: amount(120) }]);
  order.value = { ...order.value, esist: 'ESI', cod_dep: '01', depositi: [{ cod: '01', desc: 'Milan' }] };
  await button('Bolt').first().click();
  await expect.element(page.getBySelector('#idInsRigaNoTCDeposito')).toHaveTextContent('120 PZ');
});

test('who types more than there is learns that it comes later, and the typed price stays', async () => {
  company.value = { ...company.value, settings: { ...company.value.settings, GEDEC: 'S' } };
  await insert(db, 'ord_tp_dec', [{ cod_doc: 'OC', cod_ditta: '01', cod_tab_consegne: 'D' }]);
  await insert(db, 'tab_decadi', [{ cod_decade: 'D', cod_ditta: '01', cod_campo_cont: 'K', cod_tab_cons_alt: 'E' }]);
  await insert(db, 'magazzino', [{ id_articolo: 'bolt', id_az_mrv: 1, cod_dep: '*', cod_cont: 'K', valore: amount(5) }]);
  await insert(db, 'ord_decadi', ([['D', 1], ['E', 4]] as const).map(([cod_tab_consegne, days]) =>
    ({ cod_tab_consegne, cod_ditta: '01', d_consegna: daysAfter(today, days), descrizione: `In ${days} days`, stato: 'A' })));
  order.value = { ...order.value, decadi_attive: true, tp_d_listino: 'C' };
  await button('Bolt').first().click();
  await type('idInsRigaNoTCQtaInsField', '9');
  await type('idInsRigaNoTCPriceField', '8');
  await button(text('mob.Doc_Salva')).click();
  await expect.poll(() => document.querySelector('ion-toast')?.message).toBe(`B1: ${text('mob.Doc_DtConsRicalcolata')} · In 4 days · 8,00 €/PZ`);
  expect((await stored())[0]).toMatchObject({ qta: 9, unitario: 8, dt_consegna: daysAfter(today, 4) });
});

test('who types a quantity in the list learns what the article costs on the day of its delivery, also in an order without one', async () => {
  order.value = { ...order.value, tp_d_listino: 'C', dt_cons: null };
  const [article] = await idArt_estrazioneArticoli(db, { document: order.value, ids: sql`'bolt'` });
  await db.run(sql`DELETE FROM documenti_r`);
  await idO_insCancRapido(db, order, article!, { quantity: amount(1) });
  expect([article!.prezzo, (await stored())[0]!.unitario]).toEqual([10, 12]);
  await expect.poll(() => document.querySelector('ion-toast')?.message).toBe(`B1: ${text('mob.Doc_DtConsRicalcolata')} · ${dateText(daysAfter(today, 1))} · 12,00 €/PZ`);
});

test('a row whose article is unknown can only be deleted, until a download brings the article', async () => {
  await db.run(sql`UPDATE articoli SET id_articolo = 'gone', descr_art = 'Nut'`);
  const unknown = text('mob.Doc_ArtNonInAnagrafica');
  await expect.poll(() => rows().map((row) => row.split(' | ')[0])).toEqual([unknown, unknown, 'Nut']);
  await db.run(sql`UPDATE articoli SET id_articolo = 'bolt', descr_art = 'Bolt'`);
  await expect.poll(() => rows().map((row) => row.split(' | ')[0])).toEqual(['Bolt', 'Bolt', unknown]);
  await button(`${text('mob.Doc_Cancella')} ${text('mob.Doc_ArtNonInAnagrafica')}`).click();
  await button(text('mob.Doc_Cancella')).click();
  await expect.poll(rows).toHaveLength(2);
});

test('the rows of a document that is only on the server show the article, the colour and the amount that the server tells', async () => {
  company.value = { ...company.value, settings: { ...company.value.settings, AZCOL: 'S' } };
  const nuts = { id_rigo_erp: 1, id_articolo: 'gone', qta: 3, cod_um: 'PZ', qt2: 2, cod_um2: 'KG', unitario: 10, imp_ne: 27, descr_art: 'Nut', cod_colore: 'RED', des_colore: 'Dark red' };
  const bolts = { id_rigo_erp: 2, id_articolo: 'bolt', qta: 2, cod_um: 'PZ', unitario: 10, imp_ne: 0 };
  order.value = { ...order.value, GUMIS: '12', righe: documentRecord({ righe: [nuts, bolts] }, expect.fail)!.righe };
  await expect.poll(rows).toEqual(['Nut | 3PZ | 2KG | 10,00€/PZ | 27,00€', 'Bolt | 2PZ |  | 10,00€/PZ | 20,00€']);
  await expect.element(page.getByText('RED - Dark red')).toBeInTheDocument();
});

test('what a quick user enters before the editor has read everything is saved, too', async () => {
  await db.run(sql`UPDATE documenti_r SET dt_consegna = NULL`);
  const draft = await idO_apriRighePerArticolo(db, order.value, { row: 1 });
  order.value = { ...order.value, esist: 'K' };
  const finish = keepBusy();
  const saved = editRow(order, draft);
  await page.getBySelector('#idInsRigaNoTCNoteField').fill('Zinc');
  await finish();
  await button(text('mob.Doc_Salva')).click();
  await saved;
  expect((await stored())[0]!.note).toBe('Zinc');
});

test('goods and amounts that only the ERP knows are shown with their own text', async () => {
  await insert(db, 'documenti_r', ['M', 'F'].map((tipo_r) => ({ id_testa_app: 5, tipo_r, des_artsos: `Transport ${tipo_r}`, qta: amount(1), cod_um: 'PZ', unitario: amount(5) })));
  await expect.poll(() => rows().slice(3).map((row) => row.split(' | ')[0])).toEqual(['Transport M', 'Transport F']);
});
