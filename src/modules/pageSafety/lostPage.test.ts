/*
 * Runs the lost page recovery against fake pages, a fake clock and a real activity feed, and
 * checks its outcomes, the loads it asks for and the alerts that stand afterwards. Lost time and
 * the reload cool-down live in the recovery that a test creates, so they carry over from call to
 * call within a test, and the order of the calls matters.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createActivityFeed } from '../../core/activityFeed.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import { installPageCoverGuard } from './installedGuard.ts';
import { createLostPageRecovery } from './lostPage.ts';
import { createPageCoverGuard } from './pageCoverGuard.ts';
import { UNWATCHED } from './unwatched.fixture.ts';

const VILLAGE_VIEW = 'https://ts1.example.com/dorf1.php';
/**
 * Unlike a plain village view, this address is not reloaded but left through reenterGame, so the
 * reload count stays 0 for it.
 */
const BUILDING = 'https://ts1.example.com/build.php?id=39';

beforeEach(() => {
  // The cool-down and the minute before an alert are measured on this clock. setSystemTime moves
  // it without firing timers; the pauses end through runAllTimersAsync.
  vi.useFakeTimers({ now: 1_000_000 });
  vi.spyOn(console, 'log').mockImplementation(() => {});
});

afterEach(() => {
  // The guard is module state: one left installed would answer for the next test.
  installPageCoverGuard(null);
  vi.useRealTimers();
  vi.restoreAllMocks();
});

type Situation = {
  url?: string;
  /** What the two login checks answer. */
  auth?: (string | null)[];
  reloadFails?: boolean;
  retryWorks?: boolean;
  dialog?: boolean;
};

function setUp() {
  const feed = createActivityFeed();
  const scans = { areOn: true };
  const recovery = createLostPageRecovery({
    ...UNWATCHED,
    feed,
    reenterGame: async () => true,
    // Read anew at each call, so a test can switch the scans off while alerts are up.
    isDetectingAttacks: () => scans.areOn,
  });

  async function lose({ url = VILLAGE_VIEW, auth = [], reloadFails, retryWorks = true, dialog }: Situation = {}) {
    const reload = vi.fn(async () => {
      if (reloadFails) throw new Error('net::ERR_INTERNET_DISCONNECTED');
    });
    // The same answer serves the dialog look and the health look, whichever reader is passed in.
    // It has no failedAddress, so recovery falls back to url() to choose between a reload and a
    // re-entry.
    const page = { url: () => url, reload, evaluate: async () => ({ isShown: dialog === true, identified: null }) };
    // The session is checked before and after the load: [null, 'AUTH'] passes the first check and
    // stops at the second. It is a copy because shift empties it.
    const answers = [...auth];
    const recovering = recovery.recoverLostPage(page as unknown as GamePage, {
      reason: 'control-not-resolved',
      checkAuth: async () => answers.shift() ?? null,
      retry: async () => ({ ok: retryWorks }),
      succeeded: ({ ok }) => ok,
    });
    // Recovery pauses before it loads the page. Awaiting it before the timers are run would hang,
    // as nothing else moves the fake time.
    await vi.runAllTimersAsync();
    return { ...(await recovering), reloads: reload.mock.calls.length };
  }

  return { recovery, scans, lose, alerts: () => feed.getActivitySnapshot().alerts.map(({ kind }) => kind), feed };
}

// The reload count shows how far recovery got. The first session check and the dialog check end it
// before the load, hence 0; a failing reload, a failing retry and the second session check come
// after the reload was asked for, hence 1.
test.each<[Situation, object]>([
  [{}, { recovered: true, outcome: 'recovered', result: { ok: true }, reloads: 1 }],
  [{ retryWorks: false }, { recovered: false, outcome: 'retry-failed', result: { ok: false }, reloads: 1 }],
  [{ reloadFails: true }, { recovered: false, outcome: 'reload-failed', reloads: 1 }],
  [{ auth: ['AUTH'] }, { recovered: false, outcome: 'session-state', authState: 'AUTH', reloads: 0 }],
  [{ auth: [null, 'AUTH'] }, { recovered: false, outcome: 'session-state', authState: 'AUTH', reloads: 1 }],
  [
    { url: BUILDING, auth: [null, 'AUTH'] },
    { recovered: false, outcome: 'not-reentered', authState: 'AUTH', reloads: 0 },
  ],
  [{ url: `${VILLAGE_VIEW}?newdid=1` }, { recovered: true, outcome: 'recovered', result: { ok: true }, reloads: 0 }],
  [{ dialog: true }, { recovered: false, outcome: 'unidentified-dialog', reloads: 0 }],
])('a page lost in the situation %j ends as %j', async (situation, answer) => {
  expect(await setUp().lose(situation)).toEqual(answer);
});

