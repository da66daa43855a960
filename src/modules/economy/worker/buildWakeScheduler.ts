/*
 * Decides how long the build worker sleeps between cycles and lets events cut that sleep short.
 * After a cycle, planNext turns its result into a delay and remembers why, which getNextWake later
 * reports. A wake request sets a flag and, if the worker is asleep, may bring the end of the sleep
 * forward. The flag lives from the request to the next beginCycle, so one raised in the middle of
 * a cycle still counts when the next sleep is planned.
 */
import type { Range } from '../../../config/timing.ts';
import { clampSchedulerDelayMs } from '../../../core/schedulerDelay.ts';
import { createWakeableSleep } from '../../../core/wakeableSleep.ts';
import type { WakeScheduler, WorkerPause } from '../../../core/wakeScheduler.ts';
import { drawInteger } from '../../../utils/numbers.ts';

export type BuildWakeScheduler = WakeScheduler<BuildCycleResult> & {
  /** Joins a wake that is pending already; during a cycle, one more follows it. */
  requestWake(): void;
  getNextWake(): { at: number; reason: string } | null;
};

/** When the worker comes back. */
export type BuildCycleResult = {
  nextDelayMs: number;
  nextLabel: string;
  trigger: 'deadline' | 'retry';
  deferred?: true;
};

export type BuildWakeReason = (typeof BUILD_WAKE_REASON)[keyof typeof BUILD_WAKE_REASON];

type Trigger = BuildCycleResult['trigger'] | 'idle' | 'event';

export const BUILD_WAKE_REASON = {
  TASK_ADDED: 'task-added',
  TASK_REMOVED: 'task-removed',
  QUEUE_CLEARED: 'queue-cleared',
  LIFECYCLE_CHANGED: 'lifecycle-changed',
  SETTINGS_CHANGED: 'settings-changed',
  DELIVERY_SENT: 'delivery-sent',
  BUILD_ENABLED: 'build-enabled',
} as const;

/** Long enough for a few clicks of the owner to become one visit. */
const EVENT_DELAY_MS: Range = [2_000, 4_000];

export function createBuildWakeScheduler(): BuildWakeScheduler {
  const sleeper = createWakeableSleep();
  let isWakeRequested = false;
  let trigger: Trigger = 'idle';
  let pause: WorkerPause | null = null;

  return {
    beginCycle() {
      // Cleared at the start, not at the end: this cycle answers the requests made so far, while
      // one that arrives during it must survive until planNext.
      isWakeRequested = false;
    },
    endCycle() {},
    sleep: sleeper.sleep,
    notePaused(now) {
      pause = now;
    },

    planNext({ idleDelayMs, cycleResult, minSleepMs }) {
      // A request made during the cycle outranks whatever the cycle has planned, even a long
      // deadline.
      if (isWakeRequested) return plan('event', drawInteger(...EVENT_DELAY_MS), 'check');
      // The idle delay is the upper limit. A result of 90,000 ms with an idle delay of 60,000 ms
      // sleeps for 60,000 ms and counts as idle, so the cycle's own label is not shown.
      if (!cycleResult || cycleResult.nextDelayMs > idleDelayMs) return plan('idle', idleDelayMs, 'check');
      const delayMs = clampSchedulerDelayMs(Math.max(1, cycleResult.nextDelayMs), minSleepMs);
      return plan(cycleResult.trigger, delayMs, cycleResult.nextLabel);
    },

    requestWake() {
      isWakeRequested = true;
      const atMs = Date.now() + drawInteger(...EVENT_DELAY_MS);
      // A wake only ever moves the end of the sleep closer. If the draw gives 3,000 ms, a sleep
      // with 60,000 ms left is cut to 3,000, but one with 2,500 ms left stays as it is. With no
      // sleep to move, null counts as 0 and the flag alone carries the request.
      if (atMs >= (sleeper.endsAt() ?? 0)) return;
      trigger = 'event';
      sleeper.moveTo(atMs);
    },

    getNextWake() {
      // A pause hides the planned sleep: both the time and the reason then come from the pause,
      // until notePaused is given null.
      const at = pause ? pause.resumeAtMs : sleeper.endsAt();
      return at === null ? null : { at, reason: pause?.reason ?? trigger };
    },
  };

  function plan(next: Trigger, delayMs: number, label: string) {
    trigger = next;
    return { delayMs, label };
  }
}
