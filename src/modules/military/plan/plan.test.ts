/*
 * Checks the planning rules with fixed times and a fixture village: how much to order, when a
 * smallest batch is paid for, when to visit again, whether building waits, and how shares are
 * kept. Most tests are tables whose rows change a few values of a common base, so an expected
 * number can be worked out from that base. Two tests chain several functions, to prove that a
 * planned time really leads to an order.
 */
import { describe, expect, test, vi } from 'vitest';
import { createConfig } from '../../../config/config.ts';
import type { VillageMilitary } from '../../../config/village.ts';
import {
  BARRACKS,
  each,
  inMinutes,
  NOW,
  pageWith,
  planned,
  STABLE,
  trainingVillage,
  UNIT,
  WORKSHOP,
} from '../military.fixture.ts';
import type { BuildingEntries, BuildingStates } from '../state/buildingState.ts';
import { listDueBuildings, nextMilitaryVisit } from './dueBuildings.ts';
import { type FillRequest, planFillToTarget } from './fillPlan.ts';
import { planFromObservation } from './observationPlan.ts';
import { createShareReservation } from './reservation.ts';
import { type BatchSituation, lookAtSmallestBatch } from './smallestBatch.ts';
import { shouldBuildWaitForTroops } from './troopWait.ts';
import { scheduleAfterVisit, type VisitEnd } from './visitSchedule.ts';

const config = createConfig({});
/**
 * States and time are built together, so that minutes given by the fixtures count from the same
 * NOW.
 */
const at = (buildings: BuildingEntries) => ({ states: { ok: true, buildings } as const, nowMs: NOW });
const UNREADABLE: BuildingStates = { ok: false, error: 'military-state-unreadable', buildings: null };
const PAUSED = { ...planned(), pausedAt: inMinutes(-5) };

describe('the amount', () => {
  // There are 7,200 seconds of room, and at 300 seconds a unit that makes 24 units. The minimum
  // batch of 1,800 seconds is six units. Each row below overrides parts of this.
  const REQUEST: FillRequest = {
    queueEndSeconds: 7_200,
    targetSeconds: 14_400,
    minBatchSeconds: 1_800,
    unit: UNIT,
    stock: each(9_000),
    amountCap: null,
    cropHeadroom: 30,
    cropFloor: 0,
    reserved: null,
  };

  // Some rows sit on a border: 12,600 seconds of queue leave exactly one batch of six, and one
  // second more makes the queue full. A stock of 2,000 at 120 a unit gives 16, equal to the game's
  // maximum, and the earlier limit is named. Rows with two unreadable values settle which check
  // comes first.
  test.each<[Partial<FillRequest>, number | string, string | null]>([
    [{}, 24, 'time'],
    [{ stock: each(2_000), unit: { ...UNIT, max: 16 } }, 16, 'resources'],
    [{ reserved: each(8_000) }, 8, 'resources'],
    [{ unit: { ...UNIT, max: 9 } }, 9, 'game'],
    [{ amountCap: 7 }, 7, 'cap'],
    [{ amountCap: 0 }, 24, 'time'],
    [{ cropFloor: 20 }, 10, 'crop'],
    [{ cropHeadroom: -5, cropFloor: -16 }, 11, 'crop'],
    [{ cropHeadroom: -5, stock: each(0), unit: { ...UNIT, upkeep: 0, cost: each(0) } }, 24, 'time'],
    [{ queueEndSeconds: 12_600 }, 6, 'time'],
    [{ queueEndSeconds: 12_601, cropHeadroom: null }, 'queue-full', null],
    [{ stock: { ...each(2_000), r2: 600 } }, 'below-minimum-batch', 'resources'],
    [{ reserved: each(10_000), minBatchSeconds: 0 }, 'below-minimum-batch', 'resources'],
    [{ stock: { ...each(9_000), r4: 0 }, cropHeadroom: -5 }, 'below-minimum-batch', 'crop'],
    [{ stock: { ...each(9_000), r4: 0 }, cropHeadroom: -5, cropFloor: -16 }, 'below-minimum-batch', 'resources'],
    [{ unit: { ...UNIT, max: null }, stock: { ...each(1), r1: null } }, 'unit-unreadable', null],
    [{ stock: { ...each(9_000), r4: null }, cropHeadroom: null }, 'stock-unreadable', null],
    [{ cropHeadroom: null }, 'crop-unreadable', null],
  ])('with %j is %s, by %s', (changes, outcome, limit) => {
    const { amount, reason, limitedBy } = planFillToTarget({ ...REQUEST, ...changes });
    // The amount is null on a skip, so one column can hold either the number or the reason.
    expect([amount ?? reason, limitedBy]).toEqual([outcome, limit]);
  });

  // The floor of 10 and the 5 already ordered come off the smaller crop figure: 40 - 5 - 10 = 25,
  // and 30 - 5 - 10 = 15. The stock is large enough not to be the limit.
  test.each([
    { netCrop: 40, freeCrop: 1_000, amount: 25 },
    { netCrop: 40, freeCrop: 30, amount: 15 },
    { netCrop: 40, freeCrop: null, amount: 25 },
    { netCrop: null, freeCrop: 1_000, amount: null },
  ])('net crop $netCrop and free crop $freeCrop feed $amount above the floor and earlier orders', (crop) => {
    const page = pageWith(0, { stock: { ...each(50_000), freeCrop: crop.freeCrop } });
    const village = trainingVillage('1', { cropThreshold: 10 });
    const options = { village, reserved: null, netCrop: crop.netCrop, cropUpkeepOrdered: 5 };
    expect(planFromObservation(config, BARRACKS, page, options)).toMatchObject({ plan: { amount: crop.amount } });
  });
});

