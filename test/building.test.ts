/*
 * Lets a bot carry out approved plans in the practice world and checks what the game took from it.
 * Most tests follow one path: start the bot, queue a plan behind its back, run a cycle with
 * buildOnce, then let game time pass until the expected orders or the end of the queue.
 * Disturbances are put in between, such as a cancelled order, a switch turned off, a killed
 * process or a faulty page. The measure throughout is the game's own record of orders, requests
 * and presses, written as "slot:level".
 */
import { describe, expect, test } from 'vitest';
import { construct, field, group, upgrade } from '../src/modules/economy/tasks/tasks.fixture.ts';
import type { LedgerEntry } from '../world/ledger.ts';
import { cancelOrder } from '../world/model/construction.ts';
import { sendHome } from '../world/model/movements.ts';
import { buildingStates } from '../world/pages/buildings/states.ts';
import type { StatePatch } from '../world/switches.ts';
import { type Builder, MILLBROOK, OAKFORD, STONEHILL, startBuilder } from './building.fixture.ts';
import { HOUR, MINUTE } from './rig/rig.ts';

const GAULS = 3;
const ROMANS = 1;
const RICH = [30_000, 30_000, 30_000, 30_000] as const;

/** Neighbouring clay pits of one level, a building, a new one, and the three fields of a group. */
const PLAN = [
  field(6, 'clayPit', 3),
  field(5, 'clayPit', 4),
  upgrade(29, 'heroMansion', 2),
  construct(27, 'cranny', 1),
  group('iron', [4, 7, 10, 11], 3),
];

/**
 * The moment itself is included, so a request made at the very time that was noted still counts.
 */
const requestsSince = (bot: Builder, atMs: number) => bot.world.ledger.of('request').filter(({ at }) => at >= atMs);
const buildingPages = (bot: Builder) => requestsSince(bot, 0).filter(({ address }) => address.includes('build.php'));

