import { expect, test } from 'vitest';
import { idControll_CheckIbanFunc, idControll_ControllaCF, idControll_controllaPIVA } from './tax-codes.ts';
import { text, type TextKey } from './texts.ts';

test.each<[code: string, wrong: TextKey | '']>([
  ['', ''], ['RSSMRA85T10A562S', ''], ['rssmra85t10a562s', ''], ['RSSMRA85T10A562T', 'mob.Rub_codFiscError3'], ['RSSMRA85T10A56-S', 'mob.Rub_codFiscError2'],
  ['07643520567', ''], ['07643520568', 'mob.Rub_codFiscError5'], ['0764352056A', 'mob.Rub_codFiscError4'], ['RSSMRA', 'mob.Rub_codFiscError'],
])('tax code "%s"', (code, wrong) => {
  expect(idControll_ControllaCF(code)).toBe(wrong && text(wrong));
});

test.each<[number: string, wrong: TextKey | '']>([
  ['', ''], ['07643520567', ''], ['07643520566', 'mob.Rub_ivaError3'], ['0764352056', 'mob.Rub_ivaError'], ['07643 20567', 'mob.Rub_ivaError2'],
])('VAT number "%s"', (number, wrong) => {
  expect(idControll_controllaPIVA(number)).toBe(wrong && text(wrong));
});

test.each([
  ['IT60X0542811101000000123456', true], ['it60 x054 2811 1010 0000 0123 456', true], ['IT60X0542811101000000123457', false],
  ['DE89370400440532013000', true], ['DE8937040044053201300', false], ['', false],
])('IBAN "%s" is valid: %s', (iban, valid) => {
  expect(idControll_CheckIbanFunc(iban)).toBe(valid);
});
