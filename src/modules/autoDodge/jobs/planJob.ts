import type { Config } from '../../../config/config.ts';
import { drawInteger } from '../../../utils/numbers.ts';
import type { DetectedAttack, DodgeJob } from './dodgeJob.ts';
import {
  normalizeSendBeforeAttackSecondsRange,
  resolveAttackArrivalAt,
  resolveFeasibleSendBeforeAttackRange,
} from './timing.ts';

export type PlanSettings = Pick<
  Config['autoDodge'],
  'targetsByVillageId' | 'sendBeforeAttackSecondsRange' | 'dueToleranceSeconds'
>;

/** A refusal's `detail` is for the log. */
export type JobPlan = { job: DodgeJob } | { job: null; reason: string; detail: string };

export function buildJobKey({ attackKey, movementId }: DetectedAttack): string | null {
  return attackKey || (movementId?.toString() ?? null);
}

/** Fixes when the troops of an attacked village leave: a drawn number of seconds before the landing. */
export function planJob(
  jobKey: string,
  attack: DetectedAttack,
  settings: PlanSettings,
  { now, random }: { now: number; random: () => number },
): JobPlan {
  const refuse = (reason: string, detail = reason): JobPlan => ({ job: null, reason, detail });
  const villageId = attack.targetVillageDid?.toString();
  if (!villageId) return refuse('missing-village-did', 'missing targetVillageDid; cannot resolve the attacked village');
  const target = settings.targetsByVillageId[villageId];
  if (!target) return refuse('missing-target', 'no dodge target configured for this village');
  const arrival = resolveAttackArrivalAt(attack);
  if (!arrival.success) return refuse(arrival.reason);
  const configured = normalizeSendBeforeAttackSecondsRange(settings.sendBeforeAttackSecondsRange);
  if (!configured.success) return refuse(configured.reason);

  const etaSeconds = (arrival.arrivalAt - now) / 1000;
  const feasible = resolveFeasibleSendBeforeAttackRange(configured, etaSeconds);
  if (!feasible) {
    const figures = `ETA ${Math.round(etaSeconds)}s, configured min ${configured.min}s`;
    return refuse('insufficient-lead-time', `insufficient lead time before arrival (${figures})`);
  }
  const leadSeconds = drawInteger(feasible.min, feasible.max, random);
  return {
    job: {
      jobKey,
      attackKey: attack.attackKey || null,
      movementId: attack.movementId ?? null,
      targetVillageDid: villageId,
      targetVillageId: attack.targetVillageId ?? null,
      targetVillageName: attack.targetVillageName ?? null,
      targetCoords: { x: target.x, y: target.y },
      attackArrivalAt: arrival.arrivalAt,
      selectedSendBeforeAttackSeconds: leadSeconds,
      dispatchAt: arrival.arrivalAt - leadSeconds * 1000,
      dueToleranceSeconds: settings.dueToleranceSeconds,
      status: 'scheduled',
      cancelRequested: false,
      confirmTracking: false,
      confirmPressStarted: false,
      createdAt: now,
      completedAt: null,
      result: null,
      enrichedAttack: attack,
    },
  };
}
