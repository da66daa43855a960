/*
 * Plays the military worker against the practice world, from the saved card to the orders that the
 * world received. Most amounts follow from a phalanx's 260 seconds and 130 clay, so each test sets
 * stock, queue length or crop floor to make one limit decide. Stock is written straight into the
 * world's village, often again on each poll, because production and spending would otherwise move
 * it. Later tests cover the stock shared with building, pauses after failed orders, dry runs, the
 * ways to a building and the timing of visits.
 */
import { randomUUID } from 'node:crypto';
import { expect, test } from 'vitest';
import { createBotBuildTaskStore } from '../src/modules/economy/store/botBuildTaskStore.ts';
import { approvalOf } from '../src/modules/economy/store/store.fixture.ts';
import { upgrade } from '../src/modules/economy/tasks/tasks.fixture.ts';
import { netProductionOf } from '../world/model/stock.ts';
import type { Amounts } from '../world/model/types.ts';
import { playAnotherWorld } from './rig/otherWorld.ts';
import { HOUR, MINUTE } from './rig/rig.ts';
import {
  BARRACKS,
  cardOf,
  GREAT_BARRACKS,
  MILLBROOK,
  OAKFORD,
  PHALANX_MS,
  type Setup,
  STABLE,
  setUp,
  startTrainer,
  switchMilitary,
  type Trainer,
  WORKSHOP,
} from './training.fixture.ts';

/**
 * Enough that time decides: the largest order here, 55 phalanxes, takes 7,150 clay.
 */
const RICH = 18_000;

/**
 * Writes into the live village object, so the next page the game serves already shows the amount.
 */
const stockAll = (bot: Trainer, amount: number) => {
  const stock: Amounts = [amount, amount, amount, amount];
  Object.assign(bot.village(), { stock });
};
/**
 * Drops what is still in training, so that the next order has the whole queue length to fill.
 */
const emptyQueues = (bot: Trainer) => Object.assign(bot.village(), { training: [] });
/** Holds the stock at an amount until the visit begins, after which a few seconds add little. */
const holdStock = (bot: Trainer, amount: number) => () =>
  bot.pageHolder()?.label !== 'MILITARY' && stockAll(bot, amount);

/** Its next level, 11, takes 2,595 wood. */
function planAcademy(bot: Trainer): void {
  // The approval and the import carry the same world and village. Two levels are planned so that a
  // next build remains once level 11 is ordered.
  const scope = { serverHost: bot.backEnd.foundation.getSelectedGameWorldUrl() ?? '', villageId: OAKFORD };
  createBotBuildTaskStore({ tasksRootDir: bot.files.path('state/build/tasks') }).importApprovedPlan({
    ...scope,
    approvalRecord: approvalOf([upgrade(19, 'academy', 11), upgrade(19, 'academy', 12)], scope),
    approvalEventId: randomUUID(),
    importedAt: new Date(bot.now()).toISOString(),
  });
}

test('the order is the most that time, stock, cap and crop floor allow, and shares split the stock', async () => {
  await using bot = await startTrainer();
  const screen = await bot.screen('military');
  // One round: empty queue, saved card, one worker cycle, worker off again. Ending with the switch
  // off matters, because the next round's click has to turn it on.
  const order = async (setup: Setup, stock = RICH) => {
    emptyQueues(bot);
    await setUp(screen, setup);
    await switchMilitary(screen, true);
    const orders = await bot.nextCycle(holdStock(bot, stock));
    await switchMilitary(screen, false);
    return orders;
  };

  // Index 3 is crop. It is read before the first order, and a floor 11 below it leaves room for 11
  // phalanxes.
  const netCrop = Math.floor(netProductionOf(bot.world.state(), bot.village())[3]);
  expect(await order({ cropThreshold: netCrop - 11, rows: { barracks: {} } })).toEqual([[BARRACKS, 11]]);
  // With nothing else set, time decides: 55 phalanxes take 14,300 s, and a 56th would pass four
  // hours (14,400 s).
  expect(await order({ rows: { barracks: {} } })).toEqual([[BARRACKS, 55]]);
  expect(await order({ rows: { barracks: { amountPerOrder: 9 } } })).toEqual([[BARRACKS, 9]]);
  // Three hours would hold 41, but 2,610 clay pays for 20 at 130 each.
  expect(await order({ rows: { barracks: { targetHours: 3 } } }, 2_610)).toEqual([[BARRACKS, 20]]);
  // 30 % of the clay go to the barracks; the stable has the wood that is left.
  expect(await order({ rows: { barracks: { share: 30 }, stable: { share: 70 } } }, 5_300)).toEqual([
    [BARRACKS, 12],
    [STABLE, 24],
  ]);
  // It has no quick link, and is found in the village centre.
  expect(await order({ rows: { greatBarracks: { targetHours: 1 } } })).toEqual([[GREAT_BARRACKS, 13]]);

  expect(bot.changes('order refused')).toEqual([]);
  // One press per order: five rounds gave one order and the round with shares gave two.
  expect(bot.trainPresses().map(({ trusted }) => trusted)).toEqual(Array(7).fill(true));
  expect((await bot.activity('unitsOrdered'))[0]?.params).toEqual({
    amount: 11,
    unit: 'Phalanx',
    building: 'barracks',
  });
  expect(JSON.stringify(await bot.commands.getDataHubSnapshot())).toContain('trainingQueue');
  // Saved once, although the worker went through six rounds.
  expect(bot.lines('tribe 3 saved from the units')).toHaveLength(1);
}, 240_000);

