import { checkboxOutline, checkmarkOutline, squareOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { icon, treeRow } from '#ui/pieces.ts';
import type { TableValue } from '../attribute.ts';
import { isParent } from '../rules/tree.ts';

export interface TreeState {
  /** The parents whose children are hidden. */
  closed: ReadonlySet<string>;
  chosen: ReadonlySet<string>;
  /** Whether several values can be chosen. */
  many: boolean;
  tap(value: TableValue): void;
}

/** A row in a tree of table values. A tap on a parent shows or hides its children, a tap on a value chooses it. */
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
