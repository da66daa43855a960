/*
 * Checks scouting from the order to the marching troops, with a running bot in a practice world.
 * Orders enter through the screen or through `scout`, the bot works through its queue, and `fates`
 * waits until nothing is active and tells how each item ended. That is then held against the
 * world's ledger: presses on Confirm and troops that really set out. The tests put obstacles
 * before and after Confirm, because before it a doubt must stop the order, while after it the
 * order may only be called sent if that is proven.
 */
import { expect, test } from 'vitest';
import type { ScoutMission } from '../src/modules/farm/scout/scoutQueue.ts';
import { type Resident, residentsOf } from '../world/census.ts';
import { HILLFORT, OAKFORD, startScouting } from './farmScouting.fixture.ts';
import { type Bot, MINUTE, SECOND } from './rig/rig.ts';

const MILLBROOK = 20_002;
const MILL_END = 20_942;
const OLD_FORD = 20_943;
const LOWMOOR = 20_945;
const BOTH: ScoutMission[] = ['resources', 'defense'];

/**
 * Gives null when the order is accepted, otherwise the code of the refusal. An accepted order can
 * still fail later, which only `fates` shows.
 */
const scout = async (bot: Bot, targetVid: number, missions: ScoutMission[] = ['resources'], count = 1) =>
  (await bot.commands.enqueueFarmScout({ targetVid, missions, count, sourceVillageId: String(OAKFORD) })).code;

const queueOf = async (bot: Bot) => (await bot.commands.getFarmScoutStatus()).snapshot.queue;

const confirms = (bot: Bot) => bot.presses().filter(({ element }) => element.includes('confirmSendTroops'));

/** Acts as the game answers Send: after the checks ahead of that, and before Confirm. */
function atNextConfirmPage(bot: Bot, act: () => void): void {
  const stopWatching = bot.world.ledger.onEntry((line) => {
    // Only the request that carries a number of `t3` counts; others leave the watch in place.
    if (line.kind !== 'request' || !line.form['troop[t3]']) return;
    // Stops before acting, so `act` runs once even if it causes further requests.
    stopWatching();
    // Lets the ledger finish with this entry first, instead of changing the world from within its
    // listener.
    queueMicrotask(act);
  });
}

async function fates(bot: Bot): Promise<string[]> {
  await bot.until(async () => (await queueOf(bot)).activeCount === 0);
  // Finished items stay in the list, so a test with several orders has to pick its own, by
  // `at(-1)` or `slice`.
  return (await queueOf(bot)).items.map(({ status, reason }) => reason ?? status);
}

test('from the screen, both missions are two raids of only the asked scouts, the pause apart', async () => {
  await using road = await startScouting();
  const { bot, plane } = road;
  const opened: string[] = [];
  // `push` returns the new length, so this notes the address and answers true.
  bot.desktop.openInBrowser = async (url) => opened.push(url) > 0;
  const screen = await bot.screen('farm');
  await screen.getByRole('tab', { name: 'Candidates' }).click();
  await screen.getByText('Scout queue: 0 of 10').waitFor();
  // Raises the shortest pause above the longest, which is refused. With the longest at 120 as
  // well, the pause is fixed at 120 seconds.
  await screen.locator('#farmScoutPauseMin').fill('120');
  await screen.locator('#farmScoutSettingsSave').click();
  await screen.getByText('The shortest pause may not exceed the longest').waitFor();
  await screen.locator('#farmScoutPauseMax').fill('120');
  await screen.locator('#farmScoutSettingsSave').click();
  await screen.locator('#farmScoutSettingsStatus', { hasText: 'Saved' }).waitFor();

  await screen.locator('#farmCandidatesMeasureFrom').selectOption({ label: 'Oakford (-12|7)' });
  // From Oakford (-12|7) to Hillfort (-14|-3) it is 2 across and 10 down, and the root of 104 is
  // about 10.2.
  const wynn = screen.locator('tr.tl-candidate', { hasText: 'Wynn' }).filter({ hasText: '10.2from Oakford' });
  await wynn.getByRole('button', { name: 'Show villages' }).click();
  await screen.getByLabel('Scout mission').selectOption('both');
  await screen.getByLabel('Scouts per village').fill('2');
  const hillfort = screen.locator(`tr[data-vid="${HILLFORT}"]`);
  await hillfort.getByRole('button', { name: 'Open in browser' }).click();
  await hillfort.getByRole('button', { name: 'Scout' }).click();
  await hillfort.getByText('Defences and troops: queued').waitFor();
  await hillfort.getByRole('button', { name: 'Scout' }).click();
  await hillfort.getByText('Already in the queue').waitFor();

  // One press with `both` makes two items, and the second press has added none.
  expect(await fates(bot)).toEqual(['sent', 'sent']);
  await hillfort.getByText('Defences and troops: sent').waitFor();
  const raids = bot.changes('troops set out').filter(({ kind }) => kind !== 'return');
  const raid = { kind: 'raid', village: OAKFORD, to: { x: -14, y: -3 }, troops: { t3: 2 } };
  expect(raids.map(({ kind, village, to, troops }) => ({ kind, village, to, troops }))).toEqual([raid, raid]);
  const told = { villageId: String(OAKFORD), params: { count: 2, x: -14, y: -3 } };
  expect(await bot.activity('scoutsSent')).toMatchObject([told, told]);
  // The pause alone takes 120 seconds; the upper bound of 4 minutes leaves room for the work
  // around it.
  const apartMs = (raids[1]?.at ?? 0) - (raids[0]?.at ?? 0);
  expect([apartMs > 120 * SECOND, apartMs < 4 * MINUTE]).toEqual([true, true]);
  const missions = bot.world.ledger.of('request').flatMap(({ form }) => form['troops[0][scoutTarget]'] ?? []);
  expect([missions, opened]).toEqual([['1', '2'], [`${bot.world.worldUrl}/karte.php?x=-14&y=-3`]]);

  // Before the bot has played again, and with nobody to ask, the rows are there.
  const { rows } = (await bot.commands.getFarmInactiveFinder({})).view;
  // Only this one question fails. Equal rows after the restart therefore come from what the bot
  // had kept, although the finder reports `unreachable`.
  plane.fault('down', { method: 'getWorldInactivePlayers' });
  await bot.restart({ stopped: true });
  await bot.until(async () => (await bot.commands.getFarmInactiveFinder({})).data.state === 'unreachable');
  expect((await bot.commands.getFarmInactiveFinder({})).view.rows).toEqual(rows);
  plane.mend();
  await bot.restart({ stopped: true });
  await bot.until(async () => (await bot.commands.getFarmInactiveFinder({})).data.state === 'ok');
  expect(plane.worlds.askedWith.at(-1)).toMatch(/^".+"$/);
});

