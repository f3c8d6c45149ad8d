// What the configuration of the company says about contracts.
import { step } from '#base/failure.ts';
import { countries, provinces } from '#contacts/prospects/places.ts';
import { hasProvince } from '#contacts/prospects/rules/entry.ts';
import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';
import type { Setup } from '../rules/setup.ts';

/** Everything that contracts are drawn up and priced with. */
export async function setupOf(db: Sql): Promise<Setup> {
  const [matrix, payments, hotels, operations, documents, allCountries, allProvinces] = await step('8', Promise.all([
    db.select<Setup['matrix'][number]>(sql`SELECT * FROM per_hlv_matrice ORDER BY rowid`),
    db.select<Setup['payments'][number]>(sql`SELECT * FROM per_hlv_pag ORDER BY des_pag, cod_pag`),
    db.select<Setup['hotels'][number]>(sql`SELECT * FROM per_hlv_hotel ORDER BY desc, cod`),
    db.select<Setup['operations'][number]>(sql`SELECT * FROM per_hlv_ope ORDER BY cod_ope`),
    db.select<Setup['documents'][number]>(sql`SELECT * FROM per_hlv_doc_contratti ORDER BY rowid`),
    countries(), provinces(),
  ]));
  return {
    matrix, payments, hotels, operations, documents, countries: allCountries, provinces: allProvinces, hasProvince: (country) => hasProvince(country, allProvinces),
  };
}
