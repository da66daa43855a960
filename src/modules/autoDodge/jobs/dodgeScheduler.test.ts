import { mkdirSync, writeFileSync } from 'node:fs';
import { describe, expect, test, vi } from 'vitest';
import { at, attackIn, NOON, setUpScheduler } from '../dodge.fixture.ts';
import { resolveExpectedDodgeDurationMs } from './reservations.ts';
import { resolveDispatchLateness } from './timing.ts';

const DONE = { success: true, reason: null, step: 'confirmed' };
const ACTIVE = { isSourceAttackActive: () => true };

test.each([
  [-1, 'waiting'],
  [15_000, 'due'],
  [15_001, 'late-sendable'],
  [50_000, 'late-sendable'],
  [50_001, 'too-late'],
])('%i ms after a dispatch a minute before the landing is %s', (now, lateness) => {
  expect(resolveDispatchLateness({ dispatchAt: 0, dueToleranceSeconds: 15, attackArrivalAt: 60_000 }, now)).toBe(
    lateness,
  );
});

test.each([
  [[], 45],
  [[40, 20, 70], 105],
  [[150], 180],
  [[10], 30],
])('after dodges of %j s the next is expected to take %i s', (history, expected) => {
  expect(resolveExpectedDodgeDurationMs(history.map((seconds) => seconds * 1000))).toBe(expected * 1000);
});

