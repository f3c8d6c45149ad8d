// What narrows the lists of articles.
import { signal, type Signal } from '@preact/signals-core';
import type { ClassFilter } from '#core/classes/filter.ts';
import { setting } from '#core/company/company.ts';

/** Ticked boxes have "S". */
export interface ArticleFilter {
  readonly onlyAvailable: 'S' | 'N';
  /** Whether promotional prices count more than others. */
  readonly promotion: 'S' | 'N';
  readonly classes: readonly ClassFilter[];
}

export const noFilter: ArticleFilter = { onlyAvailable: 'N', promotion: 'N', classes: [] };

/** A company with stock may want that only available articles are listed at first. */
export const usualFilter = (): ArticleFilter => ({ ...noFilter, onlyAvailable: setting('ESIST') && setting('FLDIS') === 'S' ? 'S' : 'N' });

/** The filter of a page, and the text that is searched for in codes and names. */
export interface Narrowing { readonly filter: Signal<ArticleFilter>; readonly typed: Signal<string> }

/** Each page begins with the usual filter. */
export const narrowed = (): Narrowing => ({ filter: signal(usualFilter()), typed: signal('') });

/** The number of conditions in a filter that are not usual. */
export function filtersSet({ filter }: Narrowing): number {
  const { onlyAvailable, promotion, classes } = filter.value;
  return classes.length + Number(promotion === 'S') + Number(onlyAvailable !== usualFilter().onlyAvailable);
}
