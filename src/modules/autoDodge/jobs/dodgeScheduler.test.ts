/*
 * Checks how dodges are planned, ordered on the shared page, repeated and restored after a
 * restart. Most tests build a scheduler from the fixture, move its jobs through their states and
 * then look at the stored file or at the jobs picked for a given second. Seconds count from one
 * fixed noon, so a lead of 60 s before an attack at 600 means a dispatch at 540. A restart makes a
 * second scheduler that knows only what the file holds, which is why jobs are often changed in the
 * file between the two.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { describe, expect, test, vi } from 'vitest';
import { at, attackIn, NOON, setUpScheduler } from '../dodge.fixture.ts';
import { resolveExpectedDodgeDurationMs } from './reservations.ts';
import { resolveDispatchLateness } from './timing.ts';

const DONE = { success: true, reason: null, step: 'confirmed' };
/**
 * Reports each attack as still coming, so a restore is decided by times and states alone.
 */
const ACTIVE = { isSourceAttackActive: () => true };

// Both limits are inclusive. With 15 s of tolerance a dispatch is due up to 15,000 ms, and it can
// still be sent until 50,000 ms, ten seconds before the landing at 60,000.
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

// The rows fit one and a half times the longest dodge, held between 30 and 180 s: 70 gives 105,
// 150 would give 225 and 10 would give 15. Without a history it is 45 s, the length that later
// tests count with.
test.each([
  [[], 45],
  [[40, 20, 70], 105],
  [[150], 180],
  [[10], 30],
])('after dodges of %j s the next is expected to take %i s', (history, expected) => {
  expect(resolveExpectedDodgeDurationMs(history.map((seconds) => seconds * 1000))).toBe(expected * 1000);
});

