import { step } from '#base/failure.ts';
import { getIdDitta } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import type { VsgAnasogRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { holds } from '#database/text-search.ts';
import type { Source } from '#ui/source.ts';

/** Finds people of the address book by a part of their name. */
export const cercaIntestatario = (db: Sql, name: string): Source<VsgAnasogRow> => ({
  tables: ['anasog'],
  page: (offset, limit) => step('4', db.select(sql`
    SELECT * FROM vsg_anasog WHERE id IN (
      SELECT id FROM anasog WHERE id_az_mrv = ${getIdDitta()} AND ${holds(sql`rag_soc_ric`, name)}
      ORDER BY rag_soc_ric, cod_sog, id LIMIT ${limit} OFFSET ${offset})
    ORDER BY rag_soc_ric, cod_sog, id`)),
});
