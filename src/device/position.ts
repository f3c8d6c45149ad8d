// Where the device is. This is the web's own interface, which works in the app, too.
import { idExt_localizza } from './links.ts';

interface Position {
  /** "S" if the position is known. */
  readonly status: 'S' | 'N';
  readonly latitude: number | null;
  readonly longitude: number | null;
}

const LONGEST = 15_000;

/** Asks the device for its position once. It is unknown if the user doesn't allow it, or if it takes too long. */
export const gps_getPosition = (): Promise<Position> => new Promise((resolve) => {
  const unknown = (): void => resolve({ status: 'N', latitude: null, longitude: null });
  setTimeout(unknown, LONGEST); // the limit below doesn't count while the user is asked for the permission
  navigator.geolocation.getCurrentPosition(
    ({ coords: { latitude, longitude } }) => resolve({ status: 'S', latitude, longitude }), unknown, { timeout: LONGEST, maximumAge: 60_000 });
});

const EARTH = 6_371_000;
const radians = (degrees: number): number => (degrees * Math.PI) / 180;

/** The distance between two positions in metres, as the crow flies. */
export function gps_calcoloKm(latitude1: number, longitude1: number, latitude2: number, longitude2: number): number {
  const [north, east] = [radians(latitude2 - latitude1), radians(longitude2 - longitude1)];
  const part = Math.sin(north / 2) ** 2 + Math.cos(radians(latitude1)) * Math.cos(radians(latitude2)) * Math.sin(east / 2) ** 2;
  return 2 * EARTH * Math.asin(Math.sqrt(part));
}

/** Shows a position on the map. */
export const gps_mostraCoordinateSuMappa = (latitude: number, longitude: number): Promise<void> => idExt_localizza(`${latitude},${longitude}`);
