// Sends what the user has changed in the heads of cases. `pratiche_t_log` has the time of each change, because the server wants to know it.
import { Failure } from '#base/failure.ts';
import { asCode, recordOf } from '#base/reading.ts';
import { text } from '#base/texts.ts';
import { callServer } from '#core/server/calls.ts';
import { triedRows } from '#core/server/tried-rows.ts';
import type { Sql } from '#database/database.ts';
import type { PraticheTRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { askForCases } from '../download/cases.ts';
import type { CaseRecord } from '../download/record.ts';
import { editedHeads } from '../edit/save-case.ts';

/** The columns that the user can change, with the members of the server's record. */
const members = { titolo: 'titolo', descrizione: 'desc', priorita: 'prior' } as const;
type Column = keyof typeof members;

interface Attempt {
  /** The time of the last change that was sent. */
  readonly sent: number;
  /** What the server had in the changed columns before. Older versions of the app didn't note it like this. */
  readonly had?: Partial<Record<Column, string>> | undefined;
}

/** Cases whose changed heads were sent and have no answer yet. */
const tried = triedRows<Attempt>('pratiche_t_log');

interface Edit { readonly tipo: Column; readonly dato: string | null; readonly whenlog: number }

const valueIn = (there: CaseRecord, column: Column): string => there[members[column]] ?? '';

/** Whether the server has a change whose answer was lost: then the column isn't what it was before. The office may have corrected it since. */
const hasArrived = ({ tipo, whenlog }: Edit, { sent, had }: Attempt, there: CaseRecord): boolean =>
  whenlog <= sent && had !== undefined && valueIn(there, tipo) !== had[tipo];

/** Sends what the user has changed in the head of a case. A change that is made meanwhile waits for the next time. */
export async function idPra_syncModificheTestaPratica(db: Sql, row: PraticheTRow): Promise<void> {
  const { id_pratica_t, id_pra_t_app: key, id_ditta } = row;
  const edits = await db.select<Edit>(sql`
    SELECT tipo_dato AS tipo, max(whenlog) AS whenlog, CASE tipo_dato WHEN 'titolo' THEN titolo WHEN 'descrizione' THEN descrizione WHEN 'priorita' THEN priorita END AS dato
    FROM pratiche_t_log JOIN pratiche_t USING (id_pra_t_app) WHERE id_pra_t_app = ${key} GROUP BY tipo_dato ORDER BY tipo_dato`);
  if (edits.length === 0) return;
  const markSent = (sent: readonly Edit[]): Promise<unknown> =>
    db.runMany('DELETE FROM pratiche_t_log WHERE id_pra_t_app = ? AND tipo_dato = ? AND whenlog <= ?', sent.map(({ tipo, whenlog }) => [key, tipo, whenlog]));
  const { records: [there] } = await askForCases(db, id_ditta!, [id_pratica_t]);
  const attempt = tried.attempt(key);
  const head = { ...row, whenlog: Math.max(...edits.map(({ whenlog }) => whenlog)) };
  const before = editedHeads.before(head);
  const isSettled = (edit: Edit): boolean => (attempt ? there !== undefined && hasArrived(edit, attempt, there) : before !== undefined && !(edit.tipo in before));
  const settled = edits.filter(isSettled);
  await markSent(settled);
  if (there) tried.forget([key]);
  const open = edits.filter((edit) => !settled.includes(edit));
  if (open.length === 0) return;
  await editedHeads.set(db, head); // from now on the server may have something else
  const sent = Math.max(...open.map(({ whenlog }) => whenlog));
  await tried.sending([[key, { sent, had: there && Object.fromEntries(open.map(({ tipo }) => [tipo, valueIn(there, tipo)])) }]], async () => {
    const { risultato } = await callServer(
      db, 'res/mobile/PraticheApp/modificaTestaPratica', { aziende: String(id_ditta), datiTestaPra: open, idPraticaT: id_pratica_t }, 'upd_pra_t', recordOf({ risultato: asCode }));
    if (risultato !== 'OK') throw new Failure(text('mob.Pla_ImpSalvarePratica'));
    await markSent(open);
  });
}
