/*
 * Leads the game session through a practice world in a real browser, to see how it enters the
 * game, signs in, finds back, or stops and asks. `play` gives each test its own world, browser
 * context, store for the selected world and session. A test sets the world up through its switches
 * or through routes laid over it, calls the session, and compares both the session's answer and
 * what the world's ledger noted, above all presses and logins. The browser and the activity feed
 * are shared, so a test that looks at the feed reads only the newest events or compares before and
 * after.
 */
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import type { Browser, Route } from 'playwright-core';
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { activityFeed } from '../src/core/activityFeed.ts';
import { clickWithProvenEffect } from '../src/modules/navigation/provenClick.ts';
import { installPageCoverGuard } from '../src/modules/pageSafety/installedGuard.ts';
import { createPageCoverGuard } from '../src/modules/pageSafety/pageCoverGuard.ts';
import { UNWATCHED } from '../src/modules/pageSafety/unwatched.fixture.ts';
import { createGameSession } from '../src/modules/session/gameSession.ts';
import { discoverLobbyWorlds } from '../src/modules/session/lobbyDiscovery.ts';
import { createSelectedWorldStore, type SelectedWorld } from '../src/modules/session/selectedWorld.ts';
import type { WorkspaceBinding } from '../src/modules/session/worldDecision.ts';
import { createStoragePersistencePolicy } from '../src/modules/storage/persistencePolicy.ts';
import { asGamePage } from '../src/utils/gamePage.ts';
import { setHumanPace } from '../src/utils/pace.ts';
import type { StatePatch } from '../world/switches.ts';
import { createPracticeWorld } from '../world/world.ts';
import { launchBrowser } from './browser.fixture.ts';
import { typeOnArrival } from './forms.fixture.ts';

/**
 * Wherever a test saves no world of its own, this one is known from the start. It has to agree
 * with the first world of the practice lobby, or a start would not find it in the list.
 */
const SAVED: SelectedWorld = {
  wuid: '7b1e0c52-practice-1',
  name: 'Practice 1',
  avatarName: 'Ada',
  gameWorldUrl: 'https://ts1.practice.test',
  workspaceId: null,
};

const PASSWORD = 'input[name="password"]';

let browser: Browser;

beforeAll(async () => {
  browser = await launchBrowser();
  setHumanPace(50);
  for (const method of ['log', 'warn', 'error'] as const) vi.spyOn(console, method).mockImplementation(() => {});
});
afterAll(() => browser.close());

type Setting = {
  /**
   * These hold from the first page on, until the test sets others.
   */
  switches?: StatePatch;
  /** Only for the first page. */
  once?: StatePatch;
  /**
   * A part is laid over `SAVED`, and left out, `SAVED` stands as it is. With `null` nothing is
   * saved, so a start has to ask for a world.
   */
  saved?: Partial<SelectedWorld> | null;
  password?: string;
  binding?: WorkspaceBinding;
  /**
   * What the session is told about a cover. It puts none into the page; for that there is the
   * `frame` switch.
   */
  isCovered?: () => boolean;
};

/** A browser in the practice world, and the session that finds its way through it. */
async function play({
  switches = {},
  once = {},
  saved = {},
  password = 'practice',
  binding,
  isCovered = () => false,
}: Setting = {}) {
  const world = createPracticeWorld({ scenario: { switches, later: [{ switches: once, pages: 1 }] } });
  const context = await browser.newContext({ viewport: { width: 1280, height: 720 } });
  await world.attach(context);
  const tab = await context.newPage();
  const folder = mkdtempSync(join(tmpdir(), 'session-'));
  const persistence = createStoragePersistencePolicy(() => ({ evaluated: true, skipped: false, status: 'ready' }));
  const selectedWorldStore = createSelectedWorldStore({ folder: () => folder, persistence });
  // An empty object is truthy, so the default `{}` still saves `SAVED`; only `null` skips this.
  if (saved) selectedWorldStore.saveSelectedWorld({ ...SAVED, ...saved });
  // The session and the test hold the same object, so a test can change the password in the middle
  // and the next login uses it.
  const config = { lobbyUrl: world.lobbyUrl, username: 'Ada', password };
  const session = createGameSession({
    leaveErrorPage: async () => true,
    noteSession() {},
    config,
    selectedWorldStore,
    getWorkspaceBinding: () => binding ?? null,
    pageCover: { refusePageCovered: isCovered },
    navigation: { clickWithProvenEffect },
    markLoginHold: () => {},
  });
  const { ledger } = world;
  return {
    world,
    tab,
    page: asGamePage(tab),
    session,
    config,
    selectedWorldStore,
    playPresses: () => ledger.of('press').filter(({ element }) => element === 'button.playNow').length,
    // Counts the logins that were really sent, on whichever world, and not the presses on the
    // button.
    logins: () => ledger.of('request').filter(({ method, address }) => method === 'POST' && address === '/login.php'),
    // `await using` calls this when a test ends, also when an expectation has failed, so no
    // context stays open in the shared browser.
    [Symbol.asyncDispose]: () => context.close(),
  };
}

