// New cases that were sent. The server knows no key of the device for them: after a lost answer they are recognised by their content.
import { stored } from '#base/shared.ts';
import { cut } from '#core/server/blocks.ts';
import { changesSince } from '#core/server/time.ts';
import type { Sql } from '#database/database.ts';
import type { PraticheTRow } from '#database/rows.ts';
import { idsOnServer } from '../current-id.ts';
import { askForCases } from '../download/cases.ts';
import { idPra_getIdPratiche, isNews } from '../download/lists.ts';
import type { CaseRecord } from '../download/record.ts';

/** What the server gets of the head of a new case. Empty columns are left out. */
export type NewHead = Partial<PraticheTRow>;

interface SentCase {
  readonly head: NewHead;
  /** When it was sent. */
  readonly time: number;
  /** The server's id, once it has answered. */
  readonly id?: number;
}

/** These cases by their local keys. They are kept until the server's copy has replaced the case. */
export const sentCases = stored<Readonly<Record<number, SentCase>>>('casesSent', {});

export function forgetSent(key: number): void {
  const { [key]: _, ...others } = sentCases.value;
  sentCases.value = others;
}

/** What makes a new case recognisable: what it is about, and whom it is for. */
const contentOf = (...values: readonly unknown[]): string => JSON.stringify(values.map((value) => String((value as string | number | null) || '')));
const isSame = ({ titolo, desc, tipo, idSogg, idPro }: CaseRecord, head: NewHead): boolean =>
  contentOf(titolo, desc, tipo, idSogg, idPro) === contentOf(head.titolo, head.descrizione, head.tipo, head.id_soggetto, head.id_prospect);

/** Looks for a case without an answer among those that the server has got since it was sent, and returns its id there. */
export async function recognise(db: Sql, company: number, { head, time }: SentCase): Promise<number | undefined> {
  const since = changesSince(time);
  const others = new Set([...Object.values(sentCases.value).map(({ id }) => id), ...idsOnServer.values()]);
  const news = [...await idPra_getIdPratiche(db, company, since)].filter(([id, letters]) => isNews(letters) && !others.has(id)).map(([id]) => id);
  for (const ids of cut(news, 20)) {
    const { records } = await askForCases(db, company, ids);
    const same = records.find((record) => (record.dtApe ?? 0) >= since && isSame(record, head));
    if (same) return same.idPraT;
  }
  return undefined;
}
