/*
 * Checks which reason wins and when the next visit comes, for one set of hints at a time. A table
 * row changes a few hints on an otherwise idle village, and the planner runs at both ends of its
 * random range. Clock and chance are passed in, so the expected times are exact.
 */
import { expect, test } from 'vitest';
import type { TimingDecider } from '../decide/resourceTiming.ts';
import { createActualTravianBuildQueue } from '../village/actualBuildQueue.ts';
import { createBuildCapacityObservation } from '../village/buildCapacity.ts';
import { resolveConstructionQueueLimit } from '../village/constructionQueueLimit.ts';
import { at, gameQueueOf } from '../village/snapshots.fixture.ts';
import { planNextVisit, type VisitHints } from './visitSchedule.ts';

/**
 * The village is seen and planned at this same moment, so at(-1) is already past and at(1) still
 * ahead.
 */
const NOW_MS = Date.parse(at(0));

/**
 * The rows rely on two constructions filling this queue and one leaving room: 300 and 900 give
 * queue-full, 300 alone gives queue-completion.
 */
const capacityOf = (...seconds: number[]) =>
  createBuildCapacityObservation({
    villageId: '7',
    observedAt: at(0),
    constructionQueueLimit: resolveConstructionQueueLimit({ tribeId: 3, plusActive: true }),
    actualQueue: createActualTravianBuildQueue({
      villageId: '7',
      travianBuildQueue: gameQueueOf(...seconds.map((remainingSeconds) => ({ remainingSeconds }))),
    }),
  });

/**
 * A null time yields no resource-eta candidate, yet the task still counts as short of resources,
 * which is what lets a loot arrival be planned for it.
 */
const short = (readyAt: string | null): TimingDecider[] => [
  { taskId: 'a', kind: 'resource', etaState: readyAt ? 'eta' : 'never-rate', readyAt, cost: null },
];

/**
 * Without changes no moment is known, and the plan falls back to the safety cap.
 */
function plan(changes: Partial<VisitHints>, random: number) {
  const none = { capacity: null, deciders: [], attemptFinishTimes: [], marketDeliveryRecheckTimes: [] };
  const idle = { troopsArriveAtMs: null, troopRefillTimes: null, hasUnjudgedTask: false, waitsForLane: false };
  const hints = { ...none, ...idle, seenAtMs: NOW_MS, settlingMarginMs: 5_000 };
  return planNextVisit({ ...hints, ...changes }, { nowMs: NOW_MS, random: () => random });
}

// Expected seconds are the base time plus 5 to 45 of jitter. An attempt finishing at 200 gains 5
// of settling margin, hence 210 to 250; a delivery at 100 gains none, hence 105 to 145. Troops
// arriving after 60 wait for the ten-minute loot gap, hence 605 to 645. The safety cap gets no
// jitter and stays at 1800 to 2700.
test.each<[reason: string, seconds: [number, number], hints: Partial<VisitHints>]>([
  ['queue-full', [310, 350], { capacity: capacityOf(300, 900), attemptFinishTimes: [at(900)] }],
  [
    'queue-full',
    [310, 350],
    { capacity: capacityOf(300, 900), deciders: short(at(60)), troopsArriveAtMs: NOW_MS + 60_000 },
  ],
  ['attempt-finish', [210, 250], { attemptFinishTimes: [at(-600), at(200)], deciders: short(at(400)) }],
  ['market-delivery', [105, 145], { marketDeliveryRecheckTimes: [at(100)], deciders: short(at(400)) }],
  ['resource-eta', [1_505, 1_545], { capacity: capacityOf(300), deciders: short(at(1_500)) }],
  ['loot-arrival', [910, 950], { deciders: short(at(9_000)), troopsArriveAtMs: NOW_MS + 900_000 }],
  ['loot-arrival', [605, 645], { deciders: short(null), troopsArriveAtMs: NOW_MS + 60_000 }],
  ['safety-cap', [1_800, 2_700], { deciders: short(null), troopsArriveAtMs: NOW_MS + 9_000_000 }],
  ['attempt-finish', [1_010, 1_050], { attemptFinishTimes: [at(1_000)], troopsArriveAtMs: NOW_MS + 60_000 }],
  ['safety-cap', [1_800, 2_700], { deciders: short(at(9_000)) }],
  ['attempt-finish', [9_010, 9_050], { attemptFinishTimes: [at(9_000)] }],
  ['safety-cap', [1_800, 2_700], { capacity: capacityOf(9_000), hasUnjudgedTask: true }],
  ['queue-completion', [9_010, 9_050], { capacity: capacityOf(9_000), hasUnjudgedTask: true, waitsForLane: true }],
  ['queue-full', [9_010, 9_050], { capacity: capacityOf(9_000, 9_900), hasUnjudgedTask: true }],
  ['queue-completion', [310, 350], { capacity: capacityOf(300), deciders: short(null) }],
  ['queue-completion', [310, 350], { capacity: capacityOf(300), deciders: short(at(9_000)), waitsForLane: true }],
  ['troop-wait', [605, 645], { troopRefillTimes: [NOW_MS + 600_000] }],
  ['troop-wait-safety-cap', [1_800, 2_700], { troopRefillTimes: [NOW_MS + 9_000_000] }],
  ['safety-cap', [1_800, 2_700], { attemptFinishTimes: [at(-6)], marketDeliveryRecheckTimes: [at(-1)] }],
  [
    'storage-capacity',
    [1_800, 2_700],
    { deciders: [{ taskId: 'a', kind: 'storage', code: 'too-small', warehouse: 800, granary: 800 }] },
  ],
])('%s: the next visit comes in %j s', (reason, seconds, hints) => {
  // The second value stands just below 1, which a random source like Math.random never reaches,
  // and draws the upper bound itself.
  const plans = [plan(hints, 0), plan(hints, 0.999_999_999)];
  expect(plans.map(({ nextVisitReason }) => nextVisitReason)).toEqual([reason, reason]);
  expect(plans.map(({ nextVisitAt }) => nextVisitAt)).toEqual(seconds.map(at));
});
