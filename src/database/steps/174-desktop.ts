import { sql } from '../sql.ts';

/** The places of the tiles on the desktop. */
export default [
  sql`CREATE TABLE desktop_ord (
    id_desktop_ord INTEGER PRIMARY KEY AUTOINCREMENT,
    ditta INTEGER,
    layout INTEGER,
    codice VARCHAR(5),
    riga INTEGER,
    colonna INTEGER
  )`,
];
