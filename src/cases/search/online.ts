// Cases that need not be on the device: the server finds them.
import { step } from '#base/failure.ts';
import { asCode, asNumber, asText, listOf, needed, recordOf, type Read } from '#base/reading.ts';
import { callServer } from '#core/server/calls.ts';
import type { Sql } from '#database/database.ts';
import { valuesIn, type CaseFilter } from '../filter/rules/filter.ts';
import type { ShownCase } from '../list/parts/case-row.ts';

/** What the server tells of a case that it has found. */
export const onlineCaseFields = {
  idPraT: needed(asNumber),
  num: asCode,
  titolo: asText,
  stato: asCode,
  prior: asCode,
  dtNome: asText,
  dtScad: asNumber,
  dtSched: asNumber,
  cls1: asText,
  idUteInc: asNumber,
  ind: asText,
  loc: asText,
  cap: asCode,
  sigProv: asCode,
  /** The name of the customer or prospect. */
  rif: asText,
  matri: asCode,
  letta: asNumber,
  notifica: asNumber,
};
const onlineCaseRow = recordOf(onlineCaseFields);
export type OnlineCaseRow = Read<typeof onlineCaseRow>;
export const onlineCaseRows = listOf(onlineCaseRow, 'idPraT');

/** The same case with the names of the stored ones. */
export const shownCase = (row: OnlineCaseRow): ShownCase => ({
  id_pratica_t: row.idPraT, numero: row.num ?? '', titolo: row.titolo ?? null, titolo_wf_r: null, stato: row.stato ?? null, priorita: row.prior ?? null, dt_nome: row.dtNome ?? null,
  dt_scadenza: row.dtScad ?? null, dt_schedula: row.dtSched ?? null, cls1: row.cls1 ?? null, cls2: null, riferimento: row.rif ?? null, matricola: row.matri ?? null,
  indirizzo: row.ind ?? null, localita: row.loc ?? null, cap: row.cap ?? null, sigla_prov: row.sigProv ?? null, letta: row.letta ?? null, notifica: row.notifica ?? null,
  id_utente_incaricato: row.idUteInc ?? null, descr_utente_incaricato: null, id_gruppo_lavoro: null, descr_gruppo_lavoro: null, last_update: null, modifiche: 0,
});

export interface Found {
  readonly pratiche: readonly OnlineCaseRow[];
  /** The number of cases at which the server has stopped. */
  readonly max?: number | undefined;
}

/** Searches all cases of a company that the user may see. */
export async function idPra_ricercaPraticheOnline(db: Sql, company: number, filter: CaseFilter): Promise<Found> {
  const { numero, soggetto, tit_desc, tit_passo, data_scad_da, data_scad_a, id_soggetto, id_prospect, resource } = filter;
  const ofClass = (number: 1 | 2): number[] => valuesIn(filter, number).map(({ id_cls }) => id_cls);
  const given = Object.entries({ data_scad_da, data_scad_a, id_soggetto, id_prospect, id_risorsa: resource?.id ?? null }).filter(([, value]) => value !== null);
  const { pratiche = [], max } = await step('SRCONL 1', callServer(db, 'res/mobile/PraticheApp/ricercaPratiche', {
    aziende: company, numero: numero.trim(), soggetto: soggetto.trim(), tit_desc: tit_desc.trim(), tit_passo: tit_passo.trim(), cls1: ofClass(1), cls2: ofClass(2), ...Object.fromEntries(given),
  }, 'respratiche', recordOf({ pratiche: onlineCaseRows, max: asNumber })));
  return { pratiche, max };
}
