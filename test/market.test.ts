/*
 * Plays whole market cycles of the bot against a simulated game world: crop for a starving
 * village, goods for a stalled build task, and the cases in which nothing may be sent. A test
 * shapes the scenario, starts the bot with the market off, and switches it on through setMarket or
 * the market screen. What the bot believes is read from its journal, status and log, and what
 * really happened from the world's deliveries, presses and changes. Those are compared after until
 * or pass has moved the clock, so anything that must precede a cycle, such as a journal file or a
 * page view, has to be set up before setMarket.
 */
import { expect, test } from 'vitest';
import { upgrade } from '../src/modules/economy/tasks/tasks.fixture.ts';
import { readScenario } from '../world/scenario.ts';
import { MILLBROOK, OAKFORD, STONEHILL } from './building.fixture.ts';
import { startMarket, type Trader } from './market.fixture.ts';
import { HOUR, MINUTE } from './rig/rig.ts';

/** Oakford eats 1,200 crop an hour more than it grows, and has enough for four hours. */
const STARVING = readScenario(new URL('../world/scenarios/starving.json', import.meta.url));
/**
 * Spread first into a patch, so that a key written after it wins, as mode does in the dry-run
 * case.
 */
const LIVE = { enabled: true, mode: 'live' };

/**
 * The merge goes one level deep: a village given here replaces the whole STARVING village of that
 * id, so a test that changes just the stock has to spread the old village back in. The villages
 * key is written last and would override one inside more.
 */
const starvingWith = (villages: object, more: object = {}) => ({
  ...STARVING,
  ...more,
  villages: { ...STARVING.villages, ...villages },
});
/**
 * The starting point is taken when the call is made, so a line logged earlier does not count. That
 * lets the same kind of refusal be awaited again, but a call made after the line was logged would
 * wait for another one.
 */
const untilLogged = (bot: Trader, text: string, from = bot.log.length) =>
  bot.until(() => bot.log.slice(from).some((line) => line.includes(text)));
/**
 * The journal comes oldest first, so findLast gives the newest entry of that status. While there
 * is none the result is undefined, which keeps until waiting.
 */
const lastEntry = async (bot: Trader, status: string) =>
  (await bot.journal()).findLast((entry) => entry.status === status);

test('a starving village is fed by the nearer donor, one delivery at a time, also across a restart', async () => {
  // Both donors hold the same stock, but the farther one has the bigger marketplace. The nearer
  // one has to win on distance even though its four merchants can take just 4,000 crop, 1,000
  // each.
  const farther = { buildings: { 21: ['granary', 15], 25: ['marketplace', 10] }, stock: [900, 900, 900, 28_000] };
  const nearer = { ...farther, buildings: { ...farther.buildings, 25: ['marketplace', 4] } };
  const oakford = { ...STARVING.villages?.[OAKFORD], stock: [900, 900, 900, 2_400] };
  const villages = { [STONEHILL]: farther, [MILLBROOK]: nearer, [OAKFORD]: oakford };
  await using bot = await startMarket(starvingWith(villages));
  // 2,400 crop at a loss of 1,200 an hour lasts two hours. The moment is fixed here, before any
  // waiting moves the clock.
  const cropEndsAt = bot.now() + 2 * HOUR;
  // Only the receiver is in the live status at the start, so the donors are not known from there
  // when the market is switched on.
  expect(Object.keys(bot.status().liveStatus?.villages ?? {})).toEqual([OAKFORD]);

  const screen = await bot.screen('market');
  await screen.getByLabel('Send crop for').fill('7');
  await screen.getByLabel('Oakford: May give').uncheck();
  await screen.locator('#marketSettingsSave').click();
  await screen.getByText('The market settings were saved.').waitFor();
  await screen.getByRole('switch', { name: 'Automatic transfers' }).click();
  await bot.until(() => bot.status().market?.nextWake);
  expect(bot.status().market?.plannedSends).toMatchObject([{ receiverVillageId: OAKFORD, reason: 'starvation' }]);
  await bot.until(() => lastEntry(bot, 'would-send'));
  // The dry run has to reach the full decision, donor and load included, and still leave the world
  // untouched: no delivery and no press on the send button.
  expect(await bot.journal()).toMatchObject([{ donorId: MILLBROOK, resources: { crop: 4_000 }, merchants: 4 }]);
  expect([bot.deliveries(), bot.sendPresses()]).toEqual([[], []]);

  await screen.locator('#marketModeSelect').selectOption('live');
  await screen.getByRole('button', { name: 'Switch to LIVE' }).click();
  // The entry is kept because its id ties the journal to the active delivery checked below.
  const sent = await bot.until(() => lastEntry(bot, 'sent'));
  expect(bot.deliveries()).toMatchObject([{ village: 20002, to: { x: -12, y: 7 }, amounts: [0, 0, 0, 4_000] }]);
  expect((await bot.market()).activeDeliveries).toMatchObject([{ id: sent.id, receiverVillageId: OAKFORD }]);
  expect(await bot.activity('merchantsSent')).toMatchObject([{ params: { from: 'Millbrook', to: 'Oakford' } }]);
  await bot.screen('market');
  await screen.locator('.market-delivery', { hasText: /Sent.*Millbrook → Oakford.*Crop 4 000/ }).waitFor();
  expect(await screen.locator('.market-journal-row .tl-badge').allTextContents()).toContain('Would send');

  // From here on the bot has to know about the first delivery from what it stored. If it forgot,
  // it would send a second one while the first is still travelling.
  await bot.restart();
  await bot.atRest();
  await bot.lookAt(OAKFORD);
  await untilLogged(bot, '[delivery-in-transit]');
  await bot.until(() => bot.deliveries().length === 2);
  const [arrival] = bot.changes('goods arrived');
  expect(arrival?.at).toBeLessThan(cropEndsAt);
  // The second delivery may leave only once the first has landed and ten more minutes have gone
  // by. A missing arrival turns into Infinity, which no time exceeds, so the check fails instead
  // of passing by accident.
  expect(bot.deliveries()[1]?.at).toBeGreaterThan((arrival?.at ?? Infinity) + 10 * MINUTE);
  expect(bot.changes('troops starved')).toEqual([]);
});

