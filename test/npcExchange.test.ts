/*
 * Tests the exchange of resources for gold with a whole bot in a practice world, where an exchange
 * costs 3 gold. The bot is started with a known stock in Oakford and gets helpers to run an
 * exchange, wait for an automatic check or interfere while it types. The tests then compare three
 * accounts: the gold the world took, the amount the bot counts for the day, and its journal. These
 * differ where a press stays unproven, because the bot counts the gold before it knows the
 * outcome.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { upgrade } from '../src/modules/economy/tasks/tasks.fixture.ts';
import type { GoldSpendJournalEntry } from '../src/modules/gold/journalEntry.ts';
import type { NpcSettings } from '../src/modules/npcExchange/settings/npcSettingsFields.ts';
import type { LedgerEntry } from '../world/ledger.ts';
import type { Amounts } from '../world/model/types.ts';
import type { Scenario } from '../world/scenario.ts';
import { MILLBROOK, OAKFORD, startBuilder } from './building.fixture.ts';
import { HOUR, MINUTE, seldomScans, startBot } from './rig/rig.ts';

const LEDGER = 'config/npcGoldSpend.json';
/** Of Oakford's warehouse, and of its granary. */
const CAPACITY = 31_300;
/**
 * 0.8 * 31,300 = 25,040 crop. The usual stock of 26,000 lies above it, and DUE_AT - 200 = 24,840
 * lies below.
 */
const DUE_AT = 0.8 * CAPACITY;

const isRedeem = (entry: LedgerEntry) => entry.kind === 'press' && entry.element.includes('npc_market_button');
const isTyping = (entry: LedgerEntry) => entry.kind === 'hand' && entry.under === 'dialog';

async function startTrader(settings: Partial<NpcSettings> = {}, stock: Amounts = [1_000, 2_000, 3_000, 26_000]) {
  // Without orders, deliveries, offers or anything incoming, none of these can shift the stock
  // that the tests reckon with.
  const scenario: Scenario = {
    incoming: [],
    villages: { [OAKFORD]: { stock, orders: [], deliveries: [], offers: [] } },
  };
  // The settings of a test come last and win, so a test can replace the smart schedule with a
  // timer.
  const files = { 'config/npc.json': { scheduleMode: 'smart', ...settings } };
  const bot = await startBot({ scenario, files, tune: seldomScans, pagePace: 20 });
  await bot.atRest();
  const auto = () => bot.status().npcExchange.automatic;
  const lastRun = () => bot.status().npcExchange.manual.lastResult;
  // Changes the world alone. The page the bot has open keeps its old numbers until a page is
  // loaded again.
  const setStock = (amounts: Amounts) => Object.assign(bot.world.state().villages[0] ?? {}, { stock: amounts });

  return Object.assign(bot, {
    auto,
    setStock,
    goldSpent: () => bot.changes('gold spent').map(({ gold }) => gold),
    // Counted apart from the gold, because a press that the game ignores leaves a press and no
    // gold spent.
    redeemPresses: () => bot.world.ledger.entries().filter(isRedeem).length,
    isDialogOpen: () => bot.tab.locator('#npc').isVisible(),
    stock: () => bot.world.state().villages[0]?.stock ?? [],
    journal: () =>
      bot.files
        .read<{ entries: GoldSpendJournalEntry[] }>('config/goldSpendJournal.json')
        ?.entries.map(({ outcome, gold }) => `${outcome} ${gold}`),
    async exchange() {
      // The confirmation is given in advance. Without it the command answers that one is required
      // and runs nothing.
      await bot.run('npcExchange.run-now', { confirmed: true });
      return lastRun();
    },
    /** Waits for the next automatic check and answers how it ended. */
    async nextCheck() {
      // Noted before waiting, so that a check which had already ended is not taken for the next
      // one. The automatic must be on, or the wait runs out.
      const before = auto().lastCompletedAt;
      await bot.until(() => auto().lastCompletedAt !== before, { withinMs: 200 * MINUTE });
      return auto().lastStatus;
    },
    /** The game's own stock bar counts on by itself; the practice world's needs a new page. */
    async showStock(amounts?: Amounts, view = 'dorf1') {
      // The stock has to be set before the page is loaded, or the page would still show the old
      // amounts.
      if (amounts) setStock(amounts);
      await bot.withPage(() => bot.tab.goto(`${bot.world.worldUrl.replace(/\/$/, '')}/${view}.php`));
    },
    /** Does something as soon as the first key falls in the dialog. */
    whileTyping(act: () => unknown) {
      const stopWatching = bot.world.ledger.onEntry((entry) => {
        if (!isTyping(entry)) return;
        // Stops watching before it acts, so the action runs once and entries that it causes itself
        // cannot start it again.
        stopWatching();
        act();
      });
    },
  });
}

