import { sql } from '#database/sql.ts';

/** The condition for the active step of a case. It has the state A or, if it was reached without a connection but can't be worked on without one, L. */
export const isActiveStep = sql`stato IN ('A', 'L')`;