test('the price of the next build stays in stock, and where troops come first building waits for them', async () => {
  await using bot = await startTrainer();
  const screen = await bot.screen('military');
  planAcademy(bot);
  const built = () => bot.changes('construction ordered');
  await setUp(screen, { rows: { barracks: {} } });
  // Building must find nothing it can pay for, so that its first cycle ends with level 11 still
  // waiting and its price reserved.
  stockAll(bot, 0);
  await bot.run('build.toggle');
  await bot.until(() => bot.lines('BUILD worker cycle completed').length > 0);

  // Goods arrive while building sleeps; level 11 takes 1,890 clay.
  await bot.run('military.toggle');
  // The stock is held only until the first order. Refilling it afterwards would hide whether the
  // order really left the price of the build untouched.
  const stockUp = () => bot.orders().length === 0 && holdStock(bot, 5_405)();
  // Clay decides: 5,405 less the reserved 1,890 leaves 3,515, which pays for 27 at 130. Wood would
  // allow 28.
  expect(await bot.nextCycle(stockUp)).toEqual([[BARRACKS, 27]]);
  expect(bot.lines('Reserved for BUILD: 2595/1890/1065/470')).toHaveLength(1);
  // After 27 phalanxes 2,705 wood and 1,895 clay remain, just above the 2,595 and 1,890 that level
  // 11 takes.
  await bot.until(() => built().length > 0);
  expect(built()).toMatchObject([{ level: 11, cost: [2_595, 1_890, 1_065, 470] }]);

  await setUp(screen, { resourceMode: 'military', rows: { barracks: {} } });
  // Wait for building to say that it stands back before the stock is filled; otherwise level 12
  // could be ordered under the old setting.
  await bot.until(() => bot.lines('waits for the troops of barracks:19').length > 0);
  const ordersBefore = bot.orders().length;
  await bot.until(
    () => {
      stockAll(bot, RICH);
      return built().length > 1;
    },
    { withinMs: 6 * HOUR },
  );
  // The second build must come after the first order given since the change. If there was no such
  // order, infinity makes the comparison fail.
  expect(built()[1]?.at).toBeGreaterThan(bot.orders()[ordersBefore]?.at ?? Number.POSITIVE_INFINITY);
}, 240_000);

// Each row is one way to give up the reservation. The first gets a callback because it needs the
// test's own screen and setup; running build.toggle a second time switches building off.
test.each<[string, (bot: Trainer, firstTroops: () => Promise<unknown>) => Promise<unknown>]>([
  ['troops come first', (_, firstTroops) => firstTroops()],
  ['BUILD is off', (bot) => bot.run('build.toggle')],
  ['the build queue is cleared', (bot) => bot.commands.clearBotBuildQueue({ villageId: OAKFORD })],
])('once %s, troops are ordered from the stock that was kept for the next build', async (_, release) => {
  // Low fields keep production small, so the village does not simply grow into the price of the
  // academy while the test waits.
  const slowVillage = { fields: 3, orders: [], deliveries: [], offers: [] };
  await using bot = await startTrainer({ scenario: { incoming: [], villages: { [OAKFORD]: slowVillage } } });
  const screen = await bot.screen('military');
  // The floor lies far below zero so that crop is not what holds the order back.
  const setup: Setup = { cropThreshold: -2_000, rows: { barracks: {} } };
  planAcademy(bot);
  // Below the 2,595 wood of level 11: the build cannot start, and its reservation leaves no wood
  // for troops, hence the empty cycle below.
  stockAll(bot, 2_300);
  await setUp(screen, setup);
  await bot.run('build.toggle');
  await bot.until(() => bot.lines('BUILD worker cycle completed').length > 0);
  await bot.run('military.toggle');
  expect(await bot.nextCycle()).toEqual([]);

  await release(bot, () => setUp(screen, { ...setup, resourceMode: 'military' }));
  await bot.until(() => bot.orders().length > 0, { withinMs: 5 * MINUTE });
  // No build was ordered, so the troops were paid from the released stock and not from what a
  // finished order left over.
  expect(bot.changes('construction ordered')).toEqual([]);
});