test('from its screen: a run asks first, and then buys the saved distribution in the capital, once', async () => {
  await using bot = await startTrader();
  const screen = await bot.screen('npcExchange');
  await screen.fill('#npcRatioLumber', '0');
  expect(await screen.isDisabled('#npcSettingsSave')).toBe(true);
  expect(await screen.getAttribute('#npcRatioLumber', 'aria-invalid')).toBe('true');
  // 20.000 is marked as no valid number, while 0 is accepted here. For the share of lumber above,
  // 0 is an error that also blocks the save.
  for (const [typed, isMarked] of [
    ['20.000', 'true'],
    ['0', null],
  ] as const) {
    await screen.fill('#npcSettingMinimumCrop', typed);
    expect(await screen.getAttribute('#npcSettingMinimumCrop', 'aria-invalid')).toBe(isMarked);
  }
  await screen.click('#npcDistributionModeExact');
  // Only three amounts are typed, and crop gets the rest: of 1,000 + 2,000 + 3,000 + 26,000 =
  // 32,000, these take 24,000 and leave 8,000. Hence the thousands 9, 8, 7 and 8 after the
  // exchange.
  for (const [id, amount] of Object.entries({ Lumber: 9_000, Clay: 8_000, Iron: 7_000 })) {
    await screen.fill(`#npcExact${id}`, String(amount));
  }
  await screen.click('#npcSettingsSave');
  await screen.getByText('Settings saved successfully.').waitFor();
  await bot.withPage(async () => {
    // The bot's page is left on another village, so the run has to find its own way to Oakford,
    // where the gold must be spent.
    await bot.tab.click(`.villageList [data-did="${MILLBROOK}"] a`);
    await bot.tab.waitForSelector(`.villageList .active[data-did="${MILLBROOK}"]`);
  });

  const presses = bot.presses().length;
  await screen.click('#npcPageRunNow');
  await screen.getByText('There is no daily gold limit.').waitFor();
  await screen.getByRole('button', { name: 'Cancel' }).click();
  // Cancelling the question must leave the game untouched, so the number of presses stays the
  // same.
  expect(bot.presses()).toHaveLength(presses);

  await screen.click('#npcPageRunNow');
  await screen.getByRole('button', { name: 'Run once' }).click();
  await screen.locator('#npcPageBudgetUsed', { hasText: '3 / ∞' }).waitFor();
  await screen.locator('#npcPageLastManualRun', { hasText: 'Exchanged' }).waitFor();
  expect(bot.changes('gold spent')).toMatchObject([{ village: Number(OAKFORD), gold: 3 }]);
  expect(bot.redeemPresses()).toBe(1);
  // What grew while it typed is on top.
  expect(bot.stock().map((amount) => Math.floor(amount / 1_000))).toEqual([9, 8, 7, 8]);
  // The fill is that from before the exchange: 26,000 of 31,300 is 83 percent. Afterwards it would
  // be about 26.
  expect(await bot.activity('exchangeDone')).toMatchObject([{ villageName: 'Oakford', params: { cropFill: 83 } }]);
  expect(bot.journal()).toEqual(['exchanged 3']);

  // A manual run must not switch the automatic on. That takes a press of its own, and a
  // confirmation too.
  expect(bot.auto().autoEnabled).toBe(false);
  await screen.click('#npcPageAutoToggle');
  await screen.getByRole('button', { name: 'Switch on' }).click();
  await screen.locator('#npcPageScheduleReason', { hasText: 'Smart' }).waitFor();
});

test('where a building takes nine seconds to open, its quick link leads there all the same', async () => {
  await using bot = await startTrader();
  await bot.tab.route('**/build.php?*', async (route) => {
    await sleep(9_000);
    // Only delays the page. The request then goes on to the world, so the bot gets the real
    // building after nine seconds.
    await route.fallback();
  });
  await bot.exchange();
  expect(bot.goldSpent()).toEqual([3]);
  // Exactly one line: the slow link must not be given up for a second way in.
  expect(bot.log.filter((line) => line.includes('NPC | Opened via'))).toEqual([
    expect.stringContaining('sidebar quick link'),
  ]);
});

