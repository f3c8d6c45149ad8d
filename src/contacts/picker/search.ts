// Finds customers and prospects by code or name: on the server or, when it can't be reached, in the address book.
import { step } from '#base/failure.ts';
import { asCode, asId, asText, listOf, needed, orElse, recordOf, type Read } from '#base/reading.ts';
import { getIdDitta } from '#core/company/company.ts';
import { callServer } from '#core/server/calls.ts';
import type { ServerError } from '#core/server/request.ts';
import { idExt_getValoreCfgPropByCodice } from '#core/settings.ts';
import type { Sql } from '#database/database.ts';
import { sql, type Query } from '#database/sql.ts';
import { idColumn } from '../person.ts';
import { isCalled } from '../search.ts';

const matchRecord = recordOf({
  /** The `id_sogg` of a customer, or the `id_qel` of a prospect. */
  id_ele: needed(asId),
  cod_ele: asCode,
  rag_soc_1: asText,
  rag_soc_2: asText,
  /** "P" for a prospect, "F" for a supplier; anything else is a customer. */
  tp_ele: orElse(asCode, 'S'),
  indirizzo: asText,
  cap_zipcode: asCode,
  localita: asText,
  prov: asCode,
  nazione: asCode,
});
const matches = listOf(matchRecord, 'id_ele');
export type SubjectMatch = Read<typeof matchRecord>;

interface Search {
  readonly kind: 'S' | 'P';
  readonly text: string;
  /** Without it the current company is searched. */
  readonly company?: number;
}

const PAGE = 20;

/**
 * Starts a search, with `offline` only in the address book of the device, and returns the function that fetches its pages.
 * All pages come from the same source as the first, or records would repeat. Only with `offline` prospects are found that the server doesn't know yet: what is saved there can't name them.
 */
export function att_ricercaSogProsp(db: Sql, { offline = false, ...search }: Search & { readonly offline?: boolean }): (page: number) => Promise<readonly SubjectMatch[]> {
  const wanted = { company: getIdDitta(), ...search };
  let local = offline;
  return (page) => step('RIC_SP', (async () => {
    if (!local) {
      try {
        return await askServer(db, wanted, page);
      } catch (error) {
        if (page > 0 || (error as ServerError).refused) throw error;
        local = true;
      }
    }
    return findLocally(db, wanted, page, offline ? sql`TRUE` : sql`ifnull(id_qel, 0) >= 0`);
  })());
}

async function askServer(db: Sql, { company, kind, text }: Required<Search>, page: number): Promise<readonly SubjectMatch[]> {
  const id_ute = Number(await idExt_getValoreCfgPropByCodice(db, 'id_utente'));
  const payload = { aziende: company, tipo: kind, pagina: page, dim_pag: PAGE, id_ute, ...(text && { ricerca: text }) };
  const { risultato = [] } = await callServer(db, 'res/mobile/AttivitaApp/getAnagrafica', payload, 'anag', recordOf({ risultato: matches }));
  return risultato;
}

const findLocally = async (db: Sql, { company, kind, text }: Required<Search>, page: number, which: Query): Promise<readonly SubjectMatch[]> => matches(await db.select(sql`
  SELECT ${idColumn(kind)} AS id_ele, nullif(cod_sog, '') AS cod_ele, rag_soc_1, rag_soc_2, iif(tp_sog = 'F', 'F', tipo) AS tp_ele,
    indirizzo, cap AS cap_zipcode, localita, provincia AS prov, nazione
  FROM anasog WHERE tipo = ${kind} AND id_az_mrv = ${company} AND ${isCalled(text)} AND ${which}
  ORDER BY rag_soc_ric, cod_sog, id LIMIT ${PAGE} OFFSET ${page * PAGE}`), console.warn) ?? [];
