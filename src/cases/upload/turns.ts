import { queue } from '#base/turns.ts';

/** Uploads one after the other: a synchronisation and a case that is being opened would send the same notes twice. */
export const inTurn = queue();
