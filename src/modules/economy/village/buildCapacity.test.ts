/*
 * Checks the path from raw queue rows to a capacity verdict: rows are reconciled with a small
 * village, turned into the actual queue and then judged. The queue limit is tested through a
 * script text like the one it is read from, and the same helper supplies the limit for the
 * capacity cases. A last table covers whether storages can hold the cost of an upgrade.
 */
import { describe, expect, test } from 'vitest';
import { createActualTravianBuildQueue, isActualEntrySlotPairingProven } from './actualBuildQueue.ts';
import { createBuildCapacityObservation } from './buildCapacity.ts';
import { reconcileBuildState } from './buildStateReconciliation.ts';
import { readOwnPlayerQueueFacts, resolveConstructionQueueLimit } from './constructionQueueLimit.ts';
import type { GameBuildQueueEntry } from './gameBuildQueue.ts';
import { at, CENTRE, gameQueueOf } from './snapshots.fixture.ts';
import { checkCapacityForUpgrade } from './stock.ts';

/**
 * The stray blanks and mixed case are deliberate input: the name must still be found as
 * `mainBuilding`.
 */
const MAIN = { buildingName: ' main  BUILDING', targetLevel: 6 };
/**
 * Equal but for their timers, with the longer one first, so that a wait taken from the first twin
 * would show as 905 instead of 305.
 */
const TWINS = [{ remainingSeconds: 900 }, { remainingSeconds: 300 }];

/** Of three woodcutters at level 3, the first two are marked as being built. */
function queueOf(rows: Partial<GameBuildQueueEntry>[]) {
  const travianBuildQueue = gameQueueOf(...rows);
  // Fields 1 and 3 are below 14 and count as under construction; 14 has the same level but no
  // mark.
  const resourceFields = [1, 3, 14].map((aid) => ({ aid: String(aid), gid: 1, level: 3, underConstruction: aid < 14 }));
  const reconciledState = reconcileBuildState({ resourceFields, mainBuildingSlots: CENTRE, travianBuildQueue });
  return createActualTravianBuildQueue({ villageId: '7', travianBuildQueue, reconciledState });
}

const limitOf = (ownPlayer: object | null) => {
  // The note holds a quote and a closing brace inside a string, so a reader that stops at the
  // first `"}` would cut the object short.
  const script = ownPlayer && `VillageBoxes.render({ viewData: ${JSON.stringify({ note: '"}', ownPlayer })} });`;
  return resolveConstructionQueueLimit(readOwnPlayerQueueFacts(script, { expectedVillageId: '7' }));
};
/**
 * Without `isActive`, JSON.stringify leaves the key out, which is how the `plus-unknown` case
 * arises.
 */
const player = (tribeId: number, isActive?: boolean, village: object = { id: 7, tribeId }) => ({
  tribeId,
  village,
  goldFeatures: { travianPlus: { isActive } },
});

describe('the actual queue', () => {
  test('binds a chain to its slot, and twins only to the set of theirs', () => {
    const { entries } = queueOf([MAIN, { ...MAIN, targetLevel: 7 }, ...TWINS]);
    expect(entries).toMatchObject([
      { slotId: 26, currentLevel: 5, targetLevel: 6, observedBuildingKey: 'mainBuilding', queueEntryId: '500' },
      { slotId: 26, currentLevel: 5, targetLevel: 7 },
      { slotId: 1, matched: true },
      { slotId: 3, matched: true },
    ]);
    // Both twins have a slot and count as matched, yet neither may be taken as the proven owner of
    // its timer.
    expect(entries.map(isActualEntrySlotPairingProven)).toEqual([true, true, false, false]);
  });

  test.each([
    ['village-id-invalid', '', gameQueueOf()],
    ['actual-queue-source-missing', '7', null],
    ['actual-queue-source-incomplete', '7', { ...gameQueueOf({}), complete: false }],
    ['actual-queue-duplicate-event-id', '7', gameQueueOf({ eventId: 1 }, { eventId: 1 })],
  ])('is unknown, not empty: %s', (reason, villageId, travianBuildQueue) => {
    const actualQueue = createActualTravianBuildQueue({ villageId, travianBuildQueue });
    expect(actualQueue).toMatchObject({ complete: false, activeCount: null, entries: [], reason });
    // The reason for the unknown queue is folded into one verdict, and `canAttemptNow` is null
    // rather than false.
    const { capacity } = createBuildCapacityObservation({ villageId: '7', actualQueue, observedAt: at(0) });
    expect(capacity).toMatchObject({ reason: 'actual-queue-incomplete', canAttemptNow: null });
  });
});