describe('scheduling', () => {
  // The draw picks whole seconds, both ends included. A range given the wrong way round is turned,
  // and 30.5 is rounded up to 31. Ten seconds before the landing stay free: an attack in 45.9 s
  // allows at most 35.9, so 35 is the highest lead.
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

  // A draw picks one of the 61 leads from 30 to 90, so 0.5 gives 60, 0.6 gives 66 and 0 gives 30.
  // In the first row 60 and 66 are too near the other job's 60, and 30 is taken. In the second the
  // five draws give 60, 66, 72, 54 and 60, none far enough away, so 72 wins and the sixth draw is
  // not used. Jobs of the same village needn't keep apart.
  test.each([
    { village: '20002', draws: [0.5, 0.6, 0, 0.99], lead: 30, why: 'the first that leaves time for both forms' },
    { village: '20002', draws: [0.5, 0.6, 0.7, 0.4, 0.5, 0], lead: 72, why: 'the farthest of five' },
    { village: '20001', draws: [0.5, 0], lead: 60, why: 'the first, for the same village' },
  ])('beside a lead of 60 s for the same second another is $lead s: $why', ({ village, draws, lead }) => {
    // The leading 0.5 is used up by the first job and gives it its lead of 60 s.
    const allDraws = [0.5, ...draws];
    const { scheduler, config, stored } = setUpScheduler({ random: () => allDraws.shift() ?? 0 });
    config.autoDodge.targetsByVillageId[village] = { x: -13, y: 3 };
    config.autoDodge.sendBeforeAttackSecondsRange = { min: 30, max: 90 };
    scheduler.scheduleAutoDodgeJob(attackIn(600));
    scheduler.scheduleAutoDodgeJob({ ...attackIn(600, 'B'), targetVillageDid: village });
    expect(stored().jobs.B.dispatchAt).toBe(at(600 - lead));
  });

  // A missing attackKey alone is no obstacle, because movementId can stand in for it. The last row
  // lies just below 70 s, the lead of 60 plus the ten seconds that must stay free.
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
    // The job is kept and merely left out of the counts, so it shows up again together with B once
    // the target is valid.
    expect(shown()).toEqual([0, 0]);
    // Its failure alert tells the owner in time.
    expect(scheduler.scheduleAutoDodgeJob(attackIn(600, 'B'))).toMatchObject({ scheduled: true });
    expect(shown()).toEqual([0, 0]);
    target(-13);
    expect(shown()).toEqual([2, 2]);

    // A village that he has lost is no longer his own.
    Object.assign(config, { villages: [{ x: -12, y: 7, availableInSidebar: false }] });
    // The same coordinates as before, but now they are a usable target, since the village there is
    // no longer available.
    target(-12);
    expect(shown()).toEqual([2, 2]);
  });

  test('makes one job an attack, and another only after a cancellation', () => {
    const { scheduler } = setUpScheduler();
    // Without an attackKey the job is stored under the movementId, the '70411' that is used to
    // cancel it.
    const schedule = () => scheduler.scheduleAutoDodgeJob({ ...attackIn(600), attackKey: null }).scheduled;
    const cancel = () => scheduler.cancelAutoDodgeJobByAttackKey('70411').map(({ outcome }) => outcome);
    // The calls run from left to right: the repeat is refused while the job exists, and the
    // cancellation makes room for a new one.
    expect([schedule(), schedule(), cancel(), schedule()]).toEqual([true, false, ['cancelled'], true]);
    scheduler.markJobExecuting('70411');
    // A running dodge can't be ended from outside. It is only asked to stop, and once it is
    // executed a cancellation changes nothing.
    expect(cancel()).toEqual(['cancel-requested']);
    scheduler.markJobExecuted('70411', DONE);
    expect([cancel(), schedule()]).toEqual([['unchanged'], false]);
  });

  // A new reading moves the dispatch only when it differs enough: up to 30 s later or 5 s earlier
  // keeps 540, while 631 moves it to 571 and 594 to 534. Less is allowed on the early side,
  // because an earlier landing leaves less time. A job that ended as late is planned again when
  // the attack turns out to land much later, but an executed one stays as it is.
  test.each([
    { left: {}, eta: 630, status: 'scheduled', dispatch: 540 },
    { left: {}, eta: 631, status: 'scheduled', dispatch: 571 },
    { left: {}, eta: 595, status: 'scheduled', dispatch: 540 },
    { left: {}, eta: 594, status: 'scheduled', dispatch: 534 },
    { left: {}, eta: 4_200, status: 'scheduled', dispatch: 4_140 },
    { left: {}, eta: 80, status: 'scheduled', dispatch: 20 },
    { left: { status: 'late', completedAt: NOON }, eta: 4_200, status: 'scheduled', dispatch: 4_140 },
    { left: { status: 'executed', completedAt: NOON }, eta: 660, status: 'executed', dispatch: 540 },
  ])('a job for second 600, left as $left, leaves at $dispatch when a scan reads $eta', (row) => {
    const { scheduler, leave, restart, stored } = setUpScheduler();
    scheduler.scheduleAutoDodgeJob(attackIn(600));
    leave('A', row.left);
    const next = restart();
    next.restorePendingJobsFromDisk(NOON, ACTIVE);
    next.noteArrival(attackIn(row.eta));
    expect(stored().jobs.A).toMatchObject({ status: row.status, dispatchAt: at(row.dispatch) });
  });

  // The same key counts as the same attack up to 60 s after the landing that was dodged. One
  // second more makes it a new attack that needs its own dodge.
  test.each([
    { eta: 660, isPlanned: false, why: 'the troops who evade one evade both' },
    { eta: 661, isPlanned: true, why: 'a world that began anew gives its old numbers again' },
  ])('an attack in $eta s with the number of one that was dodged gets a dodge: $isPlanned, $why', (row) => {
    const { scheduler } = setUpScheduler();
    scheduler.scheduleAutoDodgeJob(attackIn(600));
    scheduler.markJobExecuting('A');
    scheduler.markJobConfirmPressStarted('A');
    scheduler.markJobExecuted('A', DONE);
    scheduler.noteArrival(attackIn(row.eta));
    expect(scheduler.scheduleAutoDodgeJob(attackIn(row.eta)).scheduled).toBe(row.isPlanned);
  });

  // A dry run sent nobody, so its attack still needs a real dodge once the mode is live. It is
  // planned again until ten seconds before the landing, second 590, and only if the attack wasn't
  // recalled or was seen again afterwards. A job that pressed Confirm, or whose press wasn't
  // tracked, stays executed, since a second dodge might send troops twice.
  test.each([
    { isPressed: false, isRecalled: false, mode: 'live', second: 590, status: 'scheduled' },
    { isPressed: false, isRecalled: false, mode: 'live', second: 591, status: 'executed' },
    { isPressed: false, isRecalled: false, mode: 'prepare-only', second: 0, status: 'executed' },
    { isPressed: false, isRecalled: true, mode: 'live', second: 0, status: 'executed' },
    { isPressed: false, isRecalled: true, isSeenAgain: true, mode: 'live', second: 0, status: 'scheduled' },
    { isPressed: true, isRecalled: false, mode: 'live', second: 0, status: 'executed' },
    // Whether it was pressed is not known.
    { isPressed: false, isUntracked: true, isRecalled: false, mode: 'live', second: 0, status: 'executed' },
  ] as const)(
    'after a dodge (Confirm pressed: $isPressed, attack recalled: $isRecalled), at second $second of a mode that is $mode, the job is $status',
    (row) => {
      const { scheduler, config, leave, restart, stored } = setUpScheduler();
      config.autoDodge.mode = row.isPressed ? 'live' : 'confirm-dry-run';
      scheduler.scheduleAutoDodgeJob(attackIn(600));
      scheduler.markJobExecuting('A');
      if (row.isPressed) scheduler.markJobConfirmPressStarted('A');
      scheduler.markJobExecuted('A', DONE);
      if (row.isRecalled) scheduler.cancelAutoDodgeJobByAttackKey('A');
      if ('isSeenAgain' in row) scheduler.noteArrival(attackIn(600));
      if ('isUntracked' in row) leave('A', { confirmTracking: false });
      config.autoDodge.mode = row.mode;
      const next = restart();
      // Restored at noon in each row, so that only reopenDryRuns meets the later second.
      next.restorePendingJobsFromDisk(NOON, ACTIVE);
      next.reopenDryRuns(at(row.second));
      expect(stored().jobs.A.status).toBe(row.status);
    },
  );

  // A draw this close to 1 picks the highest lead allowed. The limit of 1,000 s cuts the first
  // range to 60 to 1,000; the second lies wholly above it and gives way to the limit; the third is
  // below it and stays whole.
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
    // The stored lead has to change along with the dispatch, or the two would describe different
    // plans.
    expect(stored().jobs.A.selectedSendBeforeAttackSeconds).toBe(lead);
  });

  test('goes on when its file cannot be written', () => {
    const { scheduler, path } = setUpScheduler();
    // A directory at the file's path makes each write fail, while the job in memory has to remain
    // usable.
    mkdirSync(path);
    scheduler.scheduleAutoDodgeJob(attackIn(100));
    expect(scheduler.pickActionableJobs(NOON).due).toHaveLength(1);
    expect(console.warn).toHaveBeenCalledWith(expect.stringContaining('failed to persist jobs'));
  });
});

