import { expect, test } from 'vitest';
import type { PricedArticle } from '#articles/priced-article.ts';
import type { Amount } from '#base/amount.ts';
import type { Settings } from '#core/setting-codes.ts';
import { depots, depotsFor, isDepositoAbilitato, storedDepot, usualDepot } from './depots.ts';
import { idImp_getTipiRicambioAbilitati } from './row-types.ts';
import { amountsOf } from './amounts.ts';
import { canSave, durationOf, fitted, minutesPerUnit, withTimes, type WorkRow } from './work-row.ts';

const article = (own: Partial<PricedArticle> = {}): PricedArticle => ({ um_v: 'PZ', sn_magazzino: 'S', disp: 3 as never, ...own }) as PricedArticle;
const row = (own: Partial<WorkRow> = {}): WorkRow => ({ article: article(), qta: 2, um: own.article?.um_v ?? 'PZ', sn_garanzia: 'N', cod_deposito: null, ora_inizio: null, ora_fine: null, ...own }) as WorkRow;

test.each<[string, Settings, types: string, ofHead: string, insGenerico: boolean]>([
  ['labour belongs to the whole case', { CAFOR: 'T', FABIL: 'S', CARIC: 'T' }, 'R', 'F', false],
  ['everything does', { CAFOR: 'T', FABIL: 'S', CARIC: 'T', RABIL: 'S' }, '', 'FR', true],
  ['no type is used', {}, '', '', true],
])('which rows can be reported where: %s', (_, settings, onPart, ofHead, insGenerico) => {
  expect(idImp_getTipiRicambioAbilitati(settings, 7)).toEqual({ types: onPart.split(''), insGenerico: false });
  expect(idImp_getTipiRicambioAbilitati(settings)).toEqual({ types: ofHead.split(''), insGenerico });
});

test('an article that is sold by time has a duration, which follows from its times', () => {
  const settings = { PRAHH: 'ORE:O,MIN:M' };
  const unitOf = (um_v: string, PRAHH = settings.PRAHH) => minutesPerUnit(row({ article: article({ um_v }) }), { PRAHH });
  expect([unitOf('ORE'), unitOf('MIN'), unitOf('PZ'), unitOf('MIN', 'ORE,MIN:M')]).toEqual([60, 1, undefined, undefined]);
  const at = (hours: number, minutes = 0): number => new Date(2026, 11, 22, hours, minutes).getTime();
  const done = withTimes(row({ ora_inizio: at(8, 30) }), { ora_fine: at(10) }, 60)!;
  expect([done.qta, durationOf(done, 60), durationOf({ qta: 100 / 60 }, 60)]).toEqual([1.5, 90, 100]);
  expect(withTimes(done, { ora_fine: at(8) }, 60)).toBeUndefined();
  expect(withTimes(done, { ora_fine: at(0) }, 60)?.qta).toBe(15.5);
  expect(fitted({ ...done, article: article({ um_v: 'MIN' }), um: 'MIN', qta: 0 }, settings, 90).qta).toBe(90);
  expect(fitted({ ...done, article: article() }, settings, 90)).toMatchObject({ ora_inizio: null, ora_fine: null });
});

test('only the first three discounts count', () => {
  const [importo, p1, p2, p3, p6] = [10, 10, 5, null, 50] as unknown as (Amount | null)[];
  expect(amountsOf({ qta: 2, importo: importo!, p1: p1!, p2: p2!, p3: p3!, ...{ p6 } })).toEqual({ gross: 20, net: 17.1 });
});

test('half a cent is not lost because a duration has endless decimals in hours', () => {
  expect(amountsOf({ qta: 7709 / 60, importo: 42.3 as never, p1: null, p2: null, p3: null })).toEqual({ gross: 5434.845, net: 5434.845 });
});

