/*
 * Drives whole visits against the fixture's game and a real task store, and checks what was
 * pressed, stored, logged and reported. `setUp` takes a plan, the starting state of the game and
 * the order mode, and returns the handles the tests steer by: `game` bends what the page does,
 * `pass` moves the time on, and `seen` collects presses, reads and log lines. Each call of `visit`
 * or `code` is one visit, so the order of calls within a test is the order of events in the
 * village. Presses are written as slot and level, so `26:3` is level 3 on slot 26.
 */
import { writeFileSync } from 'node:fs';
import { describe, expect, test, vi } from 'vitest';
import { activityFeed } from '../../../core/activityFeed.ts';
import type { OpenMarketDelivery } from '../decide/marketDeliveryWait.ts';
import { order, PLENTY, timeAfter } from '../decide/villageRead.fixture.ts';
import { refusal } from '../executor/executorResult.ts';
import { queueActions } from '../store/store.fixture.ts';
import { BotBuildTaskStoreError, storeBlocker } from '../store/storeError.ts';
import { construct, field, group, SCOPE, upgrade } from '../tasks/tasks.fixture.ts';
import { formatBuildTaskCandidatesLine } from './decisionLines.ts';
import { type PressFault, setUp } from './visit.fixture.ts';

/**
 * The arguments are slot, building and target level. The village starts with this building at
 * level 2, as the line `level=2->3` further down shows, so the task needs a single press.
 */
const MAIN = upgrade(26, 'mainBuilding', 3);
const CRANNY = upgrade(21, 'cranny', 2);
/**
 * This slot is on the resource view and the two above are on the building view, so a plan with
 * this task also brings in the change of view.
 */
const WOOD = field(1, 'woodcutter', 2);
const ORDER_MODES = ['strict', 'flexible'] as const;
/** Enough for the cranny, not for the main building. */
const POOR = { ...PLENTY, wood: 60 };
/**
 * The answer of a store that declines a write without throwing. The tests use it next to real
 * throws because the two take different ways: a refusal becomes a result code, a throw rejects the
 * visit.
 */
const REFUSED = {
  ok: false,
  envelope: null,
  revision: null,
  blocker: storeBlocker('bot-build-task-store-task-not-found'),
} as const;

/**
 * Stands in for whatever should break. Called inside an async function, its throw becomes a
 * rejected promise.
 */
const fail = () => {
  throw new Error('broken');
};

// Two order modes times three queue limits make six runs. A limit of null means that the number of
// lanes is not known.
test.each(ORDER_MODES.flatMap((mode) => ([1, 2, null] as const).map((lanes) => ({ mode, lanes }))))(
  'a plan ends at exactly its levels, each ordered once: $mode order, $lanes lanes',
  async ({ mode, lanes }) => {
    // The plan needs eight presses: levels 3 and 4 on slot 26, levels 1 and 2 on slot 19, and
    // level 2 on each of four fields.
    const plan = [upgrade(26, 'mainBuilding', 4), construct(19, 'barracks', 2), group('all', [1, 2, 3, 4], 2)];
    const { game, seen, code, pass, states } = setUp(plan, { lanes }, mode);

    // Every round is one visit followed by 200 seconds. The bound of 60 turns a plan that never
    // ends into a failed test instead of an endless loop.
    for (let visits = 0; (await code()) !== 'no-tasks'; visits++) {
      expect(visits).toBeLessThan(60);
      // The number of orders may never pass the limit. With an unknown limit there is no number to
      // compare with, so infinity lets the check hold.
      expect(game.orders.length).toBeLessThanOrEqual(lanes ?? Number.POSITIVE_INFINITY);
      pass(200);
    }

    // The list is compared with its duplicates, so a level ordered twice would fail here. It is
    // sorted as text, which puts `19:1` before `1:2`, because the character 9 sorts before the
    // colon.
    expect(seen.presses.toSorted()).toEqual(['19:1', '19:2', '1:2', '26:3', '26:4', '2:2', '3:2', '4:2']);
    expect(states()).toEqual(['completed', 'completed', 'completed']);
    expect(seen.listeners).toBe(0);
  },
);

