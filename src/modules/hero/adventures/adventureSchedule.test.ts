/*
 * Checks what the schedule plans from stored files and remembered times, and when a new list read
 * is due. Each case fills a fresh store, builds a schedule whose clock stands at noon, and
 * compares the whole plan. Times are minutes relative to noon, negative ones lying before it. The
 * second table covers the age limit of the list read by itself.
 */
import { expect, test } from 'vitest';
import type { AdventurePress, AdventureState, PressOutcome } from '../state/adventureState.ts';
import { at, heroAt, MINUTE, NOON, openTestStore } from '../state/hero.fixture.ts';
import type { HeroStateSnapshot } from '../state/heroSnapshot.ts';
import type { AdventureMemory } from './adventurePlan.ts';
import { isAdventureReadDue } from './adventureRead.ts';
import { createAdventureSchedule } from './adventureSchedule.ts';
import { ARMED, listOf, RULES, row } from './adventures.fixture.ts';

/** Times are minutes after noon, and it is noon. */
type Case = Partial<AdventureState> & {
  /**
   * These four fields don't belong to the adventure state; the test takes them out and writes what
   * is left over EMPTY.
   */
  hero?: HeroStateSnapshot;
  awayUntil?: number;
  sent?: number;
  memory?: Partial<AdventureMemory>;
};

const EMPTY = { version: 1, lastRead: null, lastAttempt: null } as const;

/**
 * Cases differ only in time, outcome and arrival; without an arrival `arrivalAt` is null.
 */
function press(minutes: number, outcome: PressOutcome, arrival?: number): AdventurePress {
  const target = {
    number: 0,
    rowIndex: 0,
    place: 'cave',
    danger: 'normal',
    durationSeconds: 0,
    durationText: '',
  } as const;
  return { at: at(minutes), outcome, ...target, arrivalAt: arrival === undefined ? null : at(arrival) };
}

const skipped = (minutes: number, reason: string): Case => ({
  lastTask: { at: at(minutes), outcome: 'skipped', code: '', reasons: [reason], number: null },
});
const away = (minutes: number) => heroAt(minutes, { status: 'away' });
/**
 * Pressed 70 minutes before noon and arrived 20 before it, so one leg takes 50 minutes. Seen away
 * at -10, he is expected one leg later, at minute 40.
 */
const arrived = { lastPress: press(-70, 'started', -20) };

// Columns: name, stored state, expected code and the minute of the next try. A null code means
// due. The minutes can be reckoned by hand: a press that did not take at -29 waits until 1, thus
// 30 minutes; a health skip at -10 waits until 35, thus 45. A hero seen away at -0.5 with an
// arrival already past waits until 0.5, a full minute after that read.
test.each<[string, Case, string | null, number?]>([
  ['at home', {}, null],
  ['raiding since the last read', { sent: -1 }, 'hero-away'],
  [
    'a press of unknown outcome waits however long',
    { lastPress: press(-999, 'unknown'), hero: heroAt(-999) },
    'unknown-wait-home',
  ],
  ['until he is seen at home', { lastPress: press(-999, 'unknown') }, null],
  [
    'a press that is only remembered',
    { ...arrived, memory: { lastPressInMemory: press(-1, 'unknown') } },
    'unknown-wait-home',
  ],
  ['on his way', { lastPress: press(-1, 'started', 40) }, 'on-adventure', 40],
  ['arrived, and not looked for since', { ...arrived, hero: heroAt(-71) }, null],
  ['still away: one more leg', { ...arrived, hero: away(-10) }, 'on-adventure', 40],
  ['still away: the arrival that the page showed', { ...arrived, hero: away(-10), awayUntil: 10 }, 'on-adventure', 10],
  ['still away: a minute at least', { ...arrived, hero: away(-0.5), awayUntil: -0.25 }, 'on-adventure', 0.5],
  [
    'a check that found the file unreadable',
    { ...arrived, hero: heroAt(-71), memory: { lastAdventureUnreadableMs: NOON } },
    'interval',
    45,
  ],
  ['a press that did not take', { lastPress: press(-29, 'not-started') }, 'not-started-backoff', 1],
  ['the same, later', { lastPress: press(-31, 'not-started'), hero: heroAt(-32) }, null],
  ['a skip for his health', skipped(-10, 'ADVENTURE_HEALTH_LOW'), 'interval', 35],
  ['a skip for his absence, which is over', skipped(-10, 'ADVENTURE_HERO_AWAY'), null],
  ['a list with nothing near', { lastRead: listOf([row(9_000)], at(-179)) }, 'no-candidate'],
  ['the same list, stale', { lastRead: listOf([row(9_000)], at(-180)) }, null],
  ['a list read while he was away', { lastRead: listOf([row(60, { exploreEnabled: false })], at(-9)) }, null],
])('%s', (_, { hero = heroAt(-5), awayUntil, sent, memory, ...adventures }, code, minutes) => {
  // `using` disposes of the store when the test ends, also when the expectation fails.
  using files = openTestStore();
  const { store } = files;
  store.writeAdventures({ ...EMPTY, ...adventures });
  store.saveHeroSnapshot(hero);
  // Here and below the value is tested for truth, so a case with minute 0 would write nothing.
  if (sent) files.put('runs.json', { version: 1, runs: [{ outcome: 'sent', sentAt: at(sent) }] });
  if (awayUntil) {
    const unknown = { targetX: null, targetY: null, targetLabel: null, arrivalClock: null };
    // The away read gets the time of the hero read, so neither is newer than the other.
    store.saveHeroAwayRead({ ...unknown, arrivalAt: at(awayUntil), observedAt: hero.observedAt });
  }
  // Memory is empty unless the case fills it, so by default the plan rests on the files alone.
  const schedule = createAdventureSchedule({
    store,
    memory: {
      lastPressInMemory: null,
      lastAdventureTaskMs: null,
      lastAdventureTaskHeroAway: false,
      lastAdventureUnreadableMs: null,
      lastHeroReadAttemptMs: null,
      ...memory,
    },
    getRules: () => RULES,
    getHeroReadBackoffMs: () => 45 * MINUTE,
    liveGateInput: () => ARMED,
    now: () => NOON,
  });
  // Without minutes `atMs` is undefined, which toEqual treats like a missing key; a plan that
  // gives no time therefore matches.
  expect(schedule.planAdventure()).toEqual({ due: !code, code, atMs: minutes && NOON + minutes * MINUTE });
});

// The limit lies at 180 minutes. A try dated five minutes ahead doesn't hold the read back, while
// one remembered from a minute ago does, however old the stored one is.
test.each([
  [-179, null, false],
  [-180, null, true],
  [5, null, true],
  [-180, NOON - MINUTE, false],
])('a list tried at %d and remembered at %s is due: %s', (minutes, lastAttemptInMemoryMs, due) => {
  // The attempt is a failed one, so the cases also show that failures count towards the wait.
  const lastAttempt = { at: at(minutes), ok: false, reason: null, detail: null };
  expect(isAdventureReadDue({ ...EMPTY, lastAttempt }, NOON, { lastAttemptInMemoryMs })).toBe(due);
});
