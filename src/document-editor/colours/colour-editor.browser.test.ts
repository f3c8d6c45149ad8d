import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { dateText, dayOf, daysAfter } from '#base/dates.ts';
import { text } from '#base/texts.ts';
import { writeSizes } from '#articles/variants.ts';
import { company } from '#core/company/company.ts';
import type { Settings } from '#core/setting-codes.ts';
import { db } from '#database/db.ts';
import { insert } from '#database/insert.ts';
import { sql } from '#database/sql.ts';
import { dataFolder } from '#device/files.ts';
import { idOrdWriteJSON } from '#device/json-files.ts';
import type { ColourDraft } from '#documents/rows/draft.ts';
import { open } from '#ui/stack.ts';
import { amount } from '../../../test/amount.ts';
import { orderWith } from '../../../test/order.ts';
import { button, show } from '../../../test/page.ts';
import './screens/colour-editor.ts';

const terms = (cod_colore: string, des_colore: string) =>
  ({ cod_colore, des_colore, prezzo: amount(14.9), sco1: amount(10), sco2: amount(5), sco3: amount(0), dt_cons: null, tp_movimento: 'N' as const });

const rights = { '-DOCPR': 'S', '-DOCSC': 'S', '-MODIVA': 'S' } as const;
const use = (settings: Settings): void => { company.value = { ...company.value, id: 1, code: '01', settings: { DECQT: '0', ...rights, ...settings } }; };

let draft: ColourDraft;
/** An orange and a yellow vest in two sizes. Of the orange one 5 of size M are there, and 10 will arrive. */
beforeEach(async () => {
  use({});
  await insert(db, 'articoli', [{ id_articolo: '1', id_az_mrv: 1, cod_art: 'GIL-AV-471/2', cod_tp_taglia: 'T' }]);
  await writeSizes(1, 'T', [{ idt: '12', ctg: 'L', pos: '2' }, { idt: '11', ctg: 'M', pos: '1' }]);
  await idOrdWriteJSON('Ordini/CodIva', '1_codiva', { iva: [{ idi: 1, cdi: '22', dbi: 'IVA 22%' }] });
  const colDefault = { 1: terms('ARA', 'Arancio fluo'), 2: terms('GIA', 'Giallo fluo') };
  const consegne = { 11: [{ dt_inizio: null, valore: amount(5), nr_rientro: 0 }, { dt_inizio: 1_800_000_000_000, valore: amount(10), nr_rientro: 1 }] };
  const consegnePerData = [{ dt_inizio: null, 11: amount(5) }, { dt_inizio: 1_800_000_000_000, 11: amount(10) }];
  draft = {
    id_articolo: '1', cod_art: 'GIL-AV-471/2', des_art: 'Gilet alta visibilità', des_artsos: '', id_iva: '1', cod_um: 'PZ', colDefault,
    qtaColTag: Object.entries(colDefault).map(([id_colore, colour], id_array) => ({
      ...colour, id_colore, id_array, id_rigo_app: null, nuovaRiga: true, hidden: 'N', qtaTot: amount(0), consegne, consegnePerData,
      taglie: { 11: { qta: amount(0), nuovaRiga: true }, 12: { qta: amount(0), nuovaRiga: true } },
    })),
  } as Partial<ColourDraft> as ColourDraft;
  show();
});

const rows = (): string[] => [...document.querySelectorAll('.variant')].map((row) =>
  [...row.querySelectorAll('.variant-head strong, .variant-head > .amount, .sizes .field .amount')].map(({ textContent }) => textContent.trim()).join(' | '));
const type = async (cell: string, ...keys: string[]): Promise<void> => {
  await button(cell).click();
  for (const key of ['clear', ...keys, 'ok']) await page.getBySelector(`[data-key="${key}"]`).click();
  await expect.poll(() => document.querySelector('.keypad')).toBeNull();
};