// A way without `logins` must do without any. A refused entry from the lobby leads to the world's
// login form, hence the single login there.
test.each<{ way: string; setting: Setting; logins?: number }>([
  { way: 'straight through the lobby', setting: {} },
  { way: 'once the list has loaded', setting: { switches: { lobby: { list: 'late', worlds: 'several' } } } },
  { way: 'once it has stopped loading anew', setting: { once: { lobby: { document: 'leaves' } } } },
  { way: 'without knowing the address yet', setting: { saved: { gameWorldUrl: null } } },
  { way: 'over the login form', setting: { switches: { lobby: { playNow: 'refused' } } }, logins: 1 },
  {
    way: 'over a filled login form that answers late',
    setting: { switches: { lobby: { playNow: 'refused' }, login: { form: 'prefilled', answer: 'slow' } } },
    logins: 1,
  },
])('a start enters the game $way', async ({ setting, logins = 0 }) => {
  await using game = await play(setting);
  expect(await game.session.establishGameSession(game.page)).toEqual({
    success: true,
    reason: null,
    state: 'GAME_READY',
  });
  expect(game.page.url()).toBe('https://ts1.practice.test/dorf1.php');
  // For the way that begins without an address, this shows that the entry has saved it.
  expect(game.selectedWorldStore.getSelectedGameWorldUrl()).toBe('https://ts1.practice.test');
  // Each of these ways takes exactly one press in the lobby. A second one would mean that the
  // start had lost patience with a late list or a slow answer.
  expect([game.playPresses(), game.logins().length]).toEqual([1, logins]);
});

test('a start looks again at a page that was just being left', async () => {
  await using game = await play();
  // Only the first call fails, the way it does when the page navigates in the middle of it; later
  // calls reach the real page. A start that gave up on this error wouldn't end in success.
  vi.spyOn(game.tab, 'evaluate').mockRejectedValueOnce(new Error('Execution context was destroyed'));
  expect(await game.session.establishGameSession(game.page)).toMatchObject({ success: true });
});

// With two deaf lobby pages, both presses are lost and the start goes to the world's address,
// where it has to sign in: two presses, one login. Once stopped, it makes neither the second press
// nor the login.
test.each([
  { what: 'goes straight to the world', deafPages: 2, end: { success: true }, presses: 2, logins: 1 },
  {
    what: 'does no more once stopped',
    deafPages: 1,
    isStopped: true,
    end: { reason: 'start-stopped' },
    presses: 1,
    logins: 0,
  },
])(
  'where $deafPages lobby page(s) hear no press, a start $what',
  async ({ deafPages, isStopped, end, presses, logins }) => {
    await using game = await play();
    // `pages` limits the switch to that many pages; after them the world hears presses again.
    game.world.switches.set({ frame: { presses: 'unheard' } }, { pages: deafPages });
    const stop = new AbortController();
    // The stop comes at the very moment the world notes the first press, so it falls between that
    // press and whatever the start would do next.
    if (isStopped) game.world.ledger.onEntry(({ kind }) => kind === 'press' && stop.abort());
    expect(await game.session.establishGameSession(game.page, stop)).toMatchObject(end);
    expect([game.playPresses(), game.logins().length]).toEqual([presses, logins]);
  },
);

