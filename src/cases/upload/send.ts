// Sends what users have done to cases without a connection.
import { Failure } from '#base/failure.ts';
import { unsent } from '#core/company/unsent.ts';
import type { Sql } from '#database/database.ts';
import type { PraticheTRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { idPra_syncModificheTestaPratica } from './head-edits.ts';
import { idPra_syncNuovaPratica } from './new-case.ts';
import { idPra_inviaNoteMod } from './notes.ts';
import { idPra_aggiornaLette } from './read-marks.ts';
import { refusalOf } from './refusal.ts';
import { idPra_inviaPraModificate } from './steps.ts';
import { inTurn } from './turns.ts';

/** Sends everything of a case, and returns the id that it has now. It fails with the server's reason if anything is refused. */
export const sendCase = (db: Sql, id: number): Promise<number> => inTurn(async () => {
  const [row] = await db.select<PraticheTRow>(sql`SELECT * FROM pratiche_t WHERE id_pratica_t = ${id}`);
  if (!row) return id;
  const now = await send(db, row);
  const [refused] = await idPra_inviaNoteMod(db, row.id_ditta!, sql`id_pratica_t = ${now}`);
  if (refused) throw new Failure(refused);
  return now;
});

/** Sends everything of a company. What the server refuses stops nothing else: it stays for the next time, and the reasons are returned. */
export const sendCases = (db: Sql, company: number): Promise<string[]> => inTurn(async () => {
  await idPra_aggiornaLette(db, company);
  const refused: string[] = [];
  const rows = await db.select<PraticheTRow>(sql`SELECT * FROM pratiche_t WHERE id_ditta = ${company} AND ${unsent.pratiche_t.is} ORDER BY id_pratica_t > 0, id_pratica_t DESC`);
  for (const row of rows) {
    await send(db, row).catch((error: Error) => {
      const refusal = refusalOf(error);
      if (refusal === undefined) throw error;
      refused.push(`${row.titolo}: ${refusal}`);
    });
  }
  return [...refused, ...await idPra_inviaNoteMod(db, company, sql`id_pratica_t IN (SELECT id_pratica_t FROM pratiche_t WHERE id_ditta = ${company})`)];
});

/** Sends a case without the notes of a step that the server knows. Steps go after the changes to the head. */
async function send(db: Sql, row: PraticheTRow): Promise<number> {
  if (row.id_pratica_t < 0) return idPra_syncNuovaPratica(db, row);
  await idPra_syncModificheTestaPratica(db, row);
  await idPra_inviaPraModificate(db, row);
  return row.id_pratica_t;
}
