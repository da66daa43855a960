/*
 * Works the Build screen as its owner would, while a real bot runs against the practice world
 * behind it. openBuild starts that bot with building off and has the village read, so a test
 * begins with a fresh snapshot. Steps are then drafted, reviewed, approved and queued through the
 * buttons, and nothing is ordered in the game until the Build switch is turned on. The tests
 * compare three places: the text on the screen, the tasks of the bot, and the orders that the game
 * took.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { destroyBuilding } from '../world/model/construction.ts';
import type { Scenario } from '../world/scenario.ts';
import { type Builder, OAKFORD, startBuilder } from './building.fixture.ts';

const RICH = [30_000, 30_000, 30_000, 30_000] as const;
const PATIENCE = { timeout: 30_000 };

/** The Build screen of a bot that has not built yet, after the owner has had the village read. */
async function openBuild(village: NonNullable<Scenario['villages']>[string]) {
  // The village of the test is spread last, so it can replace the stock and the troops given here.
  const bot = await startBuilder({ villages: { [OAKFORD]: { stock: RICH, troops: { t1: 0, t3: 0 }, ...village } } });
  const screen = await bot.screen('build');
  await reload(bot, screen);
  // The page is added to the bot itself and not to a copy, so "await using" still finds how to
  // dispose of it.
  return Object.assign(bot, { page: screen });
}

async function reload(bot: Builder, screen: Page): Promise<void> {
  const readAt = () => bot.build().snapshotsByVillageId[OAKFORD]?.partsObservedAt.mainBuildingSlots;
  // The time of the last reading is noted before the click. Without it the poll could be content
  // with the old snapshot, and the test would go on with stale slots.
  const before = readAt();
  await screen.getByRole('button', { name: 'Reload snapshot' }).click();
  await expect.poll(readAt, PATIENCE).not.toBe(before);
  // The button is usable again once the screen has finished its reload; until then a later click
  // could meet a screen that is about to be redrawn.
  await screen.locator('#buildProposalRefreshSnapshotButton:enabled').waitFor();
  // A level bar fills once the back end has told what can be asked of the slots.
  await screen.locator('[data-slot-id="26"] .tl-bar-fill:not([style="width: 0%;"])').waitFor({ state: 'attached' });
}

/**
 * The name has to match exactly: "Approve" is also part of "Approve all", and Playwright refuses
 * to click when two buttons fit.
 */
const press = (screen: Page, name: string) => screen.getByRole('button', { name, exact: true }).click();
const openSlot = (screen: Page, slotId: number) => screen.locator(`.tl-slot-tile[data-slot-id="${slotId}"]`).click();
const untilReview = (screen: Page, text: string) =>
  screen.locator('#buildDirectStateBanner', { hasText: text }).waitFor();
const steps = (screen: Page) => screen.locator('#buildDirectRows .tl-plan-name').allTextContents();

/**
 * Returns when the banner tells that the plan is queued, so callers may look at the tasks right
 * away.
 */
async function approveAll(screen: Page): Promise<void> {
  await press(screen, 'Approve all');
  await untilReview(screen, 'In the BUILD Queue');
}

test('an upgrade and a new building are drafted, approved once the village is as reviewed, and built', async () => {
  await using bot = await openBuild({});
  const screen = bot.page;
  // As after training in a conquered Teuton village; this one is Gaul, as its wall tells.
  const account = { tribeId: 2, source: 'units', observedAt: null };
  // The file claims tribe 2 for the whole account. The Trapper chosen below is a building of the
  // Gauls, so the draft succeeds only if the village's own tribe goes before this entry.
  bot.files.write('config/accountTribes.json', { version: 1, worlds: { 'ts1.practice.travian.com': account } });

  await openSlot(screen, 29);
  await screen.locator('#buildDirectPanelLevelSelect').selectOption('3');
  await press(screen, 'Upgrade to the target level');
  await openSlot(screen, 27);
  expect(await screen.getByRole('button', { name: 'Marketplace', exact: true }).isDisabled()).toBe(true);
  await press(screen, 'Trapper');
  await screen.locator('#buildDirectChooserBuildButton').click();
  await screen.getByText('Plan steps: 2').waitFor();
  expect(await screen.locator('.tl-draft-text').allTextContents()).toEqual([
    "1. Hero's Mansion (slot 29): 1 → 3",
    '2. Trapper (slot 27): 0 → 1',
  ]);

  // Catapults strike between the review and the approval.
  destroyBuilding(bot.world.state(), bot.village(), 23, 4);
  // The reload brings the damaged building into the snapshot while the draft still rests on the
  // older review. The approval must then be refused as a whole: no task is made, and the button
  // stays disabled until the plan has been previewed again.
  await reload(bot, screen);
  await press(screen, 'Approve all');
  await untilReview(screen, 'The plan changed after your review');
  expect(bot.tasks()).toEqual([]);
  expect(await screen.getByRole('button', { name: 'Approve all' }).isDisabled()).toBe(true);

  await press(screen, 'Preview again');
  await approveAll(screen);
  await screen.locator('[data-slot-id="27"]', { hasText: 'Queued' }).waitFor();
  // Approval has put the steps into the queue, but building is still off, so the game has received
  // nothing.
  expect(bot.orders()).toEqual([]);

  await screen.getByRole('switch', { name: 'Build: OFF' }).click();
  await bot.untilDone();
  // Each level is an order of its own: the step from 1 to 3 gives 29:2 and 29:3, and the Trapper
  // follows as it does in the draft.
  expect(bot.orders()).toEqual(['29:2', '29:3', '27:1']);
  expect([...bot.changes('order refused'), ...bot.changes('gold spent')]).toEqual([]);
  await screen.locator('[data-slot-id="29"]', { hasText: 'Level 3' }).waitFor();
});