// Six units need 720 clay. With 100 in stock, 620 are missing, and at 600 an hour that takes 62
// minutes. Reserving 100 more adds ten minutes. At a net crop of 70, the crop becomes the slowest
// and takes two hours.
test.each<[string, Partial<BatchSituation>, number | null, boolean]>([
  ['the slowest resource decides', {}, 62, false],
  ['what is reserved must be there too', { reserved: each(100) }, 72, false],
  ['four hours at the most', { reserved: each(9_000) }, 240, false],
  ['never where the others keep all', { ownPart: 0 }, null, false],
  ['crop comes by the net crop', { netCrop: 70 }, 120, false],
  ['never without a net crop', { netCrop: null }, null, false],
  ['not asked where the cap stopped it', { limitedBy: 'cap' }, null, false],
  ['never past the storage', { unit: { ...UNIT, cost: each(20_000) } }, null, true],
])('the smallest batch is paid for: %s', (_, changes, minutes, exceedsStorage) => {
  const observation = pageWith(0, { stock: { ...each(100), freeCrop: 0 } });
  const situation = {
    unit: UNIT,
    observation,
    observedAtMs: NOW,
    reserved: null,
    ownPart: 1,
    netCrop: 600,
    limitedBy: 'game',
  } as const;
  // A null in the minutes column stays null instead of becoming NOW. The row of 240 minutes is the
  // one cut off at the longest wait, so it alone expects the longer flag.
  expect(lookAtSmallestBatch(config, { ...situation, ...changes })).toEqual({
    batchSeconds: 1_800,
    exceedsStorage,
    resourcesReadyAtMs: minutes && NOW + minutes * 60_000,
    resourcesTakeLonger: minutes === 240,
  });
});

