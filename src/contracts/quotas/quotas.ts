// The quotas of the catalogue, one for each suite and period code. Each has an entry for every year.
import type { Amount } from '#base/amount.ts';
import { getIdDitta } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import { sql, type Query } from '#database/sql.ts';
import type { Source } from '#ui/source.ts';
import type { PerHlvHolvalRow } from '../schema/rows.ts';

export interface Quota extends PerHlvHolvalRow {
  readonly id_articolo: string;
  /** The code of the hotel, the number of the suite and the code of the period, separated by points. */
  readonly cod_art: string | null;
  readonly descr_art: string | null;
  readonly des_struttura: string | null;
  readonly des_tipo_suite: string | null;
  readonly cod_hotel: string | null;
  readonly des_hotel: string | null;
  readonly posti_letto: Amount | null;
  /** The part of the price that counts when the quota is traded in. */
  readonly peso_molt_qr: Amount | null;
}

/** Which quotas are wanted: a condition for the suite, `a`, and one for the entry of a year, `q`. */
export interface Wanted { readonly suite: Query; readonly entry: Query }

/** The value that a suite has for a class. */
const valueOf = (alias: Query, code: string): Query => sql`
  LEFT JOIN attributi ${alias} ON ${alias}.id_oggetto = a.id_articolo AND ${alias}.id_az_mrv = a.id_az_mrv AND ${alias}.area = 'art' AND ${alias}.cod_cls = ${code}`;

/** The wanted quotas of the current company, each with its latest entry. */
export function quotas(db: Sql, { suite, entry }: Wanted): Source<Quota> {
  const company = getIdDitta();
  return {
    tables: ['per_hlv_holval', 'per_hlv_pesi_molt', 'articoli', 'attributi', 'art_conv_um'],
    page: (offset, limit) => db.select(sql`
      SELECT q.*, max(q.data_inizio_per), a.cod_art, a.descr_art, building.descrizione AS des_struttura, type.descrizione AS des_tipo_suite,
        hotel.codice AS cod_hotel, hotel.descrizione AS des_hotel, beds.moltiplicatore AS posti_letto, w.peso AS peso_molt_qr
      FROM articoli a JOIN per_hlv_holval q ON q.id_articolo = a.id_articolo
      ${valueOf(sql`building`, 'PROD')} ${valueOf(sql`type`, 'TIPO')} ${valueOf(sql`hotel`, 'HOTEL')}
      LEFT JOIN per_hlv_pesi_molt w ON w.cod_str = building.codice
      LEFT JOIN art_conv_um beds ON beds.id_articolo = a.id_articolo AND beds.um_a = 'PL'
        AND beds.cod_ditta = (SELECT cod_ditta FROM aziende WHERE id_az_mrv = ${company})
      WHERE ${entry} AND a.id IN (
        SELECT a.id FROM articoli a
        WHERE a.id_az_mrv = ${company} AND ${suite} AND EXISTS (SELECT 1 FROM per_hlv_holval q WHERE q.id_articolo = a.id_articolo AND ${entry})
        ORDER BY a.cod_art, a.id LIMIT ${limit} OFFSET ${offset})
      GROUP BY a.id -- the other columns are those of the entry with the greatest date
      ORDER BY a.cod_art, a.id`),
  };
}