test('"upgrade all" takes every building to its maximum, and leaves the fields', async () => {
  // A null takes the building out of the default village, so these eight slots are empty.
  const gone = Object.fromEntries([19, 22, 23, 24, 29, 30, 39, 40].map((slot) => [slot, null]));
  const buildings = {
    20: ['warehouse', 20],
    21: ['granary', 20],
    26: ['mainBuilding', 20],
    28: ['cranny', 8],
    31: ['grainMill', 4],
  } as const;
  await using bot = await openBuild({ buildings: { ...gone, ...buildings } });
  const screen = bot.page;

  await press(screen, 'Upgrade all to max');
  await press(screen, 'Preview');
  await untilReview(screen, 'Ready to approve');
  expect(await steps(screen)).toEqual(['Cranny', 'Grain Mill']);
  // The counts add up to a whole village: 16 empty, 4 at their maximum and the 2 steps make the 22
  // slots of the centre, and the 18 fields are told separately.
  expect(await screen.locator('#buildDirectUpgradeAllExcluded p').allTextContents()).toEqual([
    'Resource fields, not included: 18',
    'Empty slots: 16',
    'Already at their maximum: 4',
  ]);
  await press(screen, 'Approve');
  await untilReview(screen, 'Approved');
  // Here approval and queueing are two presses. "Approve" alone leaves the queue empty, unlike
  // "Approve all", after which the tasks are already there.
  expect(bot.tasks()).toEqual([]);
  await press(screen, 'Add to BUILD Queue');
  await screen.getByText('Tasks added to the BUILD Queue: 2').waitFor();

  await screen.getByRole('switch', { name: 'Build: OFF' }).click();
  await bot.untilDone();
  // Sorted as text, which puts 28:10 before 28:9. The Cranny goes from 8 to 10 in two orders and
  // the Grain Mill from 4 to 5 in one; which of the two buildings comes first is left open.
  expect(bot.orders().sort()).toEqual(['28:10', '28:9', '31:5']);
});

test('"all fields to 4" keeps the fields level, and "to 5" is accepted after it', async () => {
  const fields = [3, 3, 2, 3, 3, 3, 3, 3, 3, 3, 3, 3, 3, 3, 3, 3, 2, 3];
  await using bot = await openBuild({ fields });
  const screen = bot.page;
  const askAllFields = async (level: number) => {
    await screen.locator('#buildDirectGroupSelect').selectOption('all');
    await screen.locator('#buildDirectGroupTarget').selectOption(String(level));
    await press(screen, 'Add to draft');
    await approveAll(screen);
  };

  await askAllFields(4);
  // Asked while the first task is still queued and the fields stand at 2 and 3, so the screen has
  // to reckon with the levels that the queue will bring.
  await askAllFields(5);
  expect(bot.tasks().map(({ action }) => action)).toMatchObject([
    { group: 'all', targetLevel: 4 },
    { group: 'all', targetLevel: 5 },
  ]);

  await screen.getByRole('switch', { name: 'Build: OFF' }).click();
  // Bringing sixteen fields from 3 to 4 and two from 2 to 4 takes 16 + 4 = 20 orders. The 21st is
  // therefore the first one that belongs to the second task.
  await bot.until(() => bot.orders().length > 20, { withinMs: 24 * 3_600_000 });
  const levels = [...fields];
  // Replays the orders on a copy of the starting levels and notes the gap between the highest and
  // lowest field after each. Slots count from 1, hence the index minus 1. Raising a field to 4
  // while another is still at 2 would give a gap of 2 and fail below.
  const spreads = bot.changes('construction ordered').map(({ slot, level }) => {
    levels[Number(slot) - 1] = Number(level);
    return Math.max(...levels) - Math.min(...levels);
  });
  expect(Math.max(...spreads)).toBe(1);
  // After 21 or more orders no field is left below 4, and the second task has begun.
  expect([Math.min(...levels), Math.max(...levels)]).toEqual([4, 5]);
});