describe('a press', () => {
  test('is proven on the page it landed on, told to the owner, and tells when to come back', async () => {
    const { visit, seen, states, readOuts, snapshotStore } = setUp([MAIN]);

    expect(await visit()).toMatchObject({
      code: 'observed-pending',
      details: { correlatedQueueEntryId: '9001' },
      afterDispatch: { actualQueue: { activeCount: 1 } },
      resourceTiming: { deciders: [{ kind: 'ready' }] },
    });
    // A pressed task waits and is not completed: the order is in the queue, but the level does not
    // stand yet.
    expect(states()).toEqual(['waiting attempt-observed-pending']);
    // The same view is read twice, first to decide and then after the press to find the new order.
    expect(seen.reads).toEqual(['building', 'building']);
    // An attempt id ends in a colon and a random part of 36 characters. Cutting that part leaves
    // `attempt=#0`, which can be compared from run to run.
    expect(seen.lines.map((line) => line.replace(/:[0-9a-f-]{36}/, ''))).toEqual([
      '🏗 BUILD TASK SELECT | id=#0 village=20001 slot=26 building=mainBuilding status=planned',
      '🏗 BUILD PRECHECK | id=#0 expectedDid=20001 activeDid=20001 travianQueue=0 capacity=available queueLimit=2 plus=true slotState=mainBuilding L2 resources=5000/5000/5000/5000 approval=approved decision=safe-candidate',
      '🏗 BUILD TASK READY | id=#0 slot=26 level=2->3',
      '🏗 BUILD EXECUTE | id=#0 attempt=#0',
      '🏗 BUILD TASK WAITING | id=#0 reason=attempt-observed-pending result=observed-pending',
    ]);
    expect(activityFeed.getActivitySnapshot().latestEvent).toMatchObject({
      kind: 'upgradeQueued',
      params: { level: 3, slot: 26 },
    });
    // The precheck line above still counted 0 orders, so a count of 1 shows that the stored
    // snapshot is the one read after the press.
    expect(snapshotStore.getLatestBuildingSnapshot(SCOPE.villageId)?.travianBuildQueue?.activeCount).toBe(1);
    expect(readOuts.getDurableBuildAttemptFinishTimes(SCOPE)).toEqual([timeAfter(600)]);
    expect(readOuts.getDurableBuildHeadPreview(SCOPE)?.head).toMatchObject({ approvalOk: true, queuedTargetLevel: 3 });
  });

  test('keeps twin fields apart that show no marker', async () => {
    const { code, seen } = setUp([group('wood', [1, 2], 2)], { markers: false });
    // The first two visits order one field each. The third has nothing left to order and waits, so
    // neither field is taken for the other and pressed again.
    expect([await code(), await code(), await code()]).toEqual([
      'observed-pending',
      'observed-pending',
      'revalidation-waiting',
    ]);
    expect(seen.presses).toEqual(['1:2', '2:2']);
  });

  test('is not made when its intent could not be written', async () => {
    const { code, seen, taskStore } = setUp([MAIN]);
    // Only the first two writes of the intent are replaced. The first is declined, the second
    // throws, and from the third on the real store answers.
    vi.spyOn(taskStore, 'recordAttemptAndTransition')
      .mockReturnValueOnce(REFUSED)
      .mockImplementationOnce(() => {
        throw new BotBuildTaskStoreError('bot-build-task-store-lock-held', 'held');
      });

    expect(await code()).toBe('attempt-persist-failed');
    expect(seen.lines.at(-1)).toBe('🏗 BUILD TASK UNDECIDED | ⚠️ id=#0 status=ready result=attempt-persist-failed');
    await expect(code()).rejects.toThrow('held');
    // Neither visit got as far as a press, and nothing is left listening even after the visit that
    // rejected, because the observation is stopped in a `finally`.
    expect(seen).toMatchObject({ presses: [], listeners: 0 });
    expect(await code()).toBe('observed-pending');
  });

  test('is not made for a task that the owner has removed by force since', async () => {
    const { game, code, seen, taskStore, ids } = setUp([MAIN, CRANNY]);
    // The hook takes the first task away in the middle of the visit that chose it. That visit ends
    // on the store's refusal without a press, and the next one goes on with the cranny.
    game.onAim = () => void taskStore.forceRemoveScopedTask({ ...SCOPE, taskId: ids[0] ?? '' });
    expect([await code(), await code()]).toEqual(['transition-failed', 'observed-pending']);
    expect(seen.presses).toEqual(['21:2']);
  });

  // `first` is the outcome of the visit that presses, `next` that of the visit after it. The
  // faults differ in how much is learnt about the press, but in each case the press itself counts
  // as made.
  test.each<{ fault: PressFault; first: string; next: string }>([
    { fault: 'unconfirmed', first: 'observed-pending', next: 'observed-pending' },
    { fault: 'blind', first: 'executor-click-dispatched', next: 'unresolved-attempt-reconciled' },
    { fault: 'crash', first: 'thrown', next: 'unresolved-attempt-reconciled' },
    { fault: 'dead', first: 'executor-click-dispatched', next: 'unresolved-attempt-still-uncertain' },
  ])('that may have reached the game is never repeated: $fault', async ({ fault, first, next }) => {
    const { game, code, seen } = setUp([MAIN, CRANNY]);
    game.pressFaults.push(fault);

    expect(await code().catch(() => 'thrown')).toBe(first);
    // Another `restartId` makes this visit look like the first one after a restart, so the open
    // attempt has to be found again in the store.
    expect(await code({ restartId: 'again' })).toBe(next);
    await code();
    // An attempt that stays uncertain holds back the rest of the plan, so the cranny is not
    // pressed after `dead`. In the other three cases the first press is settled by the second
    // visit at the latest, and by the third visit the cranny has been pressed once.
    expect(seen.presses).toEqual(fault === 'dead' ? ['26:3'] : ['26:3', '21:2']);
  });

  test.each(ORDER_MODES)('whose level was built meanwhile completes its task (%s)', async (mode) => {
    const { game, code, pass, states } = setUp([MAIN], {}, mode);
    game.pressFaults.push('blind');
    await code();
    // 600 seconds are enough for the order to end. The blind press left its attempt open, and the
    // next visit finds level 3 standing, so it completes the task and does not press.
    pass(600);
    expect(await code()).toBe('unresolved-attempt-reconciled');
    expect(states()).toEqual(['completed']);
  });
});

