/*
 * Puts the bot's game page into a bad state and checks that farming, building, scans and dodges go
 * on, or that the owner is told. The states range from failed loads, pages without styles and
 * pages that hear no press to lost logins, crashes and a closed window. A test usually waits until
 * the bot is at rest, spoils the page through a route, a switch of the simulated world or a
 * navigation, and lets time pass with `bot.until` or `bot.pass`. The verdict comes from the
 * world's ledger, the alerts and the status. Helpers that navigate do so inside `withPage`, so
 * they don't collide with the bot's own use of the tab.
 */
import type { Route } from 'playwright-core';
import { expect, test } from 'vitest';
import { field } from '../src/modules/economy/tasks/tasks.fixture.ts';
import { attackOn, OAKFORD, startDodging } from './autoDodge.fixture.ts';
import { type Builder, startBuilder } from './building.fixture.ts';
import { openAnotherWorld } from './rig/otherWorld.ts';
import { type Bot, HOUR, MINUTE, SECOND, seldomScans, startBot } from './rig/rig.ts';

/**
 * The names of these two functions appear in test titles through `$fault.name`, so renaming them
 * renames the tests.
 */
const reset = (route: Route) => route.abort('connectionreset');
const badGateway = (route: Route) => route.fulfill({ status: 502, contentType: 'text/html', body: '<h1>502</h1>' });
const raids = (bot: Bot) => bot.changes('troops set out').length;
const lobbyVisits = (bot: Bot) => bot.world.ledger.of('request').filter(({ host }) => host.startsWith('lobby.')).length;
const alertKinds = async (bot: Bot) => (await bot.alerts()).map(({ kind }) => kind);

/** Sends the page to an address that fails, while nobody else uses it. */
async function stumble(bot: Bot, address: string): Promise<void> {
  await bot.withPage(async () => {
    // A reset connection makes `goto` reject, which is what is wanted here. The wait that follows
    // makes sure that the failed page is really in place before the tab is given back: the
    // browser's own error page, or the body "502".
    await bot.tab.goto(`${bot.world.worldUrl}${address}`).catch(() => null);
    await bot.tab.waitForFunction(() => location.protocol === 'chrome-error:' || document.body?.textContent === '502');
  });
}

/** Opens a page on which no press has an effect, as under a dialog of the browser's own. */
async function deafen(bot: Bot, address: string): Promise<void> {
  await bot.withPage(async () => {
    // The switch is limited to one page, so the next page that the bot loads reacts to presses
    // again.
    bot.world.switches.set({ frame: { presses: 'unheard' } }, { pages: 1 });
    // Resolving the address, and not appending it, lets `//lobby.practice.travian.com/` lead to
    // another host.
    await bot.tab.goto(new URL(address, bot.world.worldUrl).href);
  });
}

// A plain view may be loaded again after a failure. An address with `action=build` may not, since
// loading it could give the order a second time, so there the way back leads through the lobby.
test.each([
  { address: '/dorf1.php', fault: reset, isReloaded: true },
  { address: '/build.php?id=39&action=build', fault: reset, isReloaded: false },
  { address: '/build.php?id=39&action=build', fault: badGateway, isReloaded: false },
])('after $fault.name at $address farming goes on; reloaded: $isReloaded', async ({ address, fault, isReloaded }) => {
  await using bot = await startBot({ scenario: { incoming: [] }, pagePace: 20 });
  await bot.atRest();
  const visits = lobbyVisits(bot);
  // The fault hits one request only, so a second try would get through to the world.
  await bot.tab.route(`${bot.world.worldUrl}${address}`, fault, { times: 1 });
  await stumble(bot, address);
  await bot.run('farm.toggle');
  await bot.until(() => raids(bot) > 0);
  // An unchanged number of lobby visits means that the page was recovered without going there.
  expect(lobbyVisits(bot) === visits).toBe(isReloaded);
  // The failed request was stopped in the browser and never reached the world. An entry here could
  // only come from the bot repeating it.
  expect(bot.world.ledger.of('request').filter((request) => request.address.includes('action=build'))).toEqual([]);
});