describe('scheduling', () => {
  test.each([
    { eta: 400, range: [30, 240], draw: 0.999, lead: 240 },
    { eta: 400, range: [240, 30.5], draw: 0, lead: 31 },
    { eta: 45.9, range: [30, 240], draw: 0.999, lead: 35 },
    { eta: 40, range: [30, 240], draw: 0.999, lead: 30 },
  ])(
    'an attack in $eta s with the range $range gets a lead of $lead s',
    ({ eta, range: [min = 0, max = 0], draw, lead }) => {
      const { scheduler, config, stored } = setUpScheduler({ random: () => draw });
      config.autoDodge.sendBeforeAttackSecondsRange = { min, max };
      scheduler.scheduleAutoDodgeJob(attackIn(eta));
      expect(stored().jobs.A).toMatchObject({ status: 'scheduled', dispatchAt: at(eta) - lead * 1000, targetX: -13 });
    },
  );

  test.each([
    { village: '20002', draws: [0.5, 0.6, 0, 0.99], lead: 30, why: 'the first that leaves time for both forms' },
    { village: '20002', draws: [0.5, 0.6, 0.7, 0.4, 0.5, 0], lead: 72, why: 'the farthest of five' },
    { village: '20001', draws: [0.5, 0], lead: 60, why: 'the first, for the same village' },
  ])('beside a lead of 60 s for the same second another is $lead s: $why', ({ village, draws, lead }) => {
    const allDraws = [0.5, ...draws];
    const { scheduler, config, stored } = setUpScheduler({ random: () => allDraws.shift() ?? 0 });
    config.autoDodge.targetsByVillageId[village] = { x: -13, y: 3 };
    config.autoDodge.sendBeforeAttackSecondsRange = { min: 30, max: 90 };
    scheduler.scheduleAutoDodgeJob(attackIn(600));
    scheduler.scheduleAutoDodgeJob({ ...attackIn(600, 'B'), targetVillageDid: village });
    expect(stored().jobs.B.dispatchAt).toBe(at(600 - lead));
  });

  test.each([
    [{ attackKey: null, movementId: null }, 'missing-job-key'],
    [{ targetVillageDid: null }, 'missing-village-did'],
    [{ targetVillageDid: '20002' }, 'missing-target'],
    [{ secondsUntilArrival: null }, 'No absolute arrival timestamp'],
    [{ secondsUntilArrival: 69.9 }, 'insufficient-lead-time'],
  ])('refuses %j', (change, reason) => {
    const answer = setUpScheduler().scheduler.scheduleAutoDodgeJob({ ...attackIn(600), ...change });
    expect(answer).toEqual({ scheduled: false, reason: expect.stringContaining(reason) });
  });

  test('a job whose target has become an own village counts as none until the owner sets another', () => {
    const { scheduler, config } = setUpScheduler();
    const target = (x: number) => {
      config.autoDodge.targetsByVillageId[20001] = { x, y: 7 };
    };
    const shown = () => [
      scheduler.getAutoDodgeSchedulerSnapshot().scheduledCount,
      scheduler.getJobsByAttackKeyForDisplay().size,
    ];
    scheduler.scheduleAutoDodgeJob(attackIn(600));
    target(-12);
    expect(shown()).toEqual([0, 0]);
    // Its failure alert tells the owner in time.
    expect(scheduler.scheduleAutoDodgeJob(attackIn(600, 'B'))).toMatchObject({ scheduled: true });
    expect(shown()).toEqual([0, 0]);
    target(-13);
    expect(shown()).toEqual([2, 2]);

    // A village that he has lost is no longer his own.
    Object.assign(config, { villages: [{ x: -12, y: 7, availableInSidebar: false }] });
    target(-12);
    expect(shown()).toEqual([2, 2]);
  });

  test('makes one job an attack, and another only after a cancellation', () => {
    const { scheduler } = setUpScheduler();
    const schedule = () => scheduler.scheduleAutoDodgeJob({ ...attackIn(600), attackKey: null }).scheduled;
    const cancel = () => scheduler.cancelAutoDodgeJobByAttackKey('70411').map(({ outcome }) => outcome);
    expect([schedule(), schedule(), cancel(), schedule()]).toEqual([true, false, ['cancelled'], true]);
    scheduler.markJobExecuting('70411');
    expect(cancel()).toEqual(['cancel-requested']);
    scheduler.markJobExecuted('70411', DONE);
    expect([cancel(), schedule()]).toEqual([['unchanged'], false]);
  });

  test.each([
    { left: {}, eta: 630, status: 'scheduled', dispatch: 540 },
    { left: {}, eta: 631, status: 'scheduled', dispatch: 571 },
    { left: {}, eta: 595, status: 'scheduled', dispatch: 540 },
    { left: {}, eta: 594, status: 'scheduled', dispatch: 534 },
    { left: {}, eta: 4_200, status: 'scheduled', dispatch: 4_140 },
    { left: {}, eta: 80, status: 'scheduled', dispatch: 20 },
    { left: { status: 'late', completedAt: NOON }, eta: 4_200, status: 'scheduled', dispatch: 4_140 },
    { left: { status: 'executed', completedAt: NOON }, eta: 4_200, status: 'executed', dispatch: 540 },
  ])('a job for second 600, left as $left, leaves at $dispatch when a scan reads $eta', (row) => {
    const { scheduler, leave, restart, stored } = setUpScheduler();
    scheduler.scheduleAutoDodgeJob(attackIn(600));
    leave('A', row.left);
    const next = restart();
    next.restorePendingJobsFromDisk(NOON, ACTIVE);
    next.noteArrival(attackIn(row.eta));
    expect(stored().jobs.A).toMatchObject({ status: row.status, dispatchAt: at(row.dispatch) });
  });

  test.each([
    { range: [60, 1_800], lead: 1_000, why: 'drawn anew' },
    { range: [1_799, 1_800], lead: 1_000, why: 'earlier than the owner asks for only brings them home too early' },
    { range: [60, 90], lead: 90, why: 'as the owner asks for' },
  ])('troops put off to 1,000 s before the landing leave $lead s before it: $why', ({ range, lead }) => {
    const { scheduler, config, stored } = setUpScheduler({ random: () => 0.9999 });
    config.autoDodge.sendBeforeAttackSecondsRange = { min: range[0] ?? 0, max: range[1] ?? 0 };
    scheduler.scheduleAutoDodgeJob(attackIn(7_200));
    scheduler.markJobExecuting('A');
    scheduler.postponeJob('A', 1_000);
    scheduler.returnJobToScheduled('A', 'home-too-early');
    expect(stored().jobs.A).toMatchObject({ status: 'scheduled', dispatchAt: at(7_200 - lead) });
    expect(stored().jobs.A.selectedSendBeforeAttackSeconds).toBe(lead);
  });

  test('goes on when its file cannot be written', () => {
    const { scheduler, path } = setUpScheduler();
    mkdirSync(path);
    scheduler.scheduleAutoDodgeJob(attackIn(100));
    expect(scheduler.pickActionableJobs(NOON).due).toHaveLength(1);
    expect(console.warn).toHaveBeenCalledWith(expect.stringContaining('failed to persist jobs'));
  });
});

type Timing = { eta: number; lead: number };

function schedule({ scheduler, config }: ReturnType<typeof setUpScheduler>, key: string, { eta, lead }: Timing) {
  config.autoDodge.sendBeforeAttackSecondsRange = { min: lead, max: lead };
  scheduler.scheduleAutoDodgeJob(attackIn(eta, key));
}