describe('a refusal before the press', () => {
  // Both refusals have the same code and differ only in `reason`. The rows below show that the
  // reason counts: three times this one blocks the task, three times the next one does not.
  const unfound = refusal('navigation-failed', { reason: 'navigation-slot-target-not-found' });
  const missed = refusal('navigation-failed', { reason: 'navigation-click-failed' });

  // `ends` lists the status of the task after each refusal. In the broken run the third refusal
  // has another reason, so the fourth starts a new count and the task keeps waiting although the
  // slot was not found three times in all.
  test.each([
    { why: 'an unreadable price', refusals: [refusal('live-cost-unavailable')], ends: 'waiting' },
    { why: 'an unreadable stock', refusals: [refusal('resource-balance-unavailable')], ends: 'waiting' },
    { why: 'too few resources', refusals: [refusal('resource-insufficient')], ends: 'waiting' },
    { why: 'another price', refusals: [refusal('live-cost-mismatch')], ends: 'blocked' },
    { why: 'the same structure three times', refusals: [unfound, unfound, unfound], ends: 'waiting waiting blocked' },
    { why: 'a broken run', refusals: [unfound, unfound, missed, unfound], ends: 'waiting waiting waiting waiting' },
    { why: 'a passing fault, often', refusals: [missed, missed, missed], ends: 'waiting waiting waiting' },
  ])('leaves no open attempt, and work goes on: $why', async ({ refusals, ends }) => {
    const { game, code, tasks, seen } = setUp([MAIN]);
    const statuses = [];
    for (const each of refusals) {
      // Each refusal is queued just before its own visit, so it meets exactly one attempt.
      game.pressFaults.push(each);
      expect(await code()).toBe('executor-not-attempted');
      expect(tasks()[0]?.lifecycle.reason).toMatchObject({ code: each.code, details: { source: 'exact-executor' } });
      statuses.push(tasks()[0]?.lifecycle.status);
    }
    expect(statuses.join(' ')).toBe(ends);
    // With no refusal left the task is pressed, whether it was waiting or blocked. Had a refused
    // attempt stayed open, this visit would have had to reconcile it first.
    expect(await code()).toBe('observed-pending');
    expect(seen.presses).toEqual(['26:3']);
  });
});