test('while the network is gone the owner is told, until the page works again or the bot stops', async () => {
  await using bot = await startBot({ scenario: { incoming: [] }, pagePace: 20 });
  const loseNetwork = async () => {
    await bot.tab.route('**/*', reset);
    await stumble(bot, '/dorf2.php');
    await bot.until(async () => (await alertKinds(bot)).some((kind) => kind.startsWith('pageLost')));
  };
  await bot.run('farm.toggle');
  await loseNetwork();
  // Counted after the alert has come, so the raid awaited below is one sent after the network is
  // back.
  const before = raids(bot);
  await bot.tab.unrouteAll();
  await bot.until(() => raids(bot) > before, { withinMs: 60 * MINUTE });
  expect(await alertKinds(bot)).toEqual([]);

  // The second loss ends differently: the network stays away, and stopping the bot alone has to
  // clear the alert.
  await loseNetwork();
  await bot.commands.stopBot();
  expect(await alertKinds(bot)).toEqual([]);
});

test('while the game leads from every page to one of its own, the owner is told that attacks go unseen', async () => {
  await using bot = await startBot({ scenario: { incoming: [] }, pagePace: 20 });
  await bot.atRest();
  const notice = `${bot.world.worldUrl}/statistics`;
  // The target has no `.php` in its address, so this route doesn't catch it and the redirect comes
  // to an end there.
  await bot.tab.route(/\.php/, (route) => route.fulfill({ status: 302, headers: { location: notice } }));
  await bot.until(async () => (await alertKinds(bot)).includes('blindPageLost'));
  await bot.tab.unrouteAll();
  await bot.until(async () => (await alertKinds(bot)).length === 0);
});

test('while the game shows no village in its views, the owner is told, although the rest of the page is there', async () => {
  await using bot = await startBot({ scenario: { incoming: [] }, pagePace: 20 });
  await bot.atRest();
  bot.world.switches.set({ village: { content: 'missing' } });
  await bot.until(async () => (await alertKinds(bot)).some((kind) => kind.startsWith('pageLost')));
  bot.world.switches.set({ village: { content: 'ready' } });
  await bot.until(async () => (await alertKinds(bot)).length === 0);
});

test('a building page that no press reaches is left for the next scan, and not loaded again', async () => {
  await using bot = await startBot({ scenario: { incoming: [] }, pagePace: 20 });
  await bot.atRest();
  await deafen(bot, '/build.php?id=39');
  // Waits for both: the bot has left the building page, and nobody holds the tab any more.
  await bot.until(() => !bot.tab.url().includes('build.php') && bot.pageHolder() === null);
  expect(bot.status().attackDetection).toMatchObject({ lastScanComplete: true });
  // The one request is that of `deafen` itself, so the bot has not loaded the page again.
  expect(bot.world.ledger.of('request').filter(({ address }) => address.includes('build.php'))).toHaveLength(1);
});

test.each(['//lobby.practice.travian.com/', '/dorf1.php', '/dorf2.php?newdid=20001'])(
  'farming goes on from %s without a scan, though no press reaches that page',
  async (address) => {
    // Scans are made rare because one of them could move the tab off the deaf page, and farming
    // would then not have to do so itself.
    await using bot = await startBot({ scenario: { incoming: [] }, tune: seldomScans, pagePace: 20 });
    await bot.atRest();
    await deafen(bot, address);
    await bot.run('farm.toggle');
    await bot.until(() => raids(bot) > 0);
  },
);

test('building goes on from a page that no press reaches', async () => {
  await using bot = await startBuilder();
  await deafen(bot, '/dorf1.php');
  bot.plan([field(6, 'clayPit', 7)]);
  await bot.buildOnce();
  // The order matches the plan above, `field(6, 'clayPit', 7)`: 6 and 7 are its first and last
  // arguments. A single entry also shows that it was given once.
  expect(bot.orders()).toEqual(['6:7']);
});

test('another game world that the owner has opened is left, and nothing is done in it', async () => {
  await using bot = await startBot({ scenario: { incoming: [] }, pagePace: 20 });
  await bot.atRest();
  const visitsThere = await openAnotherWorld(bot);
  await bot.run('farm.toggle');
  await bot.until(() => raids(bot) > 0);
  // Checked after a raid has set out, when the bot has had its reason to use the tab, so zero
  // visits means that it left the other world alone.
  expect(visitsThere()).toBe(0);
});

