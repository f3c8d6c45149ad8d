// Searches the address book by text and filter, page by page.
import type { Signal } from '@preact/signals-core';
import { step } from '#base/failure.ts';
import { shared } from '#base/shared.ts';
import { idExt_getArticoliPerClsFiltro, type ClassFilter } from '#core/classes/filter.ts';
import { getIdDitta } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import { either, every, sql, type Query } from '#database/sql.ts';
import { holds, holdsNumber } from '#database/text-search.ts';
import type { Person } from './person.ts';

/** The values of the filter. Ticked boxes have "S". */
export interface ContactFilter {
  readonly customers: 'S' | 'N';
  readonly suppliers: 'S' | 'N';
  readonly prospects: 'S' | 'N';
  readonly contacts: 'S' | 'N';
  readonly users: 'S' | 'N';
  /** Only people with unsent changes. */
  readonly modificato: 'S' | 'N';
  /** A VAT number or tax code. */
  readonly piva: string;
  readonly indirizzo: string;
  readonly localita: string;
  readonly provincia: string;
  readonly email: string;
  readonly tel: string;
  /** The code of an agent. */
  readonly agent: string;
  readonly classes: readonly ClassFilter[];
}

export const noFilter: ContactFilter = {
  customers: 'N', suppliers: 'N', prospects: 'N', contacts: 'N', users: 'N', modificato: 'N',
  piva: '', indirizzo: '', localita: '', provincia: '', email: '', tel: '', agent: '', classes: [],
};

/** The text that is searched for in names and codes. */
export const searchText = shared('');
/** The filter in force. */
export const filter: Signal<ContactFilter> = shared(noFilter);

/** The number of conditions in the filter. */
export function filtersSet(): number {
  const { classes, ...others } = filter.value;
  return classes.length + Object.entries(others).filter(([key, value]) => value.trim() !== noFilter[key as keyof ContactFilter]).length;
}

const kinds = {
  customers: sql`tipo = 'S' AND tp_sog = 'C'`, suppliers: sql`tipo = 'S' AND tp_sog = 'F'`,
  prospects: sql`tipo = 'P'`, contacts: sql`tipo = 'C'`, users: sql`tipo = 'U'`,
} satisfies Partial<Record<keyof ContactFilter, Query>>;

/** The people of the current company that match, sorted by name. Without a limit all of them are returned. */
export const idRubr_ricercaRubrica = (db: Sql, search: string, offset = 0, limit = -1): Promise<Person[]> => step('SQLSearch', db.select(sql`
  SELECT * FROM vsg_anasog WHERE id IN (
    SELECT id FROM anasog WHERE ${matches(search)} ORDER BY rag_soc_ric, cod_sog, id LIMIT ${limit} OFFSET ${offset})
  ORDER BY rag_soc_ric, manager_name, id`));

/** The ids of all customers that match. */
export async function customersFound(db: Sql, search: string): Promise<string[]> {
  const found = await db.select<{ id_sogg: string }>(sql`SELECT id_sogg FROM anasog WHERE ${matches(search)} AND tipo = 'S'`);
  return found.map(({ id_sogg }) => id_sogg);
}

function matches(search: string): Query {
  const { modificato, piva, indirizzo, localita, provincia, email, tel, agent, classes } = filter.value;
  const wanted = Object.entries(kinds).filter(([kind]) => filter.value[kind as keyof typeof kinds] === 'S').map(([, kind]) => kind);
  const withClasses = idExt_getArticoliPerClsFiltro('sog', classes);
  return every([
    sql`id_az_mrv = ${getIdDitta()}`,
    isCalled(search),
    either([holdsNumber(sql`piva`, piva), holdsNumber(sql`cod_fisc`, piva)]),
    holds(sql`indirizzo`, indirizzo),
    holds(sql`localita`, localita),
    holds(sql`provincia`, provincia),
    either([holdsNumber(sql`tel`, tel), holdsNumber(sql`tel2`, tel), holdsNumber(sql`cell`, tel)]),
    either([holds(sql`email`, email), holds(sql`email2`, email)]),
    wanted.length > 0 && either(wanted),
    modificato === 'S' && sql`modificato = 1`,
    agent && either([sql`tipo = 'S' AND id_sogg IN (${ofAgent('S', agent)})`, sql`tipo = 'P' AND id_qel IN (${ofAgent('P', agent)})`]),
    withClasses && sql`tipo = 'S' AND id_sogg IN (${withClasses})`,
  ]);
}

/** The condition that the name or code of a person holds a text. */
export const isCalled = (text: string): Query =>
  sql`(${holds(sql`rag_soc_ric`, text)} OR (cod_sog <> '' AND ${holds(sql`cod_sog`, text)}))`; // most people have no code: asking that first saves time

const ofAgent = (kind: 'S' | 'P', agent: string): Query =>
  sql`SELECT id_anag FROM sog_age WHERE tp_anag = ${kind} AND id_ditta = ${getIdDitta()} AND cod_age = ${agent}`;
