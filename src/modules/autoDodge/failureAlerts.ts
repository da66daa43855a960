import type { ActivityFeed } from '../../core/activityFeed.ts';
import { safeErrorMessage } from '../../utils/errors.ts';
import { PAGE_COVERED_CODE } from '../../utils/pageInputGate.ts';
import type { DodgeFailureDetails, DodgeFailureReason } from '../notifications/alertTexts.ts';
import { DEPARTURE_FAILURE } from './form/confirmRaid.ts';
import { type DodgeJob, type DodgeOutcome, OUTCOME_UNKNOWN_AFTER_RESTART } from './jobs/dodgeJob.ts';
import type { DodgeScheduler } from './jobs/dodgeScheduler.ts';
import { areOneWave } from './jobs/waves.ts';
import { dodgeLog } from './log.ts';
import type { Obstacle } from './obstacle.ts';

export type DodgeFailureAlert = DodgeFailureDetails & { jobKey: string; step: string | null };

/** An attack that may have no job. */
type AlertedAttack = Pick<
  DodgeJob,
  'jobKey' | 'targetVillageDid' | 'targetVillageName' | 'attackArrivalAt' | 'enrichedAttack'
> &
  Partial<Pick<DodgeJob, 'confirmPressStarted'>>;

type Told = { job: AlertedAttack; reason: DodgeFailureReason; isMereFailure: boolean; wasDryRun: boolean };

/** Tells the owner of troops that did not get away: each reason once a wave of attacks, one alert after the other. */
export type FailureAlerts = {
  /** The job tells the reason itself, if none is given; one that went well has none, and nothing happens. */
  queueDodgeFailureAlert(job: DodgeJob, reason?: DodgeFailureReason | null): void;
  /** For a dodge that is tried again: one failure is no news yet. */
  noteFailedTry(job: DodgeJob, reason?: DodgeFailureReason): void;
  /** For an attack that never got a job. */
  reportUndodged(attack: AlertedAttack, reason: DodgeFailureReason): void;
  /** The troops will stay unless the owner changes his settings. */
  reportObstacle(job: DodgeJob, obstacle: Obstacle): void;
  whenFailureAlertsSettled(): Promise<unknown>;
};

const LOGIN_STEPS = ['auth', 'auth-after-switch', 'session-lost'];
/** No news of a village that another dodge has emptied. */
const HARMLESS_ONCE_EMPTIED: readonly DodgeFailureReason[] = ['late', 'no-troops', 'refused', 'no-target'];
/** Once the owner has done what was asked of him, what goes wrong then is news. */
const LIFTED_BY_OWNER: readonly DodgeFailureReason[] = ['refused', 'no-target', 'login', 'page-covered'];
const REFUSAL_STEPS = ['refused-after-lock', 'disabled', 'interrupted-before-send'];
const ALERT_BY_REASON = new Map<string, DodgeFailureReason>([
  [OUTCOME_UNKNOWN_AFTER_RESTART, 'outcome-unknown'],
  [PAGE_COVERED_CODE, 'page-covered'],
  [DEPARTURE_FAILURE.stayed, 'troops-stayed'],
  [DEPARTURE_FAILURE.unknown, 'departure-unproven'],
]);

export function createFailureAlerts(
  notify: (alert: DodgeFailureAlert) => Promise<unknown>,
  { isVillageEmptied, haveTroopsGotAway }: Pick<DodgeScheduler, 'isVillageEmptied' | 'haveTroopsGotAway'>,
  feed: Pick<ActivityFeed, 'recordActivity'>,
  isDryRun: () => boolean,
): FailureAlerts {
  const alerted: Told[] = [];
  const failedOnce: DodgeJob[] = [];
  let handedOver: Promise<unknown> = Promise.resolve();

  return {
    whenFailureAlertsSettled: () => handedOver,
    queueDodgeFailureAlert: (job, reason = classifyFailureAlertReason(job)) => tell(job, reason, job.result),
    noteFailedTry(job, reason = job.result ? classifyFailure(job.result) : 'dom') {
      if (failedOnce.some((other) => other.jobKey === job.jobKey || areOneWave(other, job))) {
        tell(job, reason, job.result);
      } else failedOnce.push(job);
    },
    reportUndodged: (attack, reason) => tell(attack, reason, null),
    reportObstacle(job, obstacle) {
      const outcome = { success: false, ...obstacle };
      tell(job, classifyFailure(outcome), outcome);
    },
  };

  function tell(job: AlertedAttack, reason: DodgeFailureReason | null, outcome: DodgeOutcome | null): void {
    if (!reason || (HARMLESS_ONCE_EMPTIED.includes(reason) && isVillageEmptied(job))) return;
    if (reason === 'no-troops' && haveTroopsGotAway(job)) return;
    // Of those a job's first stands for all; what the owner can mend and what comes of a Confirm are always news.
    const isMereFailure = !job.confirmPressStarted && !LIFTED_BY_OWNER.includes(reason);
    // What fails in a dry run costs no troops yet.
    const wasDryRun = isDryRun();
    const isTold = alerted.some(
      (told) =>
        told.wasDryRun === wasDryRun &&
        told.isMereFailure === isMereFailure &&
        ((told.reason === reason && areOneWave(told.job, job)) || (isMereFailure && told.job.jobKey === job.jobKey)),
    );
    if (isTold) return;
    alerted.push({ job, reason, isMereFailure, wasDryRun });
    const alert = { ...alertOf(job, reason, outcome), isDryRun: wasDryRun };
    feed.recordActivity({
      module: 'autoDodge',
      kind: 'dodgeFailed',
      severity: reason === 'no-troops' ? 'warning' : 'error',
      villageId: alert.villageId,
      villageName: alert.villageName,
      params: { reason, ...(alert.isDryRun && { isDryRun: true }) },
    });
    handedOver = handedOver
      .then(() => notify(alert))
      .catch((error) => dodgeLog.warn(`Telegram failure alert failed: ${safeErrorMessage(error) || 'unknown error'}`));
  }
}

function classifyFailureAlertReason({ status, result }: DodgeJob): DodgeFailureReason | null {
  if (status === 'late') return 'late';
  if (status === 'skipped-no-troops') return 'no-troops';
  if (status === 'failed') return result ? classifyFailure(result) : 'dom';
  return result?.leftBehind?.length && !result.isDryRun ? 'troops-left-behind' : null;
}

function classifyFailure({ reason, step, loginFailed }: DodgeOutcome): DodgeFailureReason {
  const named = ALERT_BY_REASON.get(reason ?? '');
  if (named) return named;
  if (loginFailed || LOGIN_STEPS.includes(step ?? '') || reason?.includes('Authentication required')) return 'login';
  if (step === 'missing-target') return 'no-target';
  return REFUSAL_STEPS.includes(step ?? '') ? 'refused' : 'dom';
}

function alertOf(job: AlertedAttack, reason: DodgeFailureReason, outcome: DodgeOutcome | null): DodgeFailureAlert {
  return {
    jobKey: job.jobKey,
    reason,
    detail: outcome?.reason ?? outcome?.leftBehind?.join(', ') ?? null,
    step: outcome?.step ?? null,
    villageId: job.targetVillageDid || null,
    villageName: job.targetVillageName,
    attackArrivalAt: job.attackArrivalAt,
    exactArrivalTime: job.enrichedAttack?.exactArrivalTime ?? null,
  };
}