describe('the page', () => {
  const FAILED = { success: false, reason: 'refused', step: 'prepare', activeDurationMs: 16_000 };
  const SAFER = { x: -18, y: 1 };

  /** Two villages; the first one's attack lands first, and both dodges have to begin by second 505. */
  function setUpTwo() {
    // Each dodge is expected to take 45 s and the second can be sent until 605 − 10 = 595. Both
    // fit one after the other only if the first begins by 595 − 2 × 45 = 505.
    const scene = setUpScheduler();
    scene.config.autoDodge.targetsByVillageId[20002] = { x: -13, y: 3 };
    scene.scheduler.scheduleAutoDodgeJob(attackIn(600, 'first'));
    scene.scheduler.scheduleAutoDodgeJob({ ...attackIn(605, 'second'), targetVillageDid: '20002' });
    return scene;
  }

  test('is reserved for each village from when it should begin', () => {
    const { scheduler } = setUpTwo();
    // Each reservation begins 60 s before its dispatch: the expected 45 s and another 15. The
    // dispatches at 540 and 545 therefore give 480 and 485.
    expect(scheduler.getAutoDodgeSchedulerSnapshot()).toMatchObject({
      nearestJob: { attackKey: 'first', status: 'waiting' },
      reservations: [
        { jobKey: 'first', startAt: at(480), endAt: at(550) },
        { jobKey: 'second', startAt: at(485), endAt: at(590) },
      ],
    });
    const conflict = (second: number) =>
      scheduler.findReservationConflict({ now: at(second), expectedDurationMs: 60_000 });
    // Work of 60 s begun at 420 ends at 480, exactly when the first reservation starts, and may go
    // ahead. One second later it would overlap.
    expect([420, 421].map(conflict)).toMatchObject([null, { jobKey: 'first' }]);
  });

  // Up to 15 s of failed work leaves the first landing in front; with 16 s the other village gets
  // its turn. The spent time survives a restart. It doesn't count against a new target, nor when
  // the page was covered or the village was empty, as those failures say nothing about the next
  // try.
  test.each([
    { what: 'has not failed', spentMs: null, goes: 'first' },
    { what: 'has failed at once', spentMs: 15_000, goes: 'first' },
    { what: 'has used its time in vain', spentMs: 16_000, goes: 'second' },
    { what: 'has used its time in vain before a restart', spentMs: 16_000, isRestarted: true, goes: 'second' },
    { what: 'has a new target since', spentMs: 16_000, target: SAFER, goes: 'first' },
    { what: 'met a cover', spentMs: 16_000, reason: 'page-covered', goes: 'first' },
    { what: 'was empty then', spentMs: 16_000, reason: 'No troops available to send', goes: 'first' },
  ])('goes to the $goes landing when the village of the first $what', (row) => {
    const { scheduler, config, restart } = setUpTwo();
    scheduler.markJobExecuting('first');
    // Half of the time for each of two tries, so the limit is reached only if the tries are added
    // up.
    const failure = { ...FAILED, reason: row.reason ?? 'refused', activeDurationMs: (row.spentMs ?? 0) / 2 };
    for (let tries = 0; row.spentMs && tries < 2; tries += 1) {
      scheduler.markJobExecuting('first');
      scheduler.returnJobToScheduled('first', 'failed', failure);
    }
    if (!row.spentMs) scheduler.returnJobToScheduled('first', 'stopped');
    if (row.target) config.autoDodge.targetsByVillageId[20001] = row.target;
    const now = row.isRestarted ? restart() : scheduler;
    now.restorePendingJobsFromDisk(at(530), ACTIVE);
    // Second 530 is past 505, when both dodges no longer fit, and so the choice is urgent. The
    // village that has to wait stays in the list as the second entry.
    expect(now.pickActionableJobs(at(530))).toMatchObject({ due: [{ jobKey: row.goes }, {}], isUrgent: true });
  });

  test('is given up by a dodge that only waits, and troops leave early when others need it after them', () => {
    const { scheduler, config, stored } = setUpTwo();
    scheduler.markJobExecuting('first');
    expect(scheduler.hasEarlierReservationWaiting('first', at(500))).toBe(false);
    scheduler.hurryJob('first', at(510));
    // Second 505 has already passed, so the dispatch is moved from 540 to the present moment.
    expect(stored().jobs.first.dispatchAt).toBe(at(510));
    scheduler.hurryJob('first', at(500));
    // Asked before 505 the troops leave at 505 and no sooner, as that is early enough for both
    // dodges.
    expect(stored().jobs.first.dispatchAt).toBe(at(505));
    config.autoDodge.sendBeforeAttackSecondsRange = { min: 200, max: 200 };
    config.autoDodge.targetsByVillageId[20003] = { x: -13, y: 3 };
    scheduler.returnJobToScheduled('first', 'stopped');
    scheduler.markJobExecuting('second');
    scheduler.scheduleAutoDodgeJob({ ...attackIn(800, 'long lead'), targetVillageDid: '20003' });
    expect(scheduler.hasEarlierReservationWaiting('second', at(506))).toBe(true);
  });
});

