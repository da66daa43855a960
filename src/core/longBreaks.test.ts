/*
 * Steps a hand-moved clock through planned breaks and checks who is on break, what is planned next
 * and what the owner is told. There is one shared window, which modules may follow, ignore or
 * replace with their own. Planning moves on when somebody asks isOnLongBreak, so the tests ask at
 * chosen times and read the states in between.
 */
import { beforeEach, expect, test } from 'vitest';
import type { LongBreakModuleSettings, LongBreakSettings } from '../config/longBreak.ts';
import { createActivityFeed } from './activityFeed.ts';
import { createLongBreaks, type LongBreaks } from './longBreaks.ts';

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const window = { intervalMinHours: 3, intervalMaxHours: 6, durationMinMinutes: 15, durationMaxMinutes: 45 };
/**
 * The window values are there in every mode, but a following module takes its times from the
 * shared window.
 */
const follow = (earlyReturnMinutes = 0): LongBreakModuleSettings => ({ mode: 'follow', earlyReturnMinutes, ...window });

let now: number;
let settings: LongBreakSettings;
let breaks: LongBreaks;
let feed: ReturnType<typeof createActivityFeed>;
/**
 * The breaks keep this same object, so a test changes the settings by altering it in place.
 */
const config: { humanBehavior: { longBreak?: LongBreakSettings } } = { humanBehavior: {} };

beforeEach(() => {
  now = 0;
  settings = {
    enabled: true,
    ...window,
    modules: {
      farm: follow(),
      build: { ...follow(), mode: 'own', intervalMinHours: 1, durationMinMinutes: 5 },
      military: { ...follow(), mode: 'never' },
      hero: follow(5),
      market: follow(20),
    },
  };
  config.humanBehavior = { longBreak: settings };
  feed = createActivityFeed(() => now);
  // Random is fixed at 0, which picks the lower end of each range: the shared break comes after 3
  // hours and lasts 15 minutes.
  breaks = createLongBreaks({ config, feed, now: () => now, random: () => 0 });
});

test('the shared window comes every few hours and lasts some minutes, moved by whoever asks', () => {
  expect(breaks.getLongBreakScheduleState()).toEqual({ nextBreakAt: null, breakEndsAt: null });
  // Even a module that never rests gets the shared window planned by asking.
  expect(breaks.isOnLongBreak({ module: 'military' })).toBe(false);
  expect(breaks.getLongBreakScheduleState()).toEqual({ nextBreakAt: 3 * HOUR, breakEndsAt: null });

  now = 3 * HOUR;
  // Reading the state does not start a break that is due; the next question does.
  expect(breaks.getLongBreakScheduleState()).toEqual({ nextBreakAt: 3 * HOUR, breakEndsAt: null });
  expect(breaks.isOnLongBreak()).toBe(true);
  expect(breaks.getLongBreakScheduleState()).toEqual({ nextBreakAt: null, breakEndsAt: 3 * HOUR + 15 * MINUTE });

  now += 15 * MINUTE;
  expect(breaks.getLongBreakScheduleState()).toEqual({ nextBreakAt: null, breakEndsAt: null });
  expect(breaks.isOnLongBreak()).toBe(false);
  // The next interval counts from the moment of asking, here 3:15, so the break is due at 6:15.
  expect(breaks.getLongBreakScheduleState()).toEqual({ nextBreakAt: now + 3 * HOUR, breakEndsAt: null });
});

test('each module stands to the shared break as it is set', () => {
  // This one question plans both windows: the shared one for 3:00 and build's own for 1:00.
  breaks.isOnLongBreak({ module: 'build' });
  now = 3 * HOUR;
  breaks.isOnLongBreak();
  // Hero returns 5 minutes early and so rests 10 of the 15. Market would return 20 minutes early,
  // more than the break lasts, so it does not rest at all. Build still shows 1:00 because nobody
  // has asked for it since.
  expect(breaks.getLongBreakModuleStates()).toEqual({
    farm: { mode: 'follow', onBreak: true, resumeAt: now + 15 * MINUTE, nextBreakAt: null },
    build: { mode: 'own', onBreak: false, resumeAt: null, nextBreakAt: HOUR },
    military: { mode: 'never', onBreak: false, resumeAt: null, nextBreakAt: null },
    hero: { mode: 'follow', onBreak: true, resumeAt: now + 10 * MINUTE, nextBreakAt: null },
    market: { mode: 'follow', onBreak: false, resumeAt: null, nextBreakAt: null },
  });
  now += 10 * MINUTE;
  expect(breaks.isOnLongBreak({ module: 'hero' })).toBe(false);
  expect(breaks.isOnLongBreak({ module: 'farm' })).toBe(true);
});

