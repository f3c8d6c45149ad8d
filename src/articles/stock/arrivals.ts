import { step } from '#base/failure.ts';
import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';
import { groupArrivals, type Arrival, type AvailabilityByDate, type AvailabilityBySize } from './rules/arrivals.ts';

/** Reads what is available of an article at a time, and what will arrive after it until another time. */
export async function idSMaga_getDispPresFut(
  db: Sql, article: string, company: number, from?: number | null, to?: number | null,
): Promise<{ readonly bySize: AvailabilityBySize; readonly byDate: AvailabilityByDate }> {
  const now = Math.floor((from ?? 0) / 1000) * 1000;
  return groupArrivals(await step('DSP', db.select<Arrival>(sql`
    SELECT id_colore AS colour, ifnull(id_taglia, 'qta') AS size, iif(dt_inizio > ${now}, dt_inizio, NULL) AS dt_inizio, round(total(valore), 6) AS valore
    FROM magazzino
    WHERE id_articolo = ${article} AND id_az_mrv = ${company} AND id_colore IS NOT NULL AND cod_dep = '*' AND tpum = 'I'
      ${to ? sql`AND ifnull(dt_inizio, 0) <= ${to}` : sql``}
    GROUP BY 1, 2, 3 ORDER BY 3, 1, 2`)));
}
