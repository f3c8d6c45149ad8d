// A row is sent with times of day, and the server takes them for those of its own time zone. In another one 8:00 comes back as another time. Whoever ended or corrected the
// row would store that, so what is read is put back on the clock that it was entered by.
import { stored } from '#base/shared.ts';
import type { ActivityRow } from './records.ts';

const QUARTER = 15 * 60_000;

/** The milliseconds by which times come back later in a time zone. */
const noted = stored('att_clock', { zone: '', later: 0 });

const zone = (): string => Intl.DateTimeFormat().resolvedOptions().timeZone;
const later = (): number => (noted.value.zone === zone() ? noted.value.later : 0);

/** A row with the times that were entered. When it was stopped has been sent as a moment, which is the same everywhere. */
export const asEntered = <Row extends ActivityRow>(row: Row): Row => ({ ...row, dt_ini: row.dt_ini - later(), ...(row.dt_fi && { dt_fi: row.dt_fi - later() }) });

/** Compares the start of a row that was just sent with what has come back. Time zones differ by quarters of an hour. */
export function compareStart(sent: number, { dt_ini }: ActivityRow): void {
  const difference = later() + dt_ini - sent;
  if (difference !== later() && difference % QUARTER === 0) noted.value = { zone: zone(), later: difference };
}