test('a login form that hears no press is loaded anew for the next login', async () => {
  await using game = await play({ switches: { lobby: { playNow: 'refused' } } });
  const { session, page, tab, world } = game;
  // Only the next page loaded is deaf, which is the login page opened below. A form loaded after
  // it hears again, so the second login can succeed only if the first has led to a new one.
  world.switches.set({ frame: { presses: 'unheard' } }, { pages: 1 });
  await tab.goto(`${world.worldUrl}/`);
  // Stands for the long wait for a navigation that a deaf form never brings. Only the first wait
  // fails like this; the second login waits for real.
  vi.spyOn(tab, 'waitForNavigation').mockRejectedValueOnce(new Error('Nothing came in time'));
  expect([await session.runLoginFlow(page), await session.runLoginFlow(page)]).toEqual([false, true]);
  // One login for two runs: the first press sent nothing.
  expect(game.logins()).toHaveLength(1);
});

test('a start leaves a slow world the time to come', async () => {
  await using game = await play();
  // Holds back the entry into the world for twelve seconds. `fallback` then hands the request on
  // to the next matching handler, whereas `continue` would send it out to the network.
  await game.tab.route('**/enter?*', async (route) => {
    await sleep(12_000);
    await route.fallback();
  });
  expect(await game.session.establishGameSession(game.page)).toMatchObject({ success: true });
  // A start that took the slow answer for a lost press would have pressed again.
  expect(game.playPresses()).toBe(1);
});

test('a start asks the owner for a world, and enters the one chosen', async () => {
  await using game = await play({ saved: null, switches: { lobby: { worlds: 'several' } } });
  const { session, page } = game;
  expect(await session.establishGameSession(page)).toMatchObject({ reason: 'world-selection-required' });
  // With two worlds and none chosen, it must not simply take the first.
  expect(game.playPresses()).toBe(0);
  expect(session.getSessionSetupState()).toMatchObject({
    state: 'world-selection-required',
    worlds: [{ name: 'Practice 1', avatarName: 'Ada', role: 'Owner' }, { name: 'Practice 2' }],
    diagnosis: { reason: 'ok', settled: true, rawCardCount: 2, matchedCount: 2, url: 'https://lobby.practice.test/' },
    worldContext: { reason: 'no-selected-world' },
  });

  // The blanks around the id must not spoil the choice. It ends the question at once, and the next
  // start goes to the second world, as its address shows.
  expect(session.selectGameWorld(' 7b1e0c52-practice-2 ', null)).toMatchObject({ success: true });
  expect(session.getSessionSetupState().state).toBe('idle');
  expect(await session.establishGameSession(page)).toMatchObject({ success: true });
  expect(page.url()).toBe('https://ts2.practice.test/dorf1.php');
});

test('where the lobby has no list, the world that the owner opened can be chosen, and is entered by its address', async () => {
  await using game = await play({ saved: null });
  const { session, page, tab, world } = game;
  // These steps are the owner's own visit by hand. It leaves the context signed in to the world,
  // and its press is the one counted at the end.
  await tab.goto(world.lobbyUrl);
  await tab.click('button.playNow');
  await tab.waitForSelector('#navigation');
  await tab.goto('about:blank');
  world.switches.set({ lobby: { list: 'missing' } });
  // The tab stands on a blank page and the lobby has no list, so there is nothing to offer yet.
  expect(await session.establishGameSession(page)).toMatchObject({ reason: 'world-selection-required' });
  expect(session.getSessionSetupState().worlds).toEqual([]);

  // Now the world is open in the tab, and the start can offer it by its host, which takes the
  // place of both name and id.
  await tab.goto(`${world.worldUrl}/dorf1.php`);
  // Asked once more without a choice, it still offers the world.
  await session.establishGameSession(page);
  await session.establishGameSession(page);
  expect(session.getSessionSetupState().worlds).toMatchObject([{ name: 'ts1.practice.test' }]);
  expect(session.selectGameWorld('ts1.practice.test', null)).toMatchObject({ success: true });
  expect(await session.establishGameSession(page)).toMatchObject({ success: true, state: 'GAME_READY' });

  // Without its cookies the world asks for a login again. This is where the single login of the
  // count below comes from.
  await tab.context().clearCookies();
  expect(await session.establishGameSession(page)).toMatchObject({ success: true, state: 'GAME_READY' });
  world.switches.set({ lobby: { list: 'ready' } });
  expect(await session.establishGameSession(page)).toMatchObject({ success: true, state: 'GAME_READY' });
  // The only press is the owner's. Even with the list back, a world chosen by its address is
  // entered by that address and not through the lobby.
  expect([game.playPresses(), game.logins().length]).toEqual([1, 1]);
});