test.each<[string, Partial<WorkRow>, Settings, result: object]>([
  ['a duration of 0', { qta: 0, article: article({ um_v: 'ORE' }) }, { PRAHH: 'ORE:O' }, { canSave: false, errorMsg: 'mob.Pra_alertValDurataNonValido' }],
  ['a quantity of 0', { qta: 0 }, {}, { canSave: false, errorMsg: 'mob.Pra_alertValQtaZero' }],
  ['no depot', {}, { DPRIC: 'A;B' }, { canSave: false, errorMsg: 'mob.Pra_DepNonSel' }],
  ['no article after another type was chosen', { article: null }, {}, { canSave: false, errorMsg: 'mob.Pra_CampiObbligatoriMancanti' }],
  ['more than there are, as a warning', { qta: 5 }, { BLDIS: 'S' }, { canSave: true, errorMsg: 'mob.Pra_alertQtaSupDisp' }],
  ['more than there are', { qta: 5 }, { BLDIS: 'B' }, { canSave: false, errorMsg: 'mob.Pra_alertQtaSupDisp' }],
  ['fewer of what the row has taken already', { qta: 5, article: article({ id_articolo: '7' }), begun: { id_articolo: 7, qta: 6 } as never }, { BLDIS: 'B' }, { canSave: true }],
  ['more than it has taken', { qta: 7, article: article({ id_articolo: '7' }), begun: { id_articolo: 7, qta: 6 } as never }, { BLDIS: 'B' }, { canSave: false, errorMsg: 'mob.Pra_alertQtaSupDisp' }],
  ['as much of another article', { qta: 5, article: article({ id_articolo: '7' }), begun: { id_articolo: 8, qta: 6 } as never }, { BLDIS: 'B' }, { canSave: false, errorMsg: 'mob.Pra_alertQtaSupDisp' }],
  ['100 pieces that were agreed, of which a box has as many', { qta: 100, um: 'PZ', article: article({ um_v: 'SC' }) }, { BLDIS: 'B' }, { canSave: true }],
  ['an agreed piece if there is no box', { qta: 1, um: 'PZ', article: article({ um_v: 'SC', disp: 0 as never }) }, { BLDIS: 'B' }, { canSave: false, errorMsg: 'mob.Pra_alertQtaSupDisp' }],
  ['more than there are, if nobody cares', { qta: 5 }, {}, { canSave: true }],
  ['labour, which is never in stock', { qta: 5, article: article({ sn_magazzino: 'N' }) }, { BLDIS: 'B' }, { canSave: true }],
])('whether a row can be saved: %s', (_, own, settings, result) => {
  expect(canSave(row(own), settings)).toEqual(result);
});

test('a spare part comes from the usual depot, and under warranty from none', () => {
  const settings = { DPRIC: 'A;B;;C;A', DPRIC_DESC: 'Main;Van;Site;Old', FLGRM: 'G', DEPGA: 'S' };
  expect(depots(settings)).toEqual([['A', 'Main'], ['B', 'Van'], ['C', 'Site']]);
  expect(depotsFor({ cod_deposito: '01', des_deposito: 'Central' }, { DPRIC: 'A' })).toEqual([['A', 'A'], ['01', 'Central']]); // the office has taken it from there
  expect(['B', 'X'].map((DEPDF) => usualDepot({ ...settings, DEPDF }).des_deposito)).toEqual(['Van', 'Main']);
  expect(usualDepot({ DPRIC: ';A;B' })).toEqual({ cod_deposito: null, des_deposito: null });
  expect(['N', 'S'].map((sn_garanzia) => isDepositoAbilitato(row({ sn_garanzia }), settings))).toEqual([true, false]);
  expect(isDepositoAbilitato(row(), { ...settings, DSOUT: 'S' })).toBe(false);
  const stored = (settings: Settings) => ['N', 'S'].map((sn_garanzia) => storedDepot(row({ sn_garanzia, cod_deposito: 'B', des_deposito: 'Van' }), settings).cod_deposito);
  expect([stored(settings), stored({ ...settings, DSOUT: 'S' })]).toEqual([['B', null], ['B', 'B']]); // the office manages the other ones
});
