/*
 * Plays the builder against a simulated game and checks when gold is spent to finish construction
 * orders, and that each spending is counted. Tasks are planned and marked, a visit runs, and
 * `standing` then tells what became of the gold finish in the village. The game's own record of
 * charges serves as the truth against which `books` holds the bot's ledger and journal. The cases
 * cover a crash at the press, rules and faulty dialogs that forbid it, and a game that finishes
 * late.
 */
import { expect, test } from 'vitest';
import type { ConcreteBuildAction } from '../src/game/catalog/concreteBuildAction.ts';
import { field } from '../src/modules/economy/tasks/tasks.fixture.ts';
import type { StatePatch } from '../world/switches.ts';
import { type Builder, OAKFORD, startBuilder } from './building.fixture.ts';
import { MINUTE } from './rig/rig.ts';

const LEDGER = 'config/buildGoldSpend.json';
const SETTINGS = { enabled: true, dailyCapGold: 50, reserveGold: 20, secondEntryWaitMinutes: 30 };
/**
 * Fields stand at level 8, so the level 9 tasks below are the next step for each, and the full
 * stock pays for them.
 */
const RICH = {
  villages: { [OAKFORD]: { fields: Array(18).fill(8), stock: [30_000, 30_000, 30_000, 30_000] as const } },
};
const CLAY_PITS = [5, 6, 16, 18].map((slotId) => field(slotId, 'clayPit', 9));
const WOODCUTTERS = [1, 3].map((slotId) => field(slotId, 'woodcutter', 9));

const confirmPresses = (bot: Builder) => bot.presses().filter(({ element }) => element === 'button.gold.use');
const standing = (bot: Builder) => bot.build().goldFinishByVillageId[OAKFORD];

async function planMarked(bot: Builder, actions: readonly ConcreteBuildAction[]): Promise<void> {
  for (const taskId of bot.plan(actions)) {
    await bot.commands.setBotBuildTaskFinishWithGold({ villageId: OAKFORD, taskId, finishWithGold: true });
  }
}

/**
 * Brings together three separate counts: what the game charged, the bot's total for today, and the
 * journal's share for building. A village without a journal counts as 0 with no entries.
 */
async function books(bot: Builder) {
  const { spentToday, goldJournal } = await bot.commands.getBuildGoldSettings();
  const village = goldJournal?.villages[OAKFORD];
  return {
    world: bot.changes('gold spent').reduce((sum, { gold }) => sum + Number(gold), 0),
    ledger: spentToday,
    journal: village?.todayGoldByModule.build ?? 0,
    entries: village?.recent.map(({ outcome, reason }) => `${outcome}: ${reason}`) ?? [],
  };
}

