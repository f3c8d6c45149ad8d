import { worded } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import type { TableValue, ValueSearch } from '#core/attributes/attribute.ts';
import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';

const PAGE = 50;

/** Finds operations by code or name, where "*" stands for any letters. With `rootsOnly` those that belong to another one are left out. */
export const idImp_getOperazioni = (db: Sql, rootsOnly = false): ValueSearch => async (search, page) => {
  const typed = search.replaceAll('*', '%');
  const pattern = typed.includes('%') ? typed : `%${typed}%`;
  const records = await db.select<TableValue>(sql`
    SELECT o.*, iif(EXISTS (SELECT 1 FROM cfg_tab WHERE id_cfg_tab_def = 'OPER' AND id_padre = o.id_cfg_tab), 'S', 'N') AS sn_has_figli
    FROM cfg_tab o LEFT JOIN cfg_tab p ON p.id_cfg_tab_def = 'OPER' AND p.id_cfg_tab = o.id_padre
    WHERE o.id_cfg_tab_def = 'OPER' AND (o.codice LIKE ${pattern} OR o.descrizione LIKE ${pattern}) ${rootsOnly ? sql`AND ifnull(o.id_padre, 0) = 0` : sql``}
    ORDER BY ifnull(p.descrizione, o.descrizione), ifnull(o.id_padre, o.id_cfg_tab), o.id_padre IS NOT NULL, o.id_cfg_tab LIMIT ${PAGE} OFFSET ${page * PAGE}`)
    .catch(worded((reason) => `${text('mob.G_ImpossibileCaricareDati')}<br>( ${reason})`));
  return { records: rootsOnly ? records.map((record) => ({ ...record, sn_has_figli: 'N' })) : records, last: records.length < PAGE };
};
