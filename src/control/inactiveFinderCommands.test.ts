/*
 * Checks when a map tile is opened in the browser, and that a refusal opens nothing. Each case
 * changes one fact of a world that is otherwise in order.
 */
import { expect, test } from 'vitest';
import { dataOf, HOST } from '../modules/farm/inactive/plantedWorld.fixture.ts';
import { createInactiveFinderCommands } from './inactiveFinderCommands.ts';

const TIMES = { lastCheckedAt: null, lastSuccessAt: null, lastRegisteredAt: null, cachedReceivedAt: null };

// A case without a code expects success. On this map -200 is still a valid coordinate and 201 is
// not.
test.each([
  { x: -200, opened: [`https://${HOST}/karte.php?x=-200&y=7`] },
  { x: 1, starts: false, code: 'farm-inactive-open-failed', opened: [`https://${HOST}/karte.php?x=1&y=7`] },
  { x: 201, code: 'farm-inactive-coordinates-invalid' },
  { x: '1&z=2', code: 'farm-inactive-coordinates-invalid' },
  { x: 1, host: null, code: 'farm-inactive-host-invalid' },
  { x: 1, response: null, code: 'farm-inactive-map-unknown' },
  { x: 1, isPractice: true, code: 'farm-inactive-practice' },
])('opening the tile at $x: $code', async (facts) => {
  // Defaults replace undefined only, so a null host or response reaches the command as null.
  const { x, code, opened = [], host = HOST, response = dataOf(), isPractice = false, starts = true } = facts;
  const urls: string[] = [];
  const { openFarmInactiveTile } = createInactiveFinderCommands({
    worldData: {
      getPublicState: () => ({ host, state: 'ok', reason: null, refreshing: false, ...TIMES }),
      getCachedResponse: () => response,
    },
    getOwnVillages: () => [],
    isPractice,
    // push returns the new length, so the comparison is true and the answer is the value of
    // starts.
    openInBrowser: async (url) => urls.push(url) > 0 && starts,
  });
  // Reflect.apply lets the text '1&z=2' past the number type, as an unchecked caller could.
  expect([await Reflect.apply(openFarmInactiveTile, null, [x, 7]), urls]).toEqual([{ ok: !code, code }, opened]);
});
