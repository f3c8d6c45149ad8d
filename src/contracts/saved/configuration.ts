// What the configuration of the company says about a contract.
import { step } from '#base/failure.ts';
import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';
import type { Configuration } from '../rules/conditions.ts';
import type { MatrixValues } from '../rules/contract.ts';

/** What the matrix says about an operation in a hotel: the hotel that sells or, for a mandate, that of the quota that is sold again. */
export const idContHlv_getDatiMatrice = async (db: Sql, hotel: string | null | undefined, operation: string | null | undefined): Promise<Partial<MatrixValues>> =>
  (await step('7', db.select<MatrixValues>(sql`
    SELECT listino_vendita, rogitato_SN, cod_contratto, cod_doc_inf, cod_all_perm, cod_patto_riacq, over_price, minus_price, cod_doc_privacy, cod_ord_bon,
      cod_sepa_alb, cod_sepa_immob, sco_max_cant, prom_commer, premio_age_operazione, sco_pag_SN, delta_min_promo
    FROM per_hlv_matrice WHERE prodotto = ${hotel ?? null} AND cod_ope = ${operation ?? null} ORDER BY rowid LIMIT 1`)))[0] ?? {};

/** Everything that contracts are priced with. */
export async function configurationOf(db: Sql): Promise<Configuration> {
  const [matrix, payments] = await step('8', Promise.all([
    db.select<Configuration['matrix'][number]>(sql`SELECT * FROM per_hlv_matrice ORDER BY rowid`),
    db.select<Configuration['payments'][number]>(sql`SELECT * FROM per_hlv_pag ORDER BY des_pag, cod_pag`),
  ]));
  return { matrix, payments };
}
