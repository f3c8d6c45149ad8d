import { expect, test } from 'vitest';
import type { CompanyRecord } from '#core/configuration/record.ts';
import type { AziendeRow } from '#database/rows.ts';
import { isSamePlace, sameCompanies } from './same-server.ts';

test.each([
  ['http://a.example/', 'https://a.example/', true],
  ['http://a.example/merovan/', 'http://a.example/', false],
  ['http://a.example:8080/', 'http://a.example/', false],
])('%s and %s are the same place: %s', (one, other, same) => { expect(isSamePlace(one, other)).toBe(same); });

const rossi = { idaz: 1, codDittaErp: '001', decrizione: 'Rossi Srl', p_iva_azi: '0123' };
test.each([
  ['the same company', rossi, true],
  ['a company with a new name', { ...rossi, decrizione: 'Rossi Spa' }, true],
  ['a company with a new VAT number', { ...rossi, p_iva_azi: '' }, true],
  ['another company with the same id and code', { ...rossi, decrizione: 'Bianchi Srl', p_iva_azi: '4567' }, false],
  ['another company without a VAT number', { ...rossi, decrizione: 'Bianchi Srl', p_iva_azi: '' }, false],
  ['a company with another id', { ...rossi, idaz: 2 }, false],
])('%s is known: %s', (_, { idaz, ...texts }, isKnown) => {
  const own = [{ id_az_mrv: 1, cod_ditta: '001', descr: 'Rossi Srl', p_iva: texts.p_iva_azi && '0123' }, { id_az_mrv: 3, cod_ditta: '003', descr: 'Lost Srl' }] as AziendeRow[];
  expect(sameCompanies(own, [{ idaz, texts }] as unknown as CompanyRecord[])).toEqual(isKnown ? [own[0]] : []);
});
