/*
 * Checks that `namesOf` follows the letters of the order and skips V if the variant is blank.
 */
import { expect, test } from 'vitest';
import { namesOf } from './colours.ts';

test.each([
  ['AVC', { var_col: 'X1' }, ['A_GIL-1_BLU_2', 'V_X1_BLU_2', 'C_BLU_2']],
  ['VC', { var_col: ' ' }, ['C_BLU_2']],
  ['', {}, []],
])('in the order "%s" the picture of a colour is searched under the names that it can have', (order, variant, expected) => {
  expect(namesOf({ cod_art: 'GIL-1 ', cod_colore: 'BLU 2', ...variant }, order)).toEqual(expected);
});