describe('an approved plan', () => {
  // atOnce is what one cycle may order before anything has finished. Without Plus, Gauls have room
  // for one order, and with it for two. In flexible order the Romans have room for a field and a
  // building side by side, which is why 29:2 joins 6:3 there.
  test.each([
    { who: 'Gauls with Plus', tribe: GAULS, plus: true, atOnce: ['6:3', '5:3'] },
    { who: 'Gauls without', tribe: GAULS, plus: false, atOnce: ['6:3'] },
    { who: 'Romans without', tribe: ROMANS, plus: false, atOnce: ['6:3'] },
    { who: 'Romans with Plus, in flexible order', tribe: ROMANS, plus: true, atOnce: ['6:3', '5:3', '29:2'] },
    { who: 'Romans without, in flexible order', tribe: ROMANS, plus: false, atOnce: ['6:3', '29:2'] },
  ] as const)('of $who ends at exactly its levels', async ({ who, tribe, plus, atOnce }) => {
    // Slots 4, 5, 6 and 10 are at level 2 and the others at 3. The plan therefore needs two orders
    // for slot 5 and one for slot 6, while of the iron group only 4 and 10 are raised, as 7 and 11
    // are at their target already.
    const fields = [3, 3, 3, 2, 2, 2, 3, 3, 3, 2, 3, 3, 3, 3, 3, 3, 3, 3];
    const village = { fields, stock: RICH, troops: { t1: 0, t3: 0 } };
    await using bot = await startBuilder({ player: { tribe, plus }, villages: { [OAKFORD]: village } });
    bot.plan(PLAN);
    // Strict order looks ahead only under a proven limit, which Romans never have.
    if (who.includes('flexible'))
      await bot.commands.setBotBuildQueueOrderMode({ villageId: OAKFORD, mode: 'flexible' });

    await bot.buildOnce();
    expect(bot.orders()).toEqual(atOnce);
    await bot.untilDone();
    // Sorted as text, because the order differs between the cases. The list must match exactly, so
    // a level too many or one ordered twice would fail.
    expect(bot.orders().sort()).toEqual(['10:3', '27:1', '29:2', '4:3', '5:3', '5:4', '6:3']);
    expect(bot.village().orders).toEqual([]);
    expect(bot.tasks().map(({ lifecycle }) => lifecycle.status)).toEqual(PLAN.map(() => 'completed'));
    expect([...bot.changes('order refused'), ...bot.changes('gold spent')]).toEqual([]);
    // Seven presses for seven orders, each on a green button: no press was wasted, and none went
    // to a button of another colour.
    expect(bot.buttonPresses().map(({ element }) => element.includes('green'))).toEqual(Array(7).fill(true));
  });

  test('waits in strict order for its head, and in flexible order builds what it can', async () => {
    // 300 of each is too little for the Main Building at the head of the plan. In strict order the
    // Trapper behind it may not go ahead.
    await using bot = await startBuilder({ villages: { [OAKFORD]: { stock: [300, 300, 300, 300] } } });
    bot.plan([upgrade(26, 'mainBuilding', 11), construct(27, 'trapper', 1)]);
    await bot.buildOnce();
    expect(bot.orders()).toEqual([]);
    await bot.until(() => bot.nextVisit()?.nextVisitReason === 'resource-eta', { withinMs: 12 * HOUR });
    // The time of the next visit must come from the head of the queue, not from a later task that
    // could be paid sooner.
    expect(bot.nextVisit()?.decidingTaskId).toBe(bot.tasks()[0]?.id);

    const readyAt = Date.parse(bot.nextVisit()?.baseVisitAt ?? '');
    const waitedFrom = performance.now();
    await bot.until(() => bot.orders().length > 0, { withinMs: 12 * HOUR });
    // What a busy machine takes for the visit passes in the game too.
    const machineMs = performance.now() - waitedFrom;
    expect(bot.orders()).toEqual(['26:11']);
    // No page of a building may be opened before the stock is reckoned to suffice, as such a visit
    // could not lead to an order.
    expect(buildingPages(bot)[0]?.at).toBeGreaterThanOrEqual(readyAt);
    expect(bot.changes('construction ordered')[0]?.at).toBeLessThan(readyAt + MINUTE + machineMs);

    // The cycle that placed the order has to be over before its queue is cleared and the stock is
    // changed.
    await bot.untilAsleep();
    await bot.commands.clearBotBuildQueue({ villageId: OAKFORD });
    bot.village().stock = [300, 300, 300, 300];
    bot.plan([upgrade(21, 'granary', 16), construct(32, 'cranny', 1)]);
    await bot.buildOnce();
    // The same situation once more: the Granary at the head is too dear and strict order holds the
    // Cranny back, so the earlier order is still the last one.
    expect(bot.orders()).toEqual(['26:11']);
    await bot.commands.setBotBuildQueueOrderMode({ villageId: OAKFORD, mode: 'flexible' });
    // No new switching on is needed here. The change of the mode alone must wake the bot within
    // minutes.
    await bot.until(() => bot.orders().length > 1, { withinMs: 3 * MINUTE });
    expect(bot.orders()).toEqual(['26:11', '32:1']);
  });

  test('goes on as soon as troops come home with what was missing', async () => {
    await using bot = await startBuilder({ villages: { [OAKFORD]: { stock: [0, 0, 0, 300] } } });
    const home = bot.village();
    const troops = { t1: 200 };
    const raid = { id: 0, kind: 'raid', homeId: home.id, tribe: GAULS, troops, loot: RICH } as const;
    const way = { from: home, to: { x: 0, y: 0 }, sentAt: 0, arrivesAt: 15 * MINUTE };
    // The troops are put on their way home directly in the world, loaded with enough for the
    // upgrade. Three of the resources start at 0, so the first cycle cannot order anything.
    sendHome(bot.world.state(), { ...raid, ...way }, troops, RICH);
    // The movement was added without the game's page noticing, and the reload draws the open page
    // anew.
    await bot.withPage(() => bot.tab.reload());

    bot.plan([upgrade(26, 'mainBuilding', 11)]);
    await bot.buildOnce();
    expect(bot.orders()).toEqual([]);
    // The limit lies just above the 15 minutes of the journey, so the bot has to act on the
    // arrival and cannot wait for a distant visit.
    await bot.until(() => bot.orders().length > 0, { withinMs: 20 * MINUTE });
  });

  test.each([
    { action: field(6, 'clayPit', 7), order: '6:7', off: 'building' },
    { action: construct(27, 'trapper', 1), order: '27:1', off: 'building' },
    { action: construct(27, 'trapper', 1), order: '27:1', off: 'the village' },
  ])('waits with $order, although its page is open, while $off is off', async ({ action, order, off }) => {
    await using bot = await startBuilder();
    const setVillage = (enabled: boolean) => bot.commands.updateVillageMilitarySettings(OAKFORD, { enabled });
    bot.plan([action]);
    // Reacts to the first request for a building's page, which is the moment between the decision
    // to build and the press. The watcher removes itself first, so the switch is toggled once and
    // later visits are left alone.
    const stopWatching = bot.world.ledger.onEntry((line) => {
      if (line.kind !== 'request' || !line.address.includes('build.php')) return;
      stopWatching();
      void (off === 'building' ? bot.run('build.toggle') : setVillage(false));
    });
    await bot.buildOnce();
    // One visit and no order: the page was opened, but the press was held back because the switch
    // was looked at again.
    expect([buildingPages(bot).length, bot.orders()]).toEqual([1, []]);
    expect(bot.tasks()[0]?.lifecycle).toMatchObject({
      status: 'waiting',
      reason: { code: 'build-click-not-dispatched' },
    });
    // Does nothing where it was building that was off. buildOnce then copes with both cases, as it
    // switches building on anew if it is on already.
    await setVillage(true);
    await bot.buildOnce();
    expect(bot.orders()).toEqual([order]);
  });

  test('holds a task whose order was cancelled in the game, until it is resumed', async () => {
    await using bot = await startBuilder({ player: { plus: false } });
    const [taskId = ''] = bot.plan([field(6, 'clayPit', 7)]);
    await bot.buildOnce();
    // Cancels in the game itself, as an owner would by hand, so the bot has to find out that its
    // order is gone.
    cancelOrder(bot.world.state(), bot.village(), bot.village().orders[0]?.id ?? 0);

    await bot.until(() => bot.tasks()[0]?.lifecycle.status === 'held');
    // A held task must not order again by itself, however long it waits. The list still shows the
    // one order of before.
    await bot.pass(2 * HOUR);
    expect(bot.orders()).toEqual(['6:7']);
    expect(await bot.commands.resumeBotBuildTask({ villageId: OAKFORD, taskId })).toMatchObject({ resumed: true });
    await bot.until(() => bot.orders().length > 1, { withinMs: 3 * MINUTE });
    await bot.untilDone();
    // The same level twice is right here: the first was cancelled, and the second came after the
    // task was resumed.
    expect(bot.orders()).toEqual(['6:7', '6:7']);
  });
});