describe('the next visit', () => {
  // Gives the delay in seconds from NOW, the reason and whether the queue is fillable. A result
  // may bring its own observation time, because it is spread after the default.
  const visitAfter = (result: VisitEnd['result'], targetSeconds = 14_400) => {
    const end = { targetSeconds, minBatchSeconds: 1_800, recheckMs: 3_600_000, nowMs: NOW };
    const { needVisitAt, reason, fillable } = scheduleAfterVisit({ ...end, result: { observedAtMs: NOW, ...result } });
    return [(Date.parse(needVisitAt) - NOW) / 1_000, reason, fillable];
  };
  // The queue before the order differs from the one after it, so a schedule built on the wrong one
  // would miss the expected delay.
  const trained = (queueAfterSeconds: number | null) =>
    ({ action: 'trained', reason: null, queueTime: 2_000, queueAfterSeconds, observedAfterAtMs: NOW }) as const;
  const skipped = (reason: string, queueTime: number) => ({ action: 'skipped', reason, queueTime }) as const;
  const SHORT = skipped('below-minimum-batch', 3_000);
  // The queue's end and the time the stock is ready are set apart, so that rows can let the queue
  // run out first.
  const poorFor = (seconds: number, queueTime: number) =>
    ({ ...SHORT, queueTime, limitedBy: 'resources', resourcesReadyAtMs: NOW + seconds * 1_000 }) as const;

  // Room for a batch opens when the queue has drained to 14,400 - 1,800 = 12,600 seconds, so
  // 13,000 means a visit in 400. With whole units of 1,876 seconds the mark is 12,524, which is 66
  // below 12,590. A reading five seconds old has drained from 12,601 to 12,596, so that visit is
  // due at once. The rows of 3,600 fall back to the recheck time.
  test.each<[string, VisitEnd['result'], unknown[]]>([
    [
      'too little stock, with a queue that ends before there is more',
      poorFor(10_000, 3_000),
      [10_000, 'resources', true],
    ],
    ['an order', trained(13_000), [400, 'queue', true]],
    ['a full queue', skipped('queue-full', 14_000), [1_400, 'queue', true]],
    ['a small order', { ...trained(12_000), limitedBy: 'cap' }, [3_600, 'recheck', false]],
    ['an order whose queue is unknown', trained(null), [3_600, 'recheck', true]],
    [
      'too little stock',
      { ...SHORT, limitedBy: 'resources', resourcesReadyAtMs: NOW + 2_700_000 },
      [2_700, 'resources', true],
    ],
    [
      'a stock that takes longer than the longest wait',
      { ...poorFor(14_400, 700), resourcesTakeLonger: true },
      [14_400, 'resourcesLater', true],
    ],
    ['too little storage', { ...SHORT, limitedBy: 'resources', exceedsStorage: true }, [3_600, 'storage', false]],
    ['too little crop', { ...SHORT, limitedBy: 'crop' }, [3_600, 'crop', false]],
    ['a cap below the minimum batch', { ...SHORT, limitedBy: 'cap' }, [3_600, 'cap', false]],
    ['a missing unit', skipped('unit-not-on-page', 14_000), [3_600, 'unresearched', false]],
    ['an unreadable stock', skipped('stock-unreadable', 3_000), [3_600, 'unread', false]],
    [
      'an unreadable queue',
      { action: 'skipped', reason: 'queue-unreadable', queueTime: null },
      [3_600, 'unread', false],
    ],
    [
      'a visit too early for whole units',
      { ...skipped('below-minimum-batch', 12_590), limitedBy: 'time', batchSeconds: 1_876 },
      [66, 'queue', true],
    ],
    ['room that came meanwhile', { ...skipped('queue-full', 12_601), observedAtMs: NOW - 5_000 }, [0, 'queue', true]],
    [
      'units longer than the target',
      { ...skipped('below-minimum-batch', 0), limitedBy: 'time', batchSeconds: 15_000 },
      [3_600, 'target', false],
    ],
  ])('after %s', (_, result, expected) => {
    expect(visitAfter(result)).toEqual(expected);
  });

  // At 134 seconds a unit, a batch of at least 1,800 seconds takes 14 units, or 1,876 seconds.
  // Waiting for just 1,800 seconds of room would fit 13 units, only 1,742 seconds, and the visit
  // would order nothing.
  test('finds room for a batch of whole units', () => {
    const unit = { ...UNIT, secondsPerUnit: 134 };
    const kept = { reserved: null, ownPart: 1 };
    const situation = { unit, observation: pageWith(3_484), observedAtMs: NOW, ...kept, netCrop: 500 };
    const [seconds] = visitAfter(
      { ...trained(3_484), ...lookAtSmallestBatch(config, { ...situation, limitedBy: 'time' }) },
      3_600,
    );
    // The page is rebuilt as it would look after the wait: 3,484 - 1,760 = 1,724 seconds of queue,
    // which leaves 1,876 of room below 3,600.
    const page = pageWith(3_484 - Number(seconds), { units: [unit] });
    const options = { village: trainingVillage('1'), reserved: null, netCrop: 500, cropUpkeepOrdered: 0 };
    const next = planFromObservation(config, { ...BARRACKS, targetQueueSeconds: 3_600 }, page, options);
    expect(next).toMatchObject({ plan: { amount: 14 } });
  });

  // The forecast and the later plan have to agree. The stable's 60% grows with the stock, so the
  // barracks gain just 40% of what comes in, and a forecast that took the kept amount as fixed
  // would be too early.
  test('finds a batch paid for, although the shares of others grow with the stock', () => {
    const resourceShares = { 'barracks:19': 40, 'stable:20': 60 };
    const village = trainingVillage('1', { trainingBuildings: [BARRACKS, STABLE], resourceShares });
    vi.spyOn(console, 'log').mockImplementation(() => {});
    const visitWith = (stock: number) => {
      // A new reservation for each stock stands for a separate pass; a shared one would keep the
      // pool of the first stock.
      const reservation = createShareReservation(config, village, { ...at({}), buildReserved: each(500) });
      const observation = pageWith(0, { stock: { ...each(stock), freeCrop: 1_000 } });
      const options = { village, reserved: reservation.reservedFor(BARRACKS, observation), netCrop: 600 };
      const planned = planFromObservation(config, BARRACKS, observation, { ...options, cropUpkeepOrdered: 0 });
      const situation = { unit: UNIT, observation, observedAtMs: NOW, netCrop: 600, limitedBy: 'resources' } as const;
      return { planned, ...lookAtSmallestBatch(config, { ...situation, ...reservation.laterFor(BARRACKS) }) };
    };
    // Six phalanxes cost 720 clay, two fifths of 1,800; 600 come in an hour.
    expect(visitWith(1_700).resourcesReadyAtMs).toBe(NOW + 60 * 60_000);
    // Of 2,290 the next build keeps 500, and 60% of the other 1,790 is 1,074. That leaves 716
    // clay, enough for five units. With 2,300 exactly 720 are left, which pays for six.
    expect(visitWith(2_290).planned).toMatchObject({ plan: { reason: 'below-minimum-batch' } });
    expect(visitWith(2_300).planned).toMatchObject({ plan: { amount: 6 } });
  });

  const village = trainingVillage('1', { trainingBuildings: [BARRACKS, STABLE, WORKSHOP] });
  const due = (queueMinutes: number) => planned({ needVisitAt: inMinutes(0), queueEndAt: inMinutes(queueMinutes) });

  test('takes the emptiest queue first, none that is paused or planned, and all when nothing is known', () => {
    const typesAt = (now: Parameters<typeof listDueBuildings>[2]) =>
      listDueBuildings(config, village, now).map(({ type }) => type);
    // The stable has no entry, so it comes before both known queues.
    expect(typesAt(at({ '1|barracks|19': due(120), '1|workshop|21': due(48) }))).toEqual([
      'stable',
      'workshop',
      'barracks',
    ]);
    // The barracks are planned for later and the stable is due but paused, which leaves the
    // workshop without an entry.
    expect(typesAt(at({ '1|barracks|19': planned(), '1|stable|20': { ...due(0), pausedAt: 'x' } }))).toEqual([
      'workshop',
    ]);
    expect(typesAt({ states: UNREADABLE, nowMs: NOW })).toHaveLength(3);
  });

  // A visit one minute ago came due within the two-minute cycle and gets the smallest delay, 1 ms.
  // One two minutes ago was already due when the cycle began, so it is not a coming visit. At 100
  // minutes the visit lies past the horizon.
  test.each([
    { minutes: 90, delayMs: 5_400_000 },
    { minutes: 100, delayMs: undefined },
    { minutes: -1, delayMs: 1 },
    { minutes: -2, delayMs: undefined },
  ])('planned in $minutes minutes wakes a cycle of two minutes in $delayMs ms', ({ minutes, delayMs }) => {
    const now = at({ '1|barracks|19': PAUSED, '1|stable|20': planned({ needVisitAt: inMinutes(minutes) }) });
    expect(nextMilitaryVisit(config, [village], { ...now, sinceMs: NOW - 120_000 })?.delayMs).toBe(delayMs);
  });
});

