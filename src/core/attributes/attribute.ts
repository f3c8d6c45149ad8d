// The extra values that a company attaches to its questionnaires, resources and operations.
import { asFlag, asNumber, asText, asTruth, asValue, listOf, needed, recordOf } from '#base/reading.ts';
import type { ServerPage } from '#ui/source.ts';

export type TableId = number | string;

/** A value of a configuration table. Values form a tree: a parent groups its children and can't be chosen itself. */
export interface TableValue {
  readonly id_cfg_tab: TableId;
  readonly codice?: string | null | undefined;
  readonly descrizione?: string | null | undefined;
  readonly id_padre?: TableId | null | undefined;
  readonly des_padre?: string | null | undefined;
  readonly has_figli?: boolean | undefined;
  readonly sn_has_figli?: 'S' | 'N' | undefined;
}

/** The values as the server sends them. */
export const tableValues = listOf(recordOf({
  id_cfg_tab: needed(asNumber), codice: asValue, descrizione: asValue, id_padre: asNumber, des_padre: asText, has_figli: asTruth, sn_has_figli: asFlag,
}), 'id_cfg_tab');

/** The title of an attribute, and the values that it takes. */
export interface Attribute {
  readonly id_attr_cfg: TableId;
  readonly titolo: string;
  readonly obbligatorio?: unknown;
  /** The kind of value: "A" is one of a table, "B" yes or no, "C", "Q" and "T" texts, "D" a day, "H" a time, "I", "M" and "N" numbers. */
  readonly tipo_dato: string;
  /** "N" for any number of values; any other letter for one. */
  readonly tipo_relaz?: string | undefined;
  /** The pattern of a number: its decimals are those of the value. */
  readonly formato?: string | null | undefined;
  /** The values to choose from, if they came with the definition. */
  readonly cfg_tab?: readonly TableValue[] | null | undefined;
  readonly online?: boolean | undefined;
}

/** Whether the app can enter values of a kind. Others come from the office, if at all. */
export const canBeEntered = (kind: string | null): boolean => ['A', 'B', 'C', 'D', 'H', 'I', 'M', 'N', 'Q', 'T'].includes(kind ?? '');

/** The name under which each area keeps the id of a stored value. */
export const links = { QUEST: 'id_qst_compila_attr', RISOR: 'id_ris_attr', OPER: 'id_operazione' } as const;
export type Area = keyof typeof links;
export type Link = (typeof links)[Area];

/** A value of an attribute. A day or a time is stored in milliseconds. A value that was added on the device has no link yet. */
export interface AttributeValue extends Readonly<Partial<Record<Link, TableId | null>>> {
  readonly id_cfg_tab?: TableId | null;
  readonly codice?: string | number | null | undefined;
  readonly descrizione?: string | null | undefined;
  readonly des_padre?: string | null | undefined;
}

/** Finds a page of the values that match a text. The first page is 0. */
export type ValueSearch = (text: string, page: number) => Promise<ServerPage<TableValue>>;
