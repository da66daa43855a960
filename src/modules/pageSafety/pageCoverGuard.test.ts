import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createActivityFeed } from '../../core/activityFeed.ts';
import { createPageLock } from '../../core/pageLock.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import {
  assertPageInputAllowed,
  assertPageNotCovered,
  withIdentifiedDialogCloseAllowed,
} from '../../utils/pageInputGate.ts';
import { installPageCoverGuard, isPageCoverBlocking, shouldWorkerPauseForPageCover } from './installedGuard.ts';
import { createPageCoverGuard, type PageCoverGuard, type PageCoverGuardDeps } from './pageCoverGuard.ts';
import type { PageSight } from './pageSight.page.ts';
import { UNWATCHED } from './unwatched.fixture.ts';

const MINUTE_MS = 60_000;
const FREE: PageSight = { hasHeader: true, over: null };
const COVER: PageSight = { hasHeader: true, over: { name: 'div#verificationCover', classes: [] } };

beforeEach(() => {
  vi.useFakeTimers({ now: 1_000_000 });
  vi.spyOn(console, 'log').mockImplementation(() => {});
});

afterEach(() => {
  installPageCoverGuard(null);
  expect(vi.getTimerCount()).toBe(0);
  vi.useRealTimers();
  vi.restoreAllMocks();
});

function setUp(deps: Partial<PageCoverGuardDeps> = {}) {
  const game = { shows: FREE as PageSight | 'nothing' };
  const page = {
    evaluate: async () => {
      if (game.shows === 'nothing') throw new Error('The page is navigating');
      return game.shows;
    },
  } as unknown as GamePage;
  const feed = createActivityFeed();
  const lock = createPageLock();
  const guard = createPageCoverGuard({
    ...UNWATCHED,
    getPage: () => page,
    withPageLock: lock.withPageLock,
    feed,
    requestAttackScan: () => true,
    ...deps,
  });
  lock.setPageLockAdmissionCheck(guard.refuseWaiter);
  installPageCoverGuard(guard);
  const alerts = () => feed.getActivitySnapshot().alerts.map(({ kind }) => kind);
  const journal = () => feed.getActivityJournal().events.map(({ kind }) => kind);
  return { guard, game, page, lock, alerts, journal };
}

type Step = (world: ReturnType<typeof setUp>) => unknown;

const suspect: Step = ({ guard }) => guard.reportSuspect('header-point-check');
const shows =
  (sight: PageSight | 'nothing'): Step =>
  async ({ game }) => {
    game.shows = sight;
    await vi.advanceTimersByTimeAsync(15_000);
  };
const scanned: Step = ({ guard }) => guard.noteActiveAttackScan();
const later =
  (ms: number): Step =>
  () =>
    vi.advanceTimersByTimeAsync(ms);

test.each<{ after: string; steps: Step[]; phase: string; alerts?: string[] }>([
  { after: 'a suspicion', steps: [suspect], phase: 'suspected' },
  { after: 'a suspicion that a look does not confirm', steps: [suspect, shows(FREE)], phase: 'clear' },
  { after: 'a confirmed one', steps: [suspect, shows(COVER)], phase: 'covered', alerts: ['blind', 'pageCovered'] },
  { after: 'a look that fails', steps: [suspect, shows('nothing')], phase: 'suspected' },
  {
    after: 'a minute of failing looks',
    steps: [suspect, shows('nothing'), later(MINUTE_MS)],
    phase: 'suspected',
    alerts: ['blind', 'pageCovered'],
  },
  {
    after: 'a cover that cannot be read any more',
    steps: [suspect, shows(COVER), shows('nothing')],
    phase: 'covered',
    alerts: ['blind', 'pageCovered'],
  },
  { after: 'the cover', steps: [suspect, shows(COVER), shows(FREE)], phase: 'resuming' },
  { after: 'the attack scan', steps: [suspect, shows(COVER), shows(FREE), scanned], phase: 'clear' },
  { after: 'ten minutes without a scan', steps: [suspect, shows(COVER), shows(FREE), later(600_000)], phase: 'clear' },
  { after: 'a new suspicion', steps: [suspect, shows(COVER), shows(FREE), suspect], phase: 'suspected' },
  {
    after: 'a false alarm before the scan',
    steps: [suspect, shows(COVER), shows(FREE), suspect, shows(FREE)],
    phase: 'resuming',
  },
])('is $phase after $after', async ({ steps, phase, alerts = [] }) => {
  const world = setUp();
  for (const step of steps) await step(world);
  expect(world.guard.getSnapshot()).toMatchObject({ phase, active: phase !== 'clear' });
  expect(world.alerts()).toEqual(alerts);
  world.guard.stop();
});