test('over a day with enough resources a queue of one hour never runs empty or grows past it', async () => {
  await using bot = await startTrainer();
  const screen = await bot.screen('military');
  await setUp(screen, { rows: { barracks: { targetHours: 1 } } });
  await switchMilitary(screen, true);
  await screen.close();
  const end = bot.now() + 24 * HOUR;
  await bot.until(
    () => {
      stockAll(bot, RICH);
      return bot.now() > end;
    },
    { withinMs: 25 * HOUR, patienceMs: 400_000 },
  );

  // Replays the queue from the orders alone. Thirteen phalanxes ordered at 0 s end at 3,380 s; a
  // visit at 3,000 s finds 380 s left and may add 12, which end 3,500 s after that visit.
  let endsAt = bot.orders()[0]?.at ?? 0;
  for (const { at, count } of bot.orders()) {
    // An order later than the end of the one before would mean that the barracks stood idle.
    expect(endsAt).toBeGreaterThanOrEqual(at);
    endsAt += Number(count) * PHALANX_MS;
    expect(endsAt - at).toBeLessThanOrEqual(HOUR);
  }
  // The queue still runs when the day is over, so the orders did not stop early. Without a single
  // order endsAt stays 0 and this fails.
  expect(endsAt).toBeGreaterThan(end);
  expect(bot.lines('| skipped (')).toEqual([]);
}, 480_000);

test('orders that the game ignores end in a pause whose alert outlasts a restart, until the owner lifts it', async () => {
  await using bot = await startTrainer({ switches: { training: { order: 'ignored' } } });
  await setUp(await bot.screen('military'), { rows: { barracks: { targetHours: 1 } } });
  await bot.run('military.toggle');
  const PAUSE = [
    { kind: 'buildingPaused', villageName: 'Oakford', params: { building: 'barracks', reason: 'order-not-confirmed' } },
  ];
  await bot.until(async () => (await bot.alerts()).length > 0);
  // Two failed visits with four presses between them led to the pause.
  expect([await bot.alerts(), bot.trainPresses().length]).toMatchObject([PAUSE, 4]);

  // From here on the game would take an order, so an empty cycle after the restart can only come
  // from the pause that was kept.
  bot.world.switches.set({ training: { order: 'taken' } });
  await bot.restart({ afterMs: 2 * HOUR });
  await bot.run('military.toggle');
  expect([await bot.nextCycle(), await bot.alerts()]).toMatchObject([[], PAUSE]);

  const screen = await bot.screen('military');
  await expect
    .poll(() => cardOf(screen).field('state', 'barracks').innerText())
    .toContain('after 2 failed visits (order not confirmed)');
  // Saving the card with the barracks switched off lifts the pause and its alert; switching them
  // on again starts afresh.
  await setUp(screen, { rows: {} });
  expect(await bot.alerts()).toEqual([]);
  await setUp(screen, { rows: { barracks: { targetHours: 1 } } });
  await bot.until(() => bot.orders().length > 0, { withinMs: 10 * MINUTE });
});

test('another game world is not told of the pauses of the one before', async () => {
  const paused = { failedVisits: 2, pausedAt: '2026-01-01T00:00:00.000Z', pauseReason: 'order-not-confirmed' };
  // The key joins village id, building type and building number.
  const buildings = { [`${OAKFORD}|barracks|${BARRACKS}`]: paused };
  await using bot = await startTrainer({ files: { 'state/military/WORLD/buildings.json': { version: 1, buildings } } });
  await setUp(await bot.screen('military'), { rows: { barracks: { targetHours: 1 } } });
  await bot.run('military.toggle');
  // The alert has to be there first, or its absence in the other world would prove nothing.
  await bot.until(async () => (await bot.alerts()).length > 0);

  await playAnotherWorld(bot);
  expect(await bot.alerts()).toEqual([]);
});

