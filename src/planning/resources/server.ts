// The calls about resources.
import { Failure } from '#base/failure.ts';
import { asText, asTruth, listOf, recordOf, type Reader } from '#base/reading.ts';
import { countChange } from '#base/table-changes.ts';
import { text } from '#base/texts.ts';
import { tableValues, type ValueSearch } from '#core/attributes/attribute.ts';
import { getIdDitta } from '#core/company/company.ts';
import { recordFromServer, type Payload } from '#core/server/calls.ts';
import type { ServerError } from '#core/server/request.ts';
import type { Sql } from '#database/database.ts';
import type { ServerPage } from '#ui/source.ts';
import { resourceConfig, resourceRecord, resourceRows, type Resource, type ResourceConfig, type ResourceKind, type ResourceRow, type SearchMode } from './records.ts';

/** The calls, with the tags of their failures. */
const tags = { getCfgRisorse: 'CFGRIS', ricercaRisorse: 'SRCRIS', salvaRisorsa: 'SAVRIS', getRisorsa: 'GETRIS', ricercaAttributi: 'ATRIS' } as const;

interface Reply<T> { readonly risultato: T; readonly ultima_pagina?: boolean | undefined }

async function askResources<T>(db: Sql, call: keyof typeof tags, payload: Payload, reader: Reader<T>): Promise<Reply<T>> {
  const failed = ({ message, status, refused }: ServerError): string => {
    if (refused) return message;
    if (status === 404) return text('mob.G_ServerNonAggiornato');
    return `${text('mob.G_ImpossibileCaricareDati')} (${tags[call]} ${status === 0 ? '- 1' : `0 - ${message}`})`;
  };
  const { risultato, ultima_pagina } = await recordFromServer(db, `res/mobile/Risorse/${call}`, payload, 'risorse', recordOf({ risultato: reader, ultima_pagina: asTruth }))
    .catch((error: ServerError) => { throw new Failure(failed(error), { cause: error }); }) ?? {};
  if (!risultato) throw new Failure(text('mob.G_NessunDatoRicevuto'));
  return { risultato, ultima_pagina };
}

/** The same for a call that returns a page. An older server doesn't say which page is the last. */
async function askPage<T>(db: Sql, call: keyof typeof tags, payload: Payload, reader: Reader<readonly T[]>): Promise<ServerPage<T>> {
  const { risultato: records, ultima_pagina: last = records.length === 0 } = await askResources(db, call, payload, reader);
  return { records, last };
}

/** Counts as a table, so that lists of resources are updated when one is saved. The device itself has no such table. */
export const resourcesOnServer = ['risorse'] as const;

/** What the resources of a company can be. */
export const idRis_getCfgRisorse = async (db: Sql, company = getIdDitta()): Promise<ResourceConfig> =>
  ({ ...(await askResources(db, 'getCfgRisorse', { aziende: company }, resourceConfig)).risultato, company });

/** A condition of the search with its value: a day has the members `da` and `a`. */
interface ResourceCondition { readonly id_attr_cfg: string; readonly tipo_dato: string; readonly valore: unknown }

interface Wanted { readonly company?: number | undefined; readonly kind: ResourceKind; readonly mode: SearchMode; readonly typed: string; readonly conditions: readonly ResourceCondition[] }

/** Finds a page of resources. The first page is 0. */
export const idRis_cercaRisorse = (db: Sql, { company = getIdDitta(), kind, mode, typed, conditions }: Wanted, page: number): Promise<ServerPage<ResourceRow>> => askPage(db, 'ricercaRisorse', {
  aziende: company, tp_risorsa: kind, tp_ricerca: mode, pagina: page, ...(typed && { testo_filtro: typed }), ...(conditions.length > 0 && { param_filtro: conditions }),
}, resourceRows);

export const idRis_getRisorsa = async (db: Sql, id: number, company = getIdDitta()): Promise<Resource> =>
  (await askResources(db, 'getRisorsa', { aziende: company, id_risorsa: id }, resourceRecord)).risultato;

const warnings = recordOf({ warning_msg: listOf(asText) });
/** Without a warning the answer may be any value, such as "OK". Spread, it is a record that has none. */
const savedResource: typeof warnings = (sent, odd) => warnings(sent && { ...sent }, odd);

/** Saves a resource. The result is what the server warns of. It may be stored even if the answer is lost, so lists are updated in any case. */
export const idRis_salvaRisorsa = async (db: Sql, fields: object, company = getIdDitta()): Promise<readonly string[]> =>
  (await askResources(db, 'salvaRisorsa', { aziende: company, ...fields }, savedResource).finally(() => countChange(resourcesOnServer))).risultato.warning_msg ?? [];

/** Finds values of a table that are only on the server. */
export const idRis_ricercaAttributiRisorsa = (db: Sql, table?: string, company = getIdDitta()): ValueSearch => (typed, page) =>
  askPage(db, 'ricercaAttributi', { aziende: company, id_cfg_tab_def: table, pagina: page, ...(typed && { filtro: typed }) }, tableValues);