// Six orders make three pairs at 2 gold each. The cap of 4 pays for 5 with 6 and 16 with 18; the
// pair 1 and 3 is still ordered but has to build at normal speed.
test('a cap of 4, set on the screen, is spent exactly, also when the bot dies at the press', async () => {
  await using bot = await startBuilder(RICH);
  const goldBefore = bot.world.state().player.gold;
  await planMarked(bot, [...CLAY_PITS, ...WOODCUTTERS]);
  let screen = await bot.screen('build');
  await screen.locator('#buildGoldEnabled').check();
  // A fraction must be refused with a message before the valid 4 is saved.
  await screen.locator('#buildGoldDailyCap').fill('4.5');
  await screen.locator('#buildGoldSave').click();
  expect(await screen.locator('#buildGoldError').textContent()).toBe(
    'Daily BUILD cap: a whole number from 0 to 10000.',
  );
  await screen.locator('#buildGoldDailyCap').fill('4');
  await screen.locator('#buildGoldSave').click();
  await screen.getByText('Spent today: 0 / 4').waitFor();

  // Kills the bot once the game has charged but before the bot can record how the press ended: the
  // gold is gone, the outcome unproven.
  const killed = bot.killAt((line) => line.kind === 'change' && line.change === 'gold spent');
  await bot.run('build.toggle');
  await killed;
  await bot.restart();
  await bot.buildOnce();
  await bot.until(() => standing(bot)?.reason === 'daily-cap');
  // A further restart shows that the reached cap is known from the file and not just from memory.
  await bot.restart();
  await bot.buildOnce();

  expect(standing(bot)?.reason).toBe('daily-cap');
  // Entries run from newest to oldest, so the press cut off by the crash comes second. Its 2 gold
  // count all the same: 2 + 2 = 4 in all three counts.
  expect(await books(bot)).toEqual({
    world: 4,
    ledger: 4,
    journal: 4,
    entries: ['finished: queue-finished', 'outcome-not-proven: press-failed-after-charge'],
  });
  expect(bot.files.read(LEDGER)).toMatchObject({ spentGold: 4 });
  expect(goldBefore - bot.world.state().player.gold).toBe(4);
  expect(bot.orders()).toEqual(['5:9', '6:9', '16:9', '18:9', '1:9', '3:9']);
  expect(
    bot
      .tasks()
      .map(({ lifecycle }) => lifecycle.status)
      .slice(0, 4),
  ).toEqual(CLAY_PITS.map(() => 'completed'));
  // Only the second press is reported as finished; the interrupted one cost gold too but has no
  // proven result.
  expect(await bot.activity('goldFinished')).toMatchObject([{ params: { gold: 2, orders: 2 } }]);

  screen = await bot.screen('build');
  await screen.getByText('Spent today: 4 / 4').waitFor();
  expect(await screen.locator('#buildGoldVillageStatus').textContent()).toBe('Gold: daily BUILD cap reached');
  expect(await screen.locator('#buildGoldJournalList li').first().textContent()).toMatch(
    /BUILD · Clay Pit level 9, Clay Pit level 9 · 2 gold · finished$/,
  );
});

