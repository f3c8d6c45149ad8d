// Stores the places of the desktop's tiles.
import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';
import { arranged, type Layout, type Place } from './rules/places.ts';

/** Reads the places of the allowed tiles, for a company and a number of columns. New tiles are added, and those that are no longer allowed are removed. */
export async function placesOf(db: Sql, ditta: number, layout: Layout, allowed: readonly string[]): Promise<Place[]> {
  const stored = await db.select<Place>(sql`
    SELECT codice, riga, colonna FROM desktop_ord WHERE ditta = ${ditta} AND layout = ${layout} ORDER BY riga, colonna, id_desktop_ord`);
  const places = arranged(stored, allowed, layout);
  if (JSON.stringify(places) !== JSON.stringify(stored)) await storePlaces(db, ditta, layout, places);
  return places;
}

export const storePlaces = (db: Sql, ditta: number, layout: Layout, places: readonly Place[]): Promise<void> => db.transaction(async (db) => {
  await db.run(sql`DELETE FROM desktop_ord WHERE ditta = ${ditta} AND layout = ${layout}`);
  await db.runMany('INSERT INTO desktop_ord (ditta, layout, codice, riga, colonna) VALUES (?, ?, ?, ?, ?)',
    places.map(({ codice, riga, colonna }) => [ditta, layout, codice, riga, colonna]));
});

/** Deletes the places of a company's tiles, so that they stand in their original order. */
export const idDesk_resetDesktop = (db: Sql, ditta: number): Promise<number> => db.run(sql`DELETE FROM desktop_ord WHERE ditta = ${ditta}`);
