// What the page of a list shows of its filter.
import { funnelOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { text } from '#base/texts.ts';
import { chip, icon, type Content } from './pieces.ts';

interface FilterButton {
  readonly id: string;
  /** The number of conditions in the filter. */
  readonly conditions: number;
  readonly label?: string;
  readonly disabled?: boolean;
  readonly open: () => unknown;
}

const count = (conditions: number): Content => (conditions > 0 ? html`<span class="count">${conditions}</span>` : nothing);

/** The button for the filter, in the bar of a page or beside a search field. */
export const filterButton = ({ id, conditions, label = text('mob.Plan_Filtro'), disabled = false, open }: FilterButton): TemplateResult => html`
  <button type="button" class="btn" id=${id} aria-pressed=${conditions > 0} ?disabled=${disabled} @click=${open}>${icon(funnelOutline, label)}${count(conditions)}</button>`;

/** The conditions in words, for a list to show above its records. A tap opens the filter. */
export const conditionChips = (conditions: readonly string[], open: () => void): TemplateResult | undefined =>
  (conditions.length > 0 ? html`<div class="tools narrowed">${conditions.map((condition) => chip(condition, open))}</div>` : undefined);
