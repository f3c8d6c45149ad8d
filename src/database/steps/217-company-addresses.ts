import { sql } from '../sql.ts';
import resetDesktop from './212-reset-desktop.ts';
import { rebuild } from './rebuild.ts';

/** Companies have an address. A questionnaire can be filled in without a subject. */
export default [
  ...resetDesktop,
  sql`ALTER TABLE aziende ADD COLUMN nazione VARCHAR(255)`,
  sql`ALTER TABLE aziende ADD COLUMN provincia VARCHAR(255)`,
  sql`ALTER TABLE aziende ADD COLUMN indirizzo VARCHAR(255)`,
  sql`ALTER TABLE aziende ADD COLUMN localita VARCHAR(255)`,
  sql`ALTER TABLE aziende ADD COLUMN cap VARCHAR(255)`,
  sql`ALTER TABLE aziende ADD COLUMN telefono VARCHAR(255)`,
  sql`ALTER TABLE aziende ADD COLUMN email VARCHAR(255)`,
  sql`ALTER TABLE aziende ADD COLUMN p_iva VARCHAR(255)`,
  ...rebuild(sql`quest_compila`, sql`
    id_quest_compila INTEGER PRIMARY KEY AUTOINCREMENT,
    id_questionario INTEGER NOT NULL,
    id_soggetto INTEGER,
    dt_compilazione INTEGER,
    note VARCHAR(255),
    dt_lavorazione INTEGER,
    note_lavorazione VARCHAR(255),
    id_comp_mrv INTEGER,
    tipo_firma VARCHAR(1)`),
];
