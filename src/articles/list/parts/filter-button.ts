import { funnelOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { text } from '#base/texts.ts';
import { icon } from '#ui/pieces.ts';
import { open } from '#ui/stack.ts';
import { filter, filtersSet, searchText } from '../filter.ts';

/** The button that opens the filter. A change starts the search, even when the user only leaves the filter. */
export function filterButton(id: 'idAnagArtSearchCls' | 'idAnagArtSearchClsRec', search: () => void): TemplateResult {
  const conditions = filtersSet();
  const narrow = async (): Promise<void> => {
    const before = [filter.value, searchText.value];
    if (await open('idFiltroArt') || filter.value !== before[0] || searchText.value !== before[1]) search();
  };
  return html`
    <button type="button" class="btn" id=${id} aria-pressed=${conditions > 0} @click=${narrow}>
      ${icon(funnelOutline, text('mob.Plan_Filtro'))}${conditions > 0 ? html`<span class="count">${conditions}</span>` : nothing}
    </button>`;
}
