import { expect, test } from 'vitest';
import type { DestinatariRow } from '#database/rows.ts';
import { usualConsignee } from './consignee.ts';

const consignees = [
  { id_destinatario: '1', cod_soggetto: null }, { id_destinatario: '2', cod_soggetto: 'SHOP' }, { id_destinatario: '3', sn_default: 'S' },
] as unknown as DestinatariRow[];

test.each([
  ['', null, undefined], ['N', null, undefined], ['N', '2', '2'], ['', '2', '2'], ['P', '2', '1'], ['D', null, '3'], ['D', '2', '2'], ['SHOP', null, '2'], ['OTHER', null, undefined],
])('with the setting "%s" and a visit to %s the goods go to %s', (setting, visited, id) => {
  expect(usualConsignee(consignees, visited, setting)?.id_destinatario).toBe(id);
});

test('without the usual one there is none', () => {
  expect(usualConsignee(consignees.slice(0, 2), null, 'D')).toBeUndefined();
});