describe('nothing is ordered twice', () => {
  test('after a restart before the press, after it, or after the landing was read', async () => {
    await using bot = await startBuilder();
    // One village for each moment, so that the leftovers of one restart do not blur the next. The
    // orders column is what the game should have taken at the end: none for the kill before the
    // press, and exactly one for each of the other two.
    const moments = [
      {
        villageId: OAKFORD,
        level: 7,
        orders: [],
        at: (line: LedgerEntry) => line.kind === 'request' && line.address.includes('build.php'),
      },
      {
        villageId: MILLBROOK,
        level: 5,
        orders: ['6:5'],
        at: (line: LedgerEntry) => line.kind === 'change' && line.change === 'construction ordered',
      },
      { villageId: STONEHILL, level: 3, orders: ['6:3'], at: null },
    ];
    for (const { villageId, level, at } of moments) {
      bot.plan([field(6, 'clayPit', level)], villageId);
      if (at) {
        // The trap is set before building is switched on and awaited afterwards; set later, it
        // could miss the request or the order it is meant for.
        const killed = bot.killAt(at);
        await bot.run('build.toggle');
        await killed;
      } else {
        await bot.run('build.toggle');
        // Here the bot has already seen its order on the page and noted it, so after the restart
        // it can go by its own record.
        await bot.until(() => bot.tasks(villageId)[0]?.lifecycle.reason?.code === 'attempt-observed-pending');
        await bot.kill();
      }
      await bot.restart();
      // A restart leaves building off, so the single toggle in the next round switches it on.
      expect(bot.build().enabled).toBe(false);
    }

    await bot.buildOnce();
    await bot.untilDone(MILLBROOK);
    await bot.untilDone(STONEHILL);
    expect(moments.map(({ villageId }) => bot.orders(villageId))).toEqual(moments.map(({ orders }) => orders));
    // The bot cannot tell whether the press in Oakford happened, so the task waits and is not
    // tried again at once. That is also why the waits above leave Oakford out.
    expect(bot.tasks()[0]?.lifecycle.status).toBe('waiting');
  });

  test('nor without its intent on the disk', async () => {
    await using bot = await startBuilder();
    bot.plan([field(6, 'clayPit', 7)]);
    // The intent has to be on the disk before the game is touched; otherwise a crash after the
    // press would leave no trace of it. While the file cannot be written, not even the page of the
    // building is opened.
    bot.refuseWrites(/queue\.json/);
    await bot.buildOnce();
    expect(buildingPages(bot)).toEqual([]);
    bot.refuseWrites(null);
    // Work goes on by itself once writing is possible, without switching building off and on.
    await bot.until(() => bot.orders().length > 0, { withinMs: 3 * MINUTE });
  });
});

