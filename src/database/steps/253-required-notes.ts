import { sql } from '../sql.ts';

export default [
  sql`ALTER TABLE questionari ADD COLUMN vedi_punteggio VARCHAR(1) DEFAULT 'S'`,
  sql`ALTER TABLE quest_scelte ADD COLUMN note_obbl VARCHAR(1)`,
];
