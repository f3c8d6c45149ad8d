import { checkboxOutline, checkmarkOutline, chevronDownOutline, chevronForwardOutline, squareOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { icon } from '#ui/pieces.ts';
import type { TableValue } from '../attribute.ts';
import { isParent } from '../rules/tree.ts';

export interface TreeState {
  /** The parents that hide their children. */
  closed: ReadonlySet<string>;
  chosen: ReadonlySet<string>;
  /** Any number of values can be chosen. */
  many: boolean;
  tap(value: TableValue): void;
}

/** A row of a tree of table values: a parent opens and closes, a value is chosen. */
export function valueRow(value: TableValue, { closed, chosen, many, tap }: TreeState): TemplateResult {
  if (value.id_padre && closed.has(String(value.id_padre))) return html``;
  const id = String(value.id_cfg_tab);
  const words = html`<span>${[value.codice, value.descrizione].filter(Boolean).join(' - ')}</span>`;
  if (isParent(value)) {
    return html`
      <button type="button" class="option parent" aria-expanded=${!closed.has(id)} @click=${() => tap(value)}>
        ${words}${icon(closed.has(id) ? chevronForwardOutline : chevronDownOutline)}
      </button>`;
  }
  const mark = many ? icon(chosen.has(id) ? checkboxOutline : squareOutline) : chosen.has(id) ? icon(checkmarkOutline) : nothing;
  return html`
    <button type="button" class="option ${value.id_padre ? 'child' : ''}" role="option" aria-selected=${chosen.has(id)} @click=${() => tap(value)}>
      ${words}${mark}
    </button>`;
}
