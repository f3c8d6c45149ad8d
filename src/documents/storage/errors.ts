// Why the server or the ERP has refused a document. The texts are in files, which the lists of documents read.
import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';
import { idOrdWriteJSON } from '#device/json-files.ts';

const folder = 'Ordini/Errori';

/** "mrv": the server, or a check before sending. "erp": the company's ERP. */
export type Side = 'mrv' | 'erp';

export const writeError = (document: number, side: Side, testo: string): Promise<void> => idOrdWriteJSON(folder, `${document}_${side}`, { errore: { testo } });

/** Stores why a document could not be sent. One that the server has marked as not to be sent ("R") stays so. */
export async function recordFailure(db: Sql, document: number, reason: string): Promise<void> {
  await writeError(document, 'mrv', reason);
  await db.run(sql`UPDATE documenti SET err_trasf_mrv = 'S' WHERE id_app = ${document} AND ifnull(err_trasf_mrv, '') <> 'R'`);
}

/** The files in `dataFolder`. */
export const errorsOf = (document: number): string[] => (['mrv', 'erp'] satisfies Side[]).map((side) => `${folder}/${document}_${side}.json`);