test('below the threshold a check spends nothing and plans for the crop; above it, it exchanges once', async () => {
  await using bot = await startTrader(
    { scheduleMode: 'timer', checkIntervalMinMinutes: 1, checkIntervalMaxMinutes: 2 },
    [1_000, 2_000, 3_000, DUE_AT - 200],
  );
  await bot.run('npcExchange.auto.toggle');
  expect(await bot.nextCheck()).toBe('skipped-below-threshold');
  await bot.commands.setNpcSettings({ scheduleMode: 'smart' });
  await bot.until(() => bot.auto().nextCheckReason === 'forecast');
  const { forecastAt, nextCheckAt } = bot.auto();
  expect(Math.abs(Number(nextCheckAt) - Number(forecastAt))).toBeLessThanOrEqual(MINUTE);
  // Switched off so that no check acts on the way. The stock at the forecast time then shows how
  // good the forecast was, to within 60 crop.
  await bot.run('npcExchange.auto.toggle');
  await bot.pass(Number(forecastAt) - bot.now());
  expect(Math.abs((bot.stock()[3] ?? 0) - DUE_AT)).toBeLessThan(60);
  expect(bot.goldSpent()).toEqual([]);

  await bot.pass(5 * MINUTE);
  const due: Amounts = [1_000, 2_000, 3_000, 26_000];
  await bot.showStock(due);
  // The owner spends the crop in a browser of his own, which the bot's open page does not show.
  bot.setStock([9_000, 9_000, 9_000, 500]);
  await bot.run('npcExchange.auto.toggle');
  // The open page still shows 26,000 crop while the world has 500. The check must end on the real
  // amount, without gold and without a dialog left open.
  expect(await bot.nextCheck()).toBe('skipped-below-threshold');
  expect([bot.goldSpent(), await bot.isDialogOpen()]).toEqual([[], false]);

  const { player, villages } = bot.world.state();
  const [capital] = villages;
  // A copy, because the troops are replaced twice below and have to be put back later.
  const troops = { ...capital?.troops };
  // With Plus, the statistics are visited, and the fields on the way back.
  player.plus = false;
  Object.assign(capital ?? {}, { troops: { ...troops, t1: 1_690 } });
  await bot.showStock(due);
  expect(await bot.nextCheck()).toBe('failed');
  // The status says only that the check failed. The step tells that it was refused for the crop it
  // would leave, and not for some other error.
  expect(bot.auto().lastResult?.step).toBe('leaves-too-little-crop');
  expect([bot.goldSpent(), await bot.isDialogOpen()]).toEqual([[], false]);

  // Nobody else opens the fields, where the crop balance stands.
  await bot.run('npcExchange.auto.toggle');
  await bot.pass(2.5 * HOUR);
  bot.world.switches.set({ village: { production: 'missing' } });
  await bot.showStock(due, 'dorf2');
  await bot.run('npcExchange.auto.toggle');
  // The page shows no production now, and what was read of the crop balance is hours old. The
  // check must still end without spending.
  expect(await bot.nextCheck()).toBe('failed');
  expect(bot.auto().lastResult?.step).toBe('leaves-too-little-crop');
  expect(bot.goldSpent()).toEqual([]);

  // Where the market would bring it again, a share that is eaten within hours is too little as well.
  await bot.commands.setMarketSettings({ enabled: true, mode: 'live' });
  // Even shares of 32,000 would leave 8,000 crop. With 3,000 of t1 to feed that is refused,
  // although the market is switched on.
  await bot.commands.setNpcSettings({ ratioWeights: { lumber: 1, clay: 1, iron: 1, crop: 1 } });
  Object.assign(capital ?? {}, { troops: { ...troops, t1: 3_000 } });
  bot.world.switches.set({ village: { production: 'shown' } });
  await bot.showStock(due, 'dorf2');
  expect(await bot.nextCheck()).toBe('failed');
  expect(bot.auto().lastResult?.step).toBe('leaves-too-little-crop');
  expect(bot.goldSpent()).toEqual([]);

  await bot.commands.setMarketSettings({ enabled: false });
  Object.assign(capital ?? {}, { troops });
  // Shared evenly, the crop would stay where it is due again.
  await bot.showStock([25_000, 25_000, 25_000, 27_000]);
  // The sum is 102,000, and a quarter of it is 25,500. That is still above 25,040, so the exchange
  // would cost gold and leave the crop due as before.
  expect(await bot.nextCheck()).toBe('nothing-to-exchange');
  expect([bot.goldSpent(), await bot.isDialogOpen()]).toEqual([[], false]);
  const { gold } = player;
  // One less than the price of 3, so the game disables its button, and the bot must notice that
  // before it presses.
  player.gold = 2;
  await bot.showStock(due);
  expect(await bot.nextCheck()).toBe('failed');
  expect(bot.auto().lastResult).toMatchObject({ step: 'verify', failedCheck: 'redeem-button-disabled' });
  player.gold = gold;
  await bot.showStock(due);
  expect(await bot.nextCheck()).toBe('executed');
  await bot.pass(30 * MINUTE);
  // Checks go on for another half hour, but the crop is now less than half the threshold, so there
  // is no second exchange.
  expect(bot.goldSpent()).toEqual([3]);
  expect(bot.stock()[3]).toBeLessThan(DUE_AT / 2);

  bot.refuseWrites(/./);
  // The automatic is on at this point, so the toggle switches it off. The setting cannot be
  // written and the command reports a failure, yet Off still takes effect.
  expect(await bot.commands.executeCommand('npcExchange.auto.toggle')).toMatchObject({ reason: 'command-failed' });
  expect(bot.auto().autoEnabled).toBe(false);
});

