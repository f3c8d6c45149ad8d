import { expect, test } from 'vitest';
import { company, type Company } from './company.ts';
import { isAttivaSoloWorkOrder, isAttivoGrafici, isAttivoScadenze } from './modules.ts';

test.each<[Partial<Company>, boolean]>([
  [{ modules: ['_SURF'], environment: 'ERP' }, true],
  [{ modules: ['_SURF'], environment: 'QEL' }, false],
  [{ modules: ['_SURF'], environment: '' }, false],
  [{ modules: ['_DOCU'], environment: 'ERP' }, false],
])('a company with %j has payment deadlines: %s', (own, expected) => {
  company.value = { ...company.value, ...own };
  expect(isAttivoScadenze()).toBe(expected);
});

test('the cases are the home screen of a user who has nothing else', () => {
  const home = (modules: string[], only: boolean) => {
    company.value = { ...company.value, modules, only };
    return isAttivaSoloWorkOrder();
  };
  expect([home(['_PRCR'], true), home(['_PRCR'], false), home(['_RUBR', '_PRCR'], true), home([], true)]).toEqual([true, false, false, false]);
});

test('each kind of chart is enough for the charts to be active', () => {
  company.value = { ...company.value, modules: ['_8GRA'] };
  expect(isAttivoGrafici()).toBe(true);
});
