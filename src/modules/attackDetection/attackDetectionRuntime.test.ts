/*
 * Drives whole scans of the attack detection in a made-up game. A test sets which attacks the game
 * shows, swaps single page functions for failing ones, moves the clock and scans again; then it
 * compares the scan's result with what the scene has seen, such as lists opened, messages, offered
 * attacks and journal rows. State carries over from scan to scan within one scene, so the order of
 * scans and clock steps is part of each test. A registry handed to a second scene stands for a
 * restart.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { AttackPages } from './page/attackPages.ts';
import { createScanScene } from './scanScene.fixture.ts';

const MINUTE = 60_000;
const START = Date.UTC(2026, 0, 1);

const pass = (minutes: number) => vi.setSystemTime(Date.now() + minutes * MINUTE);
/**
 * The time of detection is taken when this is called, so an attack made before pass() is older
 * afterwards and its landing stays where it was.
 */
const landing = (id: number, inMinutes = 60, targetVillageDid = '1') => ({
  movementId: String(id),
  targetVillageDid,
  detectedAt: Date.now(),
  secondsUntilArrival: inMinutes * 60,
});

beforeEach(() => {
  // Only Date is faked; real timers and promises go on, so awaited scans finish without the tests
  // having to advance anything.
  vi.useFakeTimers({ toFake: ['Date'], now: START });
  for (const level of ['log', 'warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {});
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test('an attack is alerted and offered once, and the rally point is opened only for news', async () => {
  const { game, seen, scan, deps } = createScanScene();
  // Both attacks are new in one scan and share one journal row. It names village 'First' and
  // 0:02:00, since that attack lands after 2 minutes and the other after 60.
  game.incoming = [landing(1), { ...landing(2, 2, '2'), targetVillageName: 'First', exactArrivalTime: '0:02:00' }];
  expect(await scan()).toMatchObject({ lastScanComplete: true, attackedVillageCount: 2, newAttackCount: 2 });
  expect(seen.activity).toMatchObject([
    { kind: 'newAttack', villageName: 'First', params: { count: 2, arrival: '0:02:00' } },
  ]);
  // The second scan opens no list: the 2 are those of the first scan, one for each village, with
  // one message each.
  expect(await scan()).toMatchObject({ newAttackCount: 0, activeAttackCount: 2 });
  expect(seen).toMatchObject({ listsOpened: 2, messages: [1, 1], counted: 2 });

  // The new scene shares just the registry. It has no counts to compare and so opens both lists
  // again, but the attacks are known and nothing is told or offered twice.
  const restarted = createScanScene({ registry: deps.registry });
  restarted.game.incoming = game.incoming;
  await restarted.scan();
  expect(restarted.seen).toMatchObject({ listsOpened: 2, messages: [], offered: [], activity: [] });
});

test('once the counts are forgotten the next scan reads every list, also when a scan was under way', async () => {
  const { game, seen, pages, runtime, scan } = createScanScene();
  game.incoming = [landing(1)];
  await scan();
  runtime.forgetCounts();
  await scan();
  expect(seen.listsOpened).toBe(2);

  const { scrapeVillageMovementAttackCount: count } = pages;
  pages.scrapeVillageMovementAttackCount = async (page) => {
    // Puts the real function back first, so the counts are forgotten once, in the middle of one
    // scan. What that scan then learns must not hide the need to read: the two scans together open
    // one more list.
    pages.scrapeVillageMovementAttackCount = count;
    runtime.forgetCounts();
    return count(page);
  };
  await scan();
  await scan();
  expect(seen.listsOpened).toBe(3);
});

test('a new attack that hides behind a landed one in the count is found', async () => {
  const { game, seen, scan } = createScanScene();
  game.incoming = [landing(1, 2)];
  await scan();
  // Attack 1 landed after 2 minutes, and 8 have passed. The village counts one attack before and
  // after, so the count alone would show no news.
  pass(8);
  game.incoming = [landing(2)];
  expect(await scan()).toMatchObject({ newAttackCount: 1 });
  expect(seen.activity.map(({ kind }) => kind)).toEqual(['newAttack', 'newAttack', 'attackGone']);
});

test('a new attack that takes the place of one recalled between count and list is found', async () => {
  const { game, pages, scan } = createScanScene();
  game.incoming = [landing(1), landing(2)];
  // The count still says 2, but by the time the list opens attack 2 is gone and only one is read.
  // When attack 3 comes, the count is 2 again; it is found only if the scan remembers what it read
  // rather than what was counted.
  pages.openIncomingAttacksOverview = async () => {
    game.incoming = game.incoming.filter(({ movementId }) => movementId !== '2');
    return { success: true };
  };
  expect(await scan()).toMatchObject({ newAttackCount: 1 });
  game.incoming.push(landing(3));
  expect(await scan()).toMatchObject({ newAttackCount: 1 });
});

test.each([
  { shown: '2', isRead: true, why: 'the owner has opened another one on his phone' },
  { shown: '', isRead: false, why: 'the page shows none, and would be the same again' },
  { shown: '2', isDodgeWaiting: true, isRead: false, why: 'a dodge waits for the page' },
])('a village whose list could not be opened is tried again: $isRead, since $why', async (row) => {
  const { game, pages, seen, scan } = createScanScene();
  const { openIncomingAttacksOverview } = pages;
  game.incoming = [landing(1)];
  pages.openIncomingAttacksOverview = async () => {
    // Restores the working function at once, so only the first opening fails. The page then shows
    // the village given by the row, which decides whether a second try in the same scan is
    // worthwhile.
    Object.assign(pages, { openIncomingAttacksOverview });
    Object.assign(game, { activeId: row.shown, isDodgeWaiting: row.isDodgeWaiting ?? false });
    return { success: false, reason: 'incoming-village-mismatch' };
  };
  expect((await scan()).lastScanComplete).toBe(row.isRead);
  expect([seen.listsOpened, seen.offered.length]).toEqual(row.isRead ? [1, 1] : [0, 0]);
});

test('an attack whose arrival is unknown shows for as long as the game shows it', async () => {
  const { game, seen, scan } = createScanScene();
  const keys = async () => (await scan()).attacks.map(({ attackKey }) => attackKey);
  // Without an arrival time nothing can expire by the clock: the attack is still there 30 minutes
  // later and goes only when the list no longer holds it.
  game.incoming = [{ movementId: '1', secondsUntilArrival: null }];
  expect(await keys()).toEqual(['451:1']);
  pass(30);
  expect(await keys()).toEqual(['451:1']);
  game.incoming = [{ movementId: '2', secondsUntilArrival: null }];
  expect(await keys()).toEqual(['451:2']);
  game.incoming = [];
  expect(await keys()).toEqual([]);
  expect(seen.messages).toEqual([1, 1]);
});

test('a later scan offers an attack that never got a job, also one that fails', async () => {
  let hasTarget = false;
  const { game, seen, pages, scan } = createScanScene({ lacksDodgeJob: () => hasTarget });
  game.incoming = [landing(1), landing(2, 1)];
  await scan();
  await scan();
  expect(seen.offered).toHaveLength(2);

  // From here on the scene says that attacks lack a job. Attack 2 landed after 1 minute, so only
  // attack 1 can be offered again.
  hasTarget = true;
  // 2.005 minutes are 120.3 seconds. The odd fraction shows that detection time and seconds left
  // still add up to the same landing, START plus 60 minutes.
  pass(2.005);
  // The scan itself now fails on the sidebar, yet the offer must still go out.
  pages.scrapeSidebarVillageCandidates = async () => ({ success: false, villages: [], reason: 'gone' });
  await scan();
  const offers = seen.offered
    .slice(2)
    .map((one) => [one.attackKey, one.detectedAt + 1_000 * Number(one.secondsUntilArrival)]);
  expect(offers).toEqual([['451:1', START + 60 * MINUTE]]);
  expect(seen.counted).toBe(2);
});

test('an attack that could not be stored is alerted once, and dodged when it can be', async () => {
  const { game, seen, deps, scan } = createScanScene();
  // Only the first attempt to store fails. The owner is alerted all the same, but the attack is
  // neither counted nor offered until the next scan has stored it, and that scan must not alert
  // again.
  vi.spyOn(deps.registry, 'recordAttackObservation').mockImplementationOnce(() => {
    throw new Error('disk full');
  });
  game.incoming = [landing(1)];
  expect(await scan()).toMatchObject({
    lastScanComplete: false,
    newAttackCount: null,
    attacks: [],
    retryCause: 'incomplete',
  });
  expect(seen).toMatchObject({ messages: [1], offered: [], activity: [{ kind: 'newAttack' }] });
  expect(await scan()).toMatchObject({ lastScanComplete: true, activeAttackCount: 1 });
  expect(seen).toMatchObject({ messages: [1], offered: [{ attackKey: '451:1' }], activity: [{ kind: 'newAttack' }] });
});

// An attack may be dropped as recalled only when box and list agree. With attack 2 alone in the
// list, a box that says 2, says 0 or can't be read proves nothing about attack 1, so both stay.
test.each<{ why: string; stay: number[]; pages?: Partial<AttackPages>; cancelled: string[] }>([
  { why: 'the village is left alone', stay: [], cancelled: ['451:1', '451:2'] },
  { why: 'the whole list lacks it', stay: [2], cancelled: ['451:1'] },
  { why: 'both are still listed', stay: [1, 2], cancelled: [] },
  {
    why: 'the box counts more than the list holds',
    stay: [2],
    pages: { scrapeVillageMovementAttackCount: async () => ({ success: true, count: 2 }) },
    cancelled: [],
  },
  {
    why: 'the box cannot be read',
    stay: [2],
    pages: { scrapeVillageMovementAttackCount: async () => ({ success: false, reason: 'movements-box-missing' }) },
    cancelled: [],
  },
  {
    why: 'only the box says that nobody comes',
    stay: [2],
    pages: { scrapeVillageMovementAttackCount: async () => ({ success: true, count: 0 }) },
    cancelled: [],
  },
])('after the cancel window $cancelled.length attacks are dropped when $why', async ({ stay, pages, cancelled }) => {
  const scene = createScanScene();
  Object.assign(scene.config.attackDetection, { baseScanIntervalMinSeconds: 300 });
  scene.game.incoming = [landing(1), landing(2)];
  expect(await scene.scan()).toMatchObject({ monitoringMode: 'cancel-window-recheck' });
  pass(3);
  scene.game.incoming = stay.map((id) => landing(id));
  Object.assign(scene.pages, pages);
  await scene.scan();
  expect(scene.seen.cancelled).toEqual(cancelled);
  // Dropped attacks have left the registry, so with one of two cancelled a single 'done' remains.
  // Those that stay have had their check and don't ask for another.
  const checks = Object.values(scene.deps.registry.loadAndCleanRegistry()).map((entry) => entry.cancelWindowCheck);
  expect(checks).toEqual(Array(2 - cancelled.length).fill('done'));
});

test.each<[string, Partial<AttackPages>]>([
  [
    'no fresh page',
    { obtainFreshAttackScanPage: async () => ({ success: false, reason: 'fresh-page-refresh-failed' }) },
  ],
  ['a switch that throws', { switchVillage: () => Promise.reject(new Error('closed')) }],
  ['another village', { verifyActiveVillageIsExpected: async () => false }],
  [
    'no way to the list',
    { openIncomingAttacksOverview: async () => ({ success: false, reason: 'incoming-filter-not-found' }) },
  ],
  ['an unproven list', { hasRallyPointIncomingTables: async () => false }],
])('%s: five fast retries, the re-check is given up, and no attack is lost or missed', async (what, broken) => {
  const { game, seen, pages, deps, scan } = createScanScene();
  // A copy of the working functions, taken before the row breaks one of them, for the recovery at
  // the end.
  const working = { ...pages };
  game.incoming = [landing(1)];
  await scan();
  // Three minutes bring the re-check of attack 1 due, and attack 2 arrives just as the pages stop
  // working.
  pass(3);
  game.incoming.push(landing(2));
  Object.assign(pages, broken);
  const causes = [];
  for (let round = 0; round < 6; round += 1) causes.push((await scan()).retryCause);
  expect(causes.map((cause) => cause === 'incomplete')).toEqual([true, true, true, true, true, false]);
  expect(seen.getThrough).toBe(what !== 'no fresh page');
  // The re-check is marked done after three vain attempts, while the fast retries go on to the
  // fifth. The attack itself stays in the registry, for an unread list doesn't prove it was
  // recalled.
  expect(deps.registry.loadAndCleanRegistry()['451:1']).toMatchObject({
    cancelWindowCheck: 'done',
    cancelWindowRecheckAttempts: 3,
  });
  Object.assign(pages, working);
  expect(await scan()).toMatchObject({ newAttackCount: 1, activeAttackCount: 2, retryCause: null });
  expect(seen.cancelled).toEqual([]);
});

test('the owner hears once of a marked village that no scan can visit, for as long as that lasts', async () => {
  const { game, pages, seen, feed, runtime, scan } = createScanScene();
  const { switchVillage, scrapeSidebarVillageCandidates } = pages;
  // Runs that many scans and gives the villages with a standing alert; 0 only looks.
  const alertsAfter = async (scans: number) => {
    for (let round = 0; round < scans; round += 1) await scan();
    return feed.getActivitySnapshot().alerts.map(({ villageName }) => villageName);
  };
  const breakSwitch = () => {
    pages.switchVillage = async (page, id) =>
      id === '1' ? switchVillage(page, id) : Promise.reject(new Error('not pressed'));
  };
  game.incoming = [landing(1), landing(2, 60, '2')];
  breakSwitch();
  // Five failed visits are still borne in silence; by the seventh the alert stands, with a single
  // warning.
  expect(await alertsAfter(5)).toEqual([]);
  expect(await alertsAfter(2)).toEqual(['Village 2']);
  expect(seen.warnings).toEqual([expect.stringContaining('Village 2')]);
  // With the sidebar unreadable the scan can't tell whether the village is still attacked, so the
  // alert has to stay.
  pages.scrapeSidebarVillageCandidates = async () => ({ success: false, villages: [], reason: 'gone' });
  expect(await alertsAfter(1)).toEqual(['Village 2']);
  Object.assign(pages, { switchVillage, scrapeSidebarVillageCandidates });
  expect(await alertsAfter(1)).toEqual([]);

  breakSwitch();
  game.incoming.push(landing(3, 60, '2'));
  expect(await alertsAfter(6)).toEqual(['Village 2']);
  // Withdrawing takes the alert away but not the knowledge that the village is unread: one more
  // scan raises it again instead of six.
  runtime.withdrawAlerts();
  expect(await alertsAfter(0)).toEqual([]);
  expect(await alertsAfter(1)).toEqual(['Village 2']);
  game.incoming = [landing(1)];
  expect(await alertsAfter(1)).toEqual([]);
  // Newest first: the alert after the withdrawal, the second one, the clearing once the village
  // was read, and the first one. Neither the withdrawal nor the end of the attack adds a
  // 'blindCleared'.
  expect(feed.getActivityJournal().events.map(({ kind }) => kind)).toEqual([
    'villageUnread',
    'villageUnread',
    'blindCleared',
    'villageUnread',
  ]);
});

test('a waiting dodge ends the scan between two pages, and the next scan begins with the village behind', async () => {
  const { game, seen, pages, scan } = createScanScene();
  const { createListPager } = pages;
  game.incoming = [...Array.from({ length: 15 }, (_, id) => landing(id)), landing(99, 60, '2')];
  // A dodge starts to wait as soon as the first list is paged, so the scan stops after 10 of the
  // 15 attacks and never reaches village 2.
  pages.createListPager = (...args) => {
    game.isDodgeWaiting = true;
    return createListPager(...args);
  };
  expect(await scan()).toMatchObject({ lastScanComplete: false, retryCause: 'stopped-early', monitoringMode: 'retry' });
  expect(seen.messages).toEqual([10]);
  game.isDodgeWaiting = false;
  pages.createListPager = createListPager;
  // Village 2 comes first with its one attack, then the 5 left over in village 1: 10 + 1 + 5 = 16.
  // After this complete scan the usual order is back.
  expect(await scan()).toMatchObject({ lastScanComplete: true, activeAttackCount: 16 });
  expect(seen.messages).toEqual([10, 1, 5]);

  game.incoming.push(landing(100), landing(101), landing(102, 60, '2'));
  await scan();
  expect(seen.messages.slice(3)).toEqual([2, 1]);
});

test('while dodges wait at every scan, each second one reads a village, the longest unread first', async () => {
  let isBotRunning = true;
  const { game, seen, pages, scan } = createScanScene({ isBotRunning: () => isBotRunning });
  game.incoming = [landing(1)];
  await scan();
  game.isDodgeWaiting = true;
  game.incoming.push(landing(2), landing(3, 60, '2'), landing(4, 60, '2'));
  const messages = [];
  // Rounds one and three yield to the dodge. Round two reads village 2 with its two attacks, as it
  // has never been read, and round four reads village 1 with one.
  for (let round = 0; round < 4; round += 1) {
    await scan();
    messages.push(seen.messages.slice(1));
  }
  expect(messages).toEqual([[], [2], [2], [2, 1]]);

  const { scrapeSidebarVillageCandidates: readSidebar } = pages;
  // Stops the bot right after each sidebar reading, in both scans below. Neither may read a
  // village then, not even the one whose turn it is.
  pages.scrapeSidebarVillageCandidates = (page) => readSidebar(page).finally(() => (isBotRunning = false));
  game.incoming.push(landing(5));
  await scan();
  isBotRunning = true;
  await scan();
  expect(seen.messages.slice(3)).toEqual([]);
});

test('the loaded page is reused only while all is quiet', async () => {
  let isResuming = false;
  const { game, seen, pages, scan } = createScanScene({ shouldForceActiveScan: () => isResuming });
  await scan();
  await scan();
  expect(seen.activeScans).toBe(1);
  // After 20 minutes a fresh page is due. Setting the clock back a minute must also count as due,
  // or a corrected clock could keep the old page in use.
  pass(20);
  await scan();
  pass(-1);
  await scan();
  isResuming = true;
  await scan();
  isResuming = false;
  vi.spyOn(pages, 'classifyPage').mockResolvedValueOnce({ state: 'LOBBY_AUTHENTICATED', url: '' });
  await scan();
  vi.spyOn(pages, 'detectAuthRequired').mockRejectedValueOnce(new Error('closed'));
  expect(await scan()).toMatchObject({ lastScanSuccess: false });
  game.incoming = [landing(1)];
  await scan();
  await scan();
  // Nine scans leave eight entries, because the one whose login check throws fails before its
  // reason is noted; the scan after it shows 'previous-scan-error'. Null marks the one scan that
  // reused the page.
  expect(seen.passiveBlocks).toEqual([
    'active-scan-due',
    null,
    'active-scan-due',
    'active-scan-due',
    'page-cover-resume',
    'session-recovery',
    'previous-scan-error',
    'active-attacks',
  ]);
});

test('a lobby that stays is a lost session, which gets no fast retry', async () => {
  const { pages, scan } = createScanScene();
  // The lobby answers every time here, unlike the single lobby page above, from which a scan
  // recovers.
  pages.classifyPage = async () => ({ state: 'LOBBY_AUTHENTICATED', url: '' });
  expect(await scan()).toMatchObject({ lastScanSuccess: false, retryCause: null, monitoringMode: 'normal' });
});

test('the journal sums up each hour with the first scan after it, but none that ended in a long pause', async () => {
  const { game, seen, scan } = createScanScene();
  // The scans fall at 0, 20, 40, 60, 80, 100, 120, 420, 450 and 480 minutes. The scan at 60 sums
  // up three quiet ones, that at 120 the three from 60 on. The hour begun at 120 is dropped
  // because of the 300-minute pause, and 480 sums up those at 420 and 450.
  for (const [round, pause] of [0, 20, 20, 20, 20, 20, 20, 300, 30, 30].entries()) {
    pass(pause);
    // Found at 80 minutes and landing 600 later, both attacks outlast the test. The last hour
    // still counts as quiet, since neither was new in it.
    if (round === 4) game.incoming = [landing(1, 600), landing(2, 600)];
    await scan();
  }
  expect(seen.activity.filter(({ kind }) => kind !== 'newAttack').map(({ kind, params }) => [kind, params])).toEqual([
    ['scansQuiet', { checks: 3 }],
    ['scansWithAttacks', { checks: 3, attacks: 2 }],
    ['scansQuiet', { checks: 2 }],
  ]);
});
