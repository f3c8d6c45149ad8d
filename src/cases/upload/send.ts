// Sends what users have done to cases without a connection.
import { Failure, step } from '#base/failure.ts';
import { unsent } from '#core/company/unsent.ts';
import { concernsOnlyThis } from '#core/server/refusal.ts';
import type { Sql } from '#database/database.ts';
import type { PraticheTRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { idPra_syncModificheTestaPratica } from './head-edits.ts';
import { idPra_syncNuovaPratica } from './new-case.ts';
import { idPra_inviaNoteMod } from './notes.ts';
import { idPra_aggiornaLette } from './read-marks.ts';
import { idPra_inviaPraModificate } from './steps.ts';
import { inTurn } from './turns.ts';

/** Sends everything of a case, and returns the id that it has now. It fails with the server's reason if anything is refused. */
export const sendCase = (db: Sql, id: number): Promise<number> => inTurn(async () => {
  const now = await send(db, id);
  const [row] = await db.select<PraticheTRow>(sql`SELECT id_ditta FROM pratiche_t WHERE id_pratica_t = ${now}`);
  const [refused] = row ? await idPra_inviaNoteMod(db, row.id_ditta!, sql`id_pratica_t = ${now}`) : [];
  if (refused) throw new Failure(refused);
  return now;
});

/** Why the server has refused cases, with their steps and the changes to their heads, and why it has refused notes. */
interface Refused { readonly cases: readonly string[]; readonly notes: readonly string[] }

const part = <T>(code: number, work: Promise<T>): Promise<T> => step(`Code: ${code}`, work, 'mob.Pra_SyncPraNonRiuscita');

/** Sends everything of a company. What the server refuses stops nothing else: it stays for the next time, and the reasons are returned. */
export async function sendCases(db: Sql, company: number): Promise<Refused> {
  await part(2, idPra_aggiornaLette(db, company)); // nobody has to wait for these marks, and they can arrive twice
  return inTurn(async () => ({
    cases: await part(3, sendEach(db, company)),
    notes: await part(4, idPra_inviaNoteMod(db, company, sql`id_pratica_t IN (SELECT id_pratica_t FROM pratiche_t WHERE id_ditta = ${company})`)),
  }));
}

async function sendEach(db: Sql, company: number): Promise<string[]> {
  const refused: string[] = [];
  const cases = await db.select<PraticheTRow>(sql`
    SELECT id_pratica_t, titolo FROM pratiche_t WHERE id_ditta = ${company} AND ${unsent.pratiche_t.is} ORDER BY id_pratica_t > 0, id_pratica_t DESC`);
  for (const { id_pratica_t, titolo } of cases) {
    await send(db, id_pratica_t).catch((error: Error) => {
      if (!concernsOnlyThis(error)) throw error;
      refused.push(`${titolo}: ${error.message}`);
    });
  }
  return refused;
}

/** Sends a case without the notes of a step that the server knows. Steps go after the changes to the head. */
async function send(db: Sql, id: number): Promise<number> {
  const [row] = await db.select<PraticheTRow>(sql`SELECT * FROM pratiche_t WHERE id_pratica_t = ${id}`); // as it is now: a prospect that was sent with another case has a new id
  if (!row) return id;
  if (id < 0) return idPra_syncNuovaPratica(db, row);
  await idPra_syncModificheTestaPratica(db, row);
  await idPra_inviaPraModificate(db, row);
  return id;
}
