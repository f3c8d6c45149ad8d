import { expect, test } from 'vitest';
import { moved, pinched, swiped, unzoomed, type Pose, type Swipe } from './turning.ts';

const size = { width: 200, height: 100 };
const [centre, still] = [{ x: 100, y: 50 }, { x: 0, y: 0 }];

test('every 5 pixels turn one frame, and a finger that turns round turns the frames back', () => {
  let swipe: Swipe = { at: 100, way: 0, turnedAt: 100 };
  const turns = [98, 95, 93, 88, 87, 83, 86, 90, 91, 96].map((x) => {
    const next = swiped(swipe, x);
    swipe = next.swipe;
    return next.turn;
  });
  expect(turns).toEqual([0, 0, 1, 1, 0, 1, 0, 0, -1, -1]);
});

test.each([
  ['twice', 2, { scale: 2, x: -100, y: -50 }],
  ['at most four times', 9, { scale: 4, x: -300, y: -150 }],
  ['out, where the frame returns to its place', 0.2, { scale: 0.999, x: 0, y: 0 }],
])('a frame is zoomed %s around the point between the fingers', (_, ratio, expected) => {
  expect(pinched(unzoomed, { ratio, centre, by: still }, size)).toEqual(expected);
});

test('a second pinch goes on from the first, and the point between the fingers stays there', () => {
  const first: Pose = { scale: 2, x: -100, y: -50 };
  const { scale, x, y } = pinched(first, { ratio: 1.5, centre: { x: 20, y: 80 }, by: still }, size);
  expect([(20 - x) / scale, (80 - y) / scale]).toEqual([(20 - first.x) / first.scale, (80 - first.y) / first.scale].map((place) => expect.closeTo(place)));
});

test('a zoomed frame always fills the view', () => {
  const zoomed: Pose = { scale: 2, x: -100, y: -50 };
  expect(moved(zoomed, { x: 500, y: -500 }, size)).toEqual({ scale: 2, x: 0, y: -100 });
});