test.each([
  { host: 'lobby', isSignedIn: true },
  { host: 'lobby', isSignedIn: false },
  { host: 'ts2', isSignedIn: true },
  { host: 'ts2', isSignedIn: false },
])('a login page of $host is left for the game world; still signed in there: $isSignedIn', async (given) => {
  await using bot = await startBot({ scenario: { incoming: [] }, pagePace: 20 });
  await bot.atRest();
  const { host: worldHost } = new URL(bot.world.worldUrl);
  // The lobby asks for a login in all four cases, so the bot can't get back by way of an open
  // lobby session.
  bot.world.switches.set({ lobby: { login: 'needed' } });
  await bot.withPage(async () => {
    // The cookies have to go before the navigation, so that the login page is already met without
    // a session.
    if (!given.isSignedIn) await bot.tab.context().clearCookies();
    await bot.tab.goto(`https://${worldHost.replace('ts1', given.host)}/`);
  });
  await bot.run('farm.toggle');
  await bot.until(() => raids(bot) > 0);
  const logins = bot.world.ledger.of('request').filter(({ form }) => 'password' in form);
  // With the session intact no password may be sent anywhere. Without it exactly one login is
  // expected, at the game world's own host and neither at the lobby nor at `ts2`.
  expect(logins.map(({ host }) => host)).toEqual(given.isSignedIn ? [] : [worldHost]);
});

/** Building, farming and a scan, each within minutes, from whatever the page has come to before. */
async function seeThemWork(bot: Builder, spoil: (address: string) => Promise<void>): Promise<void> {
  // The page is spoiled anew before each of the three jobs, as the job before has left it in
  // order. Callers therefore have to bear `spoil` being called three times.
  await spoil('/dorf2.php');
  bot.plan([field(6, 'clayPit', 7)]);
  await bot.run('build.toggle');
  await bot.until(() => bot.orders().includes('6:7'), { withinMs: 10 * MINUTE });

  await spoil('/build.php?id=39');
  const raidsBefore = raids(bot);
  await bot.run('farm.toggle');
  await bot.until(() => raids(bot) > raidsBefore, { withinMs: 10 * MINUTE });

  // Farming is still switched on, so the bot is left to finish before the page is spoiled under
  // it.
  await bot.atRest();
  await spoil('/build.php?id=39');
  // The time of the last scan is noted before the interval is shortened to 180 to 200 seconds. A
  // scan then falls due well within the ten minutes allowed, and a changed time proves that it
  // took place.
  const { lastScanAt } = bot.status().attackDetection;
  await bot.commands.setAttackProtectionSettings({
    baseScanIntervalMinSeconds: 180,
    baseScanIntervalMaxSeconds: 200,
  });
  await bot.until(() => bot.status().attackDetection.lastScanAt !== lastScanAt, { withinMs: 10 * MINUTE });
  expect(bot.status().attackDetection).toMatchObject({ lastScanComplete: true });
}

async function openWithoutStyles(bot: Bot, address: string): Promise<void> {
  await bot.withPage(async () => {
    bot.world.switches.set({ frame: { styles: 'missing' } }, { pages: 1 });
    await bot.tab.goto(`${bot.world.worldUrl}${address}`);
    // Makes sure of the starting point: the village link must be unseen, or the test would go on
    // with a page that is in order.
    expect(await bot.tab.locator('#navigation a.village').first().isVisible()).toBe(false);
  });
}

test('a page that came without its style sheets is loaded anew by whoever needs it next', async () => {
  await using bot = await startBuilder();
  await seeThemWork(bot, async (address) => {
    // The pause keeps the three reloads minutes apart. Reloads in quick succession are the subject
    // of the next test.
    await bot.pass(3 * MINUTE);
    await bot.atRest();
    await openWithoutStyles(bot, address);
  });
  // One line for each of the three spoiled pages: the fault was noticed every time, and the page
  // was not loaded anew more often than that.
  expect(bot.log.filter((line) => line.includes('header-unseen'))).toHaveLength(3);
  expect(await bot.alerts()).toEqual([]);
});

