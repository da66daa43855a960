/*
 * Runs the hero runtime against its test store and checks what a wake returns, what it leaves in
 * the files, and what the schedule, summary and oasis views show. Most cases put a pending send, a
 * cycle or a sighting into the store, move the clock or a switch in `scene`, and then wake the
 * runtime or ask for a view. The clock stands at noon until a test moves it, so `at(5)` is five
 * minutes past the start.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';
import type { GamePage, Locator } from '../../utils/gamePage.ts';
import { APPROVAL, BEARS, bearsAt, heroInputs, raidOn } from './decision/decision.fixture.ts';
import { openRuntime } from './heroRuntime.fixture.ts';
import { tileAt } from './map/map.fixture.ts';
import { updateDecision } from './state/decisionUpdate.ts';
import { at, heroAt, MINUTE } from './state/hero.fixture.ts';
import type { PendingSendRecord, PreSendRecord } from './state/simulatorCycle.ts';

/**
 * Shared by the send and the cycle, which both stay valid until ten minutes past noon.
 */
const PLANNED = { homeVillageId: '1', decidedAt: at(0), expiresAt: at(10), hero: heroInputs() };
const SEND: PendingSendRecord = { ...PLANNED, ...tileAt(3, 0), simulation: APPROVAL };
const CYCLE: PreSendRecord = {
  ...PLANNED,
  cycleId: at(0),
  runsUsed: 0,
  resimulated: false,
  lastRun: null,
  candidates: [{ ...tileAt(3, 0), animals: BEARS, animalsAt: null, model: null }],
};
/**
 * The usual answer once no send or cycle is left to come back for.
 */
const NEXT_DECISION = { nextDelayMs: 45 * MINUTE, nextLabel: 'hero decision' };
/** Nothing can be found on it. */
const BLANK_PAGE: Partial<GamePage> = {
  url: () => 'about:blank',
  // Reading evidence fails on this page, yet a try still leaves its time behind, which is what the
  // world test looks at.
  evaluate: () => Promise.reject(new Error('Blank.')),
  locator: () => ({ count: async () => 0 }) as Locator,
};
const WAKE_IN_5 = { paused: false, delayMs: 5 * MINUTE, label: 'check' } as const;

beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => {});
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});

describe('a wake', () => {
  // A higher-priority waiter makes each attempt yield. Three wakes ask to return in 30 seconds;
  // the fourth clears the send and records it as yielded.
  test('tries a yielded send again three times, and then lets it go', async () => {
    using hero = openRuntime([bearsAt(3)]);
    // Live mode is saved for the same server key that the scene reports.
    hero.settings.saveHeroMode('live', { serverKey: 'ts1' });
    updateDecision(hero.store, { pendingSend: SEND });
    hero.scene.hasWaiter = true;
    const retry = { nextDelayMs: 30_000, nextLabel: 'hero send' };
    // The elements are awaited in order, so the four wakes run one after the other.
    const wakes = [await hero.wake(), await hero.wake(), await hero.wake(), await hero.wake()];
    expect(wakes).toEqual([retry, retry, retry, NEXT_DECISION]);
    expect(hero.store.readDecision()).toMatchObject({
      state: { pendingSend: null, lastSend: { code: 'OASIS_YIELDED' } },
    });
  });

  test('drops a send that has expired, and goes on with the cycle beside it', async () => {
    using hero = openRuntime([bearsAt(3)]);
    // The send expires at exactly the current minute, which already counts as expired. The cycle
    // keeps its ten minutes and supplies the next label.
    updateDecision(hero.store, { pendingSend: { ...SEND, expiresAt: at(0) }, preSend: CYCLE });
    hero.scene.hasWaiter = true;
    expect(await hero.wake()).toMatchObject({ nextLabel: 'hero simulation' });
    expect(hero.store.readDecision()).toMatchObject({ state: { lastSend: { code: 'HERO_SEND_EXPIRED', x: 3 } } });
  });

  // One case has no session; the other has one but gets the empty page, on which the task throws.
  test.each([
    { why: 'a lost session', hasSession: false },
    { why: 'a task that throws', hasSession: true },
  ])('does not come back early after $why', async ({ hasSession }) => {
    using hero = openRuntime([bearsAt(3)]);
    updateDecision(hero.store, { preSend: CYCLE });
    hero.scene.hasSession = hasSession;
    expect(await hero.wake()).toEqual(NEXT_DECISION);
    expect(hero.store.readDecision()).toMatchObject({ state: { preSend: null } });
    // The second wake shows that the dropped cycle does not bring an early return later either.
    expect(await hero.wake()).toEqual(NEXT_DECISION);
  });

  // The delays go 45, 5 and 45 minutes: the short one belongs to the wake in which the map took
  // the turn.
  test('comes back soon for the decision whose turn went to the map', async () => {
    using hero = openRuntime([bearsAt(3)]);
    expect(await hero.wake()).toEqual(NEXT_DECISION);
    expect(await hero.wake()).toEqual({ nextDelayMs: 5 * MINUTE, nextLabel: 'hero decision' });
    expect(await hero.wake()).toEqual(NEXT_DECISION);
  });

  // Both a send and a cycle are pending, so clearing only one of them would fail here. Null is the
  // answer when no wake is wanted.
  test('with oases off drops what is pending, and asks for no page', async () => {
    using hero = openRuntime([bearsAt(3)]);
    updateDecision(hero.store, { pendingSend: SEND, preSend: CYCLE });
    hero.settings.saveHeroSettings({ features: { oases: { enabled: false } } });
    expect(await hero.wake()).toBeNull();
    expect(hero.store.readDecision()).toMatchObject({ state: { preSend: null, lastSend: { code: 'HERO_OASES_OFF' } } });
  });
});

