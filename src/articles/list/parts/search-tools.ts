import { html, type TemplateResult } from 'lit';
import { text } from '#base/texts.ts';
import { setting } from '#core/company/company.ts';
import { filterInTools } from '#ui/filter-pieces.ts';
import { searchField } from '#ui/search-field.ts';
import { open } from '#ui/stack.ts';
import { filter, filtersSet, searchText } from '../filter.ts';

interface SearchIds { readonly field: string; readonly button: string; readonly filter: 'idAnagArtSearchCls' | 'idAnagArtSearchClsRec' }

/** The search field and the filter of a list of articles. A change of the filter starts the search, even when the user only leaves the filter. */
export function searchTools(ids: SearchIds, search: () => void): TemplateResult {
  const narrow = async (): Promise<void> => {
    const before = [filter.value, searchText.value];
    if (await open('idFiltroArt') || filter.value !== before[0] || searchText.value !== before[1]) search();
  };
  return html`
    <div class="tools">
      ${searchField({
        placeholder: text('mob.CT_CodDescCerca'), typed: searchText, search, ids,
        whileTyping: setting('CCONL') !== 'S', // otherwise each letter would ask the server for the newest stock
      })}
      ${filterInTools({ id: ids.filter, conditions: filtersSet(), open: narrow })}
    </div>`;
}
