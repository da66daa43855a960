/*
 * Decides when the next military cycle may run, and keeps the time that can be shown for it. A
 * request outside a cycle arms a wake at once and moves a running sleep forward; one made during a
 * cycle is kept until the next sleep is planned. The worker's round is beginCycle, endCycle,
 * planNext and sleep, and isWorkerEnabled tells whether a round may start. All of them share the
 * state held in the closure, so each scheduler has its own.
 */
import { type Config, getTimingInterval } from '../../../config/config.ts';
import { clampSchedulerDelayMs } from '../../../core/schedulerDelay.ts';
import { planSleep } from '../../../core/sleepPlan.ts';
import { createWakeableSleep } from '../../../core/wakeableSleep.ts';
import type { WakeScheduler } from '../../../core/wakeScheduler.ts';
import { log } from '../militaryLog.ts';
import type { PlannedVisit } from '../plan/dueBuildings.ts';

export type MilitaryWakeScheduler = WakeScheduler<MilitaryCycleResult> & {
  /** Of several requests the first stands; one during a cycle is decided when that ends. */
  requestWake(reason: MilitaryWakeReason): WakeAnswer;
  /** Whether a cycle may start: after switching on, not before the first wake. */
  isWorkerEnabled(): boolean;
  getNextWake(): MilitaryNextWake | null;
};

/**
 * Handed on whole to the sleep planner; `nextVisit` is also read here, to show which visit the
 * sleep leads to.
 */
export type MilitaryCycleResult = {
  nextDelayMs: number;
  nextLabel: string;
  nextVisit?: PlannedVisit;
  deferred?: true;
  yielded?: true;
};

export type MilitaryWakeReason = keyof typeof WAKES;
export type MilitaryNextWake = { at: number; reason: string } & Partial<PlannedVisit>;
type WakeAnswer = 'armed' | 'deferred' | 'coalesced' | 'military-off' | 'wake-delay-unconfigured';

export type MilitaryWakeSchedulerDeps = {
  config: Pick<Config, 'timing'>;
  isMilitaryActive(): boolean;
  random?: () => number;
};

/**
 * Both settings changes and switching on draw from this one range, which is configured in minutes.
 */
const IN_MINUTES = {
  timingKey: 'militarySettingsWakeDelay',
  unitMs: 60_000,
  format: (ms: number) => `${(ms / 60_000).toFixed(1)} min`,
} as const;

const WAKES = {
  'settings-changed': {
    ...IN_MINUTES,
    shownAs: 'settings-change',
    cause: 'Settings changed',
    check: 'next check',
    label: 'settings-change check',
  },
  'military-enabled': {
    ...IN_MINUTES,
    shownAs: 'switched-on',
    cause: 'Switched on',
    check: 'first check',
    label: 'first check',
  },
  'village-visit': {
    timingKey: 'militaryVillageVisitWakeDelaySeconds',
    unitMs: 1_000,
    format: (ms: number) => `${Math.round(ms / 1_000)}s`,
    shownAs: 'check',
    cause: 'Village visit',
    check: 'check',
    label: 'village-visit check',
  },
} as const;

