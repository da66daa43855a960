/*
 * Tests how oasis knowledge is merged, aged, budgeted, joined with farm lists and shown, working
 * on states built by `knowing`. Times are minutes from `NOON` given through `at`, so the clock
 * does not matter. Where files are needed, a test store is opened and its text is compared.
 */
import { describe, expect, test } from 'vitest';
import { localDayKey } from '../../../utils/localDay.ts';
import { FROM_MAP_DATA, seenAt, tileAt } from '../map/map.fixture.ts';
import type { TileObservation } from '../map/tileObservation.ts';
import { at, MINUTE, NOON, openTestStore } from '../state/hero.fixture.ts';
import { withFarmListMembership } from './farmListMembership.ts';
import { isUsablePending } from './freshReadState.ts';
import { freshnessBudget, hoverRefreshBudget, withSpent } from './mapBudget.ts';
import { HOME, knowing, OASIS_SETTINGS } from './oases.fixture.ts';
import { withHoverAttempts } from './oasisRegistry.ts';
import { freshOasesOnly, isAnimalsStale, isRefreshDue } from './oasisStaleness.ts';
import { projectOasisRegistry } from './registryView.ts';
import { homeScanProgress, withScan } from './scanProgress.ts';

const { mapId } = tileAt(1, 1);
/**
 * Minutes in an hour, since `at` and `judgedAt` count in minutes: `4 * HOURS` is 240.
 */
const HOURS = 60;
const oasisAfter = (...readings: TileObservation[]) => Object.values(knowing(readings).oasesState.oases)[0];
/**
 * A reading from the map's data one hour after the first, which came from a dialog unless a case
 * says otherwise.
 */
const laterData = (changes: Partial<TileObservation>) =>
  seenAt(1, 1, { ...FROM_MAP_DATA, observedAt: at(60), ...changes });

// In the last case a free reading without animals follows the owned one. The old count must not
// come back, because the owned reading had already cleared it. The distance 1.41 is the root of 2,
// from (0, 0) to (1, 1), cut to two decimals.
test.each([
  {
    why: 'the map’s data keep what only the dialog saw',
    later: [laterData({ animals: null })],
    oasis: {
      farmListed: false,
      farmListedAt: at(0),
      typeClass: 'oasis-3',
      distance: { fields: 1.41, dialogFields: 3.2 },
      animals: { u35: 2 },
      animalsAt: at(0),
      firstSeenAt: at(0),
      lastCheckedAt: at(60),
    },
  },
  { why: 'new counts renew their time', later: [laterData({})], oasis: { animalsAt: at(60) } },
  {
    why: 'an owner ends what was known of the animals',
    later: [laterData({ kind: 'occupied-oasis', animals: null }), laterData({ animals: null })],
    oasis: { animals: null, animalsAt: null },
  },
])('$why', ({ later, oasis }) => {
  expect(oasisAfter(seenAt(1, 1), ...later)).toMatchObject(oasis);
});

describe('staleness', () => {
  const judgedAt = (minutes: number) => ({ nowMs: NOON + minutes * MINUTE, staleHours: [2, 3] as [number, number] });

  test('each count turns stale at a fixed moment of its own', () => {
    const { oases } = knowing([seenAt(0, 0, { observedAt: '2026-10-12T08:00:00.000Z' })]).oasesState;
    // About 2 hours and 14 minutes after the observation, inside the range of 2 to 3 hours. The
    // exact moment comes from the hash of the map id and the time, so a change to that hash moves
    // it.
    const nowMs = Date.parse('2026-10-12T10:14:21.985Z');
    const freshAt = (ms: number) => Object.keys(freshOasesOnly(oases, { ...judgedAt(0), nowMs: ms }));
    // One millisecond earlier the count is still fresh. At the moment itself it is stale, as the
    // age is compared with `>=`.
    expect([freshAt(nowMs - 1), freshAt(nowMs)]).toEqual([['80401'], []]);
    expect(isAnimalsStale(oases[80_401], { nowMs, staleHours: null })).toBeNull();
  });

  test('a look without a count renews an empty oasis, and only puts off the refresh of another', () => {
    const look = laterData({ animals: null, observedAt: at(4 * HOURS) });
    // An empty oasis ages from the last look: at hour 5 a look at hour 4 is one hour old, below
    // the smallest threshold of two.
    expect(isAnimalsStale(oasisAfter(seenAt(1, 1, { animals: {} }), look), judgedAt(5 * HOURS))).toBe(false);
    const looked = oasisAfter(seenAt(1, 1), look);
    // A hover attempt leaves `lastCheckedAt` alone and sets only its own stamp, so this covers the
    // second way to put off a refresh.
    const hovered = withHoverAttempts(knowing([seenAt(1, 1)]).oasesState, [mapId], at(4 * HOURS)).oases[mapId];
    for (const oasis of [looked, hovered]) {
      expect(isAnimalsStale(oasis, judgedAt(5 * HOURS))).toBe(true);
      // The count dates from hour 0, so it is stale at hour 5 for a threshold of up to three
      // hours. The refresh waits for the look at hour 4: one hour later is too soon, three hours
      // later is enough for whatever threshold the range gives.
      expect([5, 7].map((hours) => isRefreshDue(oasis, judgedAt(hours * HOURS)))).toEqual([false, true]);
    }
  });
});

