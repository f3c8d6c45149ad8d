// The filter of the pages that list articles.
import type { Signal } from '@preact/signals-core';
import { shared } from '#base/shared.ts';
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

/** The filter in force. */
export const filter: Signal<ArticleFilter> = shared(noFilter);
/** The text that is searched for in codes and names. */
export const searchText = shared('');

/** Each page begins with the usual filter. */
export function resetFilter(): void {
  filter.value = usualFilter();
  searchText.value = '';
}

/** The number of conditions in the filter that are not usual. */
export const filtersSet = ({ onlyAvailable, promotion, classes } = filter.value): number =>
  classes.length + Number(promotion === 'S') + Number(onlyAvailable !== usualFilter().onlyAvailable);
