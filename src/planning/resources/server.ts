// The calls about resources.
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import type { AttributeValue, TableValue, ValueSearch } from '#core/attributes/attribute.ts';
import { getIdDitta } from '#core/company/company.ts';
import { recordFromServer } from '#core/server/calls.ts';
import type { ServerError } from '#core/server/request.ts';
import type { Sql } from '#database/database.ts';
import type { Resource, ResourceConfig, ResourceKind, ResourceRow, SearchMode } from './records.ts';

/** The calls, with the tags of their failures. */
const tags = { getCfgRisorse: 'CFGRIS', ricercaRisorse: 'SRCRIS', salvaRisorsa: 'SAVRIS', getRisorsa: 'GETRIS', ricercaAttributi: 'ATRIS' } as const;

interface Reply<T> { readonly risultato: T; readonly ultima_pagina?: boolean }

/** Calls the server for the company in `aziende`, or for the current one. */
async function askResources<T>(db: Sql, call: keyof typeof tags, payload: object): Promise<Reply<T>> {
  const failed = ({ message, status, refused }: ServerError): string => {
    if (refused) return message;
    if (status === 404) return text('mob.G_ServerNonAggiornato');
    return `${text('mob.G_ImpossibileCaricareDati')} (${tags[call]} ${status === 0 ? '- 1' : `0 - ${message}`})`;
  };
  const reply = await recordFromServer<Reply<T>>(db, `res/mobile/Risorse/${call}`, { aziende: getIdDitta(), ...payload }, 'risorse')
    .catch((error: ServerError) => { throw new Failure(failed(error), { cause: error }); });
  if (!reply?.risultato) throw new Failure(text('mob.G_NessunDatoRicevuto'));
  return reply as Reply<T>;
}

/** What the resources of a company can be. */
export const idRis_getCfgRisorse = async (db: Sql, company = getIdDitta()): Promise<ResourceConfig> =>
  (await askResources<ResourceConfig>(db, 'getCfgRisorse', { aziende: company })).risultato;

/** A condition of the search with its value: a day has the members `da` and `a`. */
interface ResourceCondition { readonly id_attr_cfg: string | number; readonly tipo_dato: string; readonly valore: unknown }

interface Wanted { readonly kind: ResourceKind; readonly mode: SearchMode; readonly typed: string; readonly conditions: readonly ResourceCondition[] }

/** Finds a page of resources. The first page is 0. */
export async function idRis_cercaRisorse(db: Sql, { kind, mode, typed, conditions }: Wanted, page: number): Promise<{ records: ResourceRow[]; last: boolean }> {
  const { risultato, ultima_pagina = false } = await askResources<ResourceRow[]>(db, 'ricercaRisorse', {
    tp_risorsa: kind, tp_ricerca: mode, pagina: page, ...(typed && { testo_filtro: typed }), ...(conditions.length > 0 && { param_filtro: conditions }),
  });
  return { records: risultato, last: ultima_pagina };
}

export const idRis_getRisorsa = async (db: Sql, id: number, company = getIdDitta()): Promise<Resource> =>
  (await askResources<Resource>(db, 'getRisorsa', { aziende: company, id_risorsa: id })).risultato;

/** Saves a resource. The result are the server's warnings. */
export async function idRis_salvaRisorsa(db: Sql, fields: object): Promise<readonly string[]> {
  return (await askResources<{ warning_msg?: readonly string[] | null }>(db, 'salvaRisorsa', fields)).risultato.warning_msg ?? [];
}

/** Finds values of a table that are only on the server. */
export const idRis_ricercaAttributiRisorsa = (db: Sql, table: AttributeValue['id_cfg_tab']): ValueSearch => async (typed, page) => {
  const payload = { id_cfg_tab_def: table, pagina: page, ...(typed && { filtro: typed }) };
  const { risultato, ultima_pagina = false } = await askResources<TableValue[]>(db, 'ricercaAttributi', payload);
  return { records: risultato, last: ultima_pagina };
};