test('at the threshold even a small exchange runs, and a limit of 5 allows no second one', async () => {
  // The sum is 97,540, a quarter of it 24,385. Only 1,155 crop has to move to get below 25,040,
  // and the exchange must run even for that.
  const stock: Amounts = [24_000, 24_000, 24_000, DUE_AT + 500];
  const evenly = { ratioWeights: { lumber: 1, clay: 1, iron: 1, crop: 1 } };
  await using bot = await startTrader({ dailyMaxSpendGold: 5, ...evenly }, stock);
  await bot.run('npcExchange.auto.toggle');
  expect(await bot.nextCheck()).toBe('executed');
  await bot.showStock(stock);
  // With 3 spent, another 3 would make 6 and pass the limit of 5.
  expect(await bot.nextCheck()).toBe('daily-limit-reached');

  for (const spentToday of [3, null]) {
    await bot.kill();
    // Written while the bot is dead, so it cannot write over it. The cut-off text is no valid
    // JSON, so the amount spent is unknown, and unknown must be treated as a limit reached.
    if (spentToday === null) bot.files.write(LEDGER, '{"dayKey": "20');
    bot.setStock(stock);
    await bot.restart();
    await bot.until(() => bot.auto().lastStatus);
    expect(bot.auto()).toMatchObject({ lastStatus: 'daily-limit-reached', spentToday });
  }
  expect(await bot.commands.executeCommand('npcExchange.run-now')).toMatchObject({
    reason: 'confirmation-required',
    decision: { reason: 'ledger-unreadable' },
  });
  // Counted over all restarts: one press and one payment, whatever became of the ledger in
  // between.
  expect([bot.goldSpent(), bot.redeemPresses()]).toEqual([[3], 1]);
  expect(await bot.isDialogOpen()).toBe(false);
  expect((await bot.activity('exchangeSkipped')).at(-1)?.params).toEqual({ reason: 'ledgerUnreadable', gold: 3 });
});

test('whatever is wrong before the press costs no gold and leaves no dialog; an ignored press stays counted', async () => {
  await using bot = await startTrader();
  const { switches } = bot.world;
  // Every failure before the press has to leave the same picture: the step that stopped it, a
  // closed dialog, no press and nothing counted for the day.
  async function expectNoGold(step: string) {
    expect(await bot.exchange()).toMatchObject({ step, redeemed: false, dialogClosed: true });
    expect([await bot.isDialogOpen(), bot.redeemPresses(), bot.auto().spentToday]).toEqual([false, 0, 0]);
  }

  switches.set({ exchange: { dialog: 'otherVillage' } });
  await expectNoGold('dialog-village-mismatch');
  // A state stays until it is changed, so the dialog is put right here. Otherwise the run would
  // stop at the wrong village again.
  switches.set({ exchange: { dialog: 'right', amounts: 'clamped' } });
  await expectNoGold('apply-target-failed');
  switches.set({ exchange: { amounts: 'free' } });
  // The gold is written down before the press. If that fails the press must not happen, or the
  // gold would be spent without being counted.
  bot.refuseWrites(/npcGoldSpend/);
  await expectNoGold('ledger-write-failed');
  bot.refuseWrites(null);
  bot.backEnd.foundation.config.npcExchange.mode = 'confirm-dry-run';
  // A dry run goes through the checks and stops as verified, just short of the press.
  await expectNoGold('verified');
  bot.backEnd.foundation.config.npcExchange.mode = 'live';

  await bot.commands.setNpcSettings({ ratioWeights: { lumber: 1, clay: 1, iron: 1, crop: 1 } });
  // With every store full, even shares give 31,300 each, which is what is there already.
  await bot.showStock([CAPACITY, CAPACITY, CAPACITY, CAPACITY]);
  await expectNoGold('nothing-to-exchange');

  await bot.showStock([1_000, 2_000, 3_000, 26_000]);
  switches.set({ exchange: { redeem: 'ignored' } });
  const screen = await bot.screen();
  await screen.click('#dashNpcRunNow');
  await screen.getByRole('button', { name: 'Run once' }).click();
  await screen.locator('#commandError', { hasText: 'Gold may have been spent' }).waitFor();
  const unproven = { step: 'redeem-confirmation-unknown', success: false, goldCharged: 3 };
  expect(bot.status().npcExchange.manual.lastResult).toMatchObject(unproven);
  // One press was made and 3 is counted, though the world took nothing. The bot cannot tell this
  // from a payment, so the amount stays counted against the day.
  expect([bot.redeemPresses(), bot.auto().spentToday, bot.goldSpent()]).toEqual([1, 3, []]);
  expect(await bot.activity('exchangeDone')).toEqual([]);
  expect(bot.journal()).toEqual(['outcome-not-proven 3']);
});