describe('a village that is not read', () => {
  type Rig = ReturnType<typeof setUp>;
  // The type parameter ties the spy to the one step named, so a replacement has to fit the
  // signature of that step.
  const spy = <Step extends keyof Rig['pageSide']>({ pageSide }: Rig, step: Step) => vi.spyOn(pageSide, step);

  // Each row names the expected reason and the change that brings it about, either a step that is
  // replaced or a value of the game that is altered.
  test.each<[string, (rig: Rig) => unknown]>([
    ['navigation-threw', (rig) => spy(rig, 'navigateToVillageView').mockRejectedValue(new Error('gone'))],
    ['server-identity-mismatch', ({ game }) => Object.assign(game, { origin: 'https://ts2.example.com' })],
    ['snapshot-threw', (rig) => spy(rig, 'getVillageBuildingSnapshot').mockRejectedValue(new Error('gone'))],
    ['snapshot-incomplete', (rig) => spoilSnapshot(rig, { complete: false })],
    ['village-identity-mismatch', (rig) => spoilSnapshot(rig, { did: '7' })],
    ['economy-snapshot-threw', (rig) => spy(rig, 'getEconomySnapshot').mockRejectedValue(new Error('gone'))],
    ['resources-unavailable', ({ game }) => Object.assign(game, { stock: null })],
  ])('blocks its task only for as long as that lasts: %s', async (reason, spoil) => {
    const rig = setUp([MAIN]);
    spoil(rig);
    expect(await rig.visit()).toMatchObject({ ok: false, code: 'observation-failed', details: { reason } });
    expect(rig.states()).toEqual(['blocked fresh-observation-failed']);
    // In these three cases the buildings can still be read, so a snapshot is stored even though
    // the visit failed. In the other four the reading itself is broken, incomplete or of the wrong
    // server or village, and nothing may be stored.
    const isPageSound = /^(navigation|economy|resources)/.test(reason);
    expect(rig.snapshotStore.getLatestBuildingSnapshot(SCOPE.villageId) !== null).toBe(isPageSound);

    // This undoes the replaced steps only. The altered values of the game are plain assignments,
    // so the next line puts them back by hand.
    vi.restoreAllMocks();
    Object.assign(rig.game, { origin: SCOPE.serverHost, stock: PLENTY });
    expect(await rig.code()).toBe('observed-pending');
  });

  function spoilSnapshot(rig: Rig, changes: object): void {
    // The real reader is taken before it is replaced. Looked up inside the replacement, it would
    // be the replacement itself and call itself without end.
    const read = rig.pageSide.getVillageBuildingSnapshot;
    spy(rig, 'getVillageBuildingSnapshot').mockImplementation(async (...call) => ({
      ...(await read(...call)),
      ...changes,
    }));
  }
});