test('without an attack scan to wait for, the work goes on at once', async () => {
  const world = setUp({ requestAttackScan: () => false });
  await suspect(world);
  await shows(COVER)(world);
  await shows(FREE)(world);
  expect(world.guard.getPhase()).toBe('clear');
  expect(world.journal()).toEqual(['blindCleared', 'pageCoverCleared', 'blind', 'pageCovered']);
});

test('keeps all hands off the page, except to close a dialog that was identified under a mere suspicion', async () => {
  const { guard, game, lock } = setUp();
  const press = () => assertPageInputAllowed('a press');
  const work = (label: string) => lock.withPageLock(() => 'worked', { label }).catch((error) => error.code);
  const state = async () => ({
    press: outcomeOf(press),
    dialogPress: outcomeOf(() => withIdentifiedDialogCloseAllowed(press)),
    farm: await work('FARM'),
    attackDetection: await work('ATTACK_DETECTION'),
    workersPause: shouldWorkerPauseForPageCover({ runsDuringResume: false }),
    attackDetectionPauses: shouldWorkerPauseForPageCover({ runsDuringResume: true }),
  });
  const worked = { press: 'done', dialogPress: 'done', farm: 'worked', attackDetection: 'worked' };
  const refused = { press: 'page-covered', farm: 'page-covered', attackDetection: 'page-covered' };

  expect(await state()).toEqual({ ...worked, workersPause: false, attackDetectionPauses: false });
  guard.reportSuspect('test');
  expect(await state()).toEqual({ ...refused, dialogPress: 'done', workersPause: true, attackDetectionPauses: true });
  game.shows = COVER;
  await vi.advanceTimersByTimeAsync(3_000);
  expect(await state()).toEqual({
    ...refused,
    dialogPress: 'page-covered',
    workersPause: true,
    attackDetectionPauses: true,
  });
  game.shows = FREE;
  await vi.advanceTimersByTimeAsync(15_000);
  expect(await state()).toEqual({
    ...worked,
    farm: 'page-covered',
    workersPause: true,
    attackDetectionPauses: false,
  });
  guard.noteActiveAttackScan();
  expect(await state()).toEqual({ ...worked, workersPause: false, attackDetectionPauses: false });
});

test('one look without the cover is not its end', async () => {
  const { guard, game } = setUp();
  guard.reportSuspect('test');
  game.shows = COVER;
  await vi.advanceTimersByTimeAsync(2_000);
  for (let look = 0; look < 5; look += 1) {
    const checkedAt = guard.getSnapshot().lastCheckAt;
    game.shows = look % 2 === 0 ? FREE : COVER;
    while (guard.getSnapshot().lastCheckAt === checkedAt) await vi.advanceTimersByTimeAsync(100);
    expect(guard.getPhase()).toBe('covered');
  }
  guard.stop();
});

test('whoever holds the page can have it looked at: that ends a suspicion, but never a confirmed cover', async () => {
  const { guard, game, page } = setUp();
  guard.reportSuspect('test');
  expect(await guard.isPageFree(page, 'a dialog was closed')).toBe(true);
  expect(guard.getPhase()).toBe('clear');
  game.shows = 'nothing';
  expect(await guard.isPageFree(page, 'nobody knows')).toBe(false);

  game.shows = COVER;
  const missedPress = assertPageNotCovered(page, 'a press <b>missed</b>');
  await expect(missedPress).rejects.toMatchObject({ code: 'page-covered' });
  expect(guard.getSnapshot().signal).toEqual({
    code: 'page-check',
    context: 'a press bmissed/b',
    probe: 'foreign-element',
    cover: 'div#verificationCover',
  });
  await vi.advanceTimersByTimeAsync(2_000);
  game.shows = FREE;
  expect(await guard.isPageFree(page, 'hope')).toBe(false);
  expect(guard.getPhase()).toBe('covered');
  guard.stop();
});

