/*
 * Tries the rig together with the bot in it: skipped time, a killed life and the next one, two
 * devices side by side, and what the browser keeps. The tests drive a bot through its screen,
 * commands and page, then compare the world's record of presses, changes and requests with the
 * bot's files and status. `await using` ends each bot even when a check fails.
 */
import { expect, test } from 'vitest';
import { asGamePage } from '../src/utils/gamePage.ts';
import { DAY, HOUR, loadBot, MINUTE, seldomScans, startBot } from './rig/rig.ts';

const scenario = { incoming: [], farmland: { lists: 1, rows: 3 } };
const RAIDED = 'state/farm/recentlySentTargets.json';

test('a day of farming passes in skipped time', { timeout: 10 * MINUTE }, async () => {
  const farm = { farmEnabled: true, sendAllEnabled: true, intervalMinMinutes: 120, intervalMaxMinutes: 130 };
  await using bot = await startBot({
    scenario,
    files: { 'config/farm.json': farm },
    pagePace: 20,
    tune: seldomScans,
  });
  const begunAt = bot.now();
  await bot.pass(DAY);

  const starts = bot.presses().filter(({ element }) => element === 'button.startFarmList');
  // Pairs each press with the one before it: presses at 0, 125 and 250 minutes give gaps of 125
  // and 125.
  const gaps = starts.slice(1).map(({ at }, nth) => at - (starts[nth]?.at ?? 0));
  expect(bot.world.state().now - begunAt).toBeGreaterThanOrEqual(DAY);
  // At 130 minutes at most between rounds a day has room for about eleven, so eight leaves slack
  // for slow ones.
  expect(starts.length).toBeGreaterThanOrEqual(8);
  expect(Math.min(...gaps)).toBeGreaterThanOrEqual(2 * HOUR);
  // One press sends several rows of the list, so departures must outnumber presses.
  expect(bot.changes('troops set out').length).toBeGreaterThan(starts.length);
  expect(bot.presses().filter(({ trusted, under }) => !trusted || under)).toEqual([]);
  expect(await bot.alerts()).toEqual([]);
  expect(bot.status().bot).toEqual({ state: 'running', lastError: null });
});

test('a bot that is killed at a press writes nothing more, and its next life goes on from the folder', async () => {
  await using bot = await startBot({ scenario, pagePace: 20, tune: seldomScans });
  await (await bot.screen('farm')).getByRole('switch', { name: 'FARM: OFF' }).click();
  await bot.killAt((line) => line.kind === 'change' && line.change === 'troops set out');
  const lines = bot.world.ledger.of('request').length;
  await bot.pass(10 * MINUTE);
  expect(bot.world.ledger.of('request')).toHaveLength(lines);
  // The kill came before the bot noted whom it had raided, so the next life finds no trace of that
  // round.
  expect(bot.files.read(RAIDED)).toBeNull();

  await bot.restart();
  await bot.until(() => bot.files.read(RAIDED));
  // Two rounds of three rows: the one cut short, and the one the next life sends for want of a
  // note.
  expect(bot.changes('troops set out')).toHaveLength(6);
  const screen = await bot.screen('farm');
  await expect.poll(() => screen.locator('#farmPageCountdown').innerText()).toMatch(/^[345]:\d\d$/);
});

test('two devices share the date and nothing else, and a full disk is felt', async () => {
  await using one = await loadBot();
  await using other = await loadBot({ beside: one });
  other.refuseWrites(/farm\.json/);
  expect(await one.commands.setFarmSettings({ farmListCount: 2 })).toMatchObject({ success: true });
  expect(await other.commands.setFarmSettings({ farmListCount: 3 })).toMatchObject({ success: false });
  expect(other.files.read('config/farm.json')).toBeNull();
  await one.pass(HOUR);
  // `Date.now()` is the test's own clock, which skips nothing. The hour passed on one device must
  // show on the other, give or take a minute.
  expect(other.status().generatedAt - Date.now()).toBeGreaterThan(HOUR - MINUTE);
});

test('no handle outlives the hold that asked for it, and a hold takes nobody else’s', async () => {
  await using bot = await startBot({ scenario, tune: seldomScans });
  await bot.atRest();
  const page = asGamePage(bot.tab);
  const outside = await page.$('body');
  // Takes a handle in each of four ways, nested ones included, as each has to be let go when the
  // hold ends.
  const held = await bot.withPage(async () => {
    const body = await page.$('body');
    const [link] = await page.$$('a');
    return [body, link, await body?.$('a'), await page.locator('body').locator('a').first().elementHandle()];
  });
  for (const handle of held) await expect(handle?.isVisible()).rejects.toThrow();
  expect(await outside?.isVisible()).toBe(true);
});

test('the browser forgets a request that ended long ago, and no other', async () => {
  await using bot = await startBot({ scenario, tune: seldomScans });
  await bot.atRest();
  const load = () => bot.withPage(() => bot.tab.reload());
  const old = await load();
  await bot.pass(6 * MINUTE);
  const fresh = await load();
  await expect(old?.request().sizes()).rejects.toThrow(/collected/);
  expect(await fresh?.text()).toContain('Oakford');
});
