import { sql } from '../sql.ts';

export default [
  sql`ALTER TABLE questionari ADD COLUMN vedi_qst_note VARCHAR(1)`,
  sql`ALTER TABLE questionari ADD COLUMN vedi_btn_all VARCHAR(1)`,
  sql`ALTER TABLE allegato_tipo ADD COLUMN ottimizza_img VARCHAR(1)`,
];
