import { checkboxOutline, checkmarkOutline, squareOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { icon, treeRow } from '#ui/pieces.ts';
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
  const title = [value.codice, value.descrizione].filter(Boolean).join(' - ');
  const turn = (): void => tap(value);
  if (isParent(value)) return treeRow({ level: 0, unfolded: !closed.has(id), title, turn });
  const [selected, level] = [chosen.has(id), value.id_padre ? 1 : 0];
  const mark = many ? icon(selected ? checkboxOutline : squareOutline) : selected ? icon(checkmarkOutline) : nothing;
  return treeRow({ level, title, selected, open: turn, end: html`<span class="row-kind">${mark}</span>` });
}
