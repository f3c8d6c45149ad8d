import type { Signal } from '@preact/signals-core';
import { checkmarkOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { panelHead } from '#ui/page-head.ts';
import { fold, icon } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import type { CaseFilter, FilterCondition } from '../rules/filter.ts';
import { conditionsIn, type Classification } from '../trees.ts';

declare global {
  interface Elements { praticheFiltroListCls: ClassValues }
}

interface Wanted {
  readonly classification: Classification;
  readonly filter: Signal<CaseFilter>;
  /** Whether a value replaces the one before. */
  readonly single: boolean;
}

/** Chooses values of a classification for a filter. A second tap takes a value away again. */
@screen('praticheFiltroListCls')
export class ClassValues extends Screen<Wanted> {
  override readonly panel = true;

  protected override render(): TemplateResult {
    const { number, title, groups } = this.params.classification;
    return html`
      ${panelHead(title)}
      <div class="scroll"><div class="card">
        ${groups.map((group) => {
          const values = conditionsIn(number, group);
          return fold(group.descrizione, html`<div role="listbox" aria-label=${group.descrizione} aria-multiselectable="true">${values.map((value) => this.value(value))}</div>`,
            groups.length === 1 || values.some((value) => this.isChosen(value)));
        })}
      </div></div>`;
  }

  private isChosen({ id_cls, num_cls }: FilterCondition): boolean {
    return this.params.filter.value.classes.some((chosen) => chosen.id_cls === id_cls && chosen.num_cls === num_cls);
  }

  private value(value: FilterCondition): TemplateResult {
    const chosen = this.isChosen(value);
    return html`
      <button type="button" class="option" role="option" aria-selected=${chosen} @click=${() => this.toggle(value)}>
        <span>${value.descrizione.split(' / ').at(-1)}</span>${chosen ? icon(checkmarkOutline) : nothing}
      </button>`;
  }

  private toggle(value: FilterCondition): void {
    const { filter, single } = this.params;
    const others = filter.value.classes.filter(({ id_cls, num_cls }) => num_cls !== value.num_cls || !single && id_cls !== value.id_cls);
    filter.value = { ...filter.value, classes: this.isChosen(value) ? others : [...others, value] };
  }
}
