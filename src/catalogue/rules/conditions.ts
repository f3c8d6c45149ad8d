// The conditions of a filter in words.
import { plain } from '#base/amount.ts';
import { dateText } from '#base/dates.ts';
import type { FilterClass } from '#core/classes/choices.ts';
import type { ClassFilter } from '#core/classes/filter.ts';

/** "Make: Adriatica", "Length: 2,5 – 3", "New since: 01/03/2026 –". */
export function conditionText({ title, options }: Pick<FilterClass, 'title' | 'options'>, { tipo, val, DA, A }: ClassFilter): string {
  const end = (limit: number | undefined): string => (limit === undefined ? '' : tipo === 'D' ? dateText(limit) : plain(limit));
  const wanted = val === undefined ? `${end(DA)} – ${end(A)}`.trim() : options.find(([value]) => value === val)?.[1] ?? String(val);
  return `${title}: ${wanted}`;
}
