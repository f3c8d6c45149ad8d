import { signal } from '@preact/signals-core';
import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { text } from '#base/texts.ts';
import { panelHead } from '#ui/page-head.ts';
import '#ui/paged-list.ts';
import { Screen, screen } from '#ui/screen.ts';
import { searchField } from '#ui/search-field.ts';
import { numberedPages, type Source } from '#ui/source.ts';
import type { TableId, TableValue, ValueSearch } from '../attribute.ts';
import { valueRow } from '../parts/value-row.ts';
import { found as matches, idsOf, isParent, switched } from '../rules/tree.ts';

declare global {
  interface Elements { RicercaAttributi: AttributeSearch }
}

interface Search {
  titolo: string;
  /** Whether several values can be chosen. */
  multisel: boolean;
  selezionati: readonly (TableId | null | undefined)[];
  /** All values, or a function that finds them. */
  values: readonly TableValue[] | ValueSearch;
  /** Is called for each value that is chosen or no longer chosen. */
  onRecordSelectChange(row: TableValue, chosen: boolean): void;
}

/** Searches the values of a configuration table and chooses among them. */
@screen('RicercaAttributi')
export class AttributeSearch extends Screen<Search> {
  override readonly panel = true;
  private readonly closed = signal<ReadonlySet<string>>(new Set());
  private readonly chosen = signal<ReadonlySet<string>>(new Set());
  private readonly typed = signal('');
  @state() private source = this.look();

  override initialize(): void {
    this.chosen.value = idsOf(this.params.selezionati);
  }

  /** The values that match the typed text. */
  private look(): Source<TableValue> {
    const wanted = this.typed.value.trim();
    return numberedPages(async (page) => {
      const { values } = this.params;
      const { closed, ...found } = typeof values === 'function'
        ? { ...(await values(wanted, page)), closed: new Set<string>() }
        : { ...matches(values, wanted, this.chosen.value), last: true };
      if (page === 0) this.closed.value = closed;
      return found;
    });
  }

  protected override render(): TemplateResult {
    const { titolo, multisel } = this.params;
    const [chosen] = this.chosen.value;
    return html`
      ${panelHead(`${text('mob.Attr_Ricerca')} ${titolo || text('mob.Attr_Attributi')}`, {
        end: chosen && !multisel
          ? html`<button type="button" class="btn" @click=${() => this.tap({ id_cfg_tab: chosen })}>${text('mob.CD_Cancella')}</button>`
          : nothing,
      })}
      <div class="tools">
        ${searchField({ placeholder: text('mob.Attr_CodDescCerca'), typed: this.typed, search: () => { this.source = this.look(); } })}
      </div>
      <paged-list .source=${this.source} .key=${({ id_cfg_tab }: TableValue) => id_cfg_tab} .row=${this.row}></paged-list>`;
  }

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
