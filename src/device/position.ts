// Where the device is.
import { Geolocation } from '@capacitor/geolocation';
import { idExt_localizza } from './links.ts';

interface Position {
  /** "S" if the position is known. */
  readonly status: 'S' | 'N';
  readonly latitude: number | null;
  readonly longitude: number | null;
}

const LONGEST = 15_000;

/** Asks the device for its position once. It is unknown if the user doesn't allow it, or if it takes too long. On iPhones only the plugin knows it: their web view tells no app. */
export async function gps_getPosition(): Promise<Position> {
  const unknown = { status: 'N', latitude: null, longitude: null } as const;
  const late = new Promise<Position>((resolve) => { setTimeout(resolve, LONGEST, unknown); }); // the limit below doesn't count while the user is asked for the permission
  const found = Geolocation.getCurrentPosition({ enableHighAccuracy: true, timeout: LONGEST, maximumAge: 60_000 }) // otherwise phones are content with 3 km
    .then(({ coords: { latitude, longitude } }): Position => ({ status: 'S', latitude, longitude }), () => unknown);
  return Promise.race([found, late]);
}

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