test('a module keeps its own window while the shared one is off', () => {
  settings.enabled = false;
  expect(breaks.isOnLongBreak({ module: 'build' })).toBe(false);
  now = HOUR;
  expect(breaks.isOnLongBreak({ module: 'build' })).toBe(true);
  expect(breaks.isOnLongBreak({ module: 'farm' })).toBe(false);
});

test('switching the shared window off ends its break for good', () => {
  breaks.isOnLongBreak();
  now = 3 * HOUR;
  expect(breaks.isOnLongBreak()).toBe(true);
  breaks.dropSharedWindow();
  expect(breaks.getLongBreakScheduleState()).toEqual({ nextBreakAt: null, breakEndsAt: null });
  // The clock has not moved, so a break that was merely hidden would show up again here.
  expect(breaks.isOnLongBreak()).toBe(false);
});

test('a break that is farther off than the settings now allow is planned anew', () => {
  settings.intervalMinHours = 12;
  settings.intervalMaxHours = 12;
  breaks.isOnLongBreak({ module: 'build' });
  now = HOUR / 2;
  // The shared break is still 11.5 hours off, beyond the new limit of 2, so it moves to 1:30.
  // Build's own plan for 1:00 is within its limits and stays.
  Object.assign(settings, { intervalMinHours: 1, intervalMaxHours: 2 });
  expect(breaks.isOnLongBreak({ module: 'build' })).toBe(false);
  expect(breaks.getLongBreakScheduleState()).toEqual({ nextBreakAt: now + HOUR, breakEndsAt: null });
  expect(breaks.getLongBreakModuleStates().build.nextBreakAt).toBe(HOUR);
});

test('a break that passed while the computer slept is not made up for', () => {
  breaks.isOnLongBreak();
  // The break planned for 3:00 would have ended long before, so a new one is planned 3 hours from
  // now.
  now = 4 * HOUR;
  expect(breaks.isOnLongBreak()).toBe(false);
  expect(breaks.getLongBreakScheduleState()).toEqual({ nextBreakAt: 7 * HOUR, breakEndsAt: null });
});

test('the owner hears once of every break that begins or ends', () => {
  // Build's second break is planned for 2:05 but first asked for at 3:00. Those 55 minutes are
  // less than the 60 set here as its longest break, and it still begins.
  settings.modules.build.durationMaxMinutes = 60;
  const askAt = (at: number) => {
    now = at;
    breaks.isOnLongBreak({ module: 'build' });
  };
  for (const at of [0, HOUR, HOUR + MINUTE, HOUR + 5 * MINUTE]) askAt(at);
  for (const at of [3 * HOUR, 3 * HOUR + 1]) askAt(at);
  // The first call ends the running shared break and reports it; the second finds nothing to end
  // and stays silent.
  breaks.dropSharedWindow();
  breaks.dropSharedWindow();

  // The journal is newest first, so it is turned round to read in the order of the questions.
  const events = feed.getActivityJournal().events.toReversed();
  expect(events.map(({ module, kind, params }) => [module, kind, params])).toEqual([
    ['system', 'moduleBreakStarted', { breakModule: 'build', minutes: 5, until: '1970-01-01T01:05:00.000Z' }],
    ['system', 'moduleBreakEnded', { breakModule: 'build', next: '1970-01-01T02:05:00.000Z' }],
    ['system', 'breakStarted', { minutes: 15, until: '1970-01-01T03:15:00.000Z' }],
    ['system', 'moduleBreakStarted', { breakModule: 'build', minutes: 5, until: '1970-01-01T03:05:00.000Z' }],
    ['system', 'breakEnded', {}],
  ]);
});

test('without settings nobody takes a break', () => {
  // The settings are replaced after the breaks were created, so this also shows that they are read
  // anew when asked.
  config.humanBehavior = {};
  expect(breaks.isOnLongBreak({ module: 'farm' })).toBe(false);
  expect(breaks.getLongBreakModuleStates().farm).toEqual({
    mode: null,
    onBreak: null,
    resumeAt: null,
    nextBreakAt: null,
  });
});