test.each([
  [2, player(2, true)],
  [1, player(3, false)],
  ['plus-unknown', player(2)],
  ['roman-separate-lanes', player(1, true)],
  ['village-mismatch', player(2, true, { id: 8 })],
  ['village-tribe-mismatch', player(2, true, { id: 7, tribeId: 3 })],
  ['tribe-unknown', {}],
  ['village-boxes-unreadable', null],
])('the limit of the queue is %s', (expected, ownPlayer) => {
  const limit = limitOf(ownPlayer);
  // The expected value is a number for a proven limit and the reason text for an unknown one.
  expect(limit.state === 'proven' ? limit.limit : limit.evidence?.reason).toBe(expected);
});

const ONE_LANE = { constructionQueueLimit: limitOf(player(2, false)) };
const UNTIMED = { ...MAIN, remainingSeconds: null };

// Expected seconds include the settling margin, 5 by default: 605 is 600 + 5, and 602 comes from
// 2000.9 ms rounded down. A margin of -1 falls back to the default, giving 300 + 5. Three entries
// against a limit of one still wait for the blocked slot's 605, not for the first end at 305. With
// an untimed entry the queue is not called full, because its first end is unknown.
test.each([
  ['queue-empty', null, [], ONE_LANE],
  ['queue-state-ambiguous', null, [MAIN], { blockedSlotIds: [1] }],
  ['queue-full', 605, [MAIN], ONE_LANE],
  ['queue-full', 602, [MAIN], { ...ONE_LANE, settlingMarginMs: 2_000.9 }],
  ['queue-state-ambiguous', null, [UNTIMED], ONE_LANE],
  ['queue-blocked-until-completion', 605, [MAIN, ...TWINS], { ...ONE_LANE, blockedSlotIds: [26] }],
  ['queue-blocked-until-completion', 305, TWINS, { blockedSlotIds: [1], settlingMarginMs: -1 }],
  ['timer-unavailable', null, [UNTIMED, ...TWINS], { blockedSlotIds: [1, 26] }],
  ['queue-entry-unattributed', 305, [UNTIMED, ...TWINS], { unattributedQueueWait: true }],
  ['observed-at-invalid', null, [], { observedAt: 'never' }],
])('capacity: %s, to be looked at again after %s s', (reason, seconds, rows, input) => {
  const observation = createBuildCapacityObservation({
    villageId: '7',
    actualQueue: queueOf(rows),
    observedAt: at(0),
    ...input,
  });
  // Null seconds stay null and so demand that no time is given at all.
  expect(observation.capacity).toMatchObject({ reason, nextUsefulBuildCheckAt: seconds && at(seconds) });
});

// Storages that exactly equal the cost are enough: 800 for clay and 900 for crop. When both are
// short, the warehouse is named.
test.each([
  [800, 900, null],
  [799, 899, 'warehouse'],
  [800, 899, 'granary'],
  [null, 900, 'unknown'],
])('storages of %s and %s lack %s', (warehouse, granary, missing) => {
  const cost = { wood: 500, clay: 800, iron: 300, crop: 900 };
  expect(checkCapacityForUpgrade(cost, { warehouse, granary })).toMatchObject({ ok: missing === null, missing });
});
