import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';

/** Corrects what earlier versions have stored: totals with a comma, and the id 0 in the ERP of orders that it doesn't have. Every start calls this. */
export async function correctEarlierDocuments(db: Sql): Promise<void> {
  await db.run(sql`
    UPDATE documenti SET tot_imp = replace(tot_imp, ',', '.'), tot_iva = replace(tot_iva, ',', '.') WHERE instr(tot_imp, ',') OR instr(tot_iva, ',')`);
  await db.run(sql`UPDATE documenti SET id_doc_erp = '' WHERE id_doc_erp = '0'`);
}
