/*
 * Pins down the execution strip: how long a finished holder lingers, what replaces it, how a
 * holder reads and what is said when nobody holds the page. Time is passed in as offsets from NOW,
 * so no test waits or fakes a clock.
 */
import { expect, test } from 'vitest';
import type { ExecutionHolder, ExecutionStatus } from '../../../src/control/status/executionStatus.ts';
import {
  EXECUTION_HOLD_MS,
  formatExecutionElapsed,
  type HeldPage,
  holdExecution,
  projectExecution,
} from './execution.ts';
import { MINUTE, momentWith, NOW } from './moment.fixture.ts';

/**
 * Started 65 seconds before NOW, which makes the elapsed times below easy to follow.
 */
const farm: ExecutionHolder = {
  module: 'farm',
  action: 'cycle',
  label: 'FARM',
  priority: 'NORMAL',
  villageId: '1',
  villageName: 'Holt',
  startedAt: NOW - 65_000,
  expectedMs: null,
};
const free: ExecutionStatus = { available: true, holder: null, waiters: [], longBreak: null };

test('a holder that is gone stays on screen for three seconds, with its time standing still', () => {
  let held: HeldPage | null = holdExecution(null, { ...free, holder: farm }, NOW);
  // The looks must run in this order, as each one feeds its result to the next. The first, at
  // 1,000 ms, records the release; at 3,999 only 2,999 ms have passed and the holder stays, while
  // at 4,000 the full 3,000 are over and it goes.
  const seen = [1_000, 2_000, 3_999, 4_000].map((later) => {
    held = holdExecution(held, free, NOW + later);
    const strip = projectExecution(momentWith({ execution: free }).status, held, null, NOW + later);
    return [strip.state, strip.module, strip.elapsed, strip.step];
  });
  // 65 seconds of work plus the one until the release was noticed make 66, hence 01:06 in all
  // three looks.
  const released = ['running', 'farm', '01:06', 'Just finished'];
  expect(EXECUTION_HOLD_MS).toBe(3_000);
  expect(seen).toEqual([released, released, released, ['idle', null, null, 'Nothing to do right now']]);
});

test.each<{ execution: ExecutionStatus; expected: HeldPage | null; why: string }>([
  {
    execution: { ...free, holder: { ...farm, label: 'BUILD' } },
    expected: { holder: { ...farm, label: 'BUILD' }, releasedAt: null },
    why: 'a new holder takes its place at once',
  },
  { execution: { ...free, available: false }, expected: null, why: 'nothing is kept when nobody knows' },
])('$why', ({ execution, expected }) => {
  // The earlier holder was released only a millisecond ago, so its hold time can't be what removes
  // it in either case.
  expect(holdExecution({ holder: farm, releasedAt: NOW }, execution, NOW + 1)).toEqual(expected);
});

// An expected 65,000 ms equals the elapsed time and isn't slow yet, whereas 20,000 ms is exceeded.
// Without a module the holder gets the general service name.
test.each<{ holder: Partial<ExecutionHolder>; state: string; title: string; hint: string | null }>([
  { holder: {}, state: 'running', title: 'Farm · Holt', hint: null },
  { holder: { expectedMs: 65_000 }, state: 'running', title: 'Farm · Holt', hint: null },
  { holder: { expectedMs: 20_000 }, state: 'slow', title: 'Farm · Holt', hint: 'Takes longer than usual (00:20)' },
  { holder: { module: null, action: null, villageName: null }, state: 'running', title: 'Upkeep', hint: null },
])('a holder reads "$title", $state', ({ holder, state, title, hint }) => {
  const held = { holder: Object.assign({}, farm, holder), releasedAt: null };
  expect(projectExecution(momentWith({}).status, held, null, NOW)).toMatchObject({ state, title, hint });
});

// The expected texts put NOW at 12:00, so 150 minutes later is 14:30. A break that ends exactly at
// NOW no longer counts, and a next action at 0 is overdue and is told as 12:00.
test.each<{ bot?: 'running' | 'stopped'; execution?: Partial<ExecutionStatus>; nextAt?: number; step: string }>([
  { bot: 'stopped', step: 'Bot: stopped' },
  { execution: { available: false }, step: 'N.A.' },
  { execution: { longBreak: { active: true, until: NOW + 150 * MINUTE } }, step: 'Long break until 14:30' },
  { execution: { longBreak: { active: true, until: NOW } }, step: 'Nothing to do right now' },
  { nextAt: NOW + 5 * MINUTE, step: 'Next at 12:05: Market' },
  { nextAt: 0, step: 'Next at 12:00: Market' },
])('with nobody on the page: $step', ({ bot = 'running', execution, nextAt, step }) => {
  const { status } = momentWith({ bot: { state: bot, lastError: null }, execution: { ...free, ...execution } });
  // Zero is a real time in this table, so only undefined may mean that nothing is planned.
  const planned = nextAt === undefined ? null : ({ module: 'market', at: nextAt, text: '' } as const);
  expect(projectExecution(status, null, planned, NOW).step).toBe(step);
});

// Parts of a second are cut off, not rounded: 59,999 ms stay 00:59. The last row is 7,507 seconds,
// or 125 minutes and 7 seconds.
test.each([
  [-1, 'N.A.'],
  [Number.NaN, 'N.A.'],
  [59_999, '00:59'],
  [7_507_000, '125:07'],
])('%d ms are %s', (ms, text) => {
  expect(formatExecutionElapsed(ms)).toBe(text);
});
