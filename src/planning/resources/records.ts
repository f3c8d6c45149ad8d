// The records of resources, as the server sends them. Resources are only on the server.
import type { Changes } from '#base/changes.ts';
import { among, asCode, asDay, asFlag, asNumber, asText, asTruth, asValue, listOf, mapOf, needed, recordOf, unlessZero, type Read, type Reader, type RecordOf } from '#base/reading.ts';
import { tableValues } from '#core/attributes/attribute.ts';
import type { Attempts } from '#core/server/create-once.ts';

/** Machines, vehicles and places, as each company names them. */
const asKind = among('M', 'S', 'L');
export type ResourceKind = Read<typeof asKind>;
const byKind = <T>(read: Reader<T>): Reader<RecordOf<Record<ResourceKind, Reader<T>>>> => recordOf({ M: read, S: read, L: read });

const resourceAttribute = recordOf({
  id_attr_cfg: needed(asNumber),
  titolo: needed(asText),
  tipo_dato: needed(asCode),
  tipo_relaz: asCode,
  formato: asText,
  obbligatorio: asTruth,
  /** Such an attribute is asked only of new resources. */
  nascosto: asTruth,
  cfg_tab: tableValues,
  id_cfg_tab_def: asCode,
  online: asTruth,
});
export type ResourceAttribute = Read<typeof resourceAttribute>;

/** A condition of the search. For a value of a table `cod` is the id of the attribute that has the table. */
const resourceFilterDef = recordOf({ cod: needed(asCode), des: needed(asText), tipo_dato: needed(asCode) });
export type ResourceFilterDef = Read<typeof resourceFilterDef>;

/** The search looks into code and description, into the tag, or everywhere. */
const asSearchMode = among('CD', 'T', 'A');
export type SearchMode = Read<typeof asSearchMode>;

/** What the resources of a company are, and what the user may do with them. */
export const resourceConfig = recordOf({
  etichette: recordOf({ M: asText, S: asText, L: asText, raggruppamento: asText }),
  /** "S" for the kinds that can be searched (VTAB) and changed (ETAB). */
  VTABM: asFlag,
  VTABS: asFlag,
  VTABL: asFlag,
  ETABM: asFlag,
  ETABS: asFlag,
  ETABL: asFlag,
  can_edit: asTruth,
  /** "S" if cases can be opened for resources. */
  APNPR: asFlag,
  /** How the search begins. */
  TRICR: asSearchMode,
  /** "N" if resources have no days from when until when they can be used. */
  MDVAL: asFlag,
  /** The kinds whose codes the server makes. */
  codAuto: byKind(asTruth),
  tag_abil: byKind(asTruth),
  cap_inf_abil: byKind(asTruth),
  coord_req: byKind(asTruth),
  /** The kinds that need a tag, and those that need a position: "M,S". */
  TAGOB: asCode,
  GPSRO: asCode,
  /** Whether events of a new resource can overlap. */
  capacita_inf: asTruth,
  raggruppamenti: listOf(recordOf({ cod: needed(asCode), des: asText }), 'cod'),
  filtri: byKind(listOf(resourceFilterDef, 'cod')),
  attributi: byKind(listOf(resourceAttribute, 'id_attr_cfg')),
  /** The fields that the list shows, with their labels. */
  colonne: byKind(mapOf(asText)),
});
export type ResourceConfig = Read<typeof resourceConfig> & {
  /** The company that it belongs to. */
  readonly company?: number;
};

/** A resource that the server has found. */
const resourceRow = recordOf({
  id_risorsa: needed(asNumber),
  tipo: needed(asKind),
  nome_breve: asCode,
  descrizione: asText,
  tag: asCode,
  ubicazione: asText,
  ute_inc: asText,
  raggr: asText,
  dt_ini_val: asDay,
  dt_fi_val: asDay,
  attr1: asValue,
  attr2: asValue,
  attr3: asValue,
  attr4: asValue,
  attr5: asValue,
  attr6: asValue,
});
export const resourceRows = listOf(resourceRow, 'id_risorsa');
export type ResourceRow = Read<typeof resourceRow>;

export const resourceRecord = recordOf({
  id_risorsa: needed(asNumber),
  tipo: needed(asKind),
  codice: asCode,
  descrizione: asText,
  raggruppamento: asCode,
  /** The text of its grouping. */
  raggr: asText,
  /** The days from when until when it can be used, as the server has them. */
  dt_ini_val: unlessZero,
  dt_fi_val: unlessZero,
  /** "S" if events can overlap. */
  capacita_inf: asFlag,
  tag: asCode,
  ute_inc: asText,
  latitudine: asNumber,
  longitudine: asNumber,
  /** The values by the ids of their attributes. */
  attributi: mapOf(listOf(recordOf({ id_ris_attr: needed(asNumber), id_cfg_tab: unlessZero, codice: asValue, descrizione: asValue, des_padre: asText }), 'id_ris_attr')),
});
export type Resource = Read<typeof resourceRecord>;

/** A resource that is shown. It knows what the resources of its company can be. */
export interface OpenResource extends Resource { readonly config: ResourceConfig }

/** A resource in its form. A new one has no id. */
export interface EditedResource extends Partial<Resource>, Pick<OpenResource, 'config'> {
  /** How it was sent before, if the answer was lost. */
  readonly attempts?: Attempts<EditedResource>;
  /** What the user has changed. */
  readonly changes?: Changes;
}
