// What the server may have of a row of work that waits to be sent.
import { editedRows } from '#core/server/edits.ts';
import { triedRows } from '#core/server/tried-rows.ts';
import type { WorkRecord } from '../tree/record.ts';
import { entriesOf, type Entries, type WorkWithSerials } from './rules/entries.ts';

interface Attempt {
  /** The time of its last change. */
  readonly sent: number | null;
  /** What was sent. Older versions of the app didn't note it. */
  readonly row?: Entries;
}

/** Work that was sent and has no answer yet. */
export const triedWork = triedRows<Attempt>('pratiche_art');

/** What the user has changed of work that the server has. */
export const editedWork = editedRows<WorkWithSerials>('pratiche_art', ({ id_pratica_art_app, sn_modificato }) => [id_pratica_art_app, sn_modificato === 'S']);

/** What was sent last, if there is no answer, and what the server had before the user changed it. */
export function versionsOf(row: WorkWithSerials): readonly (Entries | undefined)[] {
  const before = editedWork.before(row);
  return [triedWork.attempt(row.id_pratica_art_app)?.row, before && entriesOf({ ...row, ...before })];
}

/** What the server has of a row. */
export const entriesThere = (record: WorkRecord): Entries => entriesOf({ ...record, matricole: JSON.stringify(record.matricole ?? []) });
