import { sql } from '../sql.ts';

/** Where the user has put the tiles of the desktop. */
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
