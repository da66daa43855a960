/*
 * Checks the verdicts for raids, adventures, live arming and dodge windows. The raid and adventure
 * cases start from one input that passes and override a few fields, so the expected blockers come
 * from the override. Blocker lists are compared with toEqual, which makes their order part of what
 * is tested.
 */
import { expect, test } from 'vitest';
import { at, MINUTE, NOON, TIMING } from '../state/hero.fixture.ts';
import type { OasisRun } from '../state/runRecords.ts';
import { autoDodgeReason } from './autoDodgeWindow.ts';
import { evaluateLiveArming } from './liveArming.ts';
import { evaluateAdventureStart, evaluateLiveGate } from './liveGate.ts';
import { adventureExploreDeadlineMs } from './lockBudget.ts';

type Input = Parameters<typeof evaluateLiveGate>[0];

const sent = (minutes: number): OasisRun => {
  return {
    id: '',
    outcome: 'sent',
    verdict: 'would-send',
    decidedAt: at(0),
    sentAt: at(minutes),
    mapId: 1,
    x: 0,
    y: 0,
  };
};
const decision = {
  verdict: 'would-send',
  target: { fresh: true },
  world: { mapIdProven: true },
  simulation: { approved: true },
  liveBlockers: [],
};
/**
 * Passes with nothing to spare: 48_610 ms is exactly the send budget for TIMING, since 48_609 is
 * refused below. The run at -721 minutes does not count towards the cap of 1, while the same run
 * at -720 uses it up.
 */
const ARMED: Input = {
  mode: 'live',
  serverKey: 'ts1',
  armedServerKey: 'ts1',
  inspection: false,
  leaveFailed: false,
  maxSendsPerDay: 1,
  runs: [sent(-721)],
  now: NOON,
  decision,
  remainingMs: 48_610,
  timings: TIMING,
};

// A code raised twice is listed once, as OASIS_NOT_FRESH shows, and 'low' fails the code pattern,
// so it turns into HERO_LIVE_DECISION_BLOCKED.
test.each<[Partial<Input>, string[]]>([
  [{}, []],
  [{ mode: 'dry-run', armedServerKey: null }, ['HERO_LIVE_MODE_OFF']],
  [{ serverKey: 'ts2' }, ['HERO_LIVE_OTHER_SERVER']],
  [{ serverKey: null, armedServerKey: null }, ['HERO_LIVE_OTHER_SERVER']],
  [
    { inspection: true, runs: [sent(-720)], leaveFailed: true },
    ['HERO_LIVE_INSPECTION', 'HERO_DAILY_CAP', 'HERO_LEAVE_FAILED'],
  ],
  [{ decision: null }, ['HERO_LIVE_NO_GO', 'OASIS_NOT_FRESH', 'MAPID_UNPROVEN', 'HERO_SIM_NOT_APPROVED']],
  [
    { decision: { ...decision, target: { fresh: false }, liveBlockers: ['OASIS_NOT_FRESH', 'low'] } },
    ['OASIS_NOT_FRESH', 'HERO_LIVE_DECISION_BLOCKED'],
  ],
  [{ remainingMs: 48_609 }, ['LIVE_BUDGET_SHORT']],
  [{ timings: { ...TIMING, sendFormTimeoutMs: 0 } }, ['HERO_LIVE_TIMING_INVALID']],
])('a raid with %j', (changes, blockers) => {
  expect(evaluateLiveGate({ ...ARMED, ...changes })).toEqual({ allowed: blockers.length === 0, blockers });
});

test('an adventure knows no cap, needs its own budget, and gives what is left of the hold to its click', () => {
  // A cap of 0 would block a raid, because 0 sends is not below 0, yet the adventure is allowed.
  const blockers = (remainingMs: number) =>
    evaluateAdventureStart({ ...ARMED, maxSendsPerDay: 0, remainingMs, timing: TIMING }).blockers;
  expect([66_240, 66_239].map(blockers)).toEqual([[], ['LIVE_BUDGET_SHORT']]);
  // The budget is 66_240 ms and the usual click deadline 8_000. 70_000.5 leaves 3_760.5, floored
  // to 3_760, which gives 11_760; 90_000 would give 31_760 and is cut to the ceiling.
  expect([90_000, 70_000.5, 1].map((left) => adventureExploreDeadlineMs(TIMING, left))).toEqual([
    30_000, 11_760, 8_000,
  ]);
});

test.each([
  ['Oakford', ' Oakford ', null],
  ['Oakford', 'oakford', 'hero-live-confirmation-mismatch'],
  [' ', '', 'hero-live-arming-blocked'],
])('arming for "%s" by typing "%s"', (homeName, confirmation, error) => {
  expect(evaluateLiveArming({ homeName, confirmation })).toMatchObject({ ok: !error, error });
});

// The window includes its last millisecond: a dodge exactly 15 minutes ahead blocks, one
// millisecond later does not.
test.each([
  [null, 'HERO_AUTODODGE_UNKNOWN'],
  [{ scheduledCount: 0, executingCount: 0, nearestJob: null }, null],
  [{ scheduledCount: 0, executingCount: 1, nearestJob: null }, 'HERO_AUTODODGE_WINDOW'],
  [{ scheduledCount: 1, executingCount: 0, nearestJob: null }, 'HERO_AUTODODGE_UNKNOWN'],
  [{ scheduledCount: 1, executingCount: 0, nearestJob: { dispatchAt: 15 * MINUTE } }, 'HERO_AUTODODGE_WINDOW'],
  [{ scheduledCount: 1, executingCount: 0, nearestJob: { dispatchAt: 15 * MINUTE + 1 } }, null],
])('the dodge %j', (snapshot, expected) => {
  const reason = (avoidAutoDodgeWindows: boolean) =>
    autoDodgeReason({ snapshot, windowMinutes: 15 }, { avoidAutoDodgeWindows }, 0);
  expect([reason(true), reason(false)]).toEqual([expected, null]);
});
