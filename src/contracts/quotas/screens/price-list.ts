import { signal } from '@preact/signals-core';
import { html, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { text } from '#base/texts.ts';
import { db } from '#database/db.ts';
import { attempt } from '#ui/act.ts';
import { conditionChips, filterButton } from '#ui/filter-pieces.ts';
import { pageHead } from '#ui/page-head.ts';
import '#ui/paged-list.ts';
import { Screen, screen } from '#ui/screen.ts';
import type { Source } from '#ui/source.ts';
import { open } from '#ui/stack.ts';
import { conditionsIn, noChoices, noFilter } from '../../rules/quota-filter.ts';
import { quotaRow } from '../parts/quota-row.ts';
import type { Quota } from '../quotas.ts';
import { quotasForSale } from '../search.ts';

declare global {
  interface Elements { idListiniHlvPanel: PriceList }
}

/** The quotas that are for sale, with their prices. */
@screen('idListiniHlvPanel')
export class PriceList extends Screen {
  private readonly filter = signal(noFilter);
  private readonly choices = signal(noChoices);
  /** The quotas that pass the filter as it was when the user last searched. */
  @state() private source: Source<Quota> = quotasForSale(db, noFilter);

  protected override render(): TemplateResult {
    const conditions = conditionsIn(this.filter.value, this.choices.value);
    return html`
      ${pageHead(text('mob.Cohv_ListinoDisponibilita'), {
        ids: { title: 'idListiniHlvTitle', back: 'idListiniHlvBackButton' },
        end: filterButton({ id: 'idFiltroShow', conditions: conditions.length, open: this.narrow }),
      })}
      <paged-list id="idEditContrHlvListArt" class="read" still .source=${this.source} .key=${({ id_articolo }: Quota) => id_articolo} .row=${(quota: Quota) => quotaRow(quota)}
        .above=${conditionChips(conditions, this.narrow)}></paged-list>`;
  }

  /** Opens the filter. What was changed there applies even when the user only leaves it. */
  private readonly narrow = (): Promise<void> => attempt(async () => {
    const before = this.filter.value;
    const asked = await open('idContrFiltroListini', { filter: this.filter, choices: this.choices, anchor: this.querySelector('#idFiltroShow')! });
    if (asked || this.filter.value !== before) this.source = quotasForSale(db, this.filter.value);
  });
}