test('is not reloaded when it is or may be covered, nor again within two minutes', async () => {
  const { lose } = setUp();
  const guard = createPageCoverGuard({ ...UNWATCHED, getPage: () => null });
  // Without a blocking phase, a page that is not free counts as unreadable; the covered phase
  // added below turns the same refusal into page-covered.
  installPageCoverGuard({ ...guard, isPageFree: async () => false });
  expect(await lose()).toMatchObject({ outcome: 'page-unreadable', reloads: 0 });
  installPageCoverGuard({ ...guard, isPageFree: async () => false, getPhase: () => 'covered' });
  expect(await lose()).toMatchObject({ outcome: 'page-covered', reloads: 0 });
  // Free at the first look, no longer at the second one after the pause. Recovery stops there
  // before it notes a reload time, so the next call is not held back by the cool-down.
  const looks = [true, false];
  installPageCoverGuard({ ...guard, isPageFree: async () => looks.shift() === true });
  expect(await lose()).toMatchObject({ outcome: 'page-unreadable', reloads: 0 });
  installPageCoverGuard(null);

  expect(await lose()).toMatchObject({ outcome: 'recovered', reloads: 1 });
  expect(await lose()).toMatchObject({ outcome: 'cool-down', reloads: 0 });
  // The cool-down holds only below 120,000 ms, so exactly two minutes are enough.
  vi.setSystemTime(Date.now() + 120_000);
  expect(await lose()).toMatchObject({ outcome: 'recovered', reloads: 1 });
});

test('the owner hears of a page that stays lost for a minute, and when it works again', async () => {
  const { recovery, lose, alerts, feed } = setUp();
  await lose({ reloadFails: true });
  // This ends in the cool-down, which also counts as lost but keeps the start set by the failed
  // reload. If each try moved that start, the minute would never be full.
  await lose();
  expect(alerts()).toEqual([]);
  vi.setSystemTime(Date.now() + 60_000);
  // A session state neither starts nor ends the lost time, so nothing is raised even after the
  // minute; the cool-down outcome of the next call does it.
  await lose({ auth: ['AUTH'] });
  expect(alerts()).toEqual([]);
  await lose();
  expect(alerts()).toEqual(['blindPageLost', 'pageLost']);

  recovery.noteGamePageWorking();
  recovery.noteGamePageWorking();
  expect(alerts()).toEqual([]);
  // The newest entry comes first. Four entries after two reports of a working page show that the
  // second one recorded nothing.
  expect(feed.getActivityJournal().events.map(({ kind }) => kind)).toEqual([
    'blindCleared',
    'pageRestored',
    'blindPageLost',
    'pageLost',
  ]);
});

test('the owner hears of a page that did not come back into the game, once a worker still finds it outside', async () => {
  const { recovery, lose, alerts } = setUp();
  const look = (isWhole: boolean) =>
    recovery.leaveErrorPage({ evaluate: async () => ({ isWhole, failedAddress: null }) } as unknown as GamePage);
  await lose({ url: BUILDING, auth: [null, 'AUTH'] });
  vi.setSystemTime(Date.now() + 60_000);
  // No fault is found, so the answer is true, but a page that is not whole lets the lost time run
  // on since the failed re-entry.
  expect(await look(false)).toBe(true);
  expect(alerts()).toEqual(['blindPageLost', 'pageLost']);
  await look(true);
  expect(alerts()).toEqual([]);
});

test('a notice in place of the village counts when it stays, until a view shows the village again', async () => {
  const { recovery, alerts } = setUp();
  const reload = vi.fn();
  const look = async (isVillageHidden: boolean | null) => {
    const health = { isWhole: true, failedAddress: null, isVillageHidden, isShown: false, identified: null };
    const page = { url: () => VILLAGE_VIEW, reload, evaluate: async () => health } as unknown as GamePage;
    const looked = recovery.leaveErrorPage(page);
    await vi.runAllTimersAsync();
    expect(await looked).toBe(true);
    vi.setSystemTime(Date.now() + 60_000);
    // Scans that get through would clear the alerts, but not while the village is known to be
    // hidden.
    recovery.noteScansGetThrough(true);
    return alerts().length;
  };
  // Null can't tell and keeps the last known state. The second look ends the first spell, so the
  // third starts the time afresh; it survives the null of the fourth, and the fifth raises both
  // alerts.
  const looks = [true, false, true, null, true, null, false];
  const seen: number[] = [];
  for (const isHidden of looks) seen.push(await look(isHidden));
  expect(seen).toEqual([0, 0, 0, 0, 2, 2, 0]);
  expect(reload).toHaveBeenCalled();
});