test('quantities are typed by colour and size, and a colour can have several rows', async () => {
  void open('idInsRigaTC', { order: orderWith({ GEARO: 'S' }), draft });
  await type('ARA M 0', '1', '2');
  expect(rows()).toEqual(['ARA - Arancio fluo | 152,87€ | 12 | 0', 'GIA - Giallo fluo | 0,00€ | 0 | 0']);
  await button(/ARA - /).click();
  await button(text('mob.Doc_DuplicaRiga')).click();
  await button(text('mob.G_Yes')).click();
  await expect.poll(rows).toHaveLength(3);
  await button(text('mob.CD_Cancella')).last().click();
  await button(text('mob.G_Yes')).click();
  await expect.poll(rows).toEqual(['ARA - Arancio fluo | 152,87€ | 12 | 0', 'GIA - Giallo fluo | 0,00€ | 0 | 0']);
});

test('a row that was delivered long ago keeps its date, but its copy is delivered today', async () => {
  const [first, ...others] = draft.qtaColTag;
  const stored = { ...draft, qtaColTag: [{ ...first!, id_rigo_app: 7, nuovaRiga: false, dt_cons: new Date(2020, 4, 1).getTime() }, ...others] };
  void open('idInsRigaTC', { order: orderWith({ DTCON: 'S' }), draft: stored });
  await button(/ARA - /).click();
  await button(text('mob.Doc_DuplicaRiga')).click();
  await button(text('mob.G_Yes')).click();
  const dates = () => [...document.querySelectorAll('.variant-head')].map(({ textContent }) => /\d+\/\d+\/\d+/.exec(textContent)?.[0]);
  await expect.poll(dates).toEqual(['01/05/2020', dateText(Date.now()), undefined]);
});

test('a colour that is saved as it was opened doesn\'t have the order sent again, although the editor proposes a date from its periods', async () => {
  use({ GEDEC: 'S' });
  const day = daysAfter(dayOf(Date.now()), 5);
  await insert(db, 'ord_tp_dec', [{ cod_doc: 'OC', cod_ditta: '01', cod_tab_consegne: 'D' }]);
  await insert(db, 'ord_decadi', [{ cod_tab_consegne: 'D', cod_ditta: '01', d_consegna: day, descrizione: 'Soon', stato: 'A' }]);
  await insert(db, 'documenti', [{ id_app: 5, id_ditta: 1 }]);
  await insert(db, 'documenti_r', [{ id_rigo_app: 7, id_testa_app: 5, id_articolo: '1', id_colore: '1', qta: amount(2) }]);
  const [first, ...others] = draft.qtaColTag;
  const taglie = { ...first!.taglie, 11: { qta: amount(2), nuovaRiga: false } };
  const stored = { ...draft, id_testa_app: 5, qtaColTag: [{ ...first!, id_rigo_app: 7, nuovaRiga: false, qtaTot: amount(2), taglie }, ...others] };
  const closed = open('idInsRigaTC', { order: orderWith({ DTCON: 'S', decadi_attive: true }), draft: { ...stored, opened: stored } });
  await expect.poll(() => document.querySelector('.variant-head')?.textContent).toContain(dateText(day));
  await button(text('mob.Doc_Salva')).click();
  await closed;
  expect(await db.select(sql`SELECT modificato_sn, dt_consegna FROM documenti JOIN documenti_r ON id_testa_app = id_app`)).toEqual([{ modificato_sn: null, dt_consegna: null }]);
});

test('where stock counts, no more can be ordered than there is and will arrive', async () => {
  use({ GEADI: 'S' });
  void open('idInsRigaTC', { order: orderWith({ GEARO: 'S' }), draft });
  await type('ARA M 0', '2', '0');
  await expect.element(page.getByRole('alertdialog')).toHaveTextContent('( Max : 15)');
  await button(text('mob.G_Ok')).click();
  expect(rows()[0]).toContain('| 15 | 0');
});

test('a quantity that is typed before the pictures of the colours are found is saved', async () => {
  use({ IMCOL: 'S' });
  await insert(db, 'documenti', [{ id_app: 5, id_ditta: 1 }]);
  const looking = vi.spyOn(dataFolder, 'list').mockReturnValue(new Promise(() => {}));
  const closed = open('idInsRigaTC', { order: orderWith(), draft: { ...draft, id_testa_app: 5 } });
  await type('ARA M 0', '2');
  await button(text('mob.Doc_Salva')).click();
  await closed;
  expect(looking).toHaveBeenCalled();
  expect(await db.select(sql`SELECT qta FROM documenti_r`)).toEqual([{ qta: 2 }]);
});