describe('a faulty page', () => {
  // The first state of each entry is the plain one, and each further state becomes a fault. "on"
  // sets the fault, and "off" puts back the plain state of the same switch.
  const faults = Object.entries(buildingStates).flatMap(([name, [plain, ...states]]) =>
    states.map((state) => ({
      name: `${name} ${state}`,
      on: { building: { [name]: state } },
      off: { building: { [name]: plain } },
    })),
  );
  const unreadableStock = {
    name: 'stock',
    on: { frame: { stock: 'unreadable' } },
    off: { frame: { stock: 'readable' } },
  } as const;
  const all: { name: string; on: StatePatch; off: StatePatch }[] = [...faults, unreadableStock];
  // With these faults the order still goes through, only later or with more on the page, so one
  // order is expected while they last.
  const HARMLESS = ['page late', 'page slow', 'button besideForms'];
  /** Nothing on the page tells that these presses came to nothing. */
  const UNPROVEN = ['order usedUp', 'order dead'];

  // The faults are divided by even and odd index between two runs with a bot of their own, so each
  // fault is tried in exactly one of them.
  test.each([0, 1])('leads to no wrong order, and work goes on once it is gone (%i)', async (half) => {
    await using bot = await startBuilder({ villages: { [OAKFORD]: { fields: 1 } } });
    for (const { name, on, off } of all.filter((_, index) => index % 2 === half)) {
      // Faults whose name begins with "choice" are tried with a new building in slot 27; the
      // others are tried with an upgrade of the clay pit in slot 5 from level 1 to 2.
      const isNew = name.startsWith('choice');
      const slotId = isNew ? 27 : 5;
      const action = isNew ? construct(27, 'trapper', 1) : field(5, 'clayPit', 2);
      // The bot is kept for the whole run, so orders and presses are counted from here.
      const ordered = bot.orders().length;
      const pressed = bot.buttonPresses().length;
      // Filled up again, so that a shortage cannot be what stops an order. A copy is given because
      // the village's stock changes, and RICH is shared.
      bot.village().stock = [...RICH];
      bot.world.switches.set(on);
      const [taskId = ''] = bot.plan([action]);
      await bot.buildOnce();
      expect(bot.orders().length - ordered, name).toBe(HARMLESS.includes(name) ? 1 : 0);
      bot.world.switches.set(off);

      if (UNPROVEN.includes(name)) {
        await bot.pass(6 * MINUTE);
        // The bot pressed once and cannot know what came of it, so it must not press again by
        // itself. The task is deleted and planned anew to let the work go on.
        expect(bot.buttonPresses().length - pressed, name).toBe(1);
        await bot.commands.forceDeleteBotBuildTask({ villageId: OAKFORD, taskId });
        bot.plan([action]);
        await bot.buildOnce();
      }
      await bot.until(() => bot.orders().length > ordered, { withinMs: HOUR });
      await bot.untilAsleep();
      // Exactly one order since the round began, for the right slot and level. Comparing the whole
      // remainder also catches a second order that came after the fault was gone.
      expect(bot.orders().slice(ordered), name).toEqual([`${slotId}:${action.targetLevel}`]);

      // Back to where it began.
      await bot.commands.clearBotBuildQueue({ villageId: OAKFORD });
      cancelOrder(bot.world.state(), bot.village(), bot.village().orders[0]?.id ?? 0);
    }
  });
});

