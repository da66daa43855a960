/*
 * Checks what the bot reports about itself and its game: the data screen, the usage counts, the
 * farm health and the diagnostics file. The tests let the bot act in a practice world and compare
 * its report with the world's own state or ledger, which the bot does not write itself. Farming is
 * switched on by command, and the helpers wait until the counters show that a cycle has ended.
 */
import { readFileSync } from 'node:fs';
import { homedir } from 'node:os';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { keepFailureDiagnostics } from '../desktop/failureDiagnostics.ts';
import { expectMode } from '../src/modules/storage/fileMode.fixture.ts';
import { formatLiveAmount } from '../ui/parts/format.ts';
import { capacityOf } from '../world/model/stock.ts';
import { playAnotherWorld } from './rig/otherWorld.ts';
import { type Bot, loadBot, startBot } from './rig/rig.ts';

const USAGE_FILE = 'state/telemetry/WORLD/usage.json';
const LIST_BY_LIST = { 'config/farm.json': { sendAllEnabled: true } };
const QUIET = { scenario: { incoming: [] }, pagePace: 20 };

const farmHealth = (bot: Bot) => bot.backEnd.operationalTelemetry.build()?.modules.farm;
/**
 * A bot without usage data counts as 0. The sum runs over the days, so a run that passes midnight
 * loses nothing.
 */
const counted = (bot: Bot, counter: 'farmCycles' | 'farmListsStarted') =>
  (bot.backEnd.gameTelemetry.usage.getUsage()?.days ?? []).reduce((sum, { totals }) => sum + (totals[counter] ?? 0), 0);

async function farmUntil(bot: Bot, cycles: number): Promise<void> {
  await bot.run('farm.toggle');
  // Both conditions are needed: the counter says that the cycles ran, and `lastOkAt` that one of
  // them went well.
  await bot.until(() => counted(bot, 'farmCycles') === cycles && farmHealth(bot)?.lastOkAt);
}

/**
 * It returns a function, so that `expect.poll` can read the value repeatedly. For a single reading
 * the caller invokes the result at once.
 */
function shownValue(screen: Page, datum: string, villageId?: number) {
  const card = villageId ? `[data-village-id="${villageId}"]` : '#dataHubContent';
  return () => screen.locator(`${card} [data-datum="${datum}"] .tl-data-value`).textContent();
}

test('the data screen shows the world as it is, asks the game nothing, and keeps nothing of a world that was left', async () => {
  await using bot = await startBot({
    ...QUIET,
    files: { 'config/farm.json': { sendAllEnabled: true, sendAllStartMode: 'start-all' } },
  });
  await farmUntil(bot, 1);
  await bot.run('villageOverview.refresh');
  const { player, villages, farmLists } = bot.world.state();
  // The screen may ask nothing of the game, so each village has to be read into the live status
  // before it opens.
  for (const { id } of villages) {
    await bot.commands.selectLiveStatusVillage(String(id), { userInitiated: true });
    await bot.until(() => bot.status().liveStatus?.villages[id]);
  }

  // While the page is held nobody else reads it: whatever is asked of the game now, the screen has asked.
  const screen = await bot.withPage(async () => {
    const requests = bot.world.ledger.of('request').length;
    const page = await bot.screen('data');
    const targets = farmLists.flatMap((list) => list.targets);
    await expect.poll(shownValue(page, 'gold')).toBe(formatLiveAmount(player.gold));
    expect(await shownValue(page, 'silver')()).toBe(formatLiveAmount(player.silver));
    expect(await shownValue(page, 'tribe')()).toBe('Gauls');
    expect(await shownValue(page, 'farmListTargets')()).toBe(`${farmLists.length} lists, ${targets.length} targets`);
    for (const village of villages) {
      // The first three resources share the warehouse and the fourth lies in the granary, so the
      // first and fourth entries are enough.
      const [warehouse, , , granary] = capacityOf(village).map(formatLiveAmount);
      expect(await shownValue(page, 'capacity', village.id)()).toBe(`warehouse ${warehouse} · granary ${granary}`);
      expect(await shownValue(page, 'statsConstruction', village.id)()).toMatch(/^(no|yes)/);
    }
    expect(bot.world.ledger.of('request')).toHaveLength(requests);
    return page;
  });

  await screen.locator('.nav-item[data-view="logs"]').click();
  await playAnotherWorld(bot);
  await screen.locator('.badge-auth-failed').first().waitFor({ state: 'attached' });

  // Click and reading happen in one call inside the page, so no reply can arrive in between.
  // Anything still held from the world that was left would show up here.
  const atFirstSight = await screen.evaluate(() => {
    document.querySelector<HTMLElement>('.nav-item[data-view="data"]')?.click();
    return document.querySelector('#dataHubContent')?.textContent;
  });
  expect(atFirstSight).toBe('');
  await expect.poll(() => screen.locator('#dataHubEmpty').textContent()).toContain('has not read any game data');
  expect(await screen.locator('#dataHubWorld').textContent()).toContain('ts2.');
});

