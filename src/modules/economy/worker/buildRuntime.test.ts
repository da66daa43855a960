/*
 * Tests the build worker from outside, through cycles on a recorded game. `setUpWorker` puts the
 * runtime over the scene of the visit fixture, with one enabled village and fixed answers for the
 * page, the session and the other modules. A test runs `cycle`, moves time with `pass`, and checks
 * which villages were entered, what was pressed and what is planned next. The system clock is
 * faked and has to move together with the clock of the game, which `pass` takes care of.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createConfig } from '../../../config/config.ts';
import { NEVER_RESERVED, UNRECORDED_HEALTH } from '../../../core/collaborators.fixture.ts';
import { pageLock } from '../../../core/pageLock.ts';
import type { ConcreteBuildAction } from '../../../game/catalog/concreteBuildAction.ts';
import { resolveServerKey } from '../../../game/serverKey.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { letGo } from '../../../utils/letGo.ts';
import { createNextBuildCosts } from '../../resourcePlanning/nextBuildCosts.ts';
import { createVillageProductionStore } from '../../resourcePlanning/villageProduction.ts';
import { buildSafeDefaultVillage } from '../../villages/defaultVillage.ts';
import type { OpenMarketDelivery } from '../decide/marketDeliveryWait.ts';
import { type GameVillage, order, PLENTY, snapshotOf } from '../decide/villageRead.fixture.ts';
import { refusal } from '../executor/executorResult.ts';
import type { GoldFinisher } from '../finishing/goldFinisher.ts';
import { queueActions } from '../store/store.fixture.ts';
import type { BuildQueueOrderMode } from '../tasks/queueOrderMode.ts';
import { construct, field, group, NOW, SCOPE, upgrade } from '../tasks/tasks.fixture.ts';
import { setUp } from '../visit/visit.fixture.ts';
import { createBuildRuntime } from './buildRuntime.ts';
import type { BuildWorkerDeps } from './workerDeps.ts';

const MINUTE = 60_000;
/**
 * With an empty stock a visit presses nothing and leaves a plan that waits for resources.
 */
const NOTHING = { wood: 0, clay: 0, iron: 0, crop: 0 };
const TWO_FIELDS = [field(1, 'woodcutter', 2), field(3, 'clayPit', 2)];
const { villageId, serverHost } = SCOPE;