describe('the page is spared', () => {
  test('twenty villages without tasks cost no request, an upgrade four pages at most', async () => {
    // Seventeen more villages join the three of the default world and make the twenty that are
    // expected below.
    const more = Array.from({ length: 17 }, (_, index) => [
      20_004 + index,
      { name: `Outpost ${index}`, x: 40 + index, y: 40 },
    ]);
    await using bot = await startBuilder({ player: { villagesAllowed: 20 }, villages: Object.fromEntries(more) });
    const idleSince = bot.now();
    await bot.buildOnce();
    await bot.pass(HOUR);
    expect(bot.status().villages).toHaveLength(20);
    expect(bot.log.filter((line) => line.includes('BUILD |'))).toEqual([]);
    // With no tasks, an hour passes without a request, apart from statistics pages, which are left
    // out of the count.
    expect(requestsSince(bot, idleSince).filter(({ address }) => !address.includes('statistics'))).toEqual([]);

    bot.plan([upgrade(26, 'mainBuilding', 6)], MILLBROOK);
    const visitSince = bot.now();
    await bot.buildOnce();
    // Answers with another status, such as redirects, are not counted as pages. The first page
    // switches to the village, and at most four may follow for the whole upgrade.
    const [toVillage, ...after] = requestsSince(bot, visitSince).filter(({ status }) => status === 200);
    expect(bot.orders(MILLBROOK)).toEqual(['26:6']);
    expect(toVillage?.address).toContain(MILLBROOK);
    expect(after.length).toBeLessThanOrEqual(4);
    // After the order the bot sleeps until the upgrade is finished and does not look in from time
    // to time.
    expect(bot.build().nextWake).toMatchObject({
      reason: 'deadline',
      villageId: MILLBROOK,
      visitReason: 'attempt-finish',
    });
  });

  test('a refresh reads the whole village with building off and in inspection mode, and orders nothing', async () => {
    await using bot = await startBuilder();
    bot.plan([field(6, 'clayPit', 5)], MILLBROOK);
    // Inspection mode is set in addition to building being off, so the refresh must work without
    // either permission to build.
    bot.backEnd.foundation.inspectionMode.activate({ reason: 'operator-request' });
    await bot.run('build.snapshot.refresh', { villageId: MILLBROOK });
    const build = bot.build();
    expect(build.reconciledStateByVillageId[MILLBROOK]).toMatchObject({ complete: true, slots: { length: 40 } });
    expect(build.snapshotsByVillageId[MILLBROOK]).toMatchObject({
      buildQueueLimit: 2,
      partsSource: { mainBuildingSlots: 'build-refresh' },
    });
    // The queued task aims at level 5, and the refresh has filled in the level that the field has
    // now, 4.
    expect(build.queuePresentationByVillageId[MILLBROOK]?.groups).toMatchObject([{ currentLevel: 4 }]);
    // The village was read without opening the page of a single building.
    expect(buildingPages(bot)).toEqual([]);
    await expect(bot.run('build.snapshot.refresh', { villageId: '9' })).rejects.toThrow('village-not-found');
  });
});

test('is switched on from the dashboard, shares the stock and the net crop, and forgets a village that is lost', async () => {
  await using bot = await startBuilder();
  bot.plan([field(6, 'clayPit', 9)], STONEHILL);
  const screen = await bot.screen('dashboard');
  await screen.getByRole('switch', { name: /build/i }).click();
  await bot.until(() => bot.nextVisit(STONEHILL));
  await screen.getByText('Clay Pit → level 9').first().waitFor();
  await screen.close();
  // Waits for a net crop that is known and not 0, as either would count as not yet there.
  await bot.until(() => bot.status().liveStatus?.villages[STONEHILL]?.production.netCrop, { withinMs: 5 * MINUTE });

  const world = bot.world.state();
  await bot.run('build.snapshot.refresh', { villageId: MILLBROOK });
  expect(bot.status().liveStatus?.villages[MILLBROOK]?.resources.wood).toBeGreaterThan(0);
  world.villages = world.villages.filter(({ id }) => String(id) !== STONEHILL);
  const hasQueue = () => bot.files.list().some((name) => name.includes(STONEHILL));
  // Shows first that the files of the village exist; without this, the wait for their
  // disappearance could end at once and prove nothing.
  expect(hasQueue()).toBe(true);
  // Nothing tells the bot of the loss, so it has to notice on a reading of its own. The queue
  // files and the snapshot must both go.
  await bot.until(() => !hasQueue(), { withinMs: 8 * HOUR });
  expect(Object.keys(bot.build().snapshotsByVillageId)).not.toContain(STONEHILL);
});