describe('building', () => {
  // The extra options are spread last, so a test can replace the states as well as the military
  // switch.
  const ask = (buildings: BuildingEntries, military: Partial<VillageMilitary> = {}, more = {}) => {
    const village = trainingVillage('1', {
      resourceMode: 'military',
      trainingBuildings: [BARRACKS, STABLE],
      ...military,
    });
    return shouldBuildWaitForTroops(config, village, { ...at(buildings), isMilitaryEnabled: true, ...more });
  };
  const SHORT = { '1|barracks|19': planned() };

  // Two rows share an observation 181 minutes old: it still counts while the visit lies ahead, and
  // no longer once the visit is due. A queue of 210 minutes is four hours less the half-hour
  // batch, so it counts as at target.
  test.each([
    [planned(), 'waiting-for-troops'],
    [planned({ observedAt: inMinutes(-181), queueEndAt: inMinutes(-9) }), 'waiting-for-troops'],
    [planned({ observedAt: inMinutes(-181), needVisitAt: inMinutes(0) }), 'no-fresh-troop-observation'],
    [planned({ fillable: false }), 'no-fresh-troop-observation'],
    [PAUSED, 'no-fresh-troop-observation'],
    [planned({ queueEndAt: inMinutes(210) }), 'troop-queues-at-target'],
    [planned({ queueEndAt: inMinutes(170), reason: 'queue' }), 'troop-queues-at-target'],
  ])('hears of %j: %s', (entry, reason) => {
    expect(ask({ '1|barracks|19': entry }).reason).toBe(reason);
  });

  test('waits only for live training that comes first, and is told for which building', () => {
    // The stable's 230 minutes are above the 210 at which a batch fits, so the barracks alone are
    // named.
    const answer = ask({ ...SHORT, '1|stable|20': planned({ queueEndAt: inMinutes(230) }) });
    expect(answer).toEqual({ wait: true, reason: 'waiting-for-troops', buildings: ['barracks:19'] });
    // Each call changes one condition of a case that would otherwise wait, so each reason is tied
    // to its own cause.
    const others = [
      ask(SHORT, { resourceMode: undefined }),
      ask(SHORT, {}, { isMilitaryEnabled: false }),
      ask(SHORT, { mode: 'dry-run' }),
      ask(SHORT, {}, { states: UNREADABLE }),
    ];
    expect(others.map(({ reason }) => reason)).toEqual([
      'not-military-mode',
      'military-off',
      'military-dry-run',
      'military-state-unreadable',
    ]);
  });
});

