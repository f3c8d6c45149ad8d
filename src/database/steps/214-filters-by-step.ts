import { sql } from '../sql.ts';
import resetDesktop from './212-reset-desktop.ts';

/** Saved filters contain the step of a case, and whose cases are shown. */
export default [
  ...resetDesktop,
  sql`ALTER TABLE filtri_t ADD COLUMN tit_passo VARCHAR(255)`,
  sql`ALTER TABLE filtri_t ADD COLUMN pratiche_mostrate VARCHAR(50)`,
];
