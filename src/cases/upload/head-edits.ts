import { Failure } from '#base/failure.ts';
import { asCode, recordOf } from '#base/reading.ts';
import { text } from '#base/texts.ts';
import { callServer } from '#core/server/calls.ts';
import { isAnswer, triedRows, type SentRow } from '#core/server/tried-rows.ts';
import type { Sql } from '#database/database.ts';
import type { PraticheTRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { askForCases } from '../download/cases.ts';

/** Cases whose changed heads were sent and have no answer yet, with what the server had of the changed columns before. */
const tried = triedRows<SentRow>('pratiche_t_log');

/** The columns that the user can change, with the members of the server's record. */
const members = { titolo: 'titolo', descrizione: 'desc', priorita: 'prior' } as const;

/** Sends what the user has changed in the head of a case. A change that is made meanwhile waits for the next time. */
export async function idPra_syncModificheTestaPratica(db: Sql, { id_pratica_t, id_pra_t_app: key, id_ditta }: PraticheTRow): Promise<void> {
  const edits = await db.select<{ tipo: keyof typeof members; dato: string | null; whenlog: number }>(sql`
    SELECT tipo_dato AS tipo, max(whenlog) AS whenlog, CASE tipo_dato WHEN 'titolo' THEN titolo WHEN 'descrizione' THEN descrizione WHEN 'priorita' THEN priorita END AS dato
    FROM pratiche_t_log JOIN pratiche_t USING (id_pra_t_app) WHERE id_pra_t_app = ${key} GROUP BY tipo_dato ORDER BY tipo_dato`);
  if (edits.length === 0) return;
  const markSent = (): Promise<unknown> =>
    db.runMany('DELETE FROM pratiche_t_log WHERE id_pra_t_app = ? AND tipo_dato = ? AND whenlog <= ?', edits.map(({ tipo, whenlog }) => [key, tipo, whenlog]));
  const sent = Math.max(...edits.map(({ whenlog }) => whenlog));
  const { records: [there] } = await askForCases(db, id_ditta!, [id_pratica_t]);
  const before = there && JSON.stringify(edits.map(({ tipo }) => there[members[tipo]]));
  const isAnswered = there && isAnswer(tried.attempt(key), sent, before);
  if (isAnswered) await markSent();
  if (there) tried.forget([key]);
  if (!isAnswered) await tried.sending([[key, { sent: there ? sent : null, before }]], async () => {
    const { risultato } = await callServer(
      db, 'res/mobile/PraticheApp/modificaTestaPratica', { aziende: String(id_ditta), datiTestaPra: edits, idPraticaT: id_pratica_t }, 'upd_pra_t', recordOf({ risultato: asCode }));
    if (risultato !== 'OK') throw new Failure(text('mob.Pla_ImpSalvarePratica'));
    await markSent();
  });
}
