// New cases that were sent. The server knows no key of the device for them: after a lost answer they are recognised by their content.
import { cut } from '#core/server/blocks.ts';
import type { Attempt, Attempts } from '#core/server/create-once.ts';
import { changesSince } from '#core/server/time.ts';
import { triedRows } from '#core/server/tried-rows.ts';
import type { Sql } from '#database/database.ts';
import type { PraticheTRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { askForCases } from '../download/cases.ts';
import { idPra_getIdPratiche, isNews } from '../download/lists.ts';
import type { CaseRecord } from '../download/record.ts';

/** What the server gets of the head of a new case. Empty columns are left out. */
export type NewHead = Partial<PraticheTRow>;

interface SentCase {
  readonly head: NewHead;
  /** When it was sent. */
  readonly time: number;
}

/** They are kept until the server's copy has replaced the case. */
export const triedCases = triedRows<Attempt<SentCase>>('pratiche_t');

/** How a new case was sent before, by its local key. */
export const attemptsOf = (key: number): Attempts<SentCase> => ({
  get latest() { return triedCases.attempt(key); },
  set latest(latest) { triedCases.note([[key, latest!]]); },
});

/** Notes which case of the server a new one is. Then it is none of the others that have no answer yet. */
export const noteId = (key: number, id: number): void => triedCases.note(triedCases.keys().map((other) => {
  const attempt = triedCases.attempt(other)!;
  return [other, other === key ? { ...attempt, id } : { ...attempt, before: [...attempt.before, id] }];
}));

/** The cases on this device that were opened about now. Earlier ones are never taken for a new case. */
export const recentCases = async (db: Sql, company: number, time: number): Promise<number[]> => (await db.select<{ id: number }>(sql`
  SELECT id_pratica_t AS id FROM pratiche_t WHERE id_ditta = ${company} AND id_pratica_t > 0 AND dt_apertura >= ${changesSince(time)}`)).map(({ id }) => id);

/** What makes a new case recognisable: what it is about, and whom it is for. */
const contentOf = (...values: readonly unknown[]): string => JSON.stringify(values.map((value) => String((value as string | number | null) || '')));
const isSame = ({ titolo, desc, tipo, idSogg, idPro, idImp, idRiso, cls1Id, cls2Id }: CaseRecord, head: NewHead): boolean =>
  contentOf(titolo, desc, tipo, idSogg, idPro, idImp, idRiso, cls1Id, cls2Id) === contentOf(
    head.titolo, head.descrizione, head.tipo, head.id_soggetto, head.id_prospect, head.id_impianto_t, head.id_risorsa, head.id_cls1, head.id_cls2);

/** Looks for a case without an answer among those that the server has got since it was sent, and returns its id there. */
export async function findSent(db: Sql, company: number, { head, time }: SentCase, isNew: (id: number) => boolean): Promise<number | undefined> {
  const since = changesSince(time);
  const news = [...await idPra_getIdPratiche(db, company, since)].filter(([id, letters]) => isNews(letters) && isNew(id)).map(([id]) => id);
  for (const ids of cut(news, 20)) {
    const { records } = await askForCases(db, company, ids);
    const same = records.find((record) => (record.dtApe ?? 0) >= since && isSame(record, head));
    if (same) return same.idPraT;
  }
  return undefined;
}