test('while attack scans meet a notice, no other look at the page in its frame counts', () => {
  const { recovery, scans, alerts } = setUp();
  for (const goesOn of [() => recovery.noteScansGetThrough(true), () => (scans.areOn = false)]) {
    // Stuck scans raise the alerts at once, without the minute that other losses wait.
    recovery.noteScansGetThrough(false);
    recovery.noteGamePageWorking();
    expect(alerts()).toEqual(['blindPageLost', 'pageLost']);
    goesOn();
    recovery.noteGamePageWorking();
    expect(alerts()).toEqual([]);
  }
});

test('a header that can’t be seen keeps the page lost, and an urgent look does not wait to load it anew', async () => {
  const { recovery, alerts } = setUp();
  const reload = vi.fn();
  const look = async (isHeaderUnseen: boolean, options?: { isUrgent: boolean }) => {
    const health = { isWhole: true, failedAddress: null, isHeaderUnseen, isShown: false, identified: null };
    const page = { url: () => VILLAGE_VIEW, reload, evaluate: async () => health } as unknown as GamePage;
    const looked = recovery.leaveErrorPage(page, options);
    await vi.runAllTimersAsync();
    expect(await looked).toBe(true);
    return reload.mock.calls.length;
  };
  // The first look loads the page, the second falls within the cool-down, and the urgent one skips
  // that check alone.
  expect([await look(true), await look(true), await look(true, { isUrgent: true })]).toEqual([1, 1, 2]);
  vi.setSystemTime(Date.now() + 60_000);
  await look(true);
  // Ignored while the header is known to be unseen; the look below that finds it again clears the
  // alerts.
  recovery.noteGamePageWorking();
  expect(alerts()).toEqual(['blindPageLost', 'pageLost']);
  await look(false);
  expect(alerts()).toEqual([]);
});

test('a page that hears no press is loaded anew before the next, and the owner is told while that does not help', async () => {
  const feed = createActivityFeed();
  let isDeaf = true;
  const recovery = createLostPageRecovery({ ...UNWATCHED, feed, isDeaf: () => isDeaf });
  const reload = vi.fn(async () => {
    isDeaf = false;
  });
  const look = async (isWhole = true) => {
    const health = { isWhole, failedAddress: null, isHeaderUnseen: false, isShown: false, identified: null };
    const page = { url: () => VILLAGE_VIEW, reload, evaluate: async () => health } as unknown as GamePage;
    const looked = recovery.leaveErrorPage(page);
    await vi.runAllTimersAsync();
    expect(await looked).toBe(true);
    return [reload.mock.calls.length, feed.getActivitySnapshot().alerts.length];
  };
  // The lobby is the session's.
  expect(await look(false)).toEqual([0, 0]);
  // The reload cures the page, but only a later press can prove it, so the lost time starts here
  // although the outcome is recovered.
  expect(await look()).toEqual([1, 0]);
  vi.setSystemTime(Date.now() + 120_000);
  isDeaf = true;
  // No look has found the page in order since, so two minutes have run up and the alerts come even
  // though this reload works too. The next look finds no fault and clears them.
  expect(await look()).toEqual([2, 2]);
  expect(await look()).toEqual([2, 0]);
});

test('the owner hears once of a session that stays lost for a minute, until a worker is in the game', () => {
  const { recovery, alerts, feed } = setUp();
  recovery.noteSession(false);
  expect(alerts()).toEqual([]);
  vi.setSystemTime(Date.now() + 60_000);
  for (const isOpen of [false, false]) recovery.noteSession(isOpen);
  expect(alerts()).toEqual(['blindPageLost', 'sessionLost']);
  recovery.noteSession(true);
  // The open session reset the start, so this loss has a minute of its own to wait.
  recovery.noteSession(false);
  expect(alerts()).toEqual([]);
  expect(feed.getActivityJournal().events.filter(({ kind }) => kind === 'sessionLost')).toHaveLength(1);
});
