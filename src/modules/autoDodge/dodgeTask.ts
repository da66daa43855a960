import type { GamePage } from '../../utils/gamePage.ts';
import { pageCoveredInputError, pageInputBlockedReason } from '../../utils/pageInputGate.ts';
import { buildResult, type DodgeResult } from './dodge/dodgeResult.ts';
import type { DodgeHooks } from './dodge/dodgeRun.ts';
import type { RunDodge } from './dodge/runDodge.ts';
import type { DodgeConfig } from './dodgeTarget.ts';
import { ATTACK_CANCELLED, type DodgeJob } from './jobs/dodgeJob.ts';
import type { DodgeScheduler } from './jobs/dodgeScheduler.ts';
import { dodgeLog } from './log.ts';

export type DodgeTaskDeps = {
  config: DodgeConfig;
  scheduler: DodgeScheduler;
  runAutoDodgeForAttack: RunDodge;
  isBotRunning(): boolean;
  isExecutionAllowed(): boolean;
  /** Lets the jobs move along when the computer's clock was set. */
  followClock(): void;
  /** Lets others read the page that the dodge leaves; never throws. */
  observePassiveVillagePage(page: GamePage, options: { source: string }): Promise<unknown>;
};

const RETURNING_INTERRUPTIONS = [
  'bot-not-running',
  'yield-to-earlier-attack',
  'wait-too-long',
  'home-too-early',
  'clock-set',
  'auto-dodge-not-allowed',
  'disabled',
];

/** Nothing was sent and nothing has failed: the job waits for its time, or for the owner. */
export function returnsToSchedule({ step, reason }: DodgeResult): boolean {
  if (step === 'disabled' || step === 'missing-target') return true;
  const isStopped = step === 'refused-after-lock' || step === 'interrupted-before-send';
  return isStopped && RETURNING_INTERRUPTIONS.includes(reason ?? '');
}

export function cancelsJob({ step, reason }: DodgeResult): boolean {
  return step === 'attack-not-listed' || (step === 'interrupted-before-send' && reason === ATTACK_CANCELLED);
}

/** What a job does while it holds the page. */
export async function runDodgeTask(deps: DodgeTaskDeps, page: GamePage, job: DodgeJob): Promise<DodgeResult> {
  const reason = refuseDodgeAfterLock(deps);
  if (reason) {
    const village = job.targetVillageDid || 'unknown';
    dodgeLog.info(`Dodge refused after taking the page: ${reason} | Village: ${village} | nothing was sent.`, '🛑');
    return buildResult(deps.config.autoDodge.mode, job, { step: 'refused-after-lock', reason });
  }
  const result = await deps.runAutoDodgeForAttack(page, job, job, hooksOf(deps, job));
  if (hasFailedUnderCover(job, result)) throw pageCoveredInputError('AUTODODGE prepare');
  await deps.observePassiveVillagePage(page, { source: 'auto-dodge' });
  return result;
}

function hooksOf(deps: DodgeTaskDeps, { jobKey }: DodgeJob): DodgeHooks {
  const { scheduler } = deps;
  return {
    checkInterruption({ allowYield }) {
      const refusal = refuseDodgeAfterLock(deps);
      if (refusal) return refusal;
      if (scheduler.isJobCancelRequested(jobKey)) return ATTACK_CANCELLED;
      return allowYield && scheduler.hasEarlierReservationWaiting(jobKey, Date.now())
        ? 'yield-to-earlier-attack'
        : null;
    },
    hurryIfNeeded: () => scheduler.hurryJob(jobKey, Date.now()),
    onAttackListed(arrival) {
      scheduler.clearJobCancelRequest(jobKey, 'fresh Rally Point read');
      // Or a step of the clock that nobody has followed yet would move the job a second time.
      deps.followClock();
      scheduler.noteArrival({ attackKey: jobKey, ...arrival });
    },
    onTooEarly: (longestLeadSeconds) => scheduler.postponeJob(jobKey, longestLeadSeconds),
    onConfirmPress: () => scheduler.markJobConfirmPressStarted(jobKey),
    onConfirmSpared: () => scheduler.clearJobConfirmPress(jobKey),
  };
}

function refuseDodgeAfterLock({ isBotRunning, isExecutionAllowed }: DodgeTaskDeps) {
  if (!isBotRunning()) return 'bot-not-running';
  return isExecutionAllowed() ? null : 'auto-dodge-not-allowed';
}

/** A step that a cover stopped reports its own failure; but once Confirm is pressed, nothing may be tried again. */
function hasFailedUnderCover(job: DodgeJob, result: DodgeResult): boolean {
  if (result.success || job.confirmPressStarted) return false;
  return !returnsToSchedule(result) && !cancelsJob(result) && pageInputBlockedReason() !== null;
}