test('a dodge loads a page without style sheets anew at once, though that was done a minute before', async () => {
  await using bot = await startDodging({ incoming: [attackOn(OAKFORD, 400)] });
  const { dispatchAt } = await bot.until(() => bot.jobs()[0]);
  await bot.run('farm.toggle');
  await bot.until(() => bot.now() >= dispatchAt - 3 * MINUTE && bot.pageHolder() === null);
  // The two spoiled pages come 150 and 75 seconds before the troops have to leave, so the second
  // reload is needed little more than a minute after the first.
  for (const secondsBefore of [150, 75]) {
    await bot.until(() => bot.now() >= dispatchAt - secondsBefore * SECOND && bot.pageHolder() === null);
    await openWithoutStyles(bot, '/build.php?id=39');
  }
  const landing = await bot.hurryUntil(() => bot.changes('attack landed')[0]);
  // One confirmed dispatch, an attack that finds nothing to destroy and no alert: the dodge went
  // out once and in time.
  expect([bot.confirms().length, landing.losses, bot.dodgeAlerts()]).toEqual([1, {}, []]);
});

test('the owner hears once of a session that nobody can restore, until the bot is back in the game', async () => {
  await using bot = await startBot({ scenario: { incoming: [] }, pagePace: 20 });
  await bot.atRest();
  // The login form has no button and the lobby wants a login as well, so both ways back into the
  // game are closed.
  bot.world.switches.set({ login: { session: 'lost', form: 'noButton' }, lobby: { login: 'needed' } });
  await bot.until(async () => (await alertKinds(bot)).includes('sessionLostNoTelegram'));
  // An hour gives the bot many occasions to report the same loss again, yet a single entry may
  // stand in the activity, and none that calls it a lost page.
  await bot.pass(HOUR);
  expect(await bot.activity('sessionLost')).toHaveLength(1);
  expect(await bot.activity('pageLost')).toEqual([]);
  bot.world.switches.set({ login: { session: 'kept', form: 'empty' }, lobby: { login: 'done' } });
  await bot.until(async () => (await alertKinds(bot)).length === 0);
  expect(await bot.activity('sessionLost')).toHaveLength(1);
});

test('after a crash of the page the bot plays on by itself, with its window open too', async () => {
  await using bot = await startBuilder({}, { startsAgain: true });
  await seeThemWork(bot, async () => {
    await bot.pass(6 * MINUTE);
    await bot.atRest();
    // The listener is set up before the navigation that brings the crash about, so the event can't
    // slip by. The navigation itself fails, which is ignored.
    const crashed = bot.tab.waitForEvent('crash');
    await Promise.all([crashed, bot.tab.goto('chrome://crash').catch(() => {})]);
    // First the bot must be seen to have gone down. Otherwise the wait for `running` could be met
    // by the state from before the crash.
    await bot.until(() => bot.status().bot.state !== 'running');
    await bot.until(() => bot.status().bot.state === 'running', { withinMs: MINUTE });
    await bot.atRest();
  });
});

test('a browser that crashes again just before a dodge costs no army, and its owner no message', async () => {
  await using bot = await startDodging({ incoming: [attackOn(OAKFORD, 600)], startsAgain: true });
  const { dispatchAt } = await bot.until(() => bot.jobs()[0]);
  for (const secondsBefore of [180, 60]) {
    await bot.until(() => bot.now() >= dispatchAt - secondsBefore * SECOND);
    await bot.killBrowser();
    // The fall into `error` is awaited by the real clock, since it follows from the death of an
    // actual browser process. The restart after it is awaited through the bot's own `until`.
    await expect.poll(() => bot.status().bot.state, { timeout: 10_000 }).toBe('error');
    await bot.until(() => bot.status().bot.state === 'running');
  }
  const landing = await bot.hurryUntil(() => bot.changes('attack landed')[0]);
  expect([bot.confirms().length, landing.losses]).toEqual([1, {}]);
  // The bot did go down twice, but it came back by itself, so the owner must not have been told
  // that it has stopped.
  expect(bot.messages.filter((text) => text.includes('has stopped'))).toEqual([]);
});

test('a game window that its owner has closed stays closed', async () => {
  await using bot = await startBot({ scenario: { incoming: [] }, startsAgain: true, pagePace: 20 });
  await bot.atRest();
  await bot.tab.close();
  // `startsAgain` is set here as in the crash tests. What makes the difference is the reason
  // `browser-closed`, which must not lead to a restart.
  await bot.until(() => bot.status().bot.reason === 'browser-closed');
  const requests = bot.world.ledger.of('request').length;
  await bot.pass(2 * HOUR);
  expect(bot.status().bot).toMatchObject({ state: 'error', reason: 'browser-closed' });
  // The count from just after the closing still holds two hours later, so the bot has not been to
  // the game in the meantime.
  expect(bot.world.ledger.of('request')).toHaveLength(requests);
});
