import { html, type TemplateResult } from 'lit';
import { dayOf, lastMomentOf } from '#base/dates.ts';
import { text } from '#base/texts.ts';
import '#ui/fields/date-field.ts';
import '#ui/fields/numpad-field.ts';
import '#ui/fields/select-field.ts';
import type { FilterClass } from '../choices.ts';
import type { ClassFilter } from '../filter.ts';

type Change = Event & { target: HTMLElement & { value: string | number | null } };

/** The fields with which a class is filtered: a choice of values, a text, or a range of numbers or days. */
export function classField({ cod, tipo, title, options, load, withZero }: FilterClass, chosen: ClassFilter | undefined, set: (filter: ClassFilter) => void): TemplateResult {
  if (!tipo) return html`<p class="row-line long">${title}</p>`;
  const change = (part: Partial<ClassFilter>): void => set({ cod, tipo, ...chosen, ...part });
  const choose = ({ target }: Change): void => change({ val: String(target.value) });
  if (tipo === 'C') {
    return html`<ion-input class="field long" label=${title} label-placement="stacked" .value=${chosen?.val ?? ''} @ionInput=${choose}></ion-input>`;
  }
  if (tipo !== 'N' && tipo !== 'D') {
    return html`
      <select-field class="long" label=${title} clearable .value=${chosen?.val ?? ''} .options=${options} .load=${load} .none=${load ? '' : text('mob.G_NoData')}
        @ionChange=${choose}></select-field>`;
  }
  const limit = (value: string | number | null): number | undefined => (value === null || value === '' || !(Number(value) || withZero) ? undefined : Number(value));
  const number = (end: 'DA' | 'A', label: string): TemplateResult => html`
    <numpad-field label=${label} .value=${chosen?.[end] ?? ''} @ionInput=${({ target }: Change) => change({ [end]: limit(target.value) })}></numpad-field>`;
  const day = (end: 'DA' | 'A', label: string, momentOf: (day: number) => number): TemplateResult => html`
    <date-field label=${label} clearable .value=${chosen?.[end] === undefined ? null : dayOf(chosen[end])}
      @ionChange=${({ target: { value } }: Change) => change({ [end]: value === null ? undefined : momentOf(value as number) })}></date-field>`;
  const [from, to] = [`${title} - ${text('mob.G_Da')}`, `${title} - ${text('mob.G_A')}`];
  return tipo === 'N' ? html`${number('DA', from)}${number('A', to)}` : html`${day('DA', from, dayOf)}${day('A', to, lastMomentOf)}`;
}