test('who leaves first has the page first where only so both get away, and the other queues behind', () => {
  const scene = setUpScheduler();
  const { scheduler } = scene;
  schedule(scene, 'B', { eta: 605, lead: 90 });
  schedule(scene, 'A', { eta: 600, lead: 30 });
  const picks = (second: number) =>
    Object.values(scheduler.pickActionableJobs(at(second))).map((jobs) => jobs.map(({ jobKey }) => jobKey).join());
  const conflict = (second: number) =>
    scheduler.findReservationConflict({ now: at(second), expectedDurationMs: 60_000 });

  expect(scheduler.getAutoDodgeSchedulerSnapshot()).toMatchObject({
    nearestJob: { attackKey: 'B', status: 'waiting' },
    reservations: [
      { jobKey: 'B', startAt: at(455), endAt: at(560) },
      { jobKey: 'A', startAt: at(560), endAt: at(615) },
    ],
  });
  expect([454, 455, 560, 591].map(picks)).toEqual([
    ['', ''],
    ['B', ''],
    ['B,A', ''],
    ['B', 'A'],
  ]);
  expect([395, 396].map(conflict)).toMatchObject([null, { jobKey: 'B' }]);
  expect([...scheduler.getJobsByAttackKeyForDisplay(at(520))]).toMatchObject([
    ['B', { status: 'due' }],
    ['A', { status: 'scheduled' }],
  ]);
});

test('a dodge that could not wait is placed before one that leaves earlier and can', () => {
  const scene = setUpScheduler();
  schedule(scene, 'can wait', { eta: 780, lead: 211 });
  schedule(scene, 'urgent', { eta: 600, lead: 30 });
  const { reservations } = scene.scheduler.getAutoDodgeSchedulerSnapshot();
  expect(reservations.map(({ jobKey }) => jobKey)).toEqual(['urgent', 'can wait']);
});

test('the order of the dodges stays when one of them begins', () => {
  const scene = setUpScheduler();
  schedule(scene, 'A', { eta: 231, lead: 103 });
  schedule(scene, 'B', { eta: 217, lead: 88 });
  schedule(scene, 'C', { eta: 209, lead: 59 });
  const order = () => scene.scheduler.getAutoDodgeSchedulerSnapshot().reservations.map(({ jobKey }) => jobKey);
  const before = order();
  scene.scheduler.markJobExecuting('C');
  expect(order()).toEqual(before);
});

test.each([{ isBegun: false }, { isBegun: true }])(
  'whoever holds the page hears of a more urgent dodge until that is too late (begun: $isBegun)',
  ({ isBegun }) => {
    const { scheduler } = setUpScheduler();
    scheduler.scheduleAutoDodgeJob(attackIn(600, 'urgent'));
    scheduler.scheduleAutoDodgeJob(attackIn(630, 'holder'));
    for (const key of ['holder', ...(isBegun ? ['urgent'] : [])]) scheduler.markJobExecuting(key);
    const hears = (key: string, second: number) => scheduler.hasEarlierReservationWaiting(key, at(second));
    expect([480, 590, 591].map((second) => hears('holder', second))).toEqual([true, true, false]);
    expect(hears('urgent', 590)).toBe(false);
  },
);

test.each([
  { why: 'leaves later', holder: { eta: 137, lead: 67 }, other: { eta: 136, lead: 46 } },
  { why: 'would make it too late', holder: { eta: 130, lead: 40 }, other: { eta: 210, lead: 130 } },
])('whoever holds the page keeps it when the other $why', ({ holder, other }) => {
  const scene = setUpScheduler();
  schedule(scene, 'holder', holder);
  schedule(scene, 'other', other);
  for (const key of ['holder', 'other']) scene.scheduler.markJobExecuting(key);
  expect(scene.scheduler.hasEarlierReservationWaiting('holder', at(65))).toBe(false);
});

test.each([
  { second: 480, hasFailed: false, hears: true },
  { second: 570, hasFailed: false, hears: true },
  { second: 570, hasFailed: true, hears: true },
  { second: 580, hasFailed: true, hears: false },
])(
  'at second $second a dodge that waits makes room for a more urgent one: $hears (failed before: $hasFailed)',
  (row) => {
    const { scheduler } = setUpScheduler();
    scheduler.scheduleAutoDodgeJob(attackIn(600, 'urgent'));
    scheduler.scheduleAutoDodgeJob(attackIn(630, 'holder'));
    scheduler.markJobExecuting('urgent');
    if (row.hasFailed) scheduler.returnJobToScheduled('urgent', 'failed', { success: false, reason: null, step: null });
    scheduler.markJobExecuting('holder');
    expect(scheduler.hasEarlierReservationWaiting('holder', at(row.second))).toBe(row.hears);
  },
);