// The first stock of 11,000 less 1,000 for the build gives a pool of 10,000. The barracks then
// keep 30% + 30% and the build's cost, 7,000; the stable keeps 4,000 and the workshop 1,000. A
// released building's share drops out for the others, but one that merely was not read keeps its
// share.
test.each<[string, BuildingEntries, number[]]>([
  ['all need troops', {}, [7_000, 4_000, 1_000]],
  ['the workshop is paused', { '1|workshop|21': PAUSED }, [4_000, 1_000, 1_000]],
  ['the stable is full', { '1|stable|20': planned({ queueEndAt: inMinutes(210) }) }, [4_000, 4_000, 1_000]],
  ['the stable is missing', { '1|stable|20': planned({ queueEndAt: null, reason: 'unbuilt' }) }, [4_000, 4_000, 1_000]],
  ['the stable may order too few', { '1|stable|20': planned({ reason: 'cap' }) }, [4_000, 4_000, 1_000]],
  [
    'the stable was not read',
    { '1|stable|20': planned({ queueEndAt: null, reason: 'recheck' }) },
    [7_000, 4_000, 1_000],
  ],
])('shares are cut from the first stock less the next build when %s', (_, entries, kept) => {
  vi.spyOn(console, 'log').mockImplementation(() => {});
  const trainingBuildings = [BARRACKS, STABLE, WORKSHOP];
  const village = trainingVillage('1', {
    trainingBuildings,
    resourceShares: { 'barracks:19': 40, 'stable:20': 30, 'workshop:21': 30 },
  });
  const reservation = createShareReservation(config, village, { ...at(entries), buildReserved: each(1_000) });
  const reserved = trainingBuildings.map((building, turn) => {
    // The stock falls by 3,500 each turn as if orders were paid. A pool taken anew would give the
    // stable 2,950 instead of 4,000.
    const amounts = reservation.reservedFor(building, { stock: each(11_000 - 3_500 * turn) });
    // Marking comes after the question, so the next building no longer keeps this one's share.
    reservation.markVisited(building);
    return amounts;
  });
  expect(reserved).toEqual(kept.map(each));
});