/** What left earlier, as the journal has it. */
const underWay = (to: string, resources: object, hours: number) => ({
  status: 'sent',
  donorId: MILLBROOK,
  receiverId: to,
  resources: { wood: 0, clay: 0, iron: 0, crop: 0, ...resources },
  durationSec: hours * 3_600,
  arrivalInMs: hours * HOUR,
});
const RAIDERS = {
  on: 20001,
  from: { x: -3, y: 12 },
  kind: 'raid',
  troops: { t1: 60 },
  travelsSeconds: 40 * 60,
} as const;

// In comes, 'crop' means that goods arrive and no hunger message is sent. Any other value is a
// piece of the one Telegram message that has to come instead. Goods four hours away do not count
// as help, because the crop is gone long before.
test.each([
  { and: 'with wood on its way', earlier: underWay(OAKFORD, { wood: 5_000 }, 4), comes: 'crop' },
  { and: 'with crop that comes too late', earlier: underWay(OAKFORD, { crop: 5_000 }, 4), comes: 'crop' },
  { and: 'raided every hour', incoming: [{ ...RAIDERS, everySeconds: 3_600 }], comes: 'crop' },
  {
    and: 'beside a donor at rest',
    earlier: { ...underWay(STONEHILL, {}, 0), restsForMs: 2 * HOUR },
    comes: 'немає донора',
  },
  { and: 'in a dry run', mode: 'dry-run', comes: 'зерно не встигає' },
])('hungry $and: before its crop ends comes $comes', async ({ earlier, incoming = [], mode = 'live', comes }) => {
  // 900 crop at a loss of 1,200 an hour lasts 45 minutes. The test lets 40 pass, so the help or
  // the message must come while about 100 crop is left.
  const oakford = { ...STARVING.villages?.[OAKFORD], stock: [900, 900, 900, 900] };
  await using bot = await startMarket(starvingWith({ [OAKFORD]: oakford }, { incoming }));
  await using telegram = await bot.listenToTelegram();
  if (earlier) {
    // The relative times are split off and turned into moments on the bot's own clock, since the
    // stored entry holds absolute ones. Without restsForMs the donor is free at once; with two
    // hours it rests past the end of the crop.
    const { arrivalInMs, restsForMs = 0, ...entry } = { restsForMs: 0, ...earlier };
    const times = { arrivalAtMs: bot.now() + arrivalInMs, donorNextAllowedAt: bot.now() + restsForMs };
    bot.files.write('state/market/WORLD/journal.json', { version: 1, entries: [{ ...entry, ...times }] });
  }
  await bot.lookAt(OAKFORD);
  await bot.setMarket({ ...LIVE, mode });
  await bot.pass(40 * MINUTE);

  const hasCrop = bot.changes('goods arrived').length > 0;
  const told = telegram.messages().filter(({ text }) => text.includes('голод'));
  // Comparing whole arrays also fixes the number of messages: none when crop arrived, exactly one
  // otherwise.
  expect([hasCrop, ...told.map(({ text }) => text)]).toEqual(
    comes === 'crop' ? [true] : [false, expect.stringContaining(comes)],
  );
  expect(bot.changes('troops starved')).toEqual([]);
});

test('a page left open on the receiver since before the delivery landed earns it no second one', async () => {
  await using bot = await startMarket(STARVING);
  // An alert at five hours lies above the four hours of crop in the scenario, so the shortage is
  // acted on at once.
  await bot.setMarket({ ...LIVE, starvationAlertHours: 5, villages: { [STONEHILL]: { give: false } } });
  await bot.until(() => lastEntry(bot, 'sent'));
  // This has to happen between the send and the landing. The page then keeps showing the stock
  // from before the delivery, and a bot that believed it would send again.
  await bot.lookAt(OAKFORD);
  await bot.pass(30 * MINUTE);
  expect([bot.changes('goods arrived').length, bot.deliveries().length]).toEqual([1, 1]);
});

