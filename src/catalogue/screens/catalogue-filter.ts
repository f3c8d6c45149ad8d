import type { TemplateResult } from 'lit';
import { filter, searchText } from '#articles/list/filter.ts';
import { filterPanel } from '#articles/list/parts/filter-panel.ts';
import { db } from '#database/db.ts';
import { Screen, screen } from '#ui/screen.ts';
import { classesOf } from '../classes.ts';
import { currentCatalogue } from '../current.ts';

declare global {
  interface Elements { idFiltroCat: CatalogueFilter }
}

/** The filter of a catalogue, which has classes of its own. It answers with true when the user starts the search. */
@screen('idFiltroCat')
export class CatalogueFilter extends Screen<void, boolean> {
  override readonly panel = true;
  override readonly low = true;

  override get anchor(): Element | null {
    return document.querySelector('#filtroCatalogoBC');
  }

  protected override render(): TemplateResult {
    return filterPanel({
      ids: { body: 'idScrollableCont', text: 'idFilterCodDescField', classes: 'idFilterClsCatContainer', search: 'idFilterApplyAllButton' },
      classes: classesOf(db, currentCatalogue.value!), quiet: true, clear: this.clear, search: () => this.close(true),
    });
  }

  /** Which stock counts stays as it is. */
  private clear(): void {
    filter.value = { ...filter.value, classes: [] };
    searchText.value = '';
  }
}