test('nothing is spent against a rule or on a faulty dialog, and a single order waits for a second', async () => {
  await using bot = await startBuilder(RICH);
  // Starts from SETTINGS on each call, so a value changed for one step, such as the reserve,
  // returns to its default at the next save.
  const save = (changes: object) => bot.commands.setBuildGoldSettings({ ...SETTINGS, ...changes });
  const visit = async () => {
    await bot.buildOnce();
    // A press that was tried carries its own reason; when a rule stops the visit earlier, the
    // reason is on the standing itself.
    return standing(bot)?.press?.reason ?? standing(bot)?.reason;
  };
  // With no wait for a second order, a single one may be finished at once, so the later refusals
  // aren't hidden behind 'second-entry-wait'.
  await save({ secondEntryWaitMinutes: 0 });
  const [taskId = ''] = bot.plan(CLAY_PITS.slice(0, 1));
  expect(await visit()).toBe('no-marked-entry');

  // Leaves 1 gold above the reserve, too little for the price of 2.
  await save({ secondEntryWaitMinutes: 0, reserveGold: bot.world.state().player.gold - 1 });
  await bot.commands.setBotBuildTaskFinishWithGold({ villageId: OAKFORD, taskId, finishWithGold: true });
  expect(await visit()).toBe('reserve');

  // A ledger cut off in the middle can't be read, and an unknown total must block spending instead
  // of counting as 0.
  bot.files.write(LEDGER, '{"dayKey":');
  await save({ secondEntryWaitMinutes: 0 });
  expect(await visit()).toBe('spent-today-unknown');
  // The 50 would fill the cap, but they belong to a past day and no longer count. The visit
  // therefore gets as far as writing the ledger, and that failure alone prevents the press.
  bot.files.write(LEDGER, { dayKey: '2020-01-01', spentGold: 50 });
  bot.refuseWrites(/buildGoldSpend/);
  expect(await visit()).toBe('ledger-write-failed');
  bot.refuseWrites(null);

  const faults: [StatePatch['queue'], string][] = [
    [{ finishButton: 'missing' }, 'finish-now-button-missing'],
    [{ finishButton: 'disabled' }, 'finish-now-button-missing'],
    [{ finishDialog: 'price3' }, 'dialog-price-mismatch'],
    [{ finishDialog: 'otherOrders' }, 'dialog-orders-mismatch'],
    [{ finishDialog: 'twoNumbers' }, 'dialog-orders-unreadable'],
    [{ finishDialog: 'extraSection' }, 'dialog-unfamiliar-section'],
    [{ finishDialog: 'twice' }, 'dialog-not-unique'],
    [{ finishDialog: 'noUse' }, 'dialog-use-button-missing'],
    [{ finishDialog: 'useDisabled' }, 'dialog-use-button-missing'],
    [{ finishDialog: 'absent' }, 'dialog-missing'],
  ];
  for (const [fault, reason] of faults) {
    // Resets button and dialog to normal before applying the fault, so that no case inherits the
    // one before it.
    bot.world.switches.set({ queue: { finishButton: 'shown', finishDialog: 'right', ...fault } });
    // Counts the dialogs after the visit: a refused one must be closed again, not left over the
    // page.
    const met = { fault, reason: await visit(), dialogs: await bot.tab.locator('.dialogOverlay').count() };
    expect(met).toEqual({ fault, reason, dialogs: 0 });
  }
  bot.world.switches.set({ queue: { finishDialog: 'right' } });

  const setVillage = (enabled: boolean) => bot.commands.updateVillageMilitarySettings(OAKFORD, { enabled });
  // Switches the village off as soon as the button that opens the dialog is pressed. The visit
  // must notice this before it confirms, so the settings have to be checked again while the dialog
  // is open.
  const stopWatching = bot.world.ledger.onEntry((line) => {
    if (line.kind === 'press' && line.element.includes('gold')) void setVillage(false);
  });
  expect(await visit()).toBe('disabled');
  stopWatching();
  await setVillage(true);
  expect(confirmPresses(bot)).toEqual([]);
  expect(await books(bot)).toMatchObject({ world: 0, ledger: 0, journal: 0 });

  // Another task may still follow, once it can be paid.
  bot.village().stock = [0, 0, 0, 0];
  bot.plan(WOODCUTTERS.slice(0, 1));
  const orderedAt = bot.changes('construction ordered')[0]?.at ?? 0;
  // Counted from the order, not from now. If that was 3.2 minutes ago, the wait becomes 4 + 5 = 9
  // minutes, so it is still running at the next visit.
  const waitMinutes = Math.ceil((bot.now() - orderedAt) / MINUTE) + 5;
  await save({ secondEntryWaitMinutes: waitMinutes });
  expect(await visit()).toBe('second-entry-wait');
  await bot.until(() => standing(bot)?.press);
  const waitedMs = (bot.changes('gold spent')[0]?.at ?? 0) - orderedAt;
  expect(waitedMs / MINUTE).toBeGreaterThan(waitMinutes - 1);
  // One order costs the same 2 gold that paid for two in the first test, which is why waiting for
  // a second can pay off.
  expect(standing(bot)?.press).toMatchObject({ outcome: 'done', price: 2 });
  expect(await books(bot)).toMatchObject({ world: 2, ledger: 2, journal: 2 });
  expect(await bot.alerts()).toEqual([]);
});

test('a game that is slow to finish gets one press, which is counted', async () => {
  await using bot = await startBuilder(RICH, { pagePace: 1 });
  // The game takes the press but charges and finishes later than the bot waits for it.
  bot.world.switches.set({ queue: { use: 'slow' } });
  await bot.commands.setBuildGoldSettings(SETTINGS);
  await planMarked(bot, CLAY_PITS.slice(0, 2));
  await bot.buildOnce();
  expect(standing(bot)?.press).toMatchObject({ outcome: 'unknown', reason: 'queue-not-finished-in-time' });

  // Visits again while the outcome is unknown; the first press may still take effect, so a second
  // one could pay twice.
  await bot.buildOnce();
  await expect.poll(() => bot.changes('gold spent').length, { timeout: 30_000 }).toBe(1);
  await bot.untilDone();
  expect(confirmPresses(bot)).toHaveLength(1);
  // The late charge of 2 is matched by the bot's own counts, although it never saw the press
  // succeed.
  expect(await books(bot)).toMatchObject({ world: 2, ledger: 2, journal: 2 });
  expect(await bot.activity('goldFinishUnproven')).toHaveLength(1);
});