test('counts the lists that the game saw started, through a restart, and leaves a broken file as it is', async () => {
  await using bot = await startBot({ ...QUIET, files: LIST_BY_LIST });
  const started = () => bot.changes('farm list started').length;
  await farmUntil(bot, 2);
  await bot.restart({ stopped: true });
  expect(started()).toBeGreaterThan(2);
  // The world's own record of started lists is the measure. Equality after the restart shows that
  // the earlier counts were carried over and none was added twice.
  expect(counted(bot, 'farmListsStarted')).toBe(started());

  const before = started();
  // The JSON breaks off in the middle, so the restarted bot cannot read its earlier counts and
  // begins at zero. With 6 starts recorded before and 9 after, it has to count 3.
  bot.files.write(USAGE_FILE, '{"version":1,"curr');
  await bot.restart();
  await bot.until(() => counted(bot, 'farmCycles') === 1);
  expect(started()).toBeGreaterThan(before);
  expect(counted(bot, 'farmListsStarted')).toBe(started() - before);
  // The broken file must still hold the same text, although the bot has counted further in the
  // meantime.
  expect(readFileSync(bot.files.path(USAGE_FILE), 'utf8')).toBe('{"version":1,"curr');

  const { operationalTelemetry, gameTelemetrySession } = bot.backEnd;
  // The consent is handed to the session directly, and the live status is then refreshed, so that
  // the game part of the report can be compared with the world.
  gameTelemetrySession.onRefreshSucceeded({ gameTelemetryConsent: true, telemetry: null });
  await bot.until(bot.commands.refreshLiveStatus());
  const { player, villages } = bot.world.state();
  expect(operationalTelemetry.build()?.game).toMatchObject({
    account: { gold: player.gold, villageCount: villages.length },
    villages: villages.map(({ id, capital }) => ({ did: String(id), capital })),
  });
});

test('a bot that is signed out does not look healthy', async () => {
  await using bot = await startBot({ ...QUIET, files: LIST_BY_LIST });
  // The page is held while the session is taken away. The new password and the cleared cookies
  // both count: with either one left as it was, the bot might get back in.
  await bot.withPage(async () => {
    bot.world.switches.set({ lobby: { login: 'needed', playNow: 'refused' } });
    bot.world.state().player.password = 'changed';
    await bot.tab.context().clearCookies();
    await bot.tab.reload();
  });
  await bot.run('farm.toggle');
  // The log calls a cycle completed even when it failed, so this line only tells when to look. The
  // health must then show the error and no success.
  await bot.until(() => bot.log.some((line) => line.includes('FARM worker cycle completed')));
  expect(farmHealth(bot)).toMatchObject({ lastOkAt: null, lastErrorCode: 'SESSION_UNAVAILABLE', errorStreak: 1 });
});

test('the first failure leaves a diagnostics file for the owner alone, without a secret', async () => {
  const secrets = ['Ravenmaster', 'c0rrect horse', 'tunnel#p@ss', 'shapeless-bot-key', homedir()];
  const [name, password, proxyPassword, botToken] = secrets;
  // The callback reads this variable when a browser opens. While it is null the opening goes
  // ahead, and once an error is set the opening is rejected with it.
  let failure: Error | null = null;
  await using bot = await loadBot({
    scenario: { player: { name, password } },
    env: { TELEGRAM_BOT_TOKEN: botToken },
    isNewcomer: true,
    onBrowserOpen: () => failure && Promise.reject(failure),
  });
  const untilWritten = keepFailureDiagnostics(bot.backEnd.diagnostics, bot.files.path('diagnostics'));
  const startAndStop = async () => {
    const { state } = (await bot.commands.startBot()).bot;
    await untilWritten();
    await bot.commands.stopBot();
    return [state, bot.files.list().filter((file) => file.startsWith('diagnostics/')).length];
  };
  const proxy = {
    enabled: false,
    type: 'http',
    host: 'proxy.test',
    port: 8080,
    username: 'jo',
    password: proxyPassword,
  };
  // The proxy stays disabled, yet its password is now stored and must be kept out of the file like
  // the other secrets.
  expect(await bot.commands.saveBrowserProxySettings(proxy)).toMatchObject({ success: true });

  // A start that ends in a question to the owner is no failure and writes no file. The first real
  // error writes one, and the second leaves the number at 1.
  expect(await startAndStop(), 'the question which world to play').toEqual(['auth-failed', 0]);
  // The message joins all five secrets. The first four have to come out as [REDACTED], and the
  // home folder at the end as a tilde.
  failure = new Error(`planted ${secrets.join(' and ')}/.profile`);
  expect(await startAndStop()).toEqual(['error', 1]);
  await bot.pass(5_000);
  expect(await startAndStop()).toEqual(['error', 1]);

  const path = bot.files.path(bot.files.list().find((file) => file.startsWith('diagnostics/')));
  const content = readFileSync(path, 'utf8');
  const planted = expect.stringContaining(`planted ${'[REDACTED] and '.repeat(4)}~/.profile`);
  expect(JSON.parse(content)).toMatchObject({
    modules: { bot: { state: 'error', lastError: planted } },
    recentLogs: { entries: expect.arrayContaining([expect.objectContaining({ message: planted })]) },
    errors: [],
  });
  // The raw text is searched as well, because the match above looks at a few fields and a secret
  // could stand in another one.
  expect(secrets.filter((secret) => content.includes(secret))).toEqual([]);
  expectMode(path, 0o600);
});
