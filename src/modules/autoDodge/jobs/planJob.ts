/*
 * Turns a detected attack into a scheduled job or a refusal that carries its reason. planJob
 * checks the village, its target, the arrival time and the configured range in that order, so the
 * first thing missing decides the refusal. It then cuts the range down to what the remaining time
 * allows, and drawLead picks a lead from it that keeps clear of other villages' departures. Clock,
 * random source and known jobs come in as arguments, and the new job is returned without being
 * stored.
 */
import type { Config } from '../../../config/config.ts';
import { drawInteger } from '../../../utils/numbers.ts';
import { type DetectedAttack, type DodgeJob, hasEnded } from './dodgeJob.ts';
import {
  normalizeSendBeforeAttackSecondsRange,
  resolveAttackArrivalAt,
  resolveFeasibleSendBeforeAttackRange,
  type SecondsRange,
} from './timing.ts';

export type PlanSettings = Pick<
  Config['autoDodge'],
  'targetsByVillageId' | 'sendBeforeAttackSecondsRange' | 'dueToleranceSeconds'
>;

export const TOO_LATE_TO_PLAN = 'insufficient-lead-time';

/** Two villages that leave closer together than this need the page for their forms at the same time. */
const TIME_FOR_FORM_MS = 25_000;
/**
 * The first draw counts too, so at most four more follow it.
 */
const MOST_DRAWS = 5;

/** A refusal's `detail` is for the log. */
export type JobPlan = { job: DodgeJob } | { job: null; reason: string; detail: string };

/**
 * The movement id stands in when there is no attack key. With neither, the result is null and the
 * caller has nothing to file a job under.
 */
export function buildJobKey({ attackKey, movementId }: DetectedAttack): string | null {
  return attackKey || (movementId?.toString() ?? null);
}

/** Fixes when the troops of an attacked village leave: a drawn number of seconds before the landing. */
export function planJob(
  jobKey: string,
  attack: DetectedAttack,
  settings: PlanSettings,
  { now, random, jobs }: { now: number; random: () => number; jobs: readonly DodgeJob[] },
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

  // Negative once the attack has landed; the feasible range is then null and planning is refused.
  const etaSeconds = (arrival.arrivalAt - now) / 1000;
  // Only the upper end shrinks, to leave 10 seconds before the landing. A range of 30 to 120 with
  // 100 seconds left becomes 30 to 90; with 35 seconds left the maximum would be 25, below the
  // minimum, so the answer is null.
  const feasible = resolveFeasibleSendBeforeAttackRange(configured, etaSeconds);
  if (!feasible) {
    const figures = `ETA ${Math.round(etaSeconds)}s, configured min ${configured.min}s`;
    return refuse(TOO_LATE_TO_PLAN, `insufficient lead time before arrival (${figures})`);
  }
  const leaving = { targetVillageDid: villageId, attackArrivalAt: arrival.arrivalAt };
  const leadSeconds = drawLead(feasible, leaving, { random, jobs });
  // A null longestLeadSeconds sets no limit yet: planJobTurns then takes 0 as the earliest
  // dispatch.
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
      longestLeadSeconds: null,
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

/** Drawn again, a few times, while another village leaves at about the same time. */
export function drawLead(
  { min, max }: SecondsRange,
  { targetVillageDid, attackArrivalAt }: Pick<DodgeJob, 'targetVillageDid' | 'attackArrivalAt'>,
  { random, jobs }: { random: () => number; jobs: readonly DodgeJob[] },
): number {
  const departures = jobs
    .filter((job) => !hasEnded(job) && job.targetVillageDid !== targetVillageDid)
    .map(({ dispatchAt }) => dispatchAt);
  // With no other departures Math.min() gives Infinity, so the first draw stands.
  const distanceOf = (lead: number) =>
    Math.min(...departures.map((at) => Math.abs(attackArrivalAt - lead * 1000 - at)));
  let lead = drawInteger(min, max, random);
  // Keeps whichever lead is farthest from its nearest departure. With a landing at 1000 s and
  // another village leaving at 940 s, a lead of 60 has distance 0; a draw of 80 replaces it with
  // 20 s, and one of 90 ends the loop with 30 s. In a narrow range the result may still be too
  // close.
  for (let draws = 1; draws < MOST_DRAWS && distanceOf(lead) < TIME_FOR_FORM_MS; draws += 1) {
    const other = drawInteger(min, max, random);
    if (distanceOf(other) > distanceOf(lead)) lead = other;
  }
  return lead;
}
