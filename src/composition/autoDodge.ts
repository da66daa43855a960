/*
 * Builds the scheduler that keeps the dodge jobs and the runtime that carries them out, both
 * working on the same jobs. A detected attack enters through `scheduleAutoDodgeJob`, which may
 * refuse it before the scheduler sees it; ended and restored jobs go out as health and usage
 * reports. `followClock` keeps the jobs and the attack registry in step with the computer's clock,
 * and runs for the runtime as well as before an arrival is noted.
 */
import type { BotWorker } from '../application/botWorker.ts';
import { reportAutoDodgeJobHealth, reportAutoDodgeLateOnRestore } from '../core/moduleHealth.ts';
import { pageReservationGate } from '../core/reservationGate.ts';
import type { AttackRegistry } from '../modules/attackDetection/attacks/attackRegistry.ts';
import { type AutoDodgeRuntimeDeps, createAutoDodgeRuntime } from '../modules/autoDodge/autoDodgeRuntime.ts';
import { createRunDodge } from '../modules/autoDodge/dodge/runDodge.ts';
import type { DetectedAttack } from '../modules/autoDodge/jobs/dodgeJob.ts';
import { createDodgeScheduler, type ScheduleAnswer } from '../modules/autoDodge/jobs/dodgeScheduler.ts';
import { createJobsFile } from '../modules/autoDodge/jobs/jobsFile.ts';
import { TOO_LATE_TO_PLAN } from '../modules/autoDodge/jobs/planJob.ts';
import type { AutoDodgeUiSnapshot } from '../modules/autoDodge/uiSnapshot.ts';
import { getPageCoverPhase } from '../modules/pageSafety/installedGuard.ts';
import { AUTO_DODGE_ROOT } from '../modules/storage/dataRoots.ts';
import { createClockSteps } from '../utils/clockSteps.ts';
import { createListeners } from '../utils/listeners.ts';
import type { Foundation } from './foundation.ts';
import type { Game } from './game.ts';
import type { Hub } from './hub.ts';

export type AutoDodgeSurroundings = { foundation: Foundation; hub: Hub; game: Game; registry: AttackRegistry } & Pick<
  AutoDodgeRuntimeDeps,
  'notifyDodgeFailure' | 'observePassiveVillagePage'
>;

/**
 * Names the worker and is also the key under which the platform's policy is asked, so both uses
 * have to change together.
 */
const WORKER_NAME = 'autoDodge';

/** The half of the defence that moves troops out of an attack's way. */
export function composeAutoDodge({ foundation, hub, game, ...defence }: AutoDodgeSurroundings) {
  const { config, isBotRunning, isExecutionAllowed } = foundation;
  const { usage, healthRecorder } = hub;

  const scheduler = createDodgeScheduler({ config, file: createJobsFile(AUTO_DODGE_ROOT.resolveActiveRoot) });
  // The gate is imported and not built here; this call is what makes it look at the jobs of this
  // scheduler.
  pageReservationGate.setConflictFinder(scheduler.findReservationConflict);
  const readClockStep = createClockSteps();
  const clockSet = createListeners<[]>();
  const runtime = createAutoDodgeRuntime({
    ...defence,
    config,
    scheduler,
    isBotRunning,
    isExecutionAllowed,
    getPageCoverPhase,
    followClock,
    runAutoDodgeForAttack: createRunDodge({ config, session: game.session, navigation: game.navigation }),
    reports: {
      // Both reports get the lookup and the key instead of the job, so the job must still be found
      // under its key when this is called.
      jobEnded({ jobKey }) {
        reportAutoDodgeJobHealth(healthRecorder, scheduler.getPendingJob, jobKey);
        usage.reportAutoDodgeJobUsage(scheduler.getPendingJob, jobKey);
      },
      jobsRestored(outcome) {
        reportAutoDodgeLateOnRestore(healthRecorder, outcome);
        usage.reportAutoDodgeLateOnRestoreUsage(outcome);
      },
      troopsRead: usage.reportRallyPointTroops,
    },
  });

  // A function and not a value, so the status and each new attack get the policy's answer of the
  // moment.
  const isOnThisDevice = () => game.platformGameplay.isWorkerAllowed(WORKER_NAME);
  const worker: BotWorker = {
    name: WORKER_NAME,
    isUrgent: true,
    restore: runtime.restoreAutoDodgeJobsFromDisk,
    start: runtime.runAutoDodgeSchedulerLoop,
    whenIdle: runtime.whenIdle,
    reset: () => runtime.autoDodgeActionQueue.clear(),
  };

  return {
    scheduler,
    worker,
    /** Told when the jobs were moved along with the computer's clock. */
    onClockSet: clockSet.add,
    // Spreading false adds nothing: `notOnThisDevice` is either true or absent, never false.
    getStatus: (): AutoDodgeUiSnapshot => ({
      ...runtime.buildAutoDodgeSnapshotForUI(),
      ...(!isOnThisDevice() && { notOnThisDevice: true }),
    }),
    whenFailureAlertsSettled: runtime.whenFailureAlertsSettled,

    noteArrival(attack: DetectedAttack): void {
      // Or a step of the clock that nobody has followed yet would move the job a second time.
      followClock();
      scheduler.noteArrival(attack);
    },
    // The first check that fails gives the reason. An attack refused for the device or for
    // lateness is also reported as undodged; a stopped bot and inspection mode are only answered.
    // Usage counts just the answers of the scheduler itself, not the refusals before it.
    scheduleAutoDodgeJob(attack: DetectedAttack): ScheduleAnswer {
      // Before a start the stored jobs are not read yet: a new one would take their place, and repeat what was sent.
      if (!isBotRunning()) return { scheduled: false, reason: 'bot-not-running' };
      if (!isOnThisDevice()) {
        runtime.reportUndodgedAttack(attack, 'not-on-this-device');
        return { scheduled: false, reason: 'platform-gameplay-autododge-off' };
      }
      if (foundation.inspectionMode.isActive()) return { scheduled: false, reason: 'inspection-mode-active' };
      const answer = scheduler.scheduleAutoDodgeJob(attack);
      usage.reportAutoDodgeScheduleUsage(answer);
      if (!answer.scheduled && answer.reason === TOO_LATE_TO_PLAN) runtime.reportUndodgedAttack(attack, 'late');
      return answer;
    },
  };

  // Jobs and attacks move by the same amount, so the time between them stays: after a step of
  // 3_600_000 a departure at 10:00 and an arrival at 10:05 stand at 11:00 and 11:05. Listeners
  // come last because they start a scan that relies on the moved times. A step of 0 returns early,
  // or every call would set off such a scan.
  function followClock(): void {
    const stepMs = readClockStep();
    if (stepMs === 0) return;
    scheduler.moveJobs(stepMs);
    defence.registry.moveTimes(stepMs);
    clockSet.notify();
  }
}
