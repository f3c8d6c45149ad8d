import { triedRows } from '#core/server/tried-rows.ts';

/** Filled-in questionnaires that the server may have already. It knows them by the time at which they were filled in, and never deletes one. */
export const triedCompilations = triedRows('quest_compila');