describe('waits', () => {
  test('a lack of resources has its estimate, is told once, and gives way to a verified delivery', async () => {
    const { visit, tasks, ids, seen, readOuts } = setUp([MAIN], { stock: POOR });
    // Production is per hour, so 3600 wood is one per second. The level costs 115 wood and 60 are
    // in stock, so the missing 55 are there after 55 seconds, which is `readyAt` below.
    const getVillageProduction = () => ({ wood: 3600, clay: 1, iron: 1, crop: 1 });
    // The defaults describe a delivery that counts: sent, to this village, for the first task.
    // Each test value then changes one thing about it.
    const delivery = (id: string, seconds: number, changes: Partial<OpenMarketDelivery> = {}): OpenMarketDelivery => ({
      id,
      status: 'sent',
      donorVillageId: '7',
      receiverVillageId: SCOPE.villageId,
      buildTaskId: ids[0] ?? '',
      arrivalAtMs: Date.parse(timeAfter(seconds)),
      ...changes,
    });
    const withDeliveries = (...deliveries: OpenMarketDelivery[]) =>
      visit({ getVillageProduction, getMarketDeliveries: () => ({ ok: true, deliveries }) });
    const readyAt = timeAfter(115 - POOR.wood);

    // None of these four is worth waiting for: one has already arrived, one is not verified, one
    // is for another task and one goes to another village. The wait therefore keeps the estimate
    // from production.
    const result = await withDeliveries(
      delivery('arrived', 0),
      delivery('unverified', 60, { status: 'unverified' }),
      delivery('for another', 60, { buildTaskId: 'other' }),
      delivery('elsewhere', 60, { receiverVillageId: '8' }),
    );
    expect(result).toMatchObject({ code: 'revalidation-waiting', resourceTiming: { deciders: [{ readyAt }] } });
    expect(tasks()[0]?.lifecycle.reason).toMatchObject({ code: 'resource-insufficient', details: { readyAt } });
    const told = activityFeed.getActivitySnapshot().latestEvent;
    expect(told).toMatchObject({ kind: 'taskWaiting', params: { reason: 'resources' } });

    // With two deliveries open the later one decides. It arrives after 300 seconds, and the next
    // look comes 120 seconds later, at 420. The order in which they are listed has `last` first,
    // so position plays no part.
    await withDeliveries(delivery('last', 300), delivery('first', 60));
    expect(tasks()[0]?.lifecycle.reason?.details).toMatchObject({ deliveryId: 'last', deliveryCount: 2 });
    expect(readOuts.getDurableBuildMarketDeliveryRecheckTimes(SCOPE)).toEqual([timeAfter(420)]);
    // The market line is the last but one, because the orchestrator writes its final decision
    // after everything else.
    expect(seen.lines.at(-2)).toBe(
      `🏗 BUILD MARKET WAIT | id=#0 delivery=last arrival=${timeAfter(300)} recheck=${timeAfter(420)}`,
    );
    // `toBe` asks for the same object, so no second event was published although the reason for
    // the wait has changed.
    expect(activityFeed.getActivitySnapshot().latestEvent).toBe(told);
  });

  test('a full queue comes before the army, and the army before the press', async () => {
    // One lane with one order in it makes the queue full. That order ends after 600 seconds, and
    // the check comes 5 seconds later, which gives the 605 below.
    const { visit, pass, seen } = setUp([MAIN], { lanes: 1, orders: [order(21, 2)] });
    const readTroopWait = () => ({ wait: true, buildings: ['barracks:19'] });

    expect(await visit({ readTroopWait })).toMatchObject({
      code: 'construction-queue-full',
      details: { queueCount: 1, limit: 1, nextUsefulBuildCheckAt: timeAfter(605) },
    });
    // Once the order has ended the lane is free, and the wait for troops that the full queue had
    // covered comes to light.
    pass(600);
    expect(await visit({ readTroopWait })).toMatchObject({
      code: 'waiting-for-troops',
      details: { buildings: ['barracks:19'] },
    });
    expect(seen.presses).toEqual([]);
  });

  test.each([
    { stock: PLENTY, code: 'observed-pending' },
    { stock: POOR, code: 'revalidation-waiting' },
  ])('collaborators that throw change nothing: $code', async ({ stock, code }) => {
    // The first four supply facts and the other two only listen. A throw from `readTroopWait`
    // counts as no wait, or the row with plenty of stock would not reach its press.
    const readers = { getNetCrop: fail, getVillageProduction: fail, getMarketDeliveries: fail, readTroopWait: fail };
    expect(await setUp([MAIN], { stock }).code({ ...readers, log: fail, onTaskSelection: fail })).toBe(code);
  });
});

