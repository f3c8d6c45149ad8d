import { big, halvesUp } from '#base/amount.ts';

/** A typed number as it is stored: "N" with the decimals of the pattern, "M" with two at most, "I" with none. */
export function attributeNumber(typed: string, kind: string, pattern = '0.000'): string {
  const text = typed.replace(/\.$/, '');
  const decimals = text.split('.')[1]?.length ?? 0;
  if (text === '') return '';
  if (kind === 'M') return decimals > 2 ? big(text).toFixed(2) : text;
  const wanted = kind === 'N' ? (pattern.split('.')[1]?.length ?? 0) : 0;
  return decimals === wanted ? text : halvesUp(big(text), wanted);
}