test.each([
  { moves: 0, fresh: 2, hover: 2 },
  { moves: 97, fresh: 2, hover: 1 },
  { moves: 99, fresh: 1, hover: 0 },
])(
  'after $moves moves a fresh read has $fresh and a hover $hover; the next day begins anew',
  ({ moves, fresh, hover }) => {
    const today = [OASIS_SETTINGS, knowing([], { moves }).discovery, localDayKey(NOON)] as const;
    // With 97 moves spent, 3 are left: a fresh read takes its full 2 and a hover gets 3 - 2 = 1.
    // With 99 spent, the 1 left goes to the fresh read and the hover has none.
    expect([freshnessBudget(...today).moves, hoverRefreshBudget(...today).moves]).toEqual([fresh, hover]);
    expect(withSpent(today[1], 'move', '2026-03-06').moves).toEqual({ day: '2026-03-06', count: 1 });
  },
);

// `readAt` and `now` are minutes, and the dialog was read at minute 0. In the first case the list
// is exactly 72 hours old and still counts; in the third it is one minute older and does not.
test.each([
  { why: 'a list read after the dialog marks the oasis', readAt: 1, now: 1 + 72 * HOURS, isListed: true },
  { why: 'the dialog wins over an older list', readAt: 0, now: 1, isListed: false },
  { why: 'a list not read for three days is ignored', readAt: 1, now: 2 + 72 * HOURS, isListed: false },
  { why: 'so is a dialog that showed it on a list', farmListed: true, readAt: 0, now: 1 + 72 * HOURS, isListed: null },
])('$why, and the file keeps only what the dialog proved', ({ farmListed = false, readAt, now, isListed }) => {
  using files = openTestStore();
  const { oasesState } = knowing([seenAt(1, 1, { farmListed })]);
  files.store.writeOases(oasesState);
  const lists = { 7: { readAt: at(readAt), rows: [{ x: 1, y: 1 }] } };
  const store = withFarmListMembership(files.store, () => ({ ok: true, lists }), { now: () => NOON + now * MINUTE });
  const read = store.readOases();
  expect(read).toMatchObject({ state: { oases: { [mapId]: { farmListed: isListed } } } });
  // Writes back what was read with the list's mark in it. The file must still equal the first
  // state, or a list's claim would be stored as if a dialog had shown it.
  if (read.ok) store.writeOases(read.state);
  expect(JSON.parse(files.textOf('oases.json'))).toEqual(oasesState);
});

test('the overview lists the nearest, says why animals are unknown, and measures the scan by today’s radius', () => {
  const unknown = { ...FROM_MAP_DATA, animals: null };
  // Makes 60 oases: 56 in a row at distances 60 down to 5, and four at distance 1 around the home.
  // The view must count all 60 but list 50.
  const { oasesState, discovery } = knowing([
    ...Array.from({ length: 56 }, (_, index) => seenAt(60 - index, 0, unknown)),
    seenAt(1, 0, { animals: {} }),
    seenAt(0, 1, { animals: null }),
    seenAt(-1, 0, { ...unknown, farmListed: true }),
    seenAt(0, -1, unknown),
  ]);
  const discoveryState = withScan(discovery, HOME, { radiusFields: 1, updatedAt: at(0) });
  const view = projectOasisRegistry({
    oasesState,
    discoveryState,
    oasisSettings: { ...OASIS_SETTINGS, radiusFields: 2 },
    nowMs: NOON,
    animalsStaleHours: null,
    modelByMapId: null,
    rewardByMapId: { [tileAt(0, 1).mapId]: 640 },
    previewSkip: ({ animals }, estimator) => ({ reward: estimator?.estimate(animals).total }),
  });
  expect([view.unoccupiedCount, view.oases.length]).toEqual([60, 50]);
  // The first four are equally near, so their order is that of their map ids. The empty oasis has
  // a total of 0 and no reason, because empty is a known count. The fifth lies at distance 5,
  // beyond the radius of 2.
  expect(view.oases.slice(0, 5).map((row) => [row.animalsUnknownReason, row.animalsTotal, row.reward])).toEqual([
    ['dialog-unread', null, 640],
    ['farm-list', null, null],
    [null, 0, null],
    ['not-read-yet', null, null],
    ['outside-scan', null, null],
  ]);
  // Within 2 fields of the home lie 12 tiles besides its own: four at distance 1, four at 1.41 and
  // four at 2. Only the four at distance 1 have been recorded, so the scan made for radius 1 is no
  // longer complete.
  expect(view.scan).toMatchObject({ planned: 12, done: 4, completedAt: null });

  const extended = withScan(discoveryState, HOME, { radiusFields: 2, updatedAt: at(1) });
  expect(homeScanProgress(extended, HOME)).toEqual({ scanned: true, planned: 12, done: 4 });
  // The same village at other coordinates has no scan of its own, so the progress of the old place
  // is not reused.
  expect(homeScanProgress(extended, { ...HOME, x: 9 })).toEqual({ scanned: false, planned: null, done: null });
});

test.each([
  [{}, true],
  [{ expiresAt: at(0) }, false],
  [{ expiresAt: 'soon' }, false],
  [{ hero: { heroState: {} } }, false],
])('a pending send with %o is usable: %s', (changes, isUsable) => {
  // The changes are spread over the top level only, so the case with `hero` replaces it whole and
  // `heroDetails` is gone. `at(0)` equals `NOON`, the time of the check, and so has lapsed
  // already.
  const pending = { ...tileAt(1, 1), homeVillageId: '1', expiresAt: at(1), hero: { heroState: {}, heroDetails: {} } };
  expect(isUsablePending({ ...pending, ...changes }, NOON)).toBe(isUsable);
});