test.each([
  { list: 'missing', offered: 'ts1.practice.test', which: 'the one that the owner opened' },
  { list: 'ready', offered: 'Practice 1', which: 'one of the list' },
] as const)('a world known by its address gives way, once it has ended, to $which', async ({ list, offered }) => {
  // The id is the host itself, the way a world is kept that was chosen by its address.
  await using game = await play({ saved: { wuid: 'ts9.practice.test', gameWorldUrl: 'https://ts9.practice.test' } });
  const { session, page, tab, world } = game;
  // The saved world no longer answers, while the owner has another one open. Without a list the
  // open one is offered by its host; with a list its card is offered by name.
  await tab.route('https://ts9.practice.test/**', (route) => route.abort('connectionreset'));
  await tab.goto(world.lobbyUrl);
  await tab.click('button.playNow');
  await tab.waitForSelector('#navigation');
  // Set only after the visit, because the owner needs the list to get into the world.
  world.switches.set({ lobby: { list } });
  expect(await session.establishGameSession(page)).toMatchObject({ reason: 'selected-world-not-listed' });
  expect(session.getSessionSetupState().worlds).toMatchObject([{ name: offered }]);
});

test('the lobby is read in all its states, and a world it does not list is asked for', async () => {
  await using game = await play();
  const { page, world, tab, session } = game;
  const listIn = async (lobby: StatePatch['lobby']) => {
    // One world in a ready list is laid under each case, so nothing of the case before remains.
    world.switches.set({ lobby: { worlds: 'one', list: 'ready', ...lobby } });
    await tab.goto(world.lobbyUrl);
    return discoverLobbyWorlds(page);
  };
  // An empty list and a missing one both have no cards; what tells them apart is whether the
  // container is there. `settled` means that the lobby is no longer loading, so the reading is
  // final.
  const empty = { reason: 'world-list-empty', settled: true, containerPresent: true, rawCardCount: 0 };
  expect((await listIn({ worlds: 'none' })).diagnosis).toMatchObject(empty);
  const missing = { reason: 'world-list-container-missing', settled: true, containerPresent: false };
  expect((await listIn({ list: 'missing' })).diagnosis).toMatchObject(missing);
  // One card is there, but it can't be matched to a world. The list itself was read well, so the
  // reason stays `ok` and only the counts, 1 and 0, tell of it.
  const unusable = { reason: 'ok', rawCardCount: 1, matchedCount: 0 };
  expect((await listIn({ worlds: 'unusable' })).diagnosis).toMatchObject(unusable);

  // The lobby still shows the unusable card of the last reading, so the saved world isn't found,
  // and the question carries the same diagnosis.
  expect(await session.establishGameSession(page)).toMatchObject({ reason: 'selected-world-not-listed' });
  expect(session.getSessionSetupState()).toMatchObject({ state: 'world-selection-required', diagnosis: unusable });
});

test('another world than the expected one is left at once, without a press in it', async () => {
  // The play button leads to another world than the host the workspace is bound to, so the
  // mismatch shows only after the entry.
  await using game = await play({
    switches: { lobby: { playNow: 'otherWorld' } },
    binding: { id: 'w1', worldHost: 'ts1.practice.test' },
  });
  expect(await game.session.establishGameSession(game.page)).toMatchObject({ reason: 'entered-world-host-mismatch' });
  expect(game.page.url()).toBe('https://lobby.practice.test/');
  // This is the press on the play button in the lobby; none was made in the wrong world.
  expect(game.world.ledger.of('press')).toHaveLength(1);
  expect(game.session.getSessionSetupState()).toMatchObject({
    worlds: [{ name: 'Practice 1' }],
    worldContext: { reason: 'entered-world-host-mismatch', authoritative: true, boundHost: 'ts1.practice.test' },
  });
});

