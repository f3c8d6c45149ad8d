// The records of resources, as the server sends them. Resources are only on the server.
import type { Attribute, AttributeValue, TableId } from '#core/attributes/attribute.ts';

type Text = string | null;

/** Machines, vehicles and places, as each company names them. */
export type ResourceKind = 'M' | 'S' | 'L';
type ByKind<T> = Readonly<Partial<Record<ResourceKind, T>>>;

export interface ResourceAttribute extends Attribute {
  /** Such an attribute is asked only of new resources. */
  readonly nascosto?: unknown;
  readonly id_cfg_tab_def?: TableId | null;
}

/** A condition of the search. For a value of a table `cod` is the id of the attribute that has the table. */
export interface ResourceFilterDef { readonly cod: TableId; readonly des: string; readonly tipo_dato: string }

/** "S" for the kinds that can be searched (VTAB) and changed (ETAB). */
type Offered = Readonly<Partial<Record<`${'V' | 'E'}TAB${ResourceKind}`, Text>>>;

/** What the resources of a company are, and what the user may do with them. */
export interface ResourceConfig extends Offered {
  readonly etichette?: ByKind<string> & { readonly raggruppamento?: Text };
  readonly can_edit?: unknown;
  /** "S" if cases can be opened for resources. */
  readonly APNPR?: Text;
  /** How the search begins. */
  readonly TRICR?: SearchMode | '' | null;
  /** "N" if resources have no days from when until when they can be used. */
  readonly MDVAL?: Text;
  /** The kinds whose codes the server makes. */
  readonly codAuto?: ByKind<unknown>;
  readonly tag_abil?: ByKind<unknown>;
  readonly cap_inf_abil?: ByKind<unknown> | null;
  readonly coord_req?: ByKind<unknown>;
  /** The kinds that need a tag, and those that need a position: "M,S". */
  readonly TAGOB?: Text;
  readonly GPSRO?: Text;
  readonly capacita_inf?: unknown;
  readonly raggruppamenti?: readonly { readonly cod: string; readonly des: string }[] | null;
  readonly filtri?: ByKind<readonly ResourceFilterDef[]>;
  readonly attributi?: ByKind<readonly ResourceAttribute[]>;
  /** The fields that the list shows, with their labels. */
  readonly colonne?: ByKind<Readonly<Partial<Record<keyof ResourceRow, Text>>>>;
}

/** The search looks into code and description, into the tag, or everywhere. */
export type SearchMode = 'CD' | 'T' | 'A';

/** A resource that the server has found. */
export interface ResourceRow extends Readonly<Partial<Record<`attr${1 | 2 | 3 | 4 | 5 | 6}`, Text>>> {
  readonly id_risorsa: number;
  readonly tipo: ResourceKind;
  readonly nome_breve?: Text;
  readonly descrizione?: Text;
  readonly tag?: Text;
  readonly ubicazione?: Text;
  readonly ute_inc?: Text;
  readonly raggr?: Text;
  readonly dt_ini_val?: number | null;
  readonly dt_fi_val?: number | null;
}

/** What the user can change of a resource. */
export interface ResourceFields {
  readonly tipo?: ResourceKind | undefined;
  readonly codice?: Text;
  readonly descrizione?: Text;
  readonly raggruppamento?: Text;
  readonly dt_ini_val?: number | null;
  readonly dt_fi_val?: number | null;
  /** "S" if events can overlap. */
  readonly capacita_inf?: 'S' | 'N' | null;
  readonly tag?: Text;
  readonly latitudine?: number | string | null;
  readonly longitudine?: number | string | null;
}

export interface Resource extends ResourceFields {
  readonly id_risorsa: number;
  readonly tipo: ResourceKind;
  /** The text of its grouping. */
  readonly raggr?: Text;
  readonly ute_inc?: Text;
  /** The values by the ids of their attributes. */
  readonly attributi?: Readonly<Record<string, readonly AttributeValue[]>> | null;
}

/** A resource that is shown. It knows what the resources of its company can be. */
export interface OpenResource extends Resource { readonly config: ResourceConfig }

/** A resource in its form. A new one has no id. */
export type EditedResource = ResourceFields & Pick<OpenResource, 'config'> & Partial<Pick<OpenResource, 'id_risorsa' | 'attributi'>>;
