// What is sent of a prospect, and what the server may have of one that has changed here.
import { differing } from '#base/changes.ts';
import { editedRows } from '#core/server/edits.ts';
import { triedRows, type SentRow } from '#core/server/tried-rows.ts';
import type { Sql } from '#database/database.ts';
import type { AnasogRow } from '#database/rows.ts';
import { sql, type Query } from '#database/sql.ts';
import { rowOf, type PersonRecord } from '../record.ts';
import { address } from './rules/entry.ts';

/** A person as it is sent: a prospect comes with the customer whose terms it has. */
export interface SentPerson extends AnasogRow { readonly idsogrif?: string | null }

export const peopleAsSent = (db: Sql, which: Query): Promise<SentPerson[]> => db.select(sql`
  SELECT *, (SELECT CAST(id_sogg AS TEXT) FROM info_com WHERE id_ditta = id_az_mrv AND idProsp = id_qel AND tipo = 'P') AS idsogrif FROM anasog WHERE ${which}`);

/** What the server has of a prospect, in the same columns. A copy without terms says nothing about them: not every server tells whose terms it has. */
export const rowThere = (copy: PersonRecord, company: number): Partial<SentPerson> =>
  Object.fromEntries(Object.entries({ ...rowOf(copy, company), ...(copy.idsrd && { idsogrif: copy.idsrd }) }).map(([column, value]) => [column, value ?? null]));

/** What the user has changed of customers and prospects that the server has. */
export const editedPeople = editedRows<SentPerson>('anasog', ({ id, modificato }) => [id, modificato === 1], [address]);

/** What is sent of a prospect. */
export interface Version extends SentRow {
  /** The prospect as it is here. */
  readonly row: SentPerson;
  /** The customer whose terms it has. The office may have chosen another one than this device knows. */
  readonly idsogrif?: string | null | undefined;
  /** What the server had where the user has changed it, as far as that is known. */
  readonly before?: Partial<SentPerson>;
}

/** Older versions of the app only noted the time. */
export type Attempt = SentRow & Partial<Version>;

/** Prospects that were sent and have no answer yet. */
export const triedProspects = triedRows<Attempt>('anasog');

/** Whether a change has arrived: nothing that the user has changed is on the server as it was before. The office may have corrected some of it since. */
export function hasArrived({ row, before }: Attempt, copy: PersonRecord): boolean {
  if (!row || !before) return false;
  const there = rowThere(copy, row.id_az_mrv!);
  const changed = Object.keys(differing(before, row)).filter((column) => column in there);
  return changed.length > 0 && changed.every((column) => column in differing(there, before));
}
