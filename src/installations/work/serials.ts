import { worded } from '#base/failure.ts';
import { asCode, listOf, orElse, recordOf } from '#base/reading.ts';
import { text } from '#base/texts.ts';
import { callServer } from '#core/server/calls.ts';
import type { Sql } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import { sql } from '#database/sql.ts';

/** The serial numbers of a work row. */
export const serialsOf = async (db: Sql, row: number | null | undefined): Promise<string[]> =>
  (await db.select<{ matricola: string }>(sql`SELECT matricola FROM pratiche_art_matr WHERE id_pratica_art_app = ${row ?? null} ORDER BY rowid`)).map(({ matricola }) => matricola);

/** The columns of a row `w` of work, and its serial numbers as a JSON list. */
export const withSerials = sql`
  w.*, (SELECT json_group_array(matricola) FROM pratiche_art_matr m WHERE m.id_pratica_art_app = w.id_pratica_art_app AND matricola <> '') AS matricole`;

/** Replaces the serial numbers of a work row. */
export async function storeSerials(db: Sql, row: number, serials: readonly string[]): Promise<void> {
  await db.run(sql`DELETE FROM pratiche_art_matr WHERE id_pratica_art_app = ${row}`);
  await insert(db, 'pratiche_art_matr', serials.map((matricola) => ({ id_pratica_art_app: row, matricola })));
}

/** Asks the server which of these serial numbers an article can't have. */
export async function idImp_verificaMatricole(db: Sql, company: number, article: string, matricole: readonly string[]): Promise<readonly string[]> {
  const { risultato = [] } = await callServer(
    db, 'res/mobile/Impianti/checkMatricole', { aziende: String(company), id_articolo: Number(article), matricole }, 'imp_matr', recordOf({ risultato: listOf(orElse(asCode, '')) })) // an empty one can be wrong, too
    .catch(worded((reason) => `${text('mob.Imp_ImpossibileVerifMatr')} - ${reason}`));
  return risultato;
}