test('Off, other shares, “Stop all” or Stop while it types cost nothing, and a crash at the press leaves the gold counted', async () => {
  await using bot = await startTrader();
  // Set up before the automatic is switched on, so the first key is not missed. The second toggle
  // then switches it off again in the middle of the typing.
  bot.whileTyping(() => bot.run('npcExchange.auto.toggle'));
  await bot.run('npcExchange.auto.toggle');
  expect(await bot.nextCheck()).toBe('disabled');

  const otherShares = { ratioWeights: { lumber: 1, clay: 1, iron: 1, crop: 1 } };
  for (const change of [() => bot.commands.setNpcSettings(otherShares), () => bot.run('automation.stop-all')]) {
    bot.whileTyping(change);
    expect(await bot.exchange()).toMatchObject({ step: 'not-allowed', goldCharged: 0 });
  }
  // The page is held, so the run has to wait for its turn and is cancelled while waiting. Its
  // promise is returned inside an object, because returned bare it would be awaited before the
  // page is released.
  const waiting = await bot.withPage(async () => {
    const answer = bot.commands.executeCommand('npcExchange.run-now', { confirmed: true });
    await bot.run('automation.stop-all');
    return { answer };
  });
  expect(await waiting.answer).toMatchObject({ success: false, reason: 'cancelled' });

  let stopping: unknown;
  bot.whileTyping(() => {
    // The promise is only kept here and awaited later, once the interrupted exchange has given its
    // answer.
    stopping = bot.commands.stopBot();
  });
  expect(await bot.exchange()).toMatchObject({ step: 'not-allowed', goldCharged: 0 });
  await bot.until(Promise.resolve(stopping));
  expect([bot.redeemPresses(), bot.auto().spentToday, bot.auto().running]).toEqual([0, 0, false]);

  await bot.start();
  await bot.atRest();
  // Killed the moment the world takes the gold, before the bot can record a result. The count of 3
  // after the restart must therefore come from what was written before the press.
  const killed = bot.killAt((entry) => entry.kind === 'change' && entry.change === 'gold spent');
  // Not awaited, because the bot is killed before it can finish the command.
  void bot.commands.executeCommand('npcExchange.run-now', { confirmed: true });
  await killed;
  await bot.restart({ stopped: true });
  expect([bot.goldSpent(), bot.auto().spentToday]).toEqual([[3], 3]);
  // Four runs were stopped while typing: by Off, by other shares, by Stop all and by Stop. The run
  // cancelled while it waited for the page leaves no entry.
  expect(bot.journal()).toEqual([...Array(4).fill('not-spent 0'), 'outcome-not-proven 3']);
});

test('a building that waited for resources is ordered right after the exchange that brought them', async () => {
  await using bot = await startBuilder({ villages: { [OAKFORD]: { stock: [0, 0, 0, 30_000] } } });
  // Even shares turn 30,000 crop into 7,500 of each resource.
  await bot.commands.setNpcSettings({ ratioWeights: { lumber: 1, clay: 1, iron: 1, crop: 1 } });
  bot.plan([upgrade(20, 'warehouse', 16)]);
  await bot.buildOnce();
  await bot.untilAsleep();
  // The builder would sleep for more than 20 minutes. An order within 6 minutes of the exchange
  // therefore shows that the exchange woke it, and not its own timer.
  expect(Number(bot.build().nextWake?.at) - bot.now()).toBeGreaterThan(20 * MINUTE);

  await bot.run('npcExchange.run-now', { confirmed: true });
  await bot.until(() => bot.orders().length > 0, { withinMs: 6 * MINUTE });
});
