import { sql } from '../sql.ts';
import resetDesktop from './212-reset-desktop.ts';

/** The way a questionnaire is signed, and its final texts for a low, medium or high score. */
export default [
  ...resetDesktop,
  sql`ALTER TABLE questionari ADD COLUMN tipo_firma VARCHAR(1)`,
  sql`ALTER TABLE quest_compila ADD COLUMN tipo_firma VARCHAR(1)`,
  sql`ALTER TABLE questionari ADD COLUMN msg_quest_1 VARCHAR(255)`,
  sql`ALTER TABLE questionari ADD COLUMN msg_quest_2 VARCHAR(255)`,
  sql`ALTER TABLE questionari ADD COLUMN msg_quest_3 VARCHAR(255)`,
  sql`ALTER TABLE questionari ADD COLUMN font_f_quest_1 VARCHAR(100)`,
  sql`ALTER TABLE questionari ADD COLUMN font_f_quest_2 VARCHAR(100)`,
  sql`ALTER TABLE questionari ADD COLUMN font_f_quest_3 VARCHAR(100)`,
  sql`ALTER TABLE questionari ADD COLUMN colore_quest_1 VARCHAR(10)`,
  sql`ALTER TABLE questionari ADD COLUMN colore_quest_2 VARCHAR(10)`,
  sql`ALTER TABLE questionari ADD COLUMN colore_quest_3 VARCHAR(10)`,
  sql`ALTER TABLE questionari ADD COLUMN font_s_quest_1 VARCHAR(50)`,
  sql`ALTER TABLE questionari ADD COLUMN font_s_quest_2 VARCHAR(50)`,
  sql`ALTER TABLE questionari ADD COLUMN font_s_quest_3 VARCHAR(50)`,
  sql`ALTER TABLE questionari ADD COLUMN num_soglia_1 INTEGER`,
  sql`ALTER TABLE questionari ADD COLUMN num_soglia_2 INTEGER`,
];
