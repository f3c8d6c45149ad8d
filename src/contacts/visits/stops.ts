// The stops of the visit rounds: the customers to visit next, and the visits that were made.
import { step } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { TODAY } from '#base/today.ts';
import { getIdDitta } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import { sql, type Query } from '#database/sql.ts';
import { list } from '../listed.ts';
import type { Person, Visit } from '../person.ts';
import { filter, noFilter } from '../search.ts';
import { visitDay, weekdayOf } from './rules/day.ts';

/** A customer with its next visit. The address is that of the visit. The `id` is that of the stop, because a customer may have several. */
export interface Stop extends Person, Visit {
  /** The agent that makes the visit. */
  readonly codice: string | null;
  readonly ragsoc: string | null;
}

/** The stops of an agent on a day of the week, "1" for Monday. */
export interface Round {
  readonly agent: string;
  readonly day: string;
  /** "S" lists those that were visited, too. */
  readonly visited: 'S' | 'N';
}

const weekdayNow = (): string => String(weekdayOf(new Date()));

/** Shows a round in the list of the address book. The one of today is followed by that of the next day. */
export function giri_cercaGiriVisite(db: Sql, round: Round): void {
  filter.value = noFilter;
  const isOfToday = round.day === weekdayNow();
  list({
    kind: 'round', tables: ['giri_t', 'giri_r', 'visitati', 'anasog', 'destinatari', 'agenti', TODAY],
    page: (offset, limit) => roundStops(db, isOfToday ? { ...round, day: weekdayNow() } : round, offset, limit),
  });
}

/** The stops of a round in their order. Without a limit all of them are returned. */
export const roundStops = (db: Sql, { agent, day, visited }: Round, offset = 0, limit = -1): Promise<Stop[]> => giri_caricaGiroVisite(db,
  sql`codice = ${agent} AND ricorrenza = ${day} ${visited === 'S' ? sql`` : sql`AND selezionato IS NULL`}`,
  sql`ordinamento, rag_soc_ric, r.id_destinatario, id_giro_r_sog LIMIT ${limit} OFFSET ${offset}`);

/** All stops of a customer, or of one of its consignees. The customer's own address comes first. */
export const stopsOf = (db: Sql, customer: string, consignee?: string | null): Promise<Stop[]> => giri_caricaGiroVisite(db,
  sql`id_soggetto = ${customer} ${consignee ? sql`AND r.id_destinatario = ${consignee}` : sql``}`,
  sql`rag_dest IS NOT NULL, rag_dest DESC, r.id_destinatario, prossima_data_mill, id_giro_r_sog`);

function giri_caricaGiroVisite(db: Sql, condition: Query, order: Query): Promise<Stop[]> {
  const [now, unknown] = [new Date(), `(${text('mob.G_DestSconosciuto')})`];
  const ofPlace = (consignee: Query, customer = sql`NULL`): Query => sql`iif(r.id_destinatario IS NULL, ${customer}, ${consignee})`;
  return step('GVIS - 4', db.select(sql`
    WITH r AS (
      SELECT id_giro_r_sog, id_ditta, id_soggetto, nullif(id_destinatario, '') AS id_destinatario, cod_agente AS codice, ricorrenza, ordinamento,
        ${visitDay(now)} + (ricorrenza - ${weekdayOf(now)} + 7) % 7 * 86400000 AS prossima_data_mill
      FROM giri_t JOIN giri_r USING (id_giro_t) WHERE id_ditta = ${getIdDitta()})
    SELECT s.*, -id_giro_r_sog AS id, prossima_data_mill, r.id_destinatario, codice,
      (SELECT ragsoc FROM agenti a WHERE a.id_ditta = r.id_ditta AND a.codice = r.codice) AS ragsoc,
      (SELECT 1 FROM visitati v WHERE v.id_ditta = r.id_ditta AND v.id_soggetto = r.id_soggetto AND v.id_destinatario IS r.id_destinatario
        AND dt_visita = prossima_data_mill) AS selezionato,
      ${ofPlace(sql`ifnull(nullif(trim(concat_ws(' ', ragsoc_1, ragsoc_2)), ''), ${unknown})`)} AS rag_dest,
      ${ofPlace(sql`iif(d.id_destinatario IS NULL, ${unknown}, d.cod_spedizione)`)} AS cod_dest,
      ${ofPlace(sql`d.indirizzo`, sql`s.indirizzo`)} AS indirizzo, ${ofPlace(sql`d.cap`, sql`s.cap`)} AS cap,
      ${ofPlace(sql`d.localita`, sql`s.localita`)} AS localita, ${ofPlace(sql`d.prov`, sql`s.provincia`)} AS provincia
    FROM r
    JOIN vsg_anasog s ON s.tipo = 'S' AND s.id_az_mrv = r.id_ditta AND s.id_sogg = id_soggetto
    LEFT JOIN destinatari d ON d.id_ditta = r.id_ditta AND d.id_sogg = id_soggetto AND d.id_destinatario = r.id_destinatario
    WHERE ${condition} ORDER BY ${order}`));
}

/** Marks a visit as made, or takes the mark away. */
export const giri_changeVisitato = (db: Sql, { id_sogg, id_destinatario, prossima_data_mill: day, id_az_mrv }: Stop, visited: boolean): Promise<unknown> =>
  step('GVIS - 6', db.run(visited
    ? sql`
      INSERT INTO visitati (id_soggetto, id_destinatario, dt_visita, id_ditta, whenlog)
      VALUES (${id_sogg}, ${id_destinatario}, ${day}, ${id_az_mrv}, ${Date.now()})`
    : sql`DELETE FROM visitati WHERE id_ditta = ${id_az_mrv} AND id_soggetto = ${id_sogg} AND id_destinatario IS ${id_destinatario} AND dt_visita = ${day}`));

/** Deletes the marks of earlier days at every start. The last 500 stay, because the clock may be wrong; they are shown nowhere. */
export const giri_eliminaVisiteVecchie = (db: Sql): Promise<number> => db.run(sql`
  DELETE FROM visitati WHERE dt_visita < ${visitDay(new Date())} AND rowid <= (SELECT max(rowid) FROM visitati) - 500`);

/** The agents of the current company that have visit rounds. */
export const agentsWithRounds = (db: Sql): Promise<{ codice: string; ragsoc: string | null }[]> => db.select(sql`
  SELECT codice, ragsoc FROM agenti a
  WHERE id_ditta = ${getIdDitta()} AND codice IN (SELECT cod_agente FROM giri_t t WHERE t.id_ditta = a.id_ditta) ORDER BY ragsoc, codice`);
