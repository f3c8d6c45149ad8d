// What a resource can and must have. This depends on its kind.
import { changesSince, type Stored } from '#base/changes.ts';
import { noonOf } from '#base/dates.ts';
import { text, type TextKey } from '#base/texts.ts';
import type { Attribute, AttributeValue, TableId } from '#core/attributes/attribute.ts';
import type { Options } from '#ui/fields/select-field.ts';
import type { EditedResource, Resource, ResourceAttribute, ResourceConfig, ResourceKind } from '../records.ts';

const all = ['M', 'S', 'L'] as const;

export const kindName = ({ etichette }: ResourceConfig, kind: ResourceKind): string => etichette?.[kind] || kind;

/** The kinds that can be searched, or those that can be changed. */
export const kindsFor = (config: ResourceConfig, use: 'VTAB' | 'ETAB'): Options =>
  all.filter((kind) => config[`${use}${kind}`] === 'S').map((kind) => [kind, kindName(config, kind)]);

/** Whether the user may create and change resources of a kind. */
export const mayEdit = (config: ResourceConfig, kind?: ResourceKind): boolean => Boolean(config.can_edit) && kind !== undefined && config[`ETAB${kind}`] === 'S';

/** A full stop stands for no description. */
export const descriptionOf = ({ descrizione }: { readonly descrizione?: string | undefined }): string => (descrizione === '.' ? '' : descrizione ?? '');

/** The code and the description. */
export const nameOf = (resource: Resource): string => [resource.codice, descriptionOf(resource)].filter(Boolean).join(' - ');

/** The days that can be chosen. */
export const FIRST_DAY = new Date(1900, 0).getTime();
export const LAST_DAY = new Date(2099, 11, 31).getTime();
/** A resource without an end can be used until this day. */
const NO_END = new Date(2999, 11, 31).getTime();

/** Whether events of a new resource can overlap. */
const usualOverlap = ({ capacita_inf }: ResourceConfig): 'S' | 'N' => (capacita_inf ? 'S' : 'N');

/** A resource with the usual values in the place of missing ones. */
const complete = (resource: EditedResource): EditedResource => ({
  ...resource, dt_ini_val: resource.dt_ini_val ?? noonOf(FIRST_DAY), dt_fi_val: resource.dt_fi_val ?? noonOf(NO_END), capacita_inf: resource.capacita_inf ?? usualOverlap(resource.config),
});

/** A resource as the form begins with it. */
export function begun(resource: EditedResource): EditedResource {
  const whole = complete(resource);
  return { ...whole, attempts: {}, changes: changesSince(storedFields(entered(whole)), [['dt_ini_val', 'dt_fi_val'], ['latitudine', 'longitudine']]) };
}

/** What is stored of a resource besides its attributes. */
const storedFields = ({ id_risorsa, tipo, codice, descrizione, raggruppamento, dt_ini_val, dt_fi_val, capacita_inf, tag, latitudine, longitudine }: EditedResource): Stored =>
  ({ id_risorsa, tipo, codice, descrizione, raggruppamento, dt_ini_val, dt_fi_val, capacita_inf, tag, latitudine, longitudine });

/** A resource with what only others have changed since its form was opened. */
export const upToDate = (resource: EditedResource, now: Resource): EditedResource =>
  ({ ...resource, ...resource.changes?.(storedFields(resource), storedFields(complete({ ...now, config: resource.config }))) });

/** Whether the code is entered. For new resources of some kinds the server makes it. */
export const hasCode = ({ id_risorsa, tipo, config: { codAuto } }: EditedResource): boolean => Boolean(id_risorsa) || !(tipo && codAuto?.[tipo]);

/** A tag, whether events can overlap, and a position. */
type Asked = 'tag_abil' | 'cap_inf_abil' | 'coord_req';

/** Whether the form asks for something, which depends on the kind of the resource. */
export const asksFor = (what: Asked, { tipo, config }: EditedResource): boolean => Boolean(tipo && config[what]?.[tipo]);