export function createMilitaryWakeScheduler(deps: MilitaryWakeSchedulerDeps): MilitaryWakeScheduler {
  const { config, isMilitaryActive, random = Math.random } = deps;
  const sleeper = createWakeableSleep();
  let cycleRunning = false;
  // Set when isWorkerEnabled is asked while the switch is off; the next call with the switch on
  // turns it into a held start.
  let observedOff = false;
  let holdingStart = false;
  // A request made during a cycle has no time yet. Its delay is drawn in planNext, so it counts
  // from the end of the cycle's work.
  let followUp: MilitaryWakeReason | null = null;
  let pendingWake: { reason: MilitaryWakeReason; atMs: number } | null = null;
  let nextWake: MilitaryNextWake | null = null;
  let pausedUntil: MilitaryNextWake | null = null;

  return {
    requestWake(reason) {
      if (!isMilitaryActive()) return 'military-off';
      // During a cycle only another follow-up blocks a request; outside one, an armed wake does.
      if (cycleRunning ? followUp : pendingWake) return 'coalesced';
      if (cycleRunning) {
        followUp = reason;
        return 'deferred';
      }
      const delayMs = drawWakeDelayMs(reason);
      if (delayMs === null) return 'wake-delay-unconfigured';
      // A sleep that ends no later than the wake would makes it needless, so nothing is armed.
      // With 4 s left and 6 s drawn the answer is 'coalesced'. Without a known end, infinity lets
      // the wake be armed.
      if ((sleeper.endsAt() ?? Number.POSITIVE_INFINITY) <= Date.now() + delayMs) return 'coalesced';
      sleeper.moveTo(armWake(reason, delayMs));
      return 'armed';
    },

    isWorkerEnabled() {
      if (!isMilitaryActive()) {
        observedOff = true;
        // A wake left armed would make the request that comes with switching on coalesce, and the
        // old time would then stand.
        dropWake();
        return false;
      }
      if (observedOff) holdingStart = true;
      observedOff = false;
      // Releases the hold once the wake is due, and also when none is armed; otherwise a start
      // without a wake would be held with nothing to end it.
      if (!pendingWake || Date.now() >= pendingWake.atMs) holdingStart = false;
      return !holdingStart;
    },

    beginCycle() {
      // Must come before the wake is dropped, since the message needs its reason.
      if (pendingWake) log.info(`${WAKES[pendingWake.reason].cause} — checking now`);
      dropWake();
      pausedUntil = null;
      followUp = null;
      cycleRunning = true;
    },
    endCycle() {
      cycleRunning = false;
    },

    planNext(cycle) {
      const planned = planSleep(cycle);
      const visit = cycle.cycleResult?.nextVisit;
      // The plan is shown first; arming a wake below overwrites it.
      nextWake = { at: Date.now() + planned.delayMs, reason: visit ? 'visit' : 'check', ...visit };

      // A follow-up is discarded if the military was switched off during the cycle.
      const reason = isMilitaryActive() ? followUp : null;
      followUp = null;
      const drawnMs = reason && drawWakeDelayMs(reason);
      // The follow-up counts only if it comes before the planned end: 120,000 ms drawn against
      // 30,000 ms planned keeps the plan, and no wake is armed.
      if (reason === null || drawnMs === null || drawnMs >= planned.delayMs) return planned;
      const delayMs = clampSchedulerDelayMs(drawnMs, cycle.minSleepMs);
      armWake(reason, delayMs);
      return { delayMs, label: WAKES[reason].label };
    },

    async sleep(delayMs, options) {
      await sleeper.sleep(delayMs, options);
      nextWake = null;
    },

    notePaused(pause) {
      // A pause without a time to resume clears the one shown before.
      pausedUntil = pause?.resumeAtMs ? { at: pause.resumeAtMs, reason: pause.reason } : null;
    },
    getNextWake: () => pausedUntil ?? nextWake,
  };

  function drawWakeDelayMs(reason: MilitaryWakeReason): number | null {
    const { timingKey, unitMs } = WAKES[reason];
    const range = getTimingInterval(config, timingKey, null);
    // For a range of 5 to 7 seconds and a random value of 0.5 this gives floor(6 × 1,000) = 6,000
    // ms. Without a range the result is null, which callers treat as no wake.
    return range && Math.floor((range[0] + random() * (range[1] - range[0])) * unitMs);
  }

  function armWake(reason: MilitaryWakeReason, delayMs: number): number {
    const { shownAs, cause, check, format } = WAKES[reason];
    const atMs = Date.now() + delayMs;
    pendingWake = { reason, atMs };
    nextWake = { at: atMs, reason: shownAs };
    log.info(`${cause} — ${check} in ${format(delayMs)}`);
    return atMs;
  }

  function dropWake(): void {
    holdingStart = false;
    pendingWake = null;
    nextWake = null;
  }
}
