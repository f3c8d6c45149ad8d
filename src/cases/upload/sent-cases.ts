// New cases that were sent. The server knows no key of the device for them: after a lost answer they are recognised by their customer, their words and their time.
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { cut } from '#core/server/blocks.ts';
import type { Attempt } from '#core/server/create-once.ts';
import { safelyBefore, serverTime } from '#core/server/time.ts';
import { triedRows } from '#core/server/tried-rows.ts';
import type { Sql } from '#database/database.ts';
import type { PraticheTRow } from '#database/rows.ts';
import { askForCases } from '../download/cases.ts';
import { idPra_getIdPratiche } from '../download/lists.ts';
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

/** All cases that the server has now. None of these can be one that is sent afterwards. */
export const presentCases = async (db: Sql, company: number): Promise<number[]> => [...(await idPra_getIdPratiche(db, company, serverTime())).keys()];

/** Notes which case of the server a new one is. Then it is none of the others that have no answer yet. */
export const rememberId = (key: number, id: number, attempt = triedCases.attempt(key)!): void => triedCases.note([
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
  const worded = candidates.filter((record) => saysSame(record, head));
  const found = worded.length === 1 ? worded[0] : worded.find((record) => isSame(record, head));
  if (found) rememberId(key, found.idPraT);
  else if (candidates.length > 0) throw new Undecided(candidates);
  else triedCases.forget([key]);
}

const contentOf = (...values: readonly unknown[]): string => JSON.stringify(values.map((value) => String((value as string | number | null) || '')));

/** Whether a case says the same, and not about another installation: colleagues use the same templates. */
const saysSame = ({ titolo, desc, idImp }: CaseRecord, { id_impianto_t, ...head }: NewHead): boolean =>
  contentOf(titolo, desc, idImp || id_impianto_t) === contentOf(head.titolo, head.descrizione, id_impianto_t || idImp);

/** Whether the office has changed nothing in a case. */
const isSame = ({ tipo, idImp, idRiso, cls1Id, cls2Id }: CaseRecord, head: NewHead): boolean =>
  contentOf(tipo, idImp, idRiso, cls1Id, cls2Id) === contentOf(head.tipo, head.id_impianto_t, head.id_risorsa, head.id_cls1, head.id_cls2);

/** Until then the server may take a case: a request is given up after twelve minutes. */
const LATEST = 15 * 60_000;

/**
 * The cases for the same customer that the server has got since this one was sent. One that says the same counts whenever it was opened, because the server may note
 * only the day, or have another clock. The office may have changed everything else, so one that says something else counts if it was opened at that time.
 */
async function candidatesFor(db: Sql, { id_ditta, ...row }: PraticheTRow, { sent: { head, time }, before }: Attempt<SentCase>): Promise<CaseRecord[]> {
  const known = new Set(before);
  const subjects = [row, head].map(({ id_soggetto, id_prospect }) => contentOf(id_soggetto, id_prospect)); // its prospect may have become a customer meanwhile
  const news = (await presentCases(db, id_ditta!)).filter((id) => !known.has(id));
  const found: CaseRecord[] = [];
  for (const ids of cut(news, 20)) {
    const { records } = await askForCases(db, id_ditta!, ids);
    found.push(...records.filter((record) => subjects.includes(contentOf(record.idSogg, record.idPro))
      && (saysSame(record, head) || record.dtApe && record.dtApe >= safelyBefore(time) && record.dtApe <= time + LATEST)));
  }
  return found;
}
