// New cases that were sent. The server knows no key of the device for them: after a lost answer they are recognised by their customer and their time.
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { cut } from '#core/server/blocks.ts';
import type { Attempt } from '#core/server/create-once.ts';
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

/** New cases by their local keys. Each is kept until the server's copy has replaced it. */
export const triedCases = triedRows<Attempt<SentCase>>('pratiche_t');

/** The cases of the server that were opened about then, as far as the device knows. Later ones may be a case that is sent now. */
export async function knownCases(db: Sql, company: number, time: number): Promise<number[]> {
  const here = await db.select<{ id: number }>(sql`
    SELECT id_pratica_t AS id FROM pratiche_t WHERE id_ditta = ${company} AND id_pratica_t > 0 AND dt_apertura >= ${changesSince(time)}`);
  return [...here.map(({ id }) => id), ...triedCases.keys().flatMap((key) => triedCases.attempt(key)!.id ?? [])];
}

/** Notes which case of the server a new one is. Then it is none of the others that have no answer yet. */
export const noteId = (key: number, id: number, attempt = triedCases.attempt(key)!): void => triedCases.note([
  ...triedCases.keys().map((other): [number, Attempt<SentCase>] => [other, { ...triedCases.attempt(other)!, before: [...triedCases.attempt(other)!.before, id] }]),
  [key, { ...attempt, id }],
]);

/** A case without an answer may be one of these on the server. They are for the same customer and were opened at the same time, but say something else: only the user can tell. */
export class Undecided extends Failure {
  constructor(readonly candidates: readonly CaseRecord[]) {
    super(text('mob.Pra_MaybeArrived'));
  }
}

/** Finds out whether a case without an answer has arrived, and notes it. */
export async function recognise(db: Sql, row: PraticheTRow): Promise<void> {
  const key = row.id_pra_t_app;
  const attempt = triedCases.attempt(key);
  if (!attempt || attempt.id) return;
  const { sent: { head } } = attempt;
  const candidates = await candidatesFor(db, row, attempt);
  const worded = candidates.filter(({ titolo, desc }) => contentOf(titolo, desc) === contentOf(head.titolo, head.descrizione));
  const found = worded.length === 1 ? worded[0] : worded.find((record) => isSame(record, head));
  if (found) noteId(key, found.idPraT);
  else if (candidates.length > 0) throw new Undecided(candidates);
  else triedCases.forget([key]);
}

const contentOf = (...values: readonly unknown[]): string => JSON.stringify(values.map((value) => String((value as string | number | null) || '')));

/** Whether the office has changed nothing in a case. */
const isSame = ({ tipo, idImp, idRiso, cls1Id, cls2Id }: CaseRecord, head: NewHead): boolean =>
  contentOf(tipo, idImp, idRiso, cls1Id, cls2Id) === contentOf(head.tipo, head.id_impianto_t, head.id_risorsa, head.id_cls1, head.id_cls2);

/** Until then the server may take a case: a request is given up after twelve minutes. */
const LATEST = 15 * 60_000;

/** The cases that the server has got since this one was sent, for the same customer and opened at that time. The office may have changed everything else. */
async function candidatesFor(db: Sql, { id_soggetto, id_prospect, id_ditta }: PraticheTRow, { sent: { time }, before }: Attempt<SentCase>): Promise<CaseRecord[]> {
  const since = changesSince(time);
  const here = await knownCases(db, id_ditta!, time);
  const news = [...await idPra_getIdPratiche(db, id_ditta!, since)].filter(([id, letters]) => !before.includes(id) && (isNews(letters) || here.includes(id)));
  const found: CaseRecord[] = [];
  for (const ids of cut(news.map(([id]) => id), 20)) {
    const { records } = await askForCases(db, id_ditta!, ids);
    found.push(...records.filter(({ dtApe = 0, idSogg, idPro }) => dtApe >= since && dtApe <= time + LATEST && contentOf(idSogg, idPro) === contentOf(id_soggetto, id_prospect)));
  }
  return found;
}
