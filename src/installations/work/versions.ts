// What the server may have of a row of work that waits to be sent.
import { editedRows } from '#core/server/edits.ts';
import { triedRows, type SentRow } from '#core/server/tried-rows.ts';
import type { Entries, WorkWithSerials } from './rules/entries.ts';

interface Attempt extends SentRow {
  /** What was sent. Older versions of the app didn't note it. */
  readonly row?: Entries;
}

/** Work that was sent and has no answer yet. */
export const triedWork = triedRows<Attempt>('pratiche_art');

/** What the user has changed of work that the server has. */
export const editedWork = editedRows<WorkWithSerials>('pratiche_art', ({ id_pratica_art_app, sn_modificato }) => [id_pratica_art_app, sn_modificato === 'S']);
