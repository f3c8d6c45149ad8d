import { triedRows, type SentRow } from '#core/server/tried-rows.ts';

/** Notes of cases that were sent and have no answer yet. If the id of one on the server is not known and it is deleted, it is sent again first, to learn that id. */
export const triedNotes = triedRows<SentRow>('pratiche_note');