test('nobody leaves without proof of form and page, and what is not proven to have left is not called sent', async () => {
  await using road = await startScouting();
  const { bot } = road;
  const { switches } = bot.world;
  const tryOnce = async (count = 1) => {
    // Null means the order got into the queue, so the reason returned below comes from carrying it
    // out.
    expect(await scout(bot, HILLFORT, ['defense'], count)).toBeNull();
    return (await fates(bot)).at(-1);
  };

  expect(await scout(bot, MILLBROOK)).toBe('scout-target-own-village');
  // 50 scouts are at home, so 51 is one too many. The order is accepted and fails only when its
  // turn comes.
  expect(await tryOnce(51)).toBe('scout-not-enough-scouts');
  switches.set({ rallyPoint: { sendForm: 'prefilled' } });
  expect(await tryOnce()).toBe('scout-form-mismatch');
  // Clears the previous obstacle while setting the next, so each attempt fails for one reason.
  switches.set({ rallyPoint: { sendForm: 'empty', confirmedTroops: 'extra' } });
  expect(await tryOnce()).toBe('scout-confirm-mismatch');
  expect(confirms(bot)).toEqual([]);

  switches.set({ rallyPoint: { confirmedTroops: 'asEntered', confirming: 'ignored' } });
  expect(await tryOnce()).toBe('scout-confirm-result-unknown');
  switches.set({ rallyPoint: { confirming: 'quick' } });
  // The session is lost once Send has been answered, so the checks before that pass and it is
  // Confirm that meets the loss.
  atNextConfirmPage(bot, () => switches.set({ login: { session: 'lost' } }, { pages: 1 }));
  expect(await tryOnce()).toBe('scout-confirm-result-unknown');
  // One Confirm for each of the two unknown results: neither was pressed again, and no troops
  // left.
  expect([confirms(bot).length, bot.changes('troops set out')]).toEqual([2, []]);
});

test('no Confirm in inspection, after a stop with five queued, or on the data of an earlier round', async () => {
  await using road = await startScouting();
  const { bot, plane } = road;
  const { inspectionMode } = bot.backEnd.foundation;

  await scout(bot, HILLFORT, BOTH);
  // Both orders were accepted before this, and they still have to end without a Confirm.
  inspectionMode.activate({ reason: 'operator-request' });
  expect(await scout(bot, MILL_END)).toBe('inspection-mode-active');
  expect(await fates(bot)).toEqual(Array(2).fill('inspection-mode-active'));
  inspectionMode.deactivate();

  for (const vid of [HILLFORT, MILL_END, OLD_FORD]) await scout(bot, vid, BOTH);
  await scout(bot, LOWMOOR);
  // Three villages with two missions and one with a single mission make 7 orders. At 6 active the
  // first is done, and the second is the next to reach its confirm page.
  await bot.until(async () => (await queueOf(bot)).activeCount === 6);
  // The stop falls between Send and Confirm of the second order, with five more waiting. `until`
  // goes on only when the stop command itself has finished.
  await bot.until(new Promise((resolve) => atNextConfirmPage(bot, () => resolve(bot.commands.stopBot()))));
  expect((await queueOf(bot)).activeCount).toBe(0);
  // The first two entries belong to the inspection part. Of the 7 others one was sent, and the
  // order under way ends like the five that waited: 1 + 6.
  expect((await fates(bot)).slice(2)).toEqual(['sent', ...Array(6).fill('scout-bot-stopped')]);
  expect(await scout(bot, HILLFORT)).toBe('scout-bot-not-running');

  const moved = ({ villages, ...player }: Resident) => ({
    ...player,
    villages: villages.map((village) => ({ ...village, x: village.x + 1 })),
  });
  // Shifts every village by one field before the bot starts again, so the census no longer fits
  // the world it plays in.
  plane.worlds.residents.set(new URL(bot.world.worldUrl).hostname, () => residentsOf(bot.world.state()).map(moved));
  await bot.start();
  await bot.until(async () => (await bot.commands.getFarmInactiveFinder({})).view.state === 'world-mismatch');
  // Hillfort was accepted in the earlier round; its data from then must not be used for a new
  // order.
  expect(await scout(bot, HILLFORT)).toBe('scout-target-unknown');
  // Leaves time for anything still pending to show itself. The totals cover the whole test, and
  // the single Confirm is that of the one order sent.
  await bot.pass(2 * MINUTE);
  expect([confirms(bot).length, bot.changes('troops set out').length]).toEqual([1, 1]);
});
