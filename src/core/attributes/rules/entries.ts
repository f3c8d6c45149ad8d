import type { AttributeValue, Link, TableId, TableValue } from '../attribute.ts';

/** The values of an attribute, and the stored ones that the user has removed. */
export interface Entries {
  readonly values: readonly AttributeValue[];
  readonly removed: readonly { readonly id: TableId | null; readonly link: TableId }[];
}

export function without({ values, removed }: Entries, value: AttributeValue, key: Link): Entries {
  const link = value[key];
  return {
    values: values.filter((other) => other !== value),
    removed: link ? [...removed, { id: value.id_cfg_tab ?? null, link }] : removed,
  };
}

/** Adds an entered value, or puts it in the place of the one that was edited. */
export const entered = ({ values, removed }: Entries, value: AttributeValue, edited?: AttributeValue): Entries =>
  ({ values: edited ? values.map((other) => (other === edited ? { ...edited, ...value } : other)) : [...values, value], removed });

/** Adds or removes a table value. A value that is chosen again gets its link back; where only one value is allowed, the next one takes over the link. */
export function toggled(entries: Entries, row: TableValue, chosen: boolean, many: boolean, key: Link): Entries {
  const same = ({ id_cfg_tab }: AttributeValue): boolean => String(id_cfg_tab) === String(row.id_cfg_tab);
  const { values, removed } = entries.values.filter((value) => !many || same(value)).reduce((rest, value) => without(rest, value, key), entries);
  if (!chosen) return { values, removed };
  const free = removed.find(({ id }) => !many || String(id) === String(row.id_cfg_tab));
  const { id_cfg_tab, codice, descrizione, des_padre } = row;
  return {
    values: [...values, { id_cfg_tab, codice, descrizione, des_padre: des_padre ?? null, ...(free && { [key]: free.link }) }],
    removed: removed.filter((link) => link !== free),
  };
}
