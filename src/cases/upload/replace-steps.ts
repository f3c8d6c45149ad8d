import type { Sql } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import type { PraticheRRow } from '#database/rows.ts';
import { oneOf, sql } from '#database/sql.ts';
import type { StepRecord } from '../download/record.ts';
import { stepRow } from '../download/rules/rows.ts';
import { idPra_salvaNotaPratica } from '../edit/save-note.ts';

/** Replaces steps of a case by the active one that the server has answered with. Notes that are not sent yet move there; the others come back with the next download. */
export const replaceSteps = (db: Sql, id: number, steps: readonly PraticheRRow[], active: StepRecord): Promise<void> => db.transaction(async (db) => {
  const replaced = oneOf(steps.map(({ id_pra_r_app }) => id_pra_r_app));
  const ofThem = sql`(id_pra_r_app IN ${replaced} OR id_pratica_r IN ${oneOf(steps.flatMap(({ id_pratiche_r }) => id_pratiche_r ?? []))})`;
  await db.run(sql`DELETE FROM pratiche_note WHERE ifnull(tp_mod, '') = '' AND ${ofThem}`);
  await db.run(sql`DELETE FROM pratiche_r WHERE id_pra_r_app IN ${replaced}`);
  const [later] = await db.select(sql`SELECT 1 FROM pratiche_r WHERE id_pratica_t = ${id}`); // the user may have gone on meanwhile
  await insert(db, 'pratiche_r', [{ ...stepRow(id, active), ...(later ? { stato: 'C' } : {}) }]);
  await db.run(sql`
    UPDATE pratiche_note SET id_pratica_r = ${active.idR}, id_pra_r_app = (SELECT max(id_pra_r_app) FROM pratiche_r WHERE id_pratiche_r = ${active.idR})
    WHERE ${ofThem}`);
});

/** All steps of a case in their order. */
export const stepsOf = (db: Sql, id: number): Promise<PraticheRRow[]> => db.select(sql`SELECT * FROM pratiche_r WHERE id_pratica_t = ${id} ORDER BY progressivo, id_pra_r_app`);

/** Keeps what the user has written for a step as a note, if others have taken the case elsewhere and no step has this text. The result says whether it has become one. */
export async function keepText(db: Sql, id: number, note = ''): Promise<boolean> {
  const steps = await stepsOf(db, id);
  if (!note.trim() || steps.length === 0 || steps.some((step) => step.note?.trim() === note.trim())) return false;
  await idPra_salvaNotaPratica(db, { id_pratica_t: id }, { note, pubblica: 'N' });
  return true;
}