test('a world that cannot be reached is not taken for another one', async () => {
  await using game = await play();
  // Kept under a name because `unroute` takes a handler away only when given the same function.
  const reset = (route: Route) => route.abort('connectionreset');
  await game.tab.route(`${game.world.worldUrl}/**`, reset);
  expect(await game.session.establishGameSession(game.page)).toMatchObject({ reason: 'world-entry-failed' });
  // A failed connection says nothing about which world was chosen, so no question comes up, and
  // the next start succeeds with the old choice.
  expect(game.session.getSessionSetupState().state).toBe('idle');
  await game.tab.unroute(`${game.world.worldUrl}/**`, reset);
  expect(await game.session.establishGameSession(game.page)).toMatchObject({ success: true });
});

test('a maintenance page in place of the world is not told as an entry', async () => {
  await using game = await play();
  // The feed is shared with the tests before, so its newest event may be theirs; only a change
  // would tell of an entry.
  const told = () => activityFeed.getActivitySnapshot().latestEvent;
  const before = told();
  await game.tab.route(`${game.world.worldUrl}/**`, (route) => route.fulfill({ body: 'Back soon' }));
  // The address is right, so the start counts as a success, but the state is `GAME_PAGE` and not
  // `GAME_READY`, as nothing of the game is on the page.
  expect(await game.session.establishGameSession(game.page)).toMatchObject({ success: true, state: 'GAME_PAGE' });
  expect(told()).toEqual(before);
});

test("the lobby's own login is left to the owner", async () => {
  await using game = await play({ switches: { lobby: { login: 'needed' }, login: { signedOutTo: 'lobby' } } });
  expect(await game.session.establishGameSession(game.page)).toMatchObject({ reason: 'lobby-login-required' });
  const ensureSession = () => game.session.ensureWorkerSession(game.page, '🌾 FARM', game.session.runLoginFlow);
  const worldVisits = () => game.world.ledger.of('request').filter(({ host }) => host.startsWith('ts1.')).length;
  // He isn't disturbed by every worker while he signs in.
  expect([await ensureSession(), await ensureSession(), worldVisits()]).toEqual([false, false, 1]);
  // Without fake timers this moves only the date, while real timers go on, so the browser isn't
  // held up. Five minutes later one more visit is due: 1 + 1 = 2.
  vi.setSystemTime(Date.now() + 5 * 60_000);
  // Gives the real date back even if an expectation below fails; otherwise the tests after this
  // one would run with the moved clock.
  onTestFinished(() => void vi.useRealTimers());
  expect([await ensureSession(), worldVisits()]).toEqual([false, 2]);
  expect(activityFeed.getActivitySnapshot().latestEvent?.kind).toBe('waitingLobbyLogin');
  expect(game.world.ledger.of('press')).toEqual([]);
  expect(game.world.ledger.of('hand')).toEqual([]);
});

test('a key that falls into the password just before the login is sent: it is filled anew', async () => {
  await using game = await play({ switches: { lobby: { playNow: 'refused' } } });
  const typedAt = await typeOnArrival({ tab: game.tab, now: Date.now }, [['[type="submit"]', PASSWORD]]);
  expect(await game.session.establishGameSession(game.page)).toMatchObject({ success: true });
  // The first 1 proves that the stray key really fell, without which the test would show nothing.
  // The second proves that the spoilt password was never sent, only the one filled in anew.
  expect([typedAt.length, game.logins().length]).toEqual([1, 1]);
});

test('a refused login is sent once, whoever asks, until the owner wants it or the password is another', async () => {
  await using game = await play({ switches: { lobby: { playNow: 'refused' } }, password: 'wrong' });
  const { session, page } = game;
  expect(await session.establishGameSession(page)).toMatchObject({ reason: 'login-refused', state: 'AUTH_REQUIRED' });
  // Four ways of asking follow, and none may send the refused password again, so the count stays
  // at 1.
  expect(await session.ensureWorkerSession(page, '🌾 FARM', session.runLoginFlow)).toBe(false);
  expect(await session.runLoginFlow(page)).toBe(false);
  expect(await session.ensureAuthenticatedGameWorld(page)).toMatchObject({ reason: 'login-flow-unavailable' });
  expect(await session.establishGameSession(page)).toMatchObject({ reason: 'login-refused' });
  expect(game.logins()).toHaveLength(1);
  // Allows a single further try. The password is still wrong, so the count goes to 2 and the login
  // is refused once more.
  session.allowAnotherLogin();
  expect(await session.runLoginFlow(page)).toBe(false);
  expect(game.logins()).toHaveLength(2);

  // A new password is reason enough for a new try, without another call to `allowAnotherLogin`.
  game.config.password = 'practice';
  expect(await session.runLoginFlow(page)).toBe(true);
  expect(game.logins()).toHaveLength(3);
});

