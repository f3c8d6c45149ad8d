import { worded } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { setting } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import type { PraticheNoteRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import type { CaseStep } from '../case.ts';

const failed = worded((reason) => `${text('mob.Pra_ErroreSalvataggioNota')} (2 - ${reason})`);

interface Entry {
  readonly note: string;
  readonly pubblica: 'S' | 'N';
}

/** Writes a note on a step, or changes one. It waits until it is sent. */
export async function idPra_salvaNotaPratica(db: Sql, { id_pratiche_r, id_pra_r_app }: CaseStep, entry: Entry, changed?: PraticheNoteRow): Promise<void> {
  const now = Date.now();
  await (changed
    ? db.run(sql`UPDATE pratiche_note SET note = ${entry.note}, pubblica = ${entry.pubblica}, data_insert = ${now}, tp_mod = 'M' WHERE id_app_note = ${changed.id_app_note}`)
    : insert(db, 'pratiche_note', [{
      ...entry, id_pratica_r: id_pratiche_r, id_pra_r_app, data_ini: now, data_insert: now, tp_mod: 'I',
      id_utente: Number(setting('id_utente')), rag_soc_utente: `${setting('cognomeUtente')} ${setting('nomeUtente')}`.trim(),
    }])).catch(failed);
}

/** Deletes a note. One that the server knows is only hidden until the server has deleted it, too. */
export const idPra_eliminaNotaPra = (db: Sql, { id_app_note, id_pratica_note }: PraticheNoteRow): Promise<number> =>
  db.run(id_pratica_note ? sql`UPDATE pratiche_note SET tp_mod = 'C' WHERE id_app_note = ${id_app_note}` : sql`DELETE FROM pratiche_note WHERE id_app_note = ${id_app_note}`).catch(failed);
