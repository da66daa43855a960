/*
 * Checks the clock that adds up today's running time and the projection that turns a moment into a
 * state and a countdown. Both get their time from the test, so nothing waits or depends on the
 * real date.
 */
import { expect, test } from 'vitest';
import { createSessionClock } from './sessionClock.ts';
import { projectSessionPacing } from './sessionPacing.ts';

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
/**
 * Built from local date parts, because the clock also takes its midnight in local time.
 */
const MIDNIGHT = new Date(2026, 4, 4).getTime();

test('online time counts from local midnight, over several runs', () => {
  let at = MIDNIGHT - HOUR;
  const clock = createSessionClock({ now: () => at });
  clock.onLifecycleState('running');
  at = MIDNIGHT - HOUR / 2;
  // A repeated running state must not restart the span: from 23:00 to 23:30 is still half an hour.
  clock.onLifecycleState('running');
  expect(clock.getOnlineTodayMs()).toBe(HOUR / 2);
  at = MIDNIGHT + HOUR;
  // Two hours have passed since 23:00, but only the one after midnight belongs to today.
  expect(clock.getOnlineTodayMs()).toBe(HOUR);
  clock.onLifecycleState('stopping');
  at += HOUR;
  clock.onLifecycleState('running');
  at += HOUR;
  // The stopped hour from 01:00 to 02:00 is left out: one hour before it and one after it make
  // two.
  expect(clock.getOnlineTodayMs()).toBe(2 * HOUR);
  clock.onLifecycleState('stopped');
  expect(clock.isRunning()).toBe(false);
  // This is 01:00 on the next day, so the two hours are dropped.
  at = MIDNIGHT + 25 * HOUR;
  expect(clock.getOnlineTodayMs()).toBe(0);
});

const NO_BREAK = { nextBreakAt: null, breakEndsAt: null };

test.each([
  {
    moment: { breakState: { nextBreakAt: 10 * MINUTE, breakEndsAt: null } },
    pacing: { state: 'active', timeLeft: { kind: 'until-break', ms: 10 * MINUTE } },
  },
  {
    moment: { breakState: { nextBreakAt: null, breakEndsAt: 5 * MINUTE } },
    pacing: { state: 'break', timeLeft: { kind: 'break-remaining', ms: 5 * MINUTE } },
  },
  { moment: { longBreakEnabled: false }, pacing: { state: 'active', timeLeft: null } },
  {
    moment: { lifecycleState: 'stopped', breakState: { nextBreakAt: null, breakEndsAt: 5 * MINUTE } },
    pacing: { state: 'offline', timeLeft: null },
  },
])('$moment shows $pacing', ({ moment, pacing }) => {
  const usual = {
    lifecycleState: 'running',
    onlineTodayMs: HOUR,
    longBreakEnabled: true,
    breakState: NO_BREAK,
    nowMs: 0,
  };
  expect(projectSessionPacing({ ...usual, ...moment })).toMatchObject({ ...pacing, onlineTodayMs: HOUR });
});
