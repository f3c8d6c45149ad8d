// The barcodes of the articles.
import type { ArticleRecord } from '../../src/articles/record.ts';
import type { Calls, Who } from '../call.ts';
import { article, favoured, numberOf } from './demo.ts';

/** A barcode with its check digit. */
function ean(company: number, number: number): string {
  const digits = `80${String(company).padStart(2, '0')}${String(number).padStart(8, '0')}`;
  const sum = Array.from(digits, Number).reduce((sum, digit, i) => sum + digit * (i % 2 ? 3 : 1), 0);
  return `${digits}${(10 - (sum % 10)) % 10}`;
}

/** What an article has codes for besides itself: its first colour and size. The first articles that have only colours or only sizes have a code for each. */
function variantsOf({ ida, tag = [], car = [] }: ArticleRecord): object[] {
  const sizes = tag.map(({ idt, ctg }) => ({ idt, cdt: ctg }));
  const colours = [...new Set(car.map(({ idc }) => idc))].map((idc) => ({ idc }));
  if (sizes.length > 0 && colours.length > 0) return [{ ...colours[0], ...sizes[0] }];
  return [...sizes, ...colours].slice(0, numberOf(ida) < 120 ? undefined : 1);
}

/** Each article has a code, and so have its variants. */
function codesOf(who: Who, id: string): object[] {
  const number = numberOf(id);
  return [
    { ida: id, tip: 'E', cda: ean(who.company, number), ids: null },
    ...variantsOf(article(who, id)!).map((variant, i) => ({ ida: id, tip: 'U', cda: ean(who.company, number + (10 + i) * 1_000_000), ids: null, ...variant })),
    ...(number === 0 ? [{ ida: id, tip: 'E', cda: ean(who.company, 1), ids: favoured }] : []), // for other customers this is the next article
  ];
}

export const codes: Calls = {
  'res/mobile/RestMobile/getArts?area=artal': {
    root: 'resarts',
    post: ({ idarts }: { idarts: string }, who) => ({ artal: idarts.split(',').filter((id) => article(who, id)).flatMap((id) => codesOf(who, id)) }),
  },
};