/** What counts of the entries. A new resource has nothing that was entered while it was of another kind; one that exists keeps its kind. */
export function entered(resource: EditedResource): EditedResource {
  const { id_risorsa, config, codice, descrizione, capacita_inf, tag } = resource;
  const has = (what: Asked): boolean => Boolean(id_risorsa) || asksFor(what, resource);
  return {
    ...resource,
    codice: hasCode(resource) ? codice?.trim() : undefined,
    descrizione: descrizione?.trim(),
    capacita_inf: has('cap_inf_abil') ? capacita_inf : usualOverlap(config),
    tag: has('tag_abil') ? tag?.trim() : undefined,
    ...(!has('coord_req') && { latitudine: undefined, longitudine: undefined }),
  };
}

/** The attributes that are asked. */
export const attributesFor = ({ id_risorsa, tipo, config: { attributi } }: EditedResource): readonly ResourceAttribute[] =>
  ((tipo && attributi?.[tipo]) ?? []).filter(({ nascosto }) => !id_risorsa || !nascosto);

const names = (kinds: string | undefined, kind: ResourceKind): boolean => kinds?.split(',').includes(kind) ?? false;

/** Whether a resource can't be without a tag. */
export const needsTag = (resource: EditedResource): boolean => asksFor('tag_abil', resource) && names(resource.config.TAGOB, resource.tipo!);

/** What a field of an attribute holds. */
export interface FilledAttribute {
  readonly attributo: Attribute;
  readonly changed: boolean;
  getValue(): readonly Pick<AttributeValue, 'id_ris_attr'>[];
  getEliminati(): readonly TableId[];
}

/** Why a resource can't be saved. */
export function problemOf(resource: EditedResource, attributes: readonly FilledAttribute[]): string | undefined {
  const { config, tipo, codice, descrizione, dt_ini_val, dt_fi_val, tag, latitudine, longitudine } = resource;
  if (!tipo) return text('mob.Ris_TipoMancante');
  const needsPlace = asksFor('coord_req', resource) && names(config.GPSRO, tipo);
  const checks: readonly (readonly [isMissing: boolean, TextKey])[] = [
    [hasCode(resource) && !codice?.trim(), 'mob.Ris_CodMancante'],
    [!descrizione?.trim(), 'mob.Ris_DescMancante'],
    [!dt_ini_val, 'mob.Ris_DtIniValMancante'],
    [!dt_fi_val, 'mob.Ris_DtFiValMancante'],
    [needsTag(resource) && !tag?.trim(), 'mob.Ris_TagMancante'],
    [needsPlace && !(latitudine && longitudine), 'mob.Ris_PosGpsMancante'],
  ];
  const missing = checks.find(([isMissing]) => isMissing);
  if (missing) return text(missing[1]);
  const attribute = attributes.find((field) => field.attributo.obbligatorio && field.getValue().length === 0);
  return attribute && `${text('mob.Ris_AttributoMancante')} : ${attribute.attributo.titolo}`;
}

/**
 * The fields of a resource as they are sent. Of the attributes only the changed ones are sent.
 * If it is sent again, the server may have values from the time before. They are `stored`, and these here replace them.
 */
export function sentResource(resource: EditedResource, attributes: readonly FilledAttribute[], stored?: Resource['attributi']): object {
  const given = Object.entries(storedFields(resource)).filter(([, value]) => (value ?? '') !== '');
  const changed = attributes.filter((field) => field.changed).map((field) => {
    const { attributo: { id_attr_cfg, tipo_dato: tipo } } = field;
    const valori = field.getValue();
    const replaced = stored?.[id_attr_cfg]?.map(({ id_ris_attr }) => id_ris_attr).filter((link) => !valori.some(({ id_ris_attr }) => id_ris_attr === link));
    return { id_attr_cfg, tipo, valori, eliminati: replaced ?? field.getEliminati() };
  });
  return { ...Object.fromEntries(given), ...(changed.length > 0 && { attributi: changed }) };
}
