import { sql } from '../sql.ts';
import { details, names, person } from './200-commercial-files.ts';
import { downloadAgain } from './last-syncs.ts';

/** The type of a subject. The address book is downloaded again. */
export default [
  sql`ALTER TABLE anasog ADD COLUMN cod_tp_sog VARCHAR(5)`,
  downloadAgain('_RUBR'),
  sql`DROP VIEW IF EXISTS vsg_anasog`,
  sql`CREATE VIEW vsg_anasog AS SELECT ${person}, cod_tp_sog, note, attivo_sn, ${names}, ${details} FROM anasog`,
];