test('a build task that is short of resources is supplied, waits for the delivery and is built', async () => {
  await using bot = await startMarket({ villages: { [STONEHILL]: { stock: [0, 0, 0, 800] } } });
  const [taskId] = bot.plan([upgrade(20, 'warehouse', 4)], STONEHILL);
  // Building is tried before the market is on, so that the task is already held up by its shortage
  // when the first cycle looks for needs.
  await bot.buildOnce();
  await bot.setMarket(LIVE);
  const sent = await bot.until(() => lastEntry(bot, 'sent'));
  expect(sent).toMatchObject({ reason: 'build-shortage', taskId, donorId: OAKFORD, receiverId: STONEHILL });
  await bot.until(() => bot.nextVisit(STONEHILL)?.nextVisitReason === 'market-delivery', { withinMs: MINUTE });

  // A visit made too early must leave the task waiting for this very delivery, not start another
  // one or drop the task.
  await bot.buildOnce();
  expect(bot.tasks(STONEHILL)[0]?.lifecycle.reason).toMatchObject({
    code: 'market-delivery-in-transit',
    details: { deliveryId: sent.id },
  });
  await bot.until(() => bot.orders(STONEHILL).length > 0, { withinMs: 15 * MINUTE });
  expect([bot.orders(STONEHILL), bot.deliveries().length]).toEqual([['20:4'], 1]);
});

// With 25 minutes of travel the goods would land some 55 minutes before the first attack and some
// 85 before the second. The limit for sending lies between the two.
test.each([
  { minutes: 80, status: 'refused', code: 'incoming-attack', presses: 0 },
  { minutes: 110, status: 'sent', code: undefined, presses: 1 },
])(
  'goods for a building 25 minutes away and an attack in $minutes: $status',
  async ({ minutes, status, code, presses }) => {
    const attack = { ...RAIDERS, travelsSeconds: minutes * 60 };
    const villages = { [OAKFORD]: { stock: [0, 0, 0, 9_000] as const }, [MILLBROOK]: { x: -12, y: 27 } };
    await using bot = await startMarket({ villages, incoming: [attack] });
    bot.plan([upgrade(23, 'stable', 6)]);
    await bot.buildOnce();
    // Equal bounds take the chance out of the delay: the need is acted on after one minute.
    await bot.setMarket({ ...LIVE, needDelayMinMinutes: 1, needDelayMaxMinutes: 1 });
    // A plan is awaited rather than a journal status, because the two cases end in different ones.
    await bot.until(async () => (await bot.market()).lastPlans.length > 0);
    expect((await bot.journal()).map((entry) => [entry.status, entry.code])).toEqual([[status, code]]);
    expect([bot.sendPresses().length, bot.deliveries().length]).toEqual([presses, presses]);
    expect(bot.log).toContain('🏪 MARKET | No Marketplace in Stonehill; skipped as a donor.');
  },
);

test('a form that is not right is not pressed, and a press that the game ignores is never repeated', async () => {
  await using bot = await startMarket(STARVING);
  await using telegram = await bot.listenToTelegram();
  const { switches } = bot.world;
  // The world is changed only between cycles, so that no cycle meets two kinds of form. After the
  // pause the receiver is viewed again to give the bot fresh crop figures.
  const afterPause = async (sendResources: NonNullable<Parameters<typeof switches.set>[0]['sendResources']>) => {
    await bot.until(() => !bot.status().market?.running);
    switches.set({ sendResources });
    await bot.pass(25 * MINUTE);
    await bot.lookAt(OAKFORD);
  };

  switches.set({
    sendResources: { deliveries: 'two', drawing: 'halfFirst' },
    frame: { quickLinks: 'lockedWithAddress' },
  });
  await bot.setMarket({ ...LIVE, villages: { [STONEHILL]: { give: false } } });
  await untilLogged(bot, 'refused: deliveries-not-1x.');
  await afterPause({ deliveries: 'one', drawing: 'soon', target: 'otherPlayer' });
  await untilLogged(bot, 'refused: target-player-mismatch.');
  await afterPause({ target: 'found', send: 'ignored' });
  // A send has to be written down before the button is pressed. With the journal refused, the
  // cycle must stop short of the press.
  bot.refuseWrites(/market.*journal/);
  await untilLogged(bot, 'refused: journal-write-failed.');
  expect(bot.sendPresses()).toEqual([]);

  bot.refuseWrites(null);
  await untilLogged(bot, 'UNVERIFIED (no-new-outgoing-row)');
  // The game would now accept a send, yet the unverified one still blocks this receiver: the goods
  // may have left after all, and a repeat could send them twice.
  await afterPause({ send: 'works' });
  await untilLogged(bot, 'Cycle summary');
  await bot.pass(HOUR);
  expect(bot.log.findLast((line) => line.includes('Donors:'))).toContain(
    'an earlier send to this village is unverified',
  );
  expect([bot.sendPresses().length, bot.deliveries().length]).toEqual([1, 0]);
  expect(telegram.messages().filter(({ text }) => text.includes('відправку не підтверджено'))).toHaveLength(1);
});
