import { expect, test } from 'vitest';
import type { ColourDraft, ColourEntry } from '#documents/rows/draft.ts';
import { amount } from '../../../../test/amount.ts';
import { availableOf, columnsOf } from './columns.ts';
import { cleared, clearedColour, mostOf, visible, withAnother, withCopy, withQuantity } from './entries.ts';
import { withScan } from './scan.ts';

/** An entry whose sizes are given as "M3 L2". A stored one has the id of its row. */
const entry = (id_array: number, cod_colore: string, sizes: string, more: Partial<ColourEntry> = {}): ColourEntry => {
  const quantities = sizes.split(' ').map((cell) => [cell[0]!, Number(cell.slice(1))] as const);
  return {
    id_array, id_rigo_app: null, id_colore: cod_colore, cod_colore, des_colore: '', prezzo: amount(8), sco1: amount(5), sco2: amount(0), sco3: amount(0), dt_cons: 7, tp_movimento: 'O',
    taglie: Object.fromEntries(quantities.map(([size, qta]) => [size, { qta: amount(qta), nuovaRiga: !more.id_rigo_app }])),
    qtaTot: amount(quantities.reduce((sum, [, qta]) => sum + qta, 0)), nuovaRiga: !more.id_rigo_app, hidden: 'N', ...more,
  };
};

const terms = { cod_colore: '', des_colore: '', prezzo: amount(10), sco1: amount(0), sco2: amount(0), sco3: amount(0), dt_cons: 1, tp_movimento: 'N' } as const;
const draft = (...qtaColTag: ColourEntry[]) =>
  ({ cod_art: 'A1', des_art: 'Vest', qtaColTag, colDefault: { RED: terms, BLUE: terms } } as Partial<ColourDraft> as ColourDraft);

/** The entries that the user sees: "RED M3 L2 =5 @8 new". A row with the terms that its colour begins with costs 10. */
const shown = (draft: ColourDraft): string[] => visible(draft).map(({ cod_colore, taglie, qtaTot, prezzo, bloccato, nuovaRiga }) => [
  cod_colore, ...Object.entries(taglie).map(([size, { qta }]) => size + Number(qta)), `=${Number(qtaTot)}`, `@${Number(prezzo)}`, nuovaRiga ? 'new' : 'stored', bloccato,
].filter(Boolean).join(' '));

const stored = { id_rigo_app: 5 };
test.each<[what: string, change: (draft: ColourDraft, first: ColourEntry) => ColourDraft, before: ColourEntry[], after: string[]]>([
  ['a quantity counts in the total of its row', (draft, red) => withQuantity(draft, red, 'L', amount(4)), [entry(0, 'RED', 'M3 L2')], ['RED M3 L4 =7 @8 new']],
  ['another row begins empty, with the terms of the colour', withAnother, [entry(0, 'RED', 'M3 L2', stored), entry(1, 'BLUE', 'M0 L0')],
    ['BLUE M0 L0 =0 @8 new', 'RED M3 L2 =5 @8 stored', 'RED M0 L0 =0 @10 new']],
  ['a copy has the quantities and terms of its row', withCopy, [entry(0, 'RED', 'M3 L2', stored)], ['RED M3 L2 =5 @8 stored', 'RED M3 L2 =5 @8 new']],
  ['the only row of a colour is emptied, and has the terms of the colour again', cleared, [entry(0, 'RED', 'M3 L2', stored), entry(1, 'BLUE', 'M1 L0')],
    ['BLUE M1 L0 =1 @8 new', 'RED M0 L0 =0 @10 stored']],
  ['one of several rows of a colour disappears', cleared, [entry(0, 'RED', 'M3 L2', stored), entry(1, 'RED', 'M1 L0')], ['RED M1 L0 =1 @8 new']],
  ['where stock counts, all rows of a colour are emptied, and the first one can be filled again', clearedColour,
    [entry(0, 'RED', 'M3 L2', { ...stored, bloccato: 'G' }), entry(1, 'RED', 'M1 L0', { ...stored, bloccato: 'G' })], ['RED M0 L0 =0 @10 stored N']],
  ['a colour that the article no longer has keeps its terms', cleared, [entry(0, 'GREY', 'M3 L2', stored)], ['GREY M0 L0 =0 @8 stored']],
])('%s', (_, change, before, after) => {
  const next = change(draft(...before), before[0]!);
  expect(shown(next)).toEqual(after);
  expect(next.qtaColTag.map(({ id_array }) => id_array)).toEqual(next.qtaColTag.map((_, i) => i));
});

test('a cleared row stays in the draft, so that the save deletes it', () => {
  const next = cleared(draft(entry(0, 'RED', 'M3', stored), entry(1, 'RED', 'M1')), entry(0, 'RED', 'M3'));
  expect(next.qtaColTag[0]).toMatchObject({ id_rigo_app: 5, qtaTot: 0, hidden: 'S' });
});

const scan = (reading: object, ...entries: ColourEntry[]) => () => shown(withScan(draft(...entries), { qta: '003', cod_colore: 'RED', ...reading }));
test('the quantity of a barcode goes to its colour and size, and to a new row if the colour is stored', () => {
  expect(scan({ id_tag: 'M' }, entry(0, 'RED', 'M0 L0'))()).toEqual(['RED M3 L0 =3 @8 new']);
  expect(scan({ id_tag: 'M' }, entry(0, 'RED', 'M1 L0', stored))()).toEqual(['RED M1 L0 =1 @8 stored', 'RED M3 L0 =3 @10 new']);
  expect(scan({ id_tag: 'X' }, entry(0, 'RED', 'M1 L0', stored))()).toEqual(['RED M1 L0 =1 @8 stored']);
  expect(scan({ id_tag: 'M' }, entry(0, 'RED', 'M0', { bloccato: 'S' }))).toThrow('(A1 Vest RED)');
});

test('columns are the sizes in their order; a size that the article no longer has stays as long as a row has it', () => {
  const sizes = ['M', 'L', 'S'].map((idt, i) => ({ idt, ctg: `Size ${idt}`, pos: String(i) }));
  expect(columnsOf(sizes, [entry(0, 'RED', 'L1 M1 Z1')], 'Qty').map(({ title }) => title)).toEqual(['Size M', 'Size L', 'Z']);
  expect(columnsOf([], [{ taglie: { qta: { qta: amount(1), nuovaRiga: true } } }], 'Qty')).toEqual([{ size: 'qta', title: 'Qty' }]);
});

test('of each size the row shows what is there and the next three arrivals; all of them together can be ordered', () => {
  const red = entry(0, 'RED', 'M0 L0', {
    consegne: { M: [{ dt_inizio: null, valore: amount(5), nr_rientro: 0 }, { dt_inizio: 9, valore: amount(10), nr_rientro: 1 }] },
    consegnePerData: [{ dt_inizio: null, M: amount(5) }, { dt_inizio: 9, M: amount(10) }, { dt_inizio: 10, L: amount(1) }, { dt_inizio: 11, L: amount(1) }, { dt_inizio: 12, L: amount(1) }],
  });
  const columns = columnsOf([], [red], '');
  expect([mostOf(red, 'M'), mostOf(red, 'L')]).toEqual([15, 0]);
  expect(availableOf(red, columns).map(({ date, quantities }) => [date, ...quantities])).toEqual([[null, 5, 0], [9, 10, 0], [10, 0, 1], [11, 0, 1]]);
  expect(availableOf(entry(0, 'RED', 'M0'), columns)).toEqual([{ date: null, quantities: [0, 0] }]);
  expect(availableOf({ ...red, sn_sempre_ord: 'S' }, columns)).toEqual([]);
});
