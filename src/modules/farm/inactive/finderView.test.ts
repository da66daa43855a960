/*
 * Checks the inactive-player finder against the planted world, from the raw response and filter
 * input to the finished view. Most cases go through viewOf, which asks one default question and
 * overrides what the case is about. The growth run, the own-world check, the filter reading and
 * the response check are also called directly, since their edge cases are easier to state as plain
 * arrays. Expected distances and days follow from the fixture's coordinates and populations, so
 * moving a planted village changes them.
 */
import { expect, test } from 'vitest';
import { normalizeInactiveFinderFilters } from './finderFilters.ts';
import { computeInactiveFinderView, type FinderQuestion } from './finderView.ts';
import { analyzeGrowth, snapshotAges } from './growth.ts';
import { isValidInactiveResponse } from './inactiveResponse.ts';
import { verifyOwnWorld } from './ownWorld.ts';
import { dataOf, HOST, NOON, OWN_VILLAGES, PLANTED, plant } from './plantedWorld.fixture.ts';

const HOUR = 3_600_000;

const viewOf = (filters: object = {}, more: Partial<FinderQuestion> = {}) =>
  computeInactiveFinderView({
    response: dataOf(),
    worldHost: HOST,
    ownVillages: OWN_VILLAGES,
    filters,
    nowMs: NOON,
    ...more,
  });

test('lists who stands still nearby, also across the edge, and counts every other player once', () => {
  const { rows, counts, own, ownAllianceTag } = viewOf();
  // With radius 200 an axis has 401 fields, so from 199 to -200 is 2 steps and not 399; both axes
  // together give √8. Player 20 is measured by the nearer village at (3, 4), not by the one
  // planted first.
  expect(rows.map((row) => [row.uid, row.distance, row.measuredFrom.villageName, row.daysWithoutGrowth])).toEqual([
    [21, Math.sqrt(8), 'Edge', 5],
    [19, 5, 'Oakford', 7],
    [20, 5, 'Oakford', 7],
  ]);
  expect(rows[0]).toMatchObject({ deltas: [-5, -5, 0, 0, 0, 20, 10], confirmed: true, growing: false, population: 90 });
  expect(rows[2]).toMatchObject({
    nearestVillage: { vid: 200 },
    villages: [{ vid: 200 }, { vid: 201, isCapital: true }],
  });
  // Three matching and six hidden make nine of eleven: the own player 9 is in neither sum, nor is
  // player 1, though near and still. Player 27 has no newest population and falls under that
  // filter.
  expect(counts).toEqual({
    listedPlayers: 11,
    matching: 3,
    hidden: { ownAlliance: 1, withAlliance: 1, population: 1, daysWithoutGrowth: 2, distance: 1 },
  });
  expect([own, ownAllianceTag]).toEqual([{ uid: 9, aid: 7 }, 'A7']);
});

// Order matters in these lists. Both distance bounds are inclusive: 5 keeps players 19 and 20, 21
// keeps player 26. Population is the whole player's, so 20 with two villages of 100 fails a range
// of 100 to 100. From (0, 20), player 26 is 1 away and 20 about 16.3, while 19 at about 23.3 is
// beyond the default 20.
test.each([
  { filters: { withoutAlliance: false }, uids: [25, 21, 19, 20] },
  { filters: { minDaysWithoutGrowth: 2 }, uids: [21, 23, 19, 20] },
  { filters: { distanceFrom: 5, distanceTo: 21 }, uids: [19, 20, 26] },
  { filters: { populationFrom: 100, populationTo: 100 }, uids: [19] },
  { filters: { playerScope: 'all', sortBy: 'growth' }, uids: [22, 23, 19, 20, 21] },
  { filters: { playerScope: 'all', sortBy: 'daysWithoutGrowth' }, uids: [19, 20, 21, 23, 22] },
  { filters: { measureFrom: { mode: 'village', villageId: 12 } }, uids: [21] },
  { filters: { measureFrom: { mode: 'custom', x: 0, y: 20 } }, uids: [26, 20] },
])('$filters finds $uids', ({ filters, uids }) => {
  expect(viewOf(filters).rows.map(({ uid }) => uid)).toEqual(uids);
});

// 201 is one past the map radius. 1.5 would pass the radius check, so it has to be null by then.
// The view stays ready, because the world itself was recognised.
test.each([
  { measureFrom: { mode: 'custom', x: 201, y: 0 }, error: 'measure-from-coordinates-invalid' },
  { measureFrom: { mode: 'custom', x: 1.5, y: 0 }, error: 'measure-from-coordinates-invalid' },
  { measureFrom: { mode: 'village', villageId: '13' }, error: 'measure-from-village-unknown' },
])('nothing is measured from $measureFrom', ({ measureFrom, error }) => {
  expect(viewOf({ measureFrom })).toMatchObject({ state: 'ready', rows: [], measureFrom: { valid: false, error } });
});

test('a village conquered since the snapshot is no target, and its former owner is not counted', () => {
  // Village 190 still stands under player 19 in the index, but the own player holds two of the
  // three villages and wins the majority.
  const ownVillages = [...OWN_VILLAGES, { id: '190', name: 'Won', x: -4, y: -3 }];
  const { rows, counts } = viewOf({}, { ownVillages });
  expect([rows.map(({ uid }) => uid), counts.hidden]).toEqual([[21, 20], viewOf().counts.hidden]);
});