describe('strict order', () => {
  test('builds nothing behind a head it cannot afford, but closes what the game has done', async () => {
    const { code, states } = setUp([MAIN, CRANNY, upgrade(39, 'rallyPoint', 1)], { stock: POOR });
    await code();
    // The cranny could be paid for but stays planned behind the head. The rally point already has
    // level 1, so its task is closed without a press.
    expect(states()).toEqual(['waiting resource-insufficient', 'planned', 'completed']);
  });

  test.each([
    { lanes: 2, stock: PLENTY, line: 'press reason=N.A. queue=1/2', presses: ['1:2'], deadline: null },
    { lanes: 2, stock: POOR, line: 'skip reason=resource-insufficient queue=1/2', presses: [], deadline: null },
    { lanes: 1, stock: PLENTY, line: 'skip reason=no-free-lane queue=1/1', presses: [], deadline: timeAfter(605) },
    {
      lanes: null,
      stock: PLENTY,
      line: 'skip reason=queue-limit-unknown queue=1/N.A.',
      presses: [],
      deadline: timeAfter(605),
    },
  ] as const)('looks one task ahead of a head that is being built: $line', async ({ lanes, stock, ...expected }) => {
    // The head is already in the game's queue, which makes the field the next task. With the poor
    // stock the cranny could be afforded and is still not pressed, because the look ahead ends
    // after one task.
    const { visit, seen } = setUp([MAIN, WOOD, CRANNY], { lanes, stock, orders: [order(26, 3)] });
    const { capacity } = await visit();

    expect(seen.lines).toContain(`🏗 BUILD LOOKAHEAD | village=20001 head=#0 next=#1 decision=${expected.line}`);
    expect(seen.presses).toEqual(expected.presses);
    // The other view is opened only when a lane is known to be free. With a full queue or an
    // unknown limit a look there could not lead to a press.
    expect(seen.reads.includes('resource')).toBe(lanes === 2);
    // A time to stay away until is given only when no lane can be counted on: the end of the order
    // at 600 seconds plus 5. With a free lane it is null, as more could be built before then.
    expect(capacity?.capacity.nextUsefulBuildCheckAt).toBe(expected.deadline);
  });

  test('does not stay away until the head is built when the view of the next task could not be read', async () => {
    const { visit, pageSide } = setUp([MAIN, WOOD], { orders: [order(26, 3)] });
    const navigate = pageSide.navigateToVillageView;
    // Only the resource view fails, so the head on the building view is still judged as usual.
    pageSide.navigateToVillageView = async (page, view) => (view === 'resource' ? fail() : navigate(page, view));
    expect((await visit()).capacity?.capacity.nextUsefulBuildCheckAt).toBeNull();
  });

  test('does not look ahead when the wait of the head could not be stored', async () => {
    const { code, seen, taskStore } = setUp([MAIN, CRANNY], { orders: [order(26, 3)] });
    // The wait of the head is the first transition of this visit. When it is declined the visit
    // ends there, so no further task is judged on a state that was not stored.
    vi.spyOn(taskStore, 'transitionScopedTask').mockReturnValueOnce(REFUSED);
    expect(await code()).toBe('transition-failed');
    expect(seen.presses).toEqual([]);
  });

  test.each([
    { read: 'read', code: 'observed-pending' },
    { read: 'failed:navigation-threw', code: 'revalidation-invalid' },
  ])('reads the other view for an entry that could be on its empty slot: $read', async ({ read, code }) => {
    // The order is for a field, which the building view does not show. Until the resource view has
    // been read, the entry cannot be told from one on the task's own empty slot.
    const { visit, seen, pageSide } = setUp([construct(19, 'warehouse', 1)], { orders: [order(3, 2)] });
    const navigate = pageSide.navigateToVillageView;
    pageSide.navigateToVillageView = async (page, view) =>
      view === 'resource' && read !== 'read' ? fail() : navigate(page, view);

    const result = await visit();
    // When the second view shows where the entry belongs, the press goes ahead. When it cannot be
    // read, the doubt remains and the visit ends without a decision to build.
    expect(result).toMatchObject({ code, capacity: { capacity: { nextUsefulBuildCheckAt: null } } });
    expect(seen.lines[1]).toBe(
      `🏗 BUILD VIEW | village=20001 read=building other=resource reason=queue-entry-concerns-task task=#0 entries=302:Clay_Pit:L2:build-queue-entry-unmatched result=${read}`,
    );
  });

  test('stays away until the first end when an entry fits no slot', async () => {
    // Neither the name nor slot 0 fits anything in the village, so reading more views could not
    // place this entry.
    const { visit, seen } = setUp([MAIN], { orders: [{ ...order(0, 1), name: 'Moon Gate' }] });
    expect((await visit()).capacity?.capacity).toMatchObject({ reason: 'queue-entry-unattributed' });
    expect(seen.lines.at(-1)).toContain('result=revalidation-invalid unclear=1:Moon_Gate:L1:');
  });
});