test('a page that was tried on one game world is tried at once on the next', async () => {
  using hero = openRuntime();
  // An unreadable file yields false in place of a time, so the comparison fails instead of passing
  // by chance.
  const triedAt = () => {
    const decision = hero.store.readDecision();
    const adventures = hero.store.readAdventures();
    return [decision.ok && decision.state.heroRead?.attemptedAt, adventures.ok && adventures.state.lastAttempt?.at];
  };
  const wakeAt = async (minutes: number) => {
    hero.scene.minutes = minutes;
    await hero.wake(BLANK_PAGE);
  };
  await wakeAt(200);
  expect(triedAt()).toEqual([at(200), at(200)]);
  hero.selected.url = 'https://ts2.example.com/';
  // The selected URL and the runtime's memory are changed together, since the runtime outlives the
  // switch of world.
  hero.runtime.forgetWorld();
  // Only one minute has passed, so a wait carried over from the first world would leave no try at
  // 201.
  await wakeAt(201);
  expect(triedAt()).toEqual([at(201), at(201)]);
});

// At minute 20 an arrival at 20 counts as past, so the hero page is tried and `attemptedAt` moves
// to 20. An arrival at 21 is still ahead, and the old time of 0 stays.
test.each([
  { why: 'he has arrived since: the top bar may stand on an older page', arrivalAt: at(20), attemptedAt: at(20) },
  { why: 'he is still on his way', arrivalAt: at(21), attemptedAt: at(0) },
])('his page was read lately, and $why', async ({ arrivalAt, attemptedAt }) => {
  using hero = openRuntime([bearsAt(3)]);
  const nowhere = { targetX: null, targetY: null, targetLabel: null, arrivalClock: null };
  hero.store.saveHeroAwayRead({ ...nowhere, arrivalAt, observedAt: at(0) });
  hero.scene.minutes = 20;
  const topBar = { topBarHeroPresent: true, statusLinks: [{ href: null, icons: ['heroRunning'] }], observedAtMs: 1 };
  // Whatever the runtime evaluates, it gets this top bar; the hero page itself can't be proven
  // from it.
  await hero.wake({ ...BLANK_PAGE, evaluate: async () => topBar as never });
  expect(hero.store.readDecision()).toMatchObject({
    state: { lastStop: { code: 'HERO_AWAY_HINT', at: at(20) }, heroRead: { attemptedAt } },
  });
});

