import { triedRows } from '#core/server/tried-rows.ts';

/** Notes of cases that the server may have, although their ids there are not known, with the time of their last change. One that is deleted is sent again first, to learn its id. */
export const triedNotes = triedRows<number | null>('pratiche_note');
