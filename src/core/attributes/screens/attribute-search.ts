import { signal } from '@preact/signals-core';
import { searchOutline } from 'ionicons/icons';
import { html, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { text } from '#base/texts.ts';
import { panelHead } from '#ui/page-head.ts';
import '#ui/paged-list.ts';
import { numberedPages, type Source } from '#ui/paged-list.ts';
import { iconButton } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import type { TableId, TableValue, ValueSearch } from '../attribute.ts';
import { valueRow } from '../parts/value-row.ts';
import { found, idsOf, isParent, switched } from '../rules/tree.ts';

declare global {
  interface Elements { RicercaAttributi: AttributeSearch }
}

interface Search {
  titolo: string;
  /** Any number of values can be chosen. */
  multisel: boolean;
  selezionati: readonly (TableId | null | undefined)[];
  /** All values, or where to look for them. */
  values: readonly TableValue[] | ValueSearch;
  /** Told of each value that is chosen, or chosen no longer. */
  onRecordSelectChange(row: TableValue, chosen: boolean): void;
}

/** The values of a configuration table, to be searched and chosen. */
@screen('RicercaAttributi')
export class AttributeSearch extends Screen<Search> {
  override readonly panel = true;
  private readonly closed = signal<ReadonlySet<string>>(new Set());
  private readonly chosen = signal<ReadonlySet<string>>(new Set());
  @state() private text = '';

  override initialize(): void {
    this.chosen.value = idsOf(this.params.selezionati);
  }

  private readonly source: Source<TableValue & { id: TableId }> = numberedPages(async (text, page) => {
    const { values } = this.params;
    const { records, last, closed } = typeof values === 'function'
      ? { ...(await values(text, page)), closed: new Set<string>() }
      : { ...found(values, text, this.chosen.value), last: true };
    if (page === 0) this.closed.value = closed;
    return { records: records.map((value) => ({ ...value, id: value.id_cfg_tab })), last };
  });

  protected override render(): TemplateResult {
    return html`
      ${panelHead(`${text('mob.Attr_Ricerca')} ${this.params.titolo || text('mob.Attr_Attributi')}`)}
      <form class="tools" @submit=${this.search}>
        <label class="search">
          <input type="search" name="text" placeholder=${text('mob.Attr_CodDescCerca')} />
          ${iconButton(searchOutline, text('mob.Attr_Ricerca'), this.search)}
        </label>
      </form>
      <paged-list .source=${this.source} .search=${this.text} .row=${this.row}></paged-list>`;
  }

  private readonly search = (event: Event): void => {
    event.preventDefault();
    const field = this.querySelector('input')!;
    field.blur(); // the keyboard makes room
    this.text = field.value.trim();
  };

  private readonly row = (value: TableValue): TemplateResult =>
    valueRow(value, { closed: this.closed.value, chosen: this.chosen.value, many: this.params.multisel, tap: this.tap });

  private readonly tap = (value: TableValue): void => {
    const { multisel, onRecordSelectChange } = this.params;
    const id = value.id_cfg_tab;
    if (isParent(value)) {
      this.closed.value = switched(this.closed.value, id);
      return;
    }
    const chosen = !this.chosen.value.has(String(id));
    this.chosen.value = multisel ? switched(this.chosen.value, id) : idsOf(chosen ? [id] : []);
    onRecordSelectChange(value, chosen);
  };
}