describe('the schedule', () => {
  // Each case changes one thing after a wake in five minutes has been recorded. Without a change
  // the decision is due at that wake, at minute 5.
  test.each<[why: string, arrange: (hero: ReturnType<typeof openRuntime>) => unknown, shown: object]>([
    ['a due decision', () => {}, { nextDecisionAt: at(5), discoveryWait: { code: 'after-decision' } }],
    [
      'his last raid of the day',
      ({ settings, store }) => {
        settings.saveHeroSettings({ features: { oases: { maxSendsPerDay: 1 } } });
        // One raid five minutes before noon uses up the limit of one.
        store.appendRun(raidOn(3, -5));
      },
      { nextDecisionAt: null, decisionWait: { code: 'daily-cap', value: 1, limit: 1 } },
    ],
    ['a blank file of runs', ({ put }) => put('runs.json', ''), { decisionWait: { code: 'state-unreadable' } }],
    [
      'his arrival at an adventure that went out before they were switched off',
      ({ put }) => {
        // The adventure brings him in at minute 20, which moves the decision there from minute 5.
        const lastPress = { at: at(0), outcome: 'started', arrivalAt: at(20) };
        put('adventures.json', { version: 1, lastRead: null, lastAttempt: null, lastPress });
      },
      { nextDecisionAt: at(20) },
    ],
    [
      'a long break',
      ({ runtime }) =>
        runtime.recordNextWake({
          paused: true,
          delayMs: null,
          label: 'paused',
          reason: 'long-break',
          resumeInMs: MINUTE,
        }),
      { paused: true, resumeAt: at(1), nextCycleAt: null },
    ],
    [
      'him on again before his first cycle is over',
      ({ runtime }) =>
        runtime.recordNextWake({ paused: true, delayMs: null, label: 'paused', reason: 'off', resumeInMs: null }),
      { running: true, pauseReason: null, nextCycleAt: null },
    ],
    ['him off', ({ scene }) => Object.assign(scene, { isEnabled: false }), { running: false, pauseReason: 'off' }],
  ])('shows %s', (_why, arrange, shown) => {
    using hero = openRuntime([bearsAt(3)]);
    // Recorded before `arrange`, so that the cases with a pause can replace it.
    hero.runtime.recordNextWake(WAKE_IN_5);
    arrange(hero);
    const overview = hero.runtime.getScheduleOverview();
    expect(overview).toMatchObject(shown);
    const { nextDecisionAt, decisionWait, dayResetAt } = overview;
    // The dashboard takes these three values too, and must not differ from the schedule.
    expect(hero.runtime.getDashboardSummary()).toMatchObject({ nextDecisionAt, decisionWait, dayResetAt });
  });

  test('shows him away only until he is seen at home, also when no decision follows', () => {
    using hero = openRuntime();
    // With oases off no decision comes along to replace the last stop.
    hero.settings.saveHeroSettings({ features: { oases: { enabled: false } } });
    hero.runtime.recordNextWake(WAKE_IN_5);
    updateDecision(hero.store, { lastStop: { code: 'HERO_AWAY_HINT', at: at(1) } });
    expect(hero.runtime.getScheduleOverview().heroAway).toBe(true);
    // The sighting at home, at minute 2, is newer than the away hint of minute 1 and overrules it.
    hero.store.saveHeroSnapshot(heroAt(2));
    expect(hero.runtime.getScheduleOverview().heroAway).toBe(false);
  });
});

test('the summary follows a raid there and back, ten seconds behind its files at most', () => {
  using hero = openRuntime();
  const summaryAt = (minutes: number) => {
    hero.scene.minutes = minutes;
    return hero.runtime.getDashboardSummary();
  };
  const seeAway = (minutes: number, arrivalAt: string) => {
    const nowhere = { targetX: null, targetY: null, targetLabel: null, arrivalClock: null };
    hero.store.saveHeroAwayRead({ ...nowhere, arrivalAt, observedAt: at(minutes) });
  };
  expect(summaryAt(1)).toMatchObject({ status: 'home', healthPercent: 90, away: null });
  // An older sighting with a far later arrival; it must not win over the raid sent at minute 1.
  seeAway(0.5, at(99));
  hero.store.appendRun(raidOn(3, 1, { outboundSeconds: 300 }));
  // Minute 1.1 is six seconds after the last summary, so the old one is still shown although the
  // files have changed.
  expect(summaryAt(1.1)?.status).toBe('home');
  // Sent at minute 1 with 300 seconds of travel, he arrives at minute 6.
  expect(summaryAt(2)).toMatchObject({ status: 'away', statusSource: 'send', away: { targetX: 3, arrivalAt: at(6) } });
  seeAway(7, at(11));
  // The later sighting replaces target and arrival with its own, while the time of sending is kept
  // from the raid.
  expect(summaryAt(8)?.away).toEqual({ targetX: null, targetY: null, sentAt: at(1), arrivalAt: at(11) });
  hero.store.saveHeroSnapshot(heroAt(12));
  // Being home clears `away`, but the last send remains.
  expect(summaryAt(12)).toMatchObject({ status: 'home', away: null, lastSend: { x: 3 } });
});

test('the oases are shown with the model’s figures, or with the error of their file', () => {
  using hero = openRuntime([bearsAt(3, { farmListed: true })]);
  // The model takes a loss of 9 from his health of 90, which leaves 81.
  expect(hero.runtime.getOasisOverview()).toMatchObject({
    discoveryCentre: { source: 'home', homeVillageId: '1' },
    oases: [{ reasons: ['farm-list'], expectedReward: 3_840, model: { loss: 9, healthAfter: 81 } }],
  });
  // A lone brace is not valid JSON. The view then holds the error and no oases.
  hero.put('discovery.json', '{');
  expect(hero.runtime.getOasisOverview()).toEqual({ available: false, error: 'hero-state-unreadable', halted: null });
});
