// Checks Italian tax codes, VAT numbers and IBANs. The checks of tax codes and VAT numbers return what is wrong, or an empty text if the code is valid or empty.
import { text } from './texts.ts';

/** The value of a letter at an odd place is its own place in this row. A digit has the value of the letter with the same number. */
const ODD = 'BAFHJNPRTVCESULDGIMOQKWZYX';
const place = (sign: string): number => (/\d/.test(sign) ? Number(sign) : letter(sign));
const letter = (sign: string): number => sign.charCodeAt(0) - 65;

function hasCheckLetter(code: string): boolean {
  const sum = code.slice(0, 15).split('').reduce((sum, sign, i) => sum + (i % 2 ? place(sign) : letter(ODD[place(sign)]!)), 0);
  return sum % 26 === letter(code[15]!);
}

/** Eleven digits are valid if their sum ends with 0. Every second digit is doubled first. */
const hasCheckDigit = (digits: string): boolean =>
  digits.split('').map(Number).reduce((sum, digit, i) => sum + (i % 2 ? digit * 2 - (digit > 4 ? 9 : 0) : digit), 0) % 10 === 0;

/** Checks the tax code of a human being (16 characters) or of a company (11 digits). */
export function idControll_ControllaCF(code: string): string {
  const signs = code.toUpperCase();
  switch (signs.length) {
    case 0: return '';
    case 16:
      if (!/^[A-Z0-9]+$/.test(signs)) return text('mob.Rub_codFiscError2');
      return hasCheckLetter(signs) ? '' : text('mob.Rub_codFiscError3');
    case 11:
      if (!/^\d+$/.test(signs)) return text('mob.Rub_codFiscError4');
      return hasCheckDigit(signs) ? '' : text('mob.Rub_codFiscError5');
    default: return text('mob.Rub_codFiscError');
  }
}

/** Checks a VAT number as the user has typed it. */
export function idControll_controllaPIVA(number: string): string {
  if (number === '') return '';
  if (number.length !== 11) return text('mob.Rub_ivaError');
  if (!/^\d+$/.test(number)) return text('mob.Rub_ivaError2');
  return hasCheckDigit(number) ? '' : text('mob.Rub_ivaError3');
}

/** The length of an IBAN in each country. */
const LENGTHS: Readonly<Record<string, number>> = {
  AL: 28, AT: 20, BA: 20, BE: 16, BG: 22, CH: 21, CY: 28, CZ: 24, DE: 22, DK: 18, EE: 20, ES: 24, FI: 18, FR: 27, GB: 22, GR: 27, HR: 21, HU: 28, IE: 22, IT: 27,
  LI: 21, LT: 20, LU: 20, LV: 21, MC: 27, ME: 22, MK: 19, MT: 31, NL: 18, NO: 15, PL: 28, PT: 25, RO: 24, RS: 22, SE: 24, SI: 19, SK: 24, SM: 27, TR: 26, VA: 22,
};

/** Whether a text is a valid IBAN. Blanks between the groups are allowed. */
export function idControll_CheckIbanFunc(iban: string): boolean {
  const signs = iban.replace(/\s/g, '').toUpperCase();
  if (!/^[A-Z]{2}\d{2}[A-Z0-9]{11,30}$/.test(signs) || signs.length !== (LENGTHS[signs.slice(0, 2)] ?? signs.length)) return false;
  const digits = (signs.slice(4) + signs.slice(0, 4)).replace(/[A-Z]/g, (letter) => String(Number.parseInt(letter, 36)));
  return BigInt(digits) % 97n === 1n;
}