test('a start waits until nothing lies over the page; a stopped bot leaves word of the cover until then', async () => {
  const { guard, game, alerts } = setUp({ requestAttackScan: () => false });
  game.shows = COVER;
  const first = guard.untilPageIsFree();
  await vi.advanceTimersByTimeAsync(MINUTE_MS);
  expect(alerts()).toEqual(['blind', 'pageCovered']);
  guard.stop();
  expect(alerts()).toEqual(['pageCoveredStopped']);
  expect(guard.getSnapshot()).toMatchObject({ active: false, since: null, signal: null });
  await vi.advanceTimersByTimeAsync(1_000);
  await first;

  const second = guard.untilPageIsFree();
  game.shows = FREE;
  await vi.advanceTimersByTimeAsync(15_000);
  expect(await second).toBe(true);
  expect(alerts()).toEqual([]);
});

test.each([
  { answer: { success: true, partial: false }, kind: 'pageCovered', delivered: true },
  { answer: { success: false, partial: true }, kind: 'pageCovered', delivered: true },
  { answer: { success: false, partial: false }, kind: 'pageCoveredNoTelegram', delivered: false },
  { answer: new Error('no network'), kind: 'pageCoveredNoTelegram', delivered: false },
])('shows $kind once the message was answered with $answer', async ({ answer, kind, delivered }) => {
  const sendMessage = vi.fn(async () => {
    if (answer instanceof Error) throw answer;
    return answer;
  });
  const world = setUp({ sendMessage });
  await suspect(world);
  await shows(COVER)(world);
  expect(sendMessage).toHaveBeenCalledOnce();
  expect(world.alerts()).toContain(kind);
  expect(world.guard.getSnapshot().telegramDelivered).toBe(delivered);
  world.guard.stop();
});

test.each([
  { lost: 2, answer: { success: true, partial: false }, kind: 'pageCovered' },
  { lost: 0, answer: { success: false, partial: false, skipped: true }, kind: 'pageCoveredNoTelegram' },
])('tells again after $lost lost messages and no more after $answer', async ({ lost, answer, kind }) => {
  const sendMessage = vi.fn(async () => answer);
  for (let time = 0; time < lost; time += 1) sendMessage.mockResolvedValueOnce({ success: false, partial: false });
  const world = setUp({ sendMessage });
  await suspect(world);
  await shows(COVER)(world);
  await vi.advanceTimersByTimeAsync(60 * MINUTE_MS);
  expect(sendMessage).toHaveBeenCalledTimes(lost + 1);
  expect(world.alerts()).toContain(kind);
  world.guard.stop();
});

test('a page that blocks presses again and again is reported until it has been quiet for ten minutes', async () => {
  const world = setUp();
  const falseAlarm = async () => {
    await suspect(world);
    await shows(FREE)(world);
    return world.guard.getSnapshot().flapping;
  };
  expect([await falseAlarm(), await falseAlarm(), await falseAlarm()]).toEqual([false, false, true]);
  expect(world.alerts()).toEqual(['pageCoverFlapping']);
  await vi.advanceTimersByTimeAsync(9 * MINUTE_MS);
  await falseAlarm();
  await vi.advanceTimersByTimeAsync(9 * MINUTE_MS);
  expect(world.alerts()).toEqual(['pageCoverFlapping']);
  await vi.advanceTimersByTimeAsync(MINUTE_MS);
  expect(world.alerts()).toEqual([]);
  expect(world.journal()).toEqual(['pageCoverFlappingCleared', 'pageCoverFlapping']);
});

test('a guard that fails to answer counts as covered', () => {
  const broken: PageCoverGuard = {
    ...setUp().guard,
    getPhase() {
      throw new Error('broken');
    },
  };
  installPageCoverGuard(broken);
  expect(isPageCoverBlocking()).toBe(true);
  expect(outcomeOf(() => assertPageInputAllowed('a press'))).toBe('page-covered');
});

function outcomeOf(action: () => void): string {
  try {
    action();
    return 'done';
  } catch (error) {
    return (error as { code: string }).code;
  }
}