describe('flexible order', () => {
  test('takes the first task it can afford, never overtakes on a slot, and leaves the others as they are', async () => {
    const plan = [MAIN, upgrade(26, 'mainBuilding', 4), CRANNY, WOOD];
    // The stock covers the cranny alone. The walk therefore passes the main building, and also its
    // level 4, which may not go before level 3 on the same slot.
    const { code, states, seen, ids } = setUp(plan, { stock: POOR }, 'flexible');
    await code();

    // Only the chosen task changes its state. The others were passed over in this visit, and the
    // reasons are found in the report and not in the store.
    expect(states()).toEqual(['planned', 'planned', 'waiting attempt-observed-pending', 'planned']);
    expect(seen.reads).not.toContain('resource');
    expect(seen.reports.map((report) => formatBuildTaskCandidatesLine('20001', report))).toEqual([
      `🏗 BUILD TASK CANDIDATES | village=20001 candidates=4 selected=${ids[2]} mode=flexible checked=4 rule=first-safe skipped=${ids[0]}:resource-insufficient,${ids[1]}:earlier-task-on-slot-active,${ids[3]}:view-not-read`,
    ]);
  });

  test('comes back to a task that the page refused only when nothing else is left', async () => {
    const { game, code, seen } = setUp([MAIN, WOOD], {}, 'flexible');
    game.pressFaults.push(refusal('live-cost-mismatch'));
    // The first visit meets the refusal and blocks the main building, the second presses the
    // field, and the third has only the blocked task left and tries it again.
    for (const _ of [1, 2, 3]) await code();

    expect(seen.presses).toEqual(['1:2', '26:3']);
    expect(seen.reports.at(-1)?.walk?.rule).toBe('blocked-last-resort');
  });

  test('lets a head whose delivery was not enough ask the market again while another task goes first', async () => {
    const { code, states, taskStore, ids } = setUp([MAIN, CRANNY], { stock: POOR }, 'flexible');
    const transition = { to: 'waiting', reason: { code: 'market-delivery-in-transit' } } as const;
    taskStore.transitionScopedTask({ ...SCOPE, taskId: ids[0] ?? '', transition });
    await code();
    // Tasks that are passed over normally keep their state. This head is the exception: its wait
    // for a delivery is replaced by a lack of resources, which opens the way to a new request.
    expect(states()).toEqual(['waiting resource-insufficient', 'waiting attempt-observed-pending']);
  });
});

