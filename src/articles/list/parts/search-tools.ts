import { html, type TemplateResult } from 'lit';
import { text } from '#base/texts.ts';
import { asksForNewestStock } from '#core/company/selling.ts';
import { filterButton } from '#ui/filter-pieces.ts';
import { searchField } from '#ui/search-field.ts';
import { open } from '#ui/stack.ts';
import { filtersSet, type Narrowing } from '../filter.ts';

interface Tools {
  readonly ids: { readonly field: string; readonly button: string; readonly filter: 'idAnagArtSearchCls' | 'idAnagArtSearchClsRec' };
  readonly narrowing: Narrowing;
  /** Whether the document has a price list of promotions. */
  readonly promotions: boolean;
  search(): void;
}

/** The search field and the filter of a list of articles. A change of the filter starts the search, even when the user only leaves the filter. */
export function searchTools({ ids, narrowing, promotions, search }: Tools): TemplateResult {
  const { filter, typed } = narrowing;
  const narrow = async (): Promise<void> => {
    const before = [filter.value, typed.value];
    if (await open('idFiltroArt', { narrowing, promotions }) || filter.value !== before[0] || typed.value !== before[1]) search();
  };
  return html`
    <div class="tools">
      ${searchField({
        placeholder: text('mob.CT_CodDescCerca'), typed, search, ids,
        whileTyping: !asksForNewestStock(), // otherwise each letter would ask the server for the newest stock
      })}
      ${filterButton({ id: ids.filter, conditions: filtersSet(narrowing), open: narrow })}
    </div>`;
}