test('a job that could not leave as things are set takes nobody the page, and its owner hears of it in time', () => {
  const { scheduler, config } = setUpScheduler();
  scheduler.scheduleAutoDodgeJob(attackIn(600));
  const { targetsByVillageId } = config.autoDodge;
  const look = (second: number) => [
    scheduler.pickActionableJobs(at(second)).due.length,
    scheduler.findReservationConflict({ now: at(second), expectedDurationMs: 1 }) !== null,
    ...scheduler.listObstructed(at(second)).map(({ obstacle }) => obstacle.step),
  ];
  config.autoDodge.targetsByVillageId = {};
  expect([239, 240, 580].map(look)).toEqual([[0, false], ...Array(2).fill([0, false, 'missing-target'])]);
  config.autoDodge.enabled = false;
  expect([539, 540].map(look)).toEqual([
    [0, false],
    [0, false, 'disabled'],
  ]);
  Object.assign(config.autoDodge, { enabled: true, targetsByVillageId });
  expect(look(541)).toEqual([1, true]);
});

test('a wave reserves no page beyond its landing, and once its village is empty it waits for other villages', () => {
  const { scheduler, config } = setUpScheduler();
  config.autoDodge.targetsByVillageId[20002] = { x: -13, y: 3 };
  for (const key of 'ABCDEFGHIJ') scheduler.scheduleAutoDodgeJob(attackIn(600, key));
  scheduler.scheduleAutoDodgeJob({ ...attackIn(605, 'other village'), targetVillageDid: '20002' });
  const due = () => scheduler.pickActionableJobs(at(560)).due.map(({ jobKey }) => jobKey);
  const send = (key: string) => {
    scheduler.markJobExecuting(key);
    scheduler.markJobConfirmPressStarted(key);
  };

  const { reservations } = scheduler.getAutoDodgeSchedulerSnapshot();
  expect(Math.max(...reservations.map(({ startAt }) => startAt))).toBeLessThan(at(600));
  send('A');
  scheduler.markJobExecuted('A', DONE);
  expect(due()).toEqual(['other village']);
  send('other village');
  expect(due()).toEqual([]);
  scheduler.markJobExecuted('other village', DONE);
  expect(due()).toEqual(['B']);
});

describe('after a restart', () => {
  const executing = { status: 'executing', confirmTracking: true };

  test.each([
    { left: {}, second: 550, isActive: false, status: 'scheduled' },
    { left: executing, second: 0, isActive: false, status: 'scheduled' },
    { left: {}, second: 560, isActive: true, status: 'scheduled' },
    { left: {}, second: 560, isActive: false, status: 'late' },
    { left: {}, second: 591, isActive: true, status: 'late' },
    { left: { ...executing, cancelRequested: true }, second: 0, isActive: true, status: 'cancelled' },
    {
      left: { ...executing, confirmPressStarted: true, cancelRequested: true },
      second: 0,
      isActive: true,
      status: 'failed',
    },
    { left: { status: 'executing' }, second: 0, isActive: true, status: 'failed' },
    { left: { ...executing, status: 'sending' }, second: 0, isActive: true, status: 'failed' },
    { left: { dueToleranceSeconds: null }, second: 545, isActive: true, status: 'late' },
    { left: { dispatchAt: 1e300 }, second: 545, isActive: true, status: 'late' },
  ])('a job left as $left is $status at second $second (active: $isActive)', ({ left, second, isActive, status }) => {
    const { scheduler, leave, restart, stored } = setUpScheduler();
    scheduler.scheduleAutoDodgeJob(attackIn(600));
    leave('A', left);
    restart().restorePendingJobsFromDisk(at(second), { isSourceAttackActive: () => isActive });
    expect(stored().jobs.A.status).toBe(status);
  });

  test('ended jobs tell how long a dodge takes, and leave the file after a day', () => {
    const { scheduler, restart, stored } = setUpScheduler();
    scheduler.scheduleAutoDodgeJob(attackIn(600));
    scheduler.markJobExecuted('A', { ...DONE, activeDurationMs: 40_000, leftBehind: [] });
    expect(stored().jobs.A.result).toEqual({ ...DONE, activeDurationMs: 40_000 });

    vi.setSystemTime(at(25 * 3600));
    const next = restart();
    expect([1, 2].map(() => next.restorePendingJobsFromDisk(Date.now(), ACTIVE).restoredCount)).toEqual([1, 0]);
    next.scheduleAutoDodgeJob(attackIn(26 * 3600, 'B'));
    expect(next.getAutoDodgeSchedulerSnapshot().reservations).toMatchObject([
      { startAt: at(26 * 3600 - 60 - 60 - 15) },
    ]);
    expect(Object.keys(stored().jobs)).toEqual(['B']);
  });

  test.each(['[]', '{"jobs": [{}]}', '{"jobs": {"A": 1}}', '{"jobs'])('a file holding %s restores nothing', (text) => {
    const { scheduler, path } = setUpScheduler();
    writeFileSync(path, text);
    expect(scheduler.restorePendingJobsFromDisk(NOON, ACTIVE).restoredCount).toBe(0);
  });
});