test('in a slow game a dry run types and orders nothing; going live orders within minutes, and once', async () => {
  await using bot = await startTrainer({
    pagePace: 1,
    switches: { building: { page: 'slow' }, training: { order: 'slow' } },
  });
  const screen = await bot.screen('military');
  await setUp(screen, { mode: 'dry-run', rows: { barracks: { targetHours: 1 } } });
  await switchMilitary(screen, true);
  expect([await bot.nextCycle(), bot.trainPresses()]).toEqual([[], []]);
  // The dry run stops just before the press: the amount stays in the field, 13 because 3,600 s
  // hold 13 times 260 s.
  expect(await bot.tab.inputValue('input[name="t1"]')).toBe('13');

  await setUp(screen, { rows: { barracks: { targetHours: 1 } } });
  await bot.until(() => bot.lines('Order confirmed').length > 0, { withinMs: 10 * MINUTE });
  await bot.atRest();
  // The slow answer must not lead to a second press, so one order stands against exactly one
  // press.
  expect([bot.orders().map(({ count }) => count), bot.trainPresses().length, await bot.alerts()]).toEqual([
    [13],
    1,
    [],
  ]);
  await bot.until(() => bot.status().military.nextWake?.reason === 'visit');
  expect(bot.status().military.nextWake).toMatchObject({
    villageId: OAKFORD,
    buildingType: 'barracks',
    visitReason: 'queue',
  });
});

test('where the game locks its quick links, all train through the village centre', async () => {
  await using bot = await startTrainer({ switches: { frame: { quickLinks: 'lockedWithTooltip' } } });
  const screen = await bot.screen('military');
  bot.village().researched.push('t7');
  const hours = { targetHours: 12 };
  await setUp(screen, { rows: { barracks: hours, stable: hours, workshop: hours } });
  await switchMilitary(screen, true);
  // The stock is filled on every poll, also during the visit, because three buildings spend from
  // it within one cycle.
  const orders = await bot.nextCycle(() => stockAll(bot, RICH));
  expect(orders.map(([gid]) => gid)).toEqual([BARRACKS, STABLE, WORKSHOP]);
});

test('a second village trains without quick links or a stable, and a little early when the farm has just been there', async () => {
  await using bot = await startTrainer({
    switches: { frame: { quickLinks: 'none' }, training: { units: 'inBothLists' } },
  });
  const screen = await bot.screen('military');
  await setUp(screen, { rows: { barracks: { targetHours: 1 }, stable: {} } }, MILLBROOK);
  await switchMilitary(screen, true);
  await bot.nextCycle();
  expect(bot.orders()).toMatchObject([{ village: Number(MILLBROOK), gid: BARRACKS, unit: 't1' }]);
  expect(bot.lines('Stable | not built in this village (building-absent)')).toHaveLength(1);

  await bot.commands.setCombineVillageVisits(true);
  const wake = await bot.until(() => bot.status().military.nextWake);
  // Five minutes before the visit is due the farm reports that it has just left the village. The
  // joining line must come within one minute, so the visit is early and not merely on time.
  await bot.pass(wake.at - bot.now() - 5 * MINUTE);
  bot.backEnd.foundation.villageVisits.noteVisitEnded({ module: 'farm', villageId: MILLBROOK, at: bot.now() });
  await bot.until(() => bot.lines('Village visit: joins Millbrook').length > 0, { withinMs: MINUTE });
});

test('an owner who stays on the screen learns of the next visit, and keeps what he is typing', async () => {
  await using bot = await startTrainer();
  stockAll(bot, RICH);
  const screen = await bot.screen('military');
  const { field } = cardOf(screen);
  await setUp(screen, { rows: { barracks: { targetHours: 1 } } });
  await switchMilitary(screen, true);
  // Typed but not saved. The cycle that follows updates the card's state, and that must not
  // overwrite the field.
  await field('cropThreshold').fill('12');
  await bot.nextCycle();
  await expect.poll(() => field('state', 'barracks').innerText()).toContain('Next visit');
  expect(await field('cropThreshold').inputValue()).toBe('12');
});