test('a job that could not leave as things are set takes nobody the page, and its owner hears of it in time', () => {
  const { scheduler, config } = setUpScheduler();
  scheduler.scheduleAutoDodgeJob(attackIn(600));
  const { targetsByVillageId } = config.autoDodge;
  // Gives, for one second, how many jobs are due, whether the page counts as reserved, and which
  // obstacles are reported.
  const look = (second: number) => [
    scheduler.pickActionableJobs(at(second)).due.length,
    scheduler.findReservationConflict({ now: at(second), expectedDurationMs: 1 }) !== null,
    ...scheduler.listObstructed(at(second)).map(({ obstacle }) => obstacle.step),
  ];
  config.autoDodge.targetsByVillageId = {};
  // A missing target is reported from 240 on, 300 s before the dispatch at 540, which leaves the
  // owner time to set one. The job is neither due nor holding the page meanwhile.
  expect([239, 240, 580].map(look)).toEqual([[0, false], ...Array(2).fill([0, false, 'missing-target'])]);
  config.autoDodge.enabled = false;
  // With dodging switched off the report comes only at the dispatch itself.
  expect([539, 540].map(look)).toEqual([
    [0, false],
    [0, false, 'disabled'],
  ]);
  Object.assign(config.autoDodge, { enabled: true, targetsByVillageId });
  // The job wasn't lost: with the settings back it is due at once and reserves the page again.
  expect(look(541)).toEqual([1, true]);
});

