/*
 * Checks findPlaceBeside without a browser: each row stubs the page's own screenX, screenY and
 * screen, and gives the other window's corner with a fixed size of 1280 by 850.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { findPlaceBeside } from './windowPlace.page.ts';

afterEach(() => vi.unstubAllGlobals());

// First row: 1920 - 1280 makes 640 the rightmost place, which is 630 px away against 10 on the
// left, and 20 + 48 gives 68.
test.each([
  { own: [10, 20], game: [10, 10], screenWidth: 1920, place: { left: 640, top: 68 }, why: 'it lies over this one' },
  {
    own: [600, 20],
    game: [640, 30],
    screenWidth: 1920,
    place: { left: 0, top: 68 },
    why: 'there is more room on the left',
  },
  { own: [0, 0], game: [0, 0], screenWidth: 1024, place: { left: 0, top: 48 }, why: 'the screen is small' },
  { own: [10, 20], game: [400, 20], screenWidth: 1920, place: null, why: 'both can be seen' },
])('the game’s window at $game goes to $place: $why', ({ own, game, screenWidth, place }) => {
  const [screenX, screenY] = own;
  const [left = 0, top = 0] = game;
  vi.stubGlobal('screenX', screenX);
  vi.stubGlobal('screenY', screenY);
  vi.stubGlobal('screen', { availWidth: screenWidth, availLeft: 0 });
  expect(findPlaceBeside({ left, top, width: 1280, height: 850 })).toEqual(place);
});