test("from another world's login page, a refused login is sent once, to the selected world only", async () => {
  await using game = await play({ password: 'wrong' });
  const { session, page, tab, world } = game;
  // The tab stands on the login page of a world that isn't the selected one. The password must not
  // be entered there.
  await tab.goto('https://ts2.practice.test/');
  const ensureSession = () => session.ensureWorkerSession(page, '🌾 FARM', session.runLoginFlow);
  expect(await ensureSession()).toBe(false);
  // Counts requests of any kind: the second worker must not even load a page, let alone send a
  // login.
  const requests = world.ledger.of('request').length;
  expect(await ensureSession()).toBe(false);
  expect(world.ledger.of('request')).toHaveLength(requests);
  // The one login went to the selected world, though the page stood on the other.
  expect(game.logins().map(({ host }) => host)).toEqual(['ts1.practice.test']);
  expect(activityFeed.getActivitySnapshot().latestEvent).toMatchObject({
    kind: 'signInFailed',
    params: { code: 'login-refused' },
  });
});

test.each([
  { page: 'an error page', status: 502 },
  { page: 'a maintenance page', status: 200 },
])('a login answered by $page is made again after five minutes', async ({ page: body, status }) => {
  await using game = await play({ switches: { lobby: { playNow: 'refused' } } });
  const { session, page, tab, world } = game;
  await tab.goto(`${world.worldUrl}/`);
  const answer = (route: Route) => route.fulfill({ status, body });
  // The route answers in the world's place, so this first login never reaches the ledger. The
  // single login counted at the end is therefore the second one.
  await tab.route('**/login.php', answer);
  expect(await session.runLoginFlow(page)).toBe(false);
  await tab.unroute('**/login.php', answer);
  const isBack = () => session.ensureWorkerSession(page, '🌾 FARM', session.runLoginFlow);
  // The world would answer again by now, but the pause after the failed login still holds. Unlike
  // a refused password, it passes with time.
  expect(await isBack()).toBe(false);
  vi.setSystemTime(Date.now() + 5 * 60_000);
  onTestFinished(() => void vi.useRealTimers());
  expect(await isBack()).toBe(true);
  expect(page.url()).toBe('https://ts1.practice.test/dorf1.php');
  expect(game.logins()).toHaveLength(1);
});

test.each<{ signedOutTo: 'login' | 'lobby'; logins: number; playPresses: number; told: string }>([
  { signedOutTo: 'login', logins: 1, playPresses: 1, told: 'loggedIn' },
  { signedOutTo: 'lobby', logins: 0, playPresses: 2, told: 'worldEntered' },
])('a worker finds back into the game from the $signedOutTo', async ({ signedOutTo, told, ...acts }) => {
  await using game = await play();
  const { session, page, tab } = game;
  await session.establishGameSession(page);
  // The first switch says where a signed-out visitor is sent. The second loses the session for one
  // page, which is the reload below.
  game.world.switches.set({ login: { signedOutTo } });
  game.world.switches.set({ login: { session: 'lost' } }, { pages: 1 });
  await tab.reload();
  expect(page.url()).not.toContain('dorf1.php');

  expect(await session.ensureWorkerSession(page, '🌾 FARM', session.runLoginFlow)).toBe(true);
  expect(page.url()).toBe('https://ts1.practice.test/dorf1.php');
  // The first start made one press and no login. Back from the login form, one login is added;
  // back from the lobby, one more press.
  expect({ logins: game.logins().length, playPresses: game.playPresses() }).toEqual(acts);
  // The feed gives its newest event first, so the return stands before the entry.
  const [last, first] = activityFeed.getActivitySnapshot().events;
  expect([first?.kind, last?.kind]).toEqual(['worldEntered', told]);
});

