// The barcodes of the articles.
import type { Calls, Who } from '../call.ts';
import { article, favoured, numberOf } from './demo.ts';

/** A barcode with its check digit. */
function ean(company: number, number: number): string {
  const digits = `80${String(company).padStart(2, '0')}${String(number).padStart(8, '0')}`;
  const sum = Array.from(digits, Number).reduce((sum, digit, i) => sum + digit * (i % 2 ? 3 : 1), 0);
  return `${digits}${(10 - (sum % 10)) % 10}`;
}

/** Each article has a code. One with colours or sizes has another for its first colour and size. */
function codesOf(who: Who, id: string): object[] {
  const { tag: [size] = [], car: [colour] = [] } = article(who, id)!;
  const number = numberOf(id);
  return [
    { ida: id, tip: 'E', cda: ean(who.company, number), ids: null },
    ...(size || colour ? [{ ida: id, tip: 'U', cda: ean(who.company, number + 10_000_000), ids: null, idc: colour?.idc, idt: size?.idt, cdt: size?.ctg }] : []),
    ...(number === 0 ? [{ ida: id, tip: 'E', cda: ean(who.company, 1), ids: favoured }] : []), // for other customers this is the next article
  ];
}

export const codes: Calls = {
  'res/mobile/RestMobile/getArts?area=artal': {
    root: 'resarts',
    post: ({ idarts }: { idarts: string }, who) => ({ artal: idarts.split(',').filter((id) => article(who, id)).flatMap((id) => codesOf(who, id)) }),
  },
};