test('a wave has the page reserved once, and when its village is empty it waits for other villages', () => {
  const { scheduler, config } = setUpScheduler();
  config.autoDodge.targetsByVillageId[20002] = { x: -13, y: 3 };
  // Ten attacks on one village in the same second, which a single departure of its troops evades.
  for (const key of 'ABCDEFGHIJ') scheduler.scheduleAutoDodgeJob(attackIn(600, key));
  scheduler.scheduleAutoDodgeJob({ ...attackIn(605, 'other village'), targetVillageDid: '20002' });
  const first = () => scheduler.pickActionableJobs(at(550)).due[0]?.jobKey;
  const send = (key: string) => {
    scheduler.markJobExecuting(key);
    scheduler.markJobConfirmPressStarted(key);
    scheduler.markJobExecuted(key, DONE);
  };

  const { reservations } = scheduler.getAutoDodgeSchedulerSnapshot();
  // The wave is represented by its first job, so the other nine don't crowd out the second
  // village.
  expect(reservations.map(({ jobKey }) => jobKey)).toEqual(['A', 'other village']);
  expect(first()).toBe('A');
  send('A');
  // After A has gone its village counts as empty, and B steps back although it lands earlier than
  // the other village's attack.
  expect(first()).toBe('other village');
  send('other village');
  // B isn't dropped: with no other village waiting it gets the page after all.
  expect(first()).toBe('B');
});

// The troops leave at 540, so 260 s brings them home at 800, just as the next attack lands, and
// that one keeps its place. With 261 s they return after it, and the other village goes first.
test.each([
  { awaySeconds: 261, goes: 'other village' },
  { awaySeconds: 260, goes: 'A again' },
])('when the troops are away for $awaySeconds s, the page goes to $goes', ({ awaySeconds, goes }) => {
  const { scheduler, config } = setUpScheduler();
  config.autoDodge.targetsByVillageId[20002] = { x: -13, y: 3 };
  scheduler.scheduleAutoDodgeJob(attackIn(600));
  scheduler.scheduleAutoDodgeJob(attackIn(800, 'A again'));
  scheduler.scheduleAutoDodgeJob({ ...attackIn(805, 'other village'), targetVillageDid: '20002' });
  // The time away is counted from when the job is completed, so the clock has to stand at the
  // dispatch first.
  vi.setSystemTime(at(540));
  scheduler.markJobExecuting('A');
  scheduler.markJobConfirmPressStarted('A');
  scheduler.markJobExecuted('A', { ...DONE, awayMs: awaySeconds * 1000 });
  expect(scheduler.pickActionableJobs(at(740)).due[0]?.jobKey).toBe(goes);
});

describe('after a restart', () => {
  // Tracked, but with no press of Confirm noted: such a job can be repeated, because its troops
  // provably haven't left.
  const executing = { status: 'executing', confirmTracking: true };

  // With a dispatch at 540 a job is restored without question until 555. After that its attack
  // must still be active, and from 591 on it is too late in any case. A job that was running is
  // planned again, or cancelled if that was asked, only when Confirm was surely not pressed. A
  // noted press, missing tracking or an unknown status makes it failed. Unusable numbers, as a
  // null tolerance or a dispatch at 1e300, end it as late.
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
    // The list of types left behind is not stored; toEqual would fail on the extra field.
    expect(stored().jobs.A.result).toEqual({ ...DONE, activeDurationMs: 40_000 });

    vi.setSystemTime(at(25 * 3600));
    const next = restart();
    // The first restore still reads the day-old job and learns its duration, then removes it, so
    // the second finds nothing.
    expect([1, 2].map(() => next.restorePendingJobsFromDisk(Date.now(), ACTIVE).restoredCount)).toEqual([1, 0]);
    next.scheduleAutoDodgeJob(attackIn(26 * 3600, 'B'));
    // The removed job's 40 s still count, as 60 s expected: the start lies 60 s of lead, 60 s of
    // work and another 15 s before the landing.
    expect(next.getAutoDodgeSchedulerSnapshot().reservations).toMatchObject([
      { startAt: at(26 * 3600 - 60 - 60 - 15) },
    ]);
    expect(Object.keys(stored().jobs)).toEqual(['B']);
  });

  // Wrong shapes on three levels and a text that breaks off: each has to give zero jobs instead of
  // an error, or the scheduler couldn't start with a damaged file.
  test.each(['[]', '{"jobs": [{}]}', '{"jobs": {"A": 1}}', '{"jobs'])('a file holding %s restores nothing', (text) => {
    const { scheduler, path } = setUpScheduler();
    writeFileSync(path, text);
    expect(scheduler.restorePendingJobsFromDisk(NOON, ACTIVE).restoredCount).toBe(0);
  });
});
