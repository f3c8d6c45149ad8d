import { expect, test } from 'vitest';
import { checkOra, pressed, type Tipo } from './numpad.ts';

const cases: [tipo: Tipo, text: string, keys: string, expected: string][] = [
  ['', '', '. 5 .', '0.5'],
  ['', '', '+1', '1'],
  ['', '', '-1', '-1'],
  ['', '1.1', '-1', '0.1'],
  ['', '0', '5', '05'],
  ['', '1234567890123', '4 5', '12345678901234'],
  ['SCO', '12.5', '+/-', '-12.5'],
  ['SCO', '12.5', '+/- +/-', '12.5'],
  ['SCO', '-5', 'cancel', ''],
  ['TIME', '', '1 2 3', '123'],
  ['TIME', '', '1 2 3 0 5', '12:30'],
  ['TIME', '00:00', '7', '7'],
  ['TIME', '', ':', '00:'],
  ['TIME', '9', ': 3 5', '9:35'],
  ['TEL', '333 12', 'cancel', '333 1'],
  ['TEL', '333', 'clear', ''],
];
test.each(cases)('on a "%s" keypad with "%s" the keys %s are typed', (tipo, text, keys, expected) => {
  expect(keys.split(' ').reduce((text, key) => pressed(text, key, tipo) ?? text, text)).toBe(expected);
});

test('a second point is ignored, and a fifteenth character is refused; a longer text that is there can be shortened', () => {
  expect([pressed('0.5', '.', ''), pressed('12345678901234', '5', '')]).toEqual([undefined, '12345678901234']);
  expect(['5', 'cancel'].map((key) => pressed('+39 0543 1234567', key, 'TEL'))).toEqual(['+39 0543 1234567', '+39 0543 123456']);
});

test.each([
  ['1230', '12:30'], ['950', '09:50'], ['5', '00:05'], ['9:5', '09:05'], ['24:00', '24:00'], ['24:01', '00:00'], ['2500', '00:00'], ['7:75', '00:00'],
])('%s is the time %s', (text, time) => {
  expect(checkOra(text)).toBe(time);
});