test('a short history hides nobody while it is one day, and says so when the filter asks for more', () => {
  // One snapshot gives no change to judge, so players 22 and 23 join the usual three. Three
  // snapshots reach back 2 days, less than the default 5, so nobody can qualify.
  expect(viewOf({}, { response: dataOf(PLANTED, 1) })).toMatchObject({
    daysFilterApplied: false,
    historyDays: 0,
    daysFilterTooHigh: false,
    counts: { matching: 5 },
  });
  expect(viewOf({}, { response: dataOf(PLANTED, 3) })).toMatchObject({
    historyDays: 2,
    daysFilterTooHigh: true,
    rows: [],
  });
});

test('shows nothing of another host, no rows of another round, and is stale after 36 hours', () => {
  expect(viewOf({}, { worldHost: `x${HOST}` })).toMatchObject({ state: 'no-data', worldHost: null, snapshots: [] });
  const earlierRound = dataOf([plant(9, [[11, 5, 5]]), plant(20, [[200, 3, 4]])]);
  expect(viewOf({}, { response: earlierRound })).toMatchObject({ state: 'world-mismatch', rows: [], own: null });
  // The newest snapshot was fetched at midnight, so a day after NOON it is exactly 36 hours old
  // and still fresh; one millisecond more makes it stale.
  expect([0, 1].map((ms) => viewOf({}, { nowMs: NOON + 24 * HOUR + ms }).stale)).toEqual([false, true]);
});

// biome-ignore format: a case a line
test.each([
  { why: 'one is younger than the snapshot', index: [[11, 0, 0, 9, 7]], state: 'ready' },
  { why: 'the first row of a village counts', index: [[11, 0, 0, 9, 7], [11, 1, 1, 9, 7]], state: 'ready' },
  { why: 'none is listed', index: [[13, 0, 0, 9, 7]], state: 'world-mismatch' },
  { why: 'one stands elsewhere', index: [[11, 0, 0, 9, 7], [12, 199, 198, 9, 7]], state: 'world-mismatch' },
  { why: 'two owners tie', index: [[11, 0, 0, 9, 7], [12, 199, 199, 8, 0]], state: 'world-mismatch' },
] as const)('own villages: $state when $why', ({ index, state }) => {
  expect(verifyOwnWorld(index, OWN_VILLAGES).state).toBe(state);
  // A single unknown coordinate outweighs whatever the index shows, because it is checked before
  // any row is compared.
  expect(verifyOwnWorld(index, [...OWN_VILLAGES, { id: '5', name: '', x: null, y: 0 }]).state).toBe('own-coordinates-unknown');
});

test.each([
  { population: [95, 100, 100], expected: { runSnapshots: 3, daysWithoutGrowth: 6, confirmed: true } },
  { population: [100, 100, 90], expected: { runSnapshots: 2, daysWithoutGrowth: 5, confirmed: false } },
  { population: [null, 100, 100], expected: { runSnapshots: 0, daysWithoutGrowth: null, confirmed: false } },
])('days are the calendar’s where snapshots are missing: $population', ({ population, expected }) => {
  // These days have the ages 0, 5 and 6. A run of two snapshots therefore spans 5 days, yet stays
  // unconfirmed, since confirmation needs three snapshots as well.
  const ages = snapshotAges(['2024-05-10', '2024-05-05', '2024-05-04'].map((day) => ({ day, fetchedAt: day })));
  expect(analyzeGrowth(population, ages)).toEqual(expected);
});

test.each([
  [{ distanceTo: '15' }, { distanceTo: 20 }],
  [{ distanceTo: -1 }, { distanceTo: 20 }],
  [{ distanceTo: '' }, { distanceTo: null }],
  [{ distanceTo: 0 }, { distanceTo: 0 }],
  [{ populationFrom: 1.5 }, { populationFrom: null }],
  [{ minDaysWithoutGrowth: 8 }, { minDaysWithoutGrowth: 5 }],
])('the filter %o is read as %o', (given, expected) => {
  expect(normalizeInactiveFinderFilters(given)).toMatchObject(expected);
});

const [someone] = dataOf().players;
/**
 * Spread over a full response, this empties each list, as a pending answer requires; a later key
 * in a case then breaks one rule of it.
 */
const PENDING = { status: 'pending', mapRadius: null, snapshots: [], villageIndex: [], players: [] };

test.each<[object, boolean]>([
  [{ more: 'ignored' }, true],
  [PENDING, true],
  [{ ...PENDING, mapRadius: 0 }, false],
  [{ ...PENDING, status: 'ready', mapRadius: 200 }, false],
  [{ schemaVersion: 2 }, false],
  [{ worldHost: 'ts2.practice.travian.com' }, false],
  [{ generatedAt: 'some day' }, false],
  [{ villageIndex: [[1, 2, 3, 4]] }, false],
  [{ snapshots: [{ day: '10.5.2026', fetchedAt: '2026-05-10' }], players: [] }, false],
  [{ players: [{ ...someone, villages: [{ ...someone?.villages[0], population: [1] }] }] }, false],
  [{ players: [{ ...someone, villages: [{ ...someone?.villages[0], x: '3' }] }] }, false],
])('a response is judged as a whole, case %#', (change, isValid) => {
  expect(isValidInactiveResponse({ ...dataOf(), ...change }, HOST)).toBe(isValid);
});