beforeEach(() => {
  // The faked clock stands still until a test moves it, which allows exact delays to be compared.
  vi.useFakeTimers({ now: Date.parse(NOW) });
  for (const level of ['log', 'warn'] as const) vi.spyOn(console, level).mockImplementation(() => {});
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/**
 * True from 30 to 45 minutes. A missing delay counts as 0 and fails, as 0 is 37.5 minutes off.
 */
const isUsualPause = (ms = 0) => Math.abs(ms - 37.5 * MINUTE) <= 7.5 * MINUTE;

/** The worker over the real orchestration and stores, in a game that is no more than a record. */
function setUpWorker(
  start: Partial<GameVillage> = {},
  changes: Partial<BuildWorkerDeps> = {},
  [actions, orderMode]: [ConcreteBuildAction[], BuildQueueOrderMode?] = [TWO_FIELDS],
) {
  const scene = setUp(actions, start, orderMode);
  const config = createConfig({});
  const village = { ...buildSafeDefaultVillage(villageId, 'Oakford'), enabled: true };
  config.villages = [village];
  const entered: string[] = [];
  const nextBuildCosts = createNextBuildCosts({ getSelectedGameWorldUrl: () => serverHost });
  // Rejects when called, so a path that should not touch this part of the game shows up as an
  // error.
  const unreached = () => Promise.reject(new Error('Not in this game.'));
  const page: Partial<GamePage> = { url: () => `${serverHost}/dorf1.php`, evaluate: unreached };
  const runtime = createBuildRuntime({
    ...scene,
    config,
    nextBuildCosts,
    getSelectedGameWorldUrl: () => serverHost,
    isEnabled: () => true,
    ensureSession: async () => true,
    navigation: {
      async activateVillageForWorker(_, currentVillage) {
        entered.push(currentVillage.id);
        return { ...config, ...currentVillage, currentVillage, villageSwitchReason: 'activated' };
      },
      verifyActiveVillage: async () => true,
      navigateToVillageView: unreached,
      resolveVillageViewControl: unreached,
      clickVillageViewControl: unreached,
      clickWithProvenEffect: unreached,
      pressUntilHeard: unreached,
    },
    orchestrator: { runDurableBuildOrchestrationCycle: ({ page: _, ...input }) => scene.visit(input) },
    production: createVillageProductionStore(),
    observePassiveVillagePage: async () => ({ ok: false, reason: 'nothing-new' }),
    observeStock: async () => null,
    gold: { finishWithGold: async () => ({ next: 'leave' }), mayFinishIn: () => false },
    getTribeId: () => 3,
    getNetCrop: () => null,
    getMarketDeliveries: () => ({ ok: true, deliveries: [] }),
    getTroopWait: () => ({ shouldBuildWaitForTroops: () => ({ wait: false }), getTrainingSchedule: () => null }),
    canStartPageHold: NEVER_RESERVED,
    healthRecorder: UNRECORDED_HEALTH,
    onOwnProductionRecorded() {},
    onVillageVisitEnded() {},
    ...changes,
  });

  return {
    ...scene,
    config,
    village,
    runtime,
    entered,
    nextBuildCosts,
    cycle: () => runtime.runBuildQueueCycle(page as GamePage),
    refresh: () => runtime.runBuildSnapshotRefreshQueueCycle(page as GamePage, villageId),
    next: () => runtime.getBuildCapacityDiagnostics()[0],
    pass(ms: number) {
      // The game counts in seconds and the system clock in milliseconds. One minute takes 60 off
      // an order and adds 60 000 to `Date.now()`; moving one alone would let plans and
      // constructions drift apart.
      scene.pass(ms / 1_000);
      vi.setSystemTime(Date.now() + ms);
    },
    /** The farm loads the resource view for its own ends. */
    seenByFarm() {
      const documentAt = new Date().toISOString();
      const fresh = { ...snapshotOf(scene.game, ['resource'], documentAt), did: villageId, documentAt };
      const read = { ...fresh, stock: scene.game.stock, troopsAtHome: null, movements: null };
      const options = { view: 'resource', source: 'farm', serverKey: resolveServerKey(serverHost) } as const;
      // Stored first, because the runtime is told only the village and the source and has to look
      // the read up itself.
      scene.snapshotStore.recordPassiveVillageObservation(villageId, read, options);
      return runtime.notePassiveVillageObservation({ ...SCOPE, source: 'farm' });
    },
  };
}

test('never visits a village that is disabled, hidden or not due', async () => {
  const worker = setUpWorker();
  for (const changes of [{ enabled: false }, { availableInSidebar: false }]) {
    worker.config.villages = [{ ...worker.village, ...changes }];
    expect(await worker.cycle()).toBeNull();
  }
  worker.config.villages = [worker.village];
  await worker.cycle();
  const planned = worker.next();
  expect(await worker.cycle()).toMatchObject({ trigger: 'deadline' });
  expect([worker.entered, worker.seen.presses, worker.next()]).toEqual([[villageId], ['1:2', '3:2'], planned]);
});

test('after a start visits the first village at once, and the others within three minutes', async () => {
  const worker = setUpWorker();
  for (const id of ['2', '3']) {
    worker.config.villages.push({ ...worker.village, id });
    queueActions(worker.taskStore, TWO_FIELDS, { serverHost, villageId: id });
  }
  await worker.cycle();
  expect(worker.entered).toEqual([villageId]);
  // Longer than the 150 seconds that the spread reaches at most, so both of the others are due.
  worker.pass(3 * MINUTE);
  await worker.cycle();
  // Sorted, since a random draw decides which of the two comes first. Three entries also show that
  // the first village was not entered again.
  expect(worker.entered.toSorted()).toEqual(['2', villageId, '3']);
});

test.each<[string, Partial<GameVillage>, Partial<BuildWorkerDeps>]>([
  ['an unreadable stock', { stock: null }, {}],
  [
    'an exception',
    {},
    { orchestrator: { runDurableBuildOrchestrationCycle: () => Promise.reject(new Error('full')) } },
  ],
])('tries again three times after %s, then now and then, whatever is being built', async (_, start, changes) => {
  const worker = setUpWorker(start, changes);
  // Ten hours ahead, far beyond the expected pauses: if this time set the next visit, the result
  // would be `other`.
  const finishesAt = new Date(Date.now() + 600 * MINUTE).toISOString();
  vi.spyOn(worker.readOuts, 'getDurableBuildAttemptFinishTimes').mockReturnValue([finishesAt]);
  const pauses: string[] = [];
  for (let visit = 0; visit < 5; visit += 1) {
    const { nextDelayMs = 0 } = (await worker.cycle()) ?? {};
    // Short means 30 to 90 seconds, long 30 to 45 minutes. A null result gives 0 and so counts as
    // `other`.
    pauses.push(isUsualPause(nextDelayMs) ? 'long' : Math.abs(nextDelayMs - MINUTE) <= 30_000 ? 'short' : 'other');
    worker.pass(nextDelayMs);
  }
  expect(pauses).toEqual(['short', 'short', 'short', 'long', 'long']);
});

test('looks again in its usual time for a task whose view could not be read, however long a construction lasts', async () => {
  const actions = [field(1, 'woodcutter', 2), upgrade(21, 'cranny', 2)];
  // The order for field 1 lasts five hours, 18 000 seconds, and must not set the time of the next
  // look.
  const worker = setUpWorker({ orders: [order(1, 2, 18_000)] }, {}, [actions]);
  // Kept before the spy takes its place, so the resource view still works and only the building
  // view fails.
  const navigate = worker.pageSide.navigateToVillageView;
  vi.spyOn(worker.pageSide, 'navigateToVillageView').mockImplementation(async (page, view) =>
    view === 'building' ? Promise.reject(new Error('gone')) : navigate(page, view),
  );
  expect(isUsualPause((await worker.cycle())?.nextDelayMs)).toBe(true);
});

test('looks again in its usual time for a task whose construction was missing, however long another lasts', async () => {
  const worker = setUpWorker({}, {}, [TWO_FIELDS, 'flexible']);
  await worker.cycle();
  // The second order vanishes without raising its level, while the first goes on for five hours.
  worker.game.orders = worker.game.orders.slice(0, 1).map((each) => ({ ...each, seconds: 18_000 }));
  worker.pass(11 * MINUTE);
  expect(isUsualPause((await worker.cycle())?.nextDelayMs)).toBe(true);
});

test('Romans fill their second lane, whatever task comes first', async () => {
  const actions = [upgrade(26, 'mainBuilding', 3), upgrade(21, 'cranny', 2), ...TWO_FIELDS];
  const worker = setUpWorker({ lanes: null }, {}, [actions, 'flexible']);
  const noLane = refusal('construction-queue-capacity-unavailable');
  // The first press gets `unconfirmed` and still places its order; the second is refused and is
  // not noted in `seen.presses`. The third has no fault, which leaves `26:3` and `1:2`.
  worker.game.pressFaults.push('unconfirmed', noLane);
  await worker.cycle();
  expect(worker.seen.presses).toEqual(['26:3', '1:2']);
  // An empty list proves that the refused attempt was made.
  expect(worker.game.pressFaults).toEqual([]);
});

test('orders nothing more in a village that is switched off during its visit', async () => {
  const worker = setUpWorker();
  const press = worker.pageSide.attemptExactBuildAction;
  vi.spyOn(worker.pageSide, 'attemptExactBuildAction').mockImplementationOnce((input) => {
    worker.village.enabled = false;
    // The change arrives while the first press is under way, so that one still counts and the
    // second is not made.
    worker.runtime.requestBuildWake('settings-changed', SCOPE);
    return press(input);
  });
  await worker.cycle();
  expect(worker.seen.presses).toEqual(['1:2']);
});

test.each(['switched off', 'waited for'])('stops between two presses when it is %s, and stays due', async (why) => {
  let isInterrupted = false;
  const worker = setUpWorker({}, { isEnabled: () => !(isInterrupted && why === 'switched off') });
  const press = worker.pageSide.attemptExactBuildAction;
  vi.spyOn(worker.pageSide, 'attemptExactBuildAction').mockImplementationOnce((input) => {
    isInterrupted = true;
    // The request waits behind the running cycle. Awaiting it here would hold up the press, and
    // with it the end of the cycle that the request waits for.
    if (why === 'waited for') letGo(pageLock.withPageLock(() => {}, { priority: 'HIGH' }));
    return press(input);
  });
  expect(await worker.cycle()).toMatchObject({ trigger: 'retry' });
  expect(worker.seen.presses).toEqual(['1:2']);
  // No time passes before the second cycle: the village has to be due still, and only the second
  // field is left.
  isInterrupted = false;
  await worker.cycle();
  expect(worker.seen.presses).toEqual(['1:2', '3:2']);
});

test.each([
  { stock: PLENTY, looks: [2], why: 'after its last order' },
  { stock: NOTHING, looks: [], why: 'as nothing was spent' },
])('the stock that a visit leaves is looked at $looks.length times, $why', async ({ stock, looks }) => {
  // Holds the number of presses at each look, so `[2]` means one look, after both orders.
  const pressesAtLook: number[] = [];
  const observeStock = async () => pressesAtLook.push(worker.seen.presses.length);
  const worker = setUpWorker({ stock }, { observeStock });
  await worker.cycle();
  expect(pressesAtLook).toEqual(looks);
});

test('a change by the owner during a visit is not buried under the plan of that visit', async () => {
  const worker = setUpWorker({ stock: NOTHING });
  const read = worker.pageSide.getEconomySnapshot;
  // The owner's change comes in while the visit reads the stock, before it writes its plan.
  vi.spyOn(worker.pageSide, 'getEconomySnapshot').mockImplementationOnce((page) => {
    worker.runtime.requestBuildWake('task-added', SCOPE);
    return read(page);
  });
  const cycleResult = await worker.cycle();
  // The plan went to a page of the book that no longer counts, so the village has none.
  expect(worker.next()).toBeUndefined();
  // The wake wins over both the delay of the cycle and the minimum sleep of 8 seconds.
  const { delayMs } = worker.runtime.scheduler.planNext({ cycleResult, idleDelayMs: 45 * MINUTE, minSleepMs: 8_000 });
  expect(delayMs).toBeLessThan(5_000);
});

test('keeps off the page before a dodge, and lets the owner not queue behind a cycle', async () => {
  const reservation = { jobKey: 'dodge', startAt: 0, endAt: 1 };
  // Two numbers that differ show which one is passed on: the cycle returns the delay, 5, and the
  // refresh the time, 9.
  const deferral = { deferred: true, reason: 'dodge-reserved', retryAtMs: 9, retryInMs: 5, expectedHoldMs: 1 } as const;
  const reserved = setUpWorker({}, { canStartPageHold: () => ({ ...deferral, reservation }) });
  expect(await reserved.cycle()).toMatchObject({ deferred: true, nextDelayMs: 5 });
  expect(await reserved.refresh()).toEqual({ ok: false, reason: 'dodge-reserved', retryAtMs: 9 });
  expect(reserved.entered).toEqual([]);

  const worker = setUpWorker();
  // The cycle is started first and has the page turn when the refresh asks, which is answered at
  // once instead of waiting.
  const [, refreshed] = await Promise.all([worker.cycle(), worker.refresh()]);
  expect(refreshed).toEqual({ ok: false, reason: 'build-queue-busy' });
});

test('waits for the troops only where they come first, until their next refill', async () => {
  const needVisitAt = new Date(Date.now() + 10 * MINUTE).toISOString();
  const getTroopWait: BuildWorkerDeps['getTroopWait'] = () => ({
    shouldBuildWaitForTroops: () => ({ wait: true, reason: 'waiting-for-troops', buildings: ['stable:23'] }),
    // Gives a time only for the building named in `shouldBuildWaitForTroops`, so the test also
    // checks that the two are matched.
    getTrainingSchedule: (_, type, id) => (`${type} ${id}` === 'stable 23' ? { needVisitAt } : null),
  });
  const worker = setUpWorker({}, { getTroopWait });
  worker.village.military = { enabled: true, mode: 'live', trainingBuildings: [], resourceMode: 'military' };
  await worker.cycle();
  expect([worker.entered, worker.next()]).toMatchObject([
    [],
    { nextVisitReason: 'troop-wait', baseVisitAt: needVisitAt },
  ]);

  // The answer to wait stays the same; without the mode it no longer holds the village back.
  worker.village.military.resourceMode = undefined;
  worker.pass(11 * MINUTE);
  await worker.cycle();
  expect(worker.seen.presses).toHaveLength(2);
});

test('keeps the next price fresh while the village waits for it, and no longer', async () => {
  const worker = setUpWorker({ stock: NOTHING });
  // Accepts a price up to a minute old. After 20 minutes it can be found only if the second cycle
  // recorded it again, though that cycle enters no village.
  const price = () => worker.nextBuildCosts.getNextBuildCost(villageId, { maxAgeMs: MINUTE })?.cost;
  await worker.cycle();
  worker.pass(20 * MINUTE);
  await worker.cycle();
  expect([worker.entered.length, price()]).toEqual([1, { r1: 65, r2: 165, r3: 85, r4: 100 }]);
  worker.village.enabled = false;
  await worker.cycle();
  expect([price(), worker.next()]).toEqual([undefined, undefined]);
});

test.each([
  { why: 'it has just been ordered', orders: [] },
  { why: 'the visit has found it', orders: [order(1, 2)] },
  { why: 'all fields come next', orders: [], next: group('all', [3], 2) },
])("keeps the next task's price while the last level of the first is built: $why", async ({ orders, next }) => {
  // One lane, so the second task cannot be ordered and its price is the one to keep.
  const worker = setUpWorker({ lanes: 1, orders }, {}, [next ? [field(1, 'woodcutter', 2), next] : TWO_FIELDS]);
  await worker.cycle();
  expect(worker.seen.presses).toEqual(orders.length > 0 ? [] : ['1:2']);
  expect(worker.nextBuildCosts.getNextBuildCost(villageId)?.cost).toEqual({ r1: 135, r2: 65, r3: 135, r4: 85 });
});

test('still knows the next price when the bot is started again, before a village was visited', async () => {
  let price: unknown = null;
  const worker = setUpWorker(
    { stock: NOTHING },
    {
      // The session is asked for after the survey and before a village is entered, the moment at
      // which a kept price has to be known already.
      ensureSession: async () => {
        price = worker.nextBuildCosts.getNextBuildCost(villageId)?.cost;
        return true;
      },
    },
  );
  await worker.cycle();
  expect(price).toBeUndefined();
  // Drops the plans but not the price, which the next survey records again.
  worker.runtime.startAfresh();
  await worker.cycle();
  expect(price).toEqual({ r1: 65, r2: 165, r3: 85, r4: 100 });
});

const MAIN_BUILDING = upgrade(26, 'mainBuilding', 3);

test.each<{ why: string; tasks: ConcreteBuildAction[]; stock?: GameVillage['stock']; comes: boolean }>([
  { why: 'nothing else is to be built', tasks: [MAIN_BUILDING], comes: false },
  { why: 'the next task needs it', tasks: [MAIN_BUILDING, construct(20, 'barracks', 1)], comes: false },
  { why: 'the next task lacks resources', tasks: [MAIN_BUILDING, ...TWO_FIELDS], stock: NOTHING, comes: true },
  { why: 'its own next level does', tasks: [upgrade(26, 'mainBuilding', 4)], stock: NOTHING, comes: true },
  { why: 'the stock could not be read', tasks: [MAIN_BUILDING], stock: null, comes: true },
])('beside a construction another order may come: $comes, as $why', async ({ tasks, stock = PLENTY, comes }) => {
  const finishWithGold = vi.fn<GoldFinisher['finishWithGold']>(async () => ({ next: 'leave' }));
  const gold = { finishWithGold, mayFinishIn: () => false };
  // Level 3 of the main building is already under construction, so a row turns on what remains
  // beside it.
  const worker = setUpWorker({ orders: [order(26, 3)], stock }, { gold }, [tasks]);
  await worker.cycle();
  expect(finishWithGold.mock.lastCall?.[2].canSecondOrderCome).toBe(comes);
});

test('keeps nothing for a level that the storages cannot hold yet', async () => {
  const actions = [field(1, 'woodcutter', 2), field(3, 'clayPit', 7)];
  // The scene's storages hold 800 of each resource, too little for level 7 of the clay pit.
  const worker = setUpWorker({ lanes: 1, slots: { 3: ['clayPit', 6] } }, {}, [actions]);
  await worker.cycle();
  expect(worker.seen.presses).toEqual(['1:2']);
  expect(worker.nextBuildCosts.getNextBuildCost(villageId)).toBeNull();
});

test('a village that waits for resources is visited when goods that were sent meanwhile have arrived', async () => {
  const deliveries: OpenMarketDelivery[] = [];
  const worker = setUpWorker({ stock: NOTHING }, { getMarketDeliveries: () => ({ ok: true, deliveries }) });
  await worker.cycle();
  const sent = { id: null, status: 'sent', donorVillageId: null, buildTaskId: null };
  // The earlier delivery goes to another village and must not count.
  deliveries.push(
    { ...sent, receiverVillageId: 'another', arrivalAtMs: Date.now() + MINUTE },
    { ...sent, receiverVillageId: villageId, arrivalAtMs: Date.now() + 10 * MINUTE },
  );
  // Ten minutes to the arrival plus a margin of two.
  expect(await worker.cycle()).toMatchObject({ nextDelayMs: 12 * MINUTE });

  // Deliveries do not touch the recorded game, so the goods have to be added by hand.
  worker.game.stock = PLENTY;
  worker.pass(12 * MINUTE);
  await worker.cycle();
  expect(worker.seen.presses).not.toEqual([]);
});

test("another module's read brings a visit forward once, and puts off one that would find the queue full", async () => {
  const worker = setUpWorker({ stock: NOTHING });
  await worker.cycle();
  worker.pass(MINUTE);
  expect(worker.seenByFarm().woken).toBe(false);
  expect(worker.runtime.noteVillageResourcesChanged({ ...SCOPE, source: 'npc' }).woken).toBe(true);
  await worker.cycle();

  worker.game.stock = PLENTY;
  worker.pass(MINUTE);
  // Only a minute has passed since the last wake; five minutes later the same kind of read is let
  // through.
  expect(worker.seenByFarm()).toEqual({ woken: false, reason: 'throttled' });
  worker.pass(5 * MINUTE);
  expect(worker.seenByFarm()).toEqual({ woken: true, reason: 'passive-slot-free' });

  worker.game.orders = [order(2, 2, 300), order(4, 2, 900)];
  worker.pass(1_000);
  worker.seenByFarm();
  // The first order had 300 seconds, one has passed, and the visit is planned 5 seconds after its
  // end: 299 + 5 = 304.
  expect(await worker.cycle()).toMatchObject({ nextDelayMs: 304_000 });
  // The two entries come from the first cycle and the one after the changed resources; the third
  // cycle stayed out of the village.
  expect([worker.entered.length, worker.next()?.nextVisitReason]).toEqual([2, 'passive-queue-full']);
});

test.each<{ lanes: GameVillage['lanes']; minutes: number; gold: number[]; next: string[] }>([
  { lanes: 1, minutes: 1, gold: [1], next: ['3:2'] },
  { lanes: 2, minutes: 1, gold: [1, 3], next: ['4:2'] },
  { lanes: 2, minutes: 1, gold: [1], next: ['4:2'] },
  { lanes: null, minutes: 1, gold: [1], next: ['3:2'] },
  { lanes: 1, minutes: 1, gold: [], next: [] },
  { lanes: 2, minutes: 1, gold: [], next: [] },
  { lanes: null, minutes: 1, gold: [], next: [] },
  { lanes: 1, minutes: 10, gold: [], next: [] },
  { lanes: 2, minutes: 10, gold: [], next: [] },
])(
  'builds on early only after the owner has finished a construction: $lanes lanes, $minutes min, gold for $gold',
  async (row) => {
    const worker = setUpWorker({ lanes: row.lanes }, {}, [[...TWO_FIELDS, field(4, 'cropland', 2)]]);
    await worker.cycle();
    const before = worker.seen.presses.length;
    worker.pass(row.minutes * MINUTE);
    // The owner's gold ends an order before its time, which `pass` cannot do, so level and queue
    // are set by hand.
    for (const slotId of row.gold) worker.game.slots[slotId] = [worker.game.slots[slotId]?.[0] ?? '', 2];
    worker.game.orders = worker.game.orders.filter(({ slotId }) => !row.gold.includes(slotId));
    worker.seenByFarm();
    await worker.cycle();
    expect(worker.seen.presses.slice(before)).toEqual(row.next);
    // A row without `next` expects no second visit, even after 10 minutes, when `pass` itself has
    // finished the orders of 600 seconds.
    expect(worker.entered).toHaveLength(1 + row.next.length);
  },
);