describe('the store', () => {
  test('without tasks, no page is touched', async () => {
    const { code, seen, readOuts } = setUp([]);
    expect(await code()).toBe('no-tasks');
    // The selection is still reported once, with zero candidates, while the log stays empty
    // because no task was chosen.
    expect(seen).toMatchObject({ reads: [], lines: [], reports: [{ candidates: 0, selectedTaskId: null }] });
    expect(readOuts.getDurableBuildWorkPendingState(SCOPE)).toMatchObject({
      hasPendingWork: false,
      failedClosed: false,
    });
  });

  test.each(['resolveScopedQueueFilePath', 'resolveScopedQueueSettingsFilePath'] as const)(
    'a damaged file stops the village and no read-out: %s',
    async (pathOf) => {
      const { visit, seen, taskStore, readOuts } = setUp([MAIN]);
      const errorCode = 'bot-build-task-store-malformed-json';
      // A lone brace is not valid JSON, so the store fails on reading this file and the other file
      // stays intact.
      writeFileSync(taskStore[pathOf](SCOPE), '{');

      expect(await visit()).toMatchObject({ ok: false, code: 'store-error', details: { errorCode } });
      expect(seen.reads).toEqual([]);
      expect(readOuts.getDurableBuildHeadPreview(SCOPE)).toBeNull();
      // Each read-out names only the error of the file it depends on. The queue file affects the
      // first two, the settings file the third, while the visit itself stops for either.
      expect([
        readOuts.getDurableBuildWorkPendingState(SCOPE).errorCode,
        readOuts.getDurableBuildTaskQueueStatus(SCOPE).error?.code ?? null,
        readOuts.getDurableBuildQueueOrderModeStatus(SCOPE).error?.code ?? null,
      ]).toEqual(pathOf === 'resolveScopedQueueFilePath' ? [errorCode, errorCode, null] : [null, null, errorCode]);
    },
  );

  test.each(ORDER_MODES)('an approval that does not hold blocks its task before any navigation (%s)', async (mode) => {
    const { code, states, taskStore, pageSide, snapshotStore } = setUp([MAIN], {}, mode);
    const navigate = vi.spyOn(pageSide, 'navigateToVillageView');
    // The approval is altered on a clone, so what the store holds stays as it was. The spy then
    // hands the clone to each visit.
    const recovered = structuredClone(taskStore.recoverScopedQueue({ ...SCOPE, restartId: 'start' }));
    for (const { approvalRecord } of Object.values(recovered.envelope?.imports ?? {})) {
      Object.assign(approvalRecord.candidate.content, { intendedVillageId: '7' });
    }
    vi.spyOn(taskStore, 'recoverScopedQueue').mockReturnValue(recovered);

    expect(await code()).toBe('approval-binding-invalid');
    expect(states()).toEqual(['blocked approval-binding-invalid']);
    expect(navigate).not.toHaveBeenCalled();
    // The page that was already open is still read and stored after the decision, which needs no
    // navigation.
    expect(snapshotStore.getLatestBuildingSnapshot(SCOPE.villageId)?.resourceFields).toHaveLength(4);
  });

  test.each([
    { mode: 'strict', plan: [MAIN, CRANNY], start: { orders: [order(26, 3)] }, presses: [] },
    { mode: 'flexible', plan: [CRANNY, WOOD], start: {}, presses: ['1:2'] },
  ] as const)('a task without a sound approval is passed over, and left alone ($mode)', async (expected) => {
    const { mode, plan, start, presses } = expected;
    const { code, seen, tasks, taskStore } = setUp([], start, mode);
    // Each action is queued by a call of its own, so that each gets its own import and approval.
    // Forging one then leaves the other sound.
    const ids = plan.map((action) => queueActions(taskStore, [action])[0] ?? '');
    const forged = ids[plan.indexOf(CRANNY)] ?? '';
    const recovered = structuredClone(taskStore.recoverScopedQueue({ ...SCOPE, restartId: 'start' }));
    for (const { taskIds, approvalRecord } of Object.values(recovered.envelope?.imports ?? {})) {
      if (taskIds.includes(forged)) Object.assign(approvalRecord.candidate, { digest: 'forged' });
    }
    vi.spyOn(taskStore, 'recoverScopedQueue').mockReturnValue(recovered);

    await code();
    expect(seen.presses).toEqual(presses);
    // Unlike a head in the test before, this task is not blocked. It was only passed over, so its
    // status must not change.
    expect(tasks().find(({ id }) => id === forged)?.lifecycle.status).toBe('planned');
  });
});
