import { holding } from '#base/typed-text.ts';
import type { TableId, TableValue } from '../attribute.ts';

export const isParent = ({ has_figli, sn_has_figli }: TableValue): boolean => has_figli ?? sn_has_figli === 'S';

/** The ids as texts, because servers send them as texts or as numbers. */
export const idsOf = (ids: readonly (TableId | null | undefined)[]): ReadonlySet<string> => new Set(ids.filter(Boolean).map(String));

/** Adds an id, or removes it if it is there. */
export function switched(ids: ReadonlySet<string>, id: TableId): ReadonlySet<string> {
  const others = new Set(ids);
  if (!others.delete(String(id))) others.add(String(id));
  return others;
}

/** Searches values that came with the definition, and keeps the parents of what it finds. A parent is closed unless it holds a match or a chosen value. */
export function found(values: readonly TableValue[], text: string, chosen: ReadonlySet<string>): { records: TableValue[]; closed: ReadonlySet<string> } {
  const [wanted, isWanted] = [text.trim(), holding(text)];
  const children = values.filter((value) => !isParent(value) && [value.codice, value.descrizione].some((each) => isWanted(each ?? '')));
  const open = idsOf([...(wanted ? children : []), ...values.filter(({ id_cfg_tab }) => chosen.has(String(id_cfg_tab)))].map(({ id_padre }) => id_padre));
  const parents = values.filter(isParent);
  const shown = new Set([...children, ...parents.filter(({ id_cfg_tab }) => !wanted || open.has(String(id_cfg_tab)))]);
  return {
    records: values.filter((value) => shown.has(value)),
    closed: idsOf(parents.map(({ id_cfg_tab }) => id_cfg_tab).filter((id) => !open.has(String(id)))),
  };
}
