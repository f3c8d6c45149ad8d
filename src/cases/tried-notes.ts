import { triedRows } from '#core/server/tried-rows.ts';

/** Notes that the server may have, although they have none of its ids. One that is deleted must be sent again: only then is its id known, by which it can be deleted there. */
export const triedNotes = triedRows('pratiche_note');
