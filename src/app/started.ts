import { shared } from '#base/shared.ts';

/** The first screen is there: tags and notifications may open others. */
export const app_started = shared(false);

/** The start takes so long that the user is offered a way to tell the support. */
export const isLate = shared(false);
