import type { ActivityFeed } from '../../core/activityFeed.ts';
import { safeErrorMessage } from '../../utils/errors.ts';
import { PAGE_COVERED_CODE } from '../../utils/pageInputGate.ts';
import type { DodgeFailureDetails, DodgeFailureReason } from '../notifications/alertTexts.ts';
import { DEPARTURE_FAILURE } from './form/confirmRaid.ts';
import { type DodgeJob, type DodgeOutcome, OUTCOME_UNKNOWN_AFTER_RESTART } from './jobs/dodgeJob.ts';
import type { DodgeScheduler } from './jobs/dodgeScheduler.ts';
import { areOneWave } from './jobs/waves.ts';
import { dodgeLog } from './log.ts';

export type DodgeFailureAlert = DodgeFailureDetails & { jobKey: string; step: string | null };

/** Tells the owner of troops that did not get away: each reason once a wave of attacks, one alert after the other. */
export type FailureAlerts = {
  /** The job tells the reason itself, if none is given; one that went well has none, and nothing happens. */
  queueDodgeFailureAlert(job: DodgeJob, reason?: DodgeFailureReason | null): void;
  whenFailureAlertsSettled(): Promise<unknown>;
};

const LOGIN_STEPS = ['auth', 'auth-after-switch', 'session-lost'];
/** No news of a village that another dodge has emptied. */
const HARMLESS_ONCE_EMPTIED: readonly DodgeFailureReason[] = ['late', 'no-troops'];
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
): FailureAlerts {
  const alerted: { job: DodgeJob; reason: DodgeFailureReason }[] = [];
  let handedOver: Promise<unknown> = Promise.resolve();

  return {
    whenFailureAlertsSettled: () => handedOver,
    queueDodgeFailureAlert(job, reason = classifyFailureAlertReason(job)) {
      if (!reason || (HARMLESS_ONCE_EMPTIED.includes(reason) && isVillageEmptied(job))) return;
      if (reason === 'no-troops' && haveTroopsGotAway(job)) return;
      const isTold = alerted.some(
        (told) => told.job.jobKey === job.jobKey || (told.reason === reason && areOneWave(told.job, job)),
      );
      if (isTold) return;
      alerted.push({ job, reason });
      const alert = alertOf(job, reason);
      feed.recordActivity({
        module: 'autoDodge',
        kind: 'dodgeFailed',
        severity: reason === 'no-troops' ? 'warning' : 'error',
        villageId: alert.villageId,
        villageName: alert.villageName,
        params: { reason },
      });
      handedOver = handedOver
        .then(() => notify(alert))
        .catch((error) =>
          dodgeLog.warn(`Telegram failure alert failed: ${safeErrorMessage(error) || 'unknown error'}`),
        );
    },
  };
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
  return REFUSAL_STEPS.includes(step ?? '') ? 'refused' : 'dom';
}

function alertOf(job: DodgeJob, reason: DodgeFailureReason): DodgeFailureAlert {
  return {
    jobKey: job.jobKey,
    reason,
    detail: job.result?.reason ?? job.result?.leftBehind?.join(', ') ?? null,
    step: job.result?.step ?? null,
    villageId: job.targetVillageDid || null,
    villageName: job.targetVillageName,
    attackArrivalAt: job.attackArrivalAt,
    exactArrivalTime: job.enrichedAttack?.exactArrivalTime ?? null,
  };
}
