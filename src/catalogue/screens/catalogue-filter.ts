import type { TemplateResult } from 'lit';
import type { Narrowing } from '#articles/list/filter.ts';
import { filterPanel } from '#articles/list/parts/filter-panel.ts';
import { db } from '#database/db.ts';
import { Screen, screen } from '#ui/screen.ts';
import type { Catalogue } from '../catalogue.ts';
import { classesOf } from '../classes.ts';

declare global {
  interface Elements { idFiltroCat: CatalogueFilter }
}

/** The filter of a catalogue, which has classes of its own. It answers with true when the user starts the search. */
@screen('idFiltroCat')
export class CatalogueFilter extends Screen<{ readonly catalogue: Catalogue; readonly narrowing: Narrowing }, boolean> {
  override readonly panel = true;
  override readonly low = true;

  override get anchor(): Element | null {
    return document.querySelector('#filtroCatalogoBC');
  }

  protected override render(): TemplateResult {
    const { catalogue, narrowing } = this.params;
    return filterPanel({
      ids: { body: 'idScrollableCont', text: 'idFilterCodDescField', classes: 'idFilterClsCatContainer', search: 'idFilterApplyAllButton' },
      narrowing, classes: classesOf(db, catalogue), quiet: true, clear: this.clear, search: () => this.close(true),
    });
  }

  /** Which stock counts stays as it is. */
  private readonly clear = (): void => {
    const { filter, typed } = this.params.narrowing;
    filter.value = { ...filter.value, classes: [] };
    typed.value = '';
  };
}
