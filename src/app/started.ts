import { shared } from '#base/shared.ts';

/** The first screen is there: tags and notifications may open others. */
export const app_started = shared(false);