test.each<{ lobby: string; switches?: StatePatch; answer?: (route: Route) => Promise<void> }>([
  { lobby: 'asks for a login', switches: { lobby: { login: 'needed' } } },
  { lobby: 'cannot be reached', answer: (route) => route.abort('connectionreset') },
  { lobby: 'is under maintenance', answer: (route) => route.fulfill({ status: 503, body: 'Back soon' }) },
])('a lost page finds back into the world where the lobby $lobby', async ({ switches = {}, answer }) => {
  await using game = await play();
  const { session, page, tab, world } = game;
  await session.establishGameSession(page);
  world.switches.set(switches);
  await tab.route('**/build.php', (route) => route.abort('connectionreset'));
  // The visit is meant to fail, so its error is dropped. The wait below makes sure that the
  // browser's own error page is in place before the session is asked.
  await tab.goto(`${world.worldUrl}/build.php`).catch(() => null);
  await tab.waitForFunction(() => location.protocol === 'chrome-error:');
  // Laid over the lobby only now, because the first start still needs it. From here on the way
  // back has to do without it.
  if (answer) await tab.route(`${world.lobbyUrl}**`, answer);
  expect(await session.reenterGame(page)).toBe(true);
  expect(page.url()).toBe('https://ts1.practice.test/dorf1.php');
});

test('a login form that is not whole is not touched, nor is a whole one without a password to enter', async () => {
  await using game = await play({ password: '' });
  const { page, world, tab, session, config } = game;
  await tab.goto(world.worldUrl);
  // The form is whole here and only the password is missing. After this the password is there and
  // each round takes one part of the form away, so every refusal has a single cause.
  expect(await session.runLoginFlow(page)).toBe(false);
  config.password = 'practice';
  for (const form of ['noName', 'noPassword', 'noButton'] as const) {
    world.switches.set({ login: { form } });
    await tab.reload();
    expect(await session.runLoginFlow(page)).toBe(false);
  }
  // `press` and `hand` together would show any click, key or movement of the pointer.
  expect([...world.ledger.of('press'), ...world.ledger.of('hand')]).toEqual([]);
});

test('nothing is pressed or typed under a cover, noticed or not', async () => {
  // The session asks through the closure, so the same session first runs without being told of the
  // cover and then with it.
  let isNoticed = false;
  await using game = await play({ switches: { lobby: { playNow: 'refused' } }, isCovered: () => isNoticed });
  const { session, page, tab, world } = game;
  await tab.goto(`${world.worldUrl}/`);
  world.switches.set({ frame: { cover: 'up' } });
  await tab.waitForSelector('#verificationCover');

  // Nobody has told the session yet, so it has to find the cover in the page by itself.
  expect(await session.runLoginFlow(page)).toBe(false);
  isNoticed = true;
  expect(await session.runLoginFlow(page)).toBe(false);
  expect(await session.ensureWorkerSession(page, '🌾 FARM', session.runLoginFlow)).toBe(false);
  expect(await session.establishGameSession(page)).toMatchObject({ reason: 'page-covered' });
  expect(world.ledger.of('press')).toEqual([]);
  // Movements of the mouse are allowed, as they do nothing to the page; keys and clicks are not.
  expect(world.ledger.of('hand').filter(({ event }) => event !== 'mousemove')).toEqual([]);
  expect(game.logins()).toEqual([]);
});

test('a cover that comes while the login is typed stops it at once', async () => {
  await using game = await play({ switches: { lobby: { playNow: 'refused' } } });
  const { session, page, tab, world } = game;
  const guard = createPageCoverGuard({ ...UNWATCHED, getPage: () => page });
  // The guard is installed for the whole module and not for this session, so it has to be stopped
  // and taken out at the end, or later tests would run under it.
  installPageCoverGuard(guard);
  await tab.goto(`${world.worldUrl}/`);
  // The first character typed raises a cover over the whole window, so it comes in the middle of
  // the typing and not before it.
  await tab.evaluate(() => {
    document.addEventListener('input', () => {
      const cover = '<div id="verificationCover" style="position: fixed; inset: 0; z-index: 9"></div>';
      document.body.insertAdjacentHTML('beforeend', cover);
    });
  });

  expect(await session.runLoginFlow(page)).toBe(false);
  const typed = world.ledger.of('hand').filter(({ event }) => event === 'keydown');
  // There is one key only, and nothing lay over the field when it fell. A second entry would mean
  // that the typing went on under the cover.
  expect(typed.map(({ under }) => under)).toEqual([null]);
  expect(guard.getPhase()).toBe('suspected');
  guard.stop();
  installPageCoverGuard(null);
});
