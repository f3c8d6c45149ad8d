import { expect, test, vi } from 'vitest';
import { gps_calcoloKm, gps_getPosition } from './position.ts';

test('the distance between two towns is known to a percent', () => {
  const milanToBologna = gps_calcoloKm(45.4642, 9.19, 44.4949, 11.3426);
  expect(Math.abs(milanToBologna / 201_000 - 1)).toBeLessThan(0.01);
});

test('a device that never answers has no position', async () => {
  vi.useFakeTimers();
  vi.stubGlobal('navigator', { geolocation: { getCurrentPosition: () => {} } });
  const position = gps_getPosition();
  await vi.advanceTimersByTimeAsync(15_000);
  expect(await position).toEqual({ status: 'N', latitude: null, longitude: null });
  vi.useRealTimers();
  vi.unstubAllGlobals();
});
