/*
 * Drives an order to one of its endings: dry run, stopped, confirmed or unproven. A press that
 * left no trace on a reloaded page leads to a new plan and one recursive call with a higher
 * attempt number. An inconclusive proof is never followed by another press, since the first order
 * may well stand. The upkeep total in the pass grows before the proof, so the second plan and the
 * later buildings reckon with it.
 */
import type { Amounts } from '../amounts.ts';
import { logBuilding } from '../militaryLog.ts';
import type { TrainingPageObservation } from '../page/trainingPage.ts';
import type { TrainingBuildingResult } from '../plan/buildingResult.ts';
import { planFromObservation } from '../plan/observationPlan.ts';
import { lookAtSmallestBatch } from '../plan/smallestBatch.ts';
import {
  INCONCLUSIVE,
  type Order,
  type Proof,
  SWITCHED_OFF,
  submitPlannedOrder,
  verifySubmittedOrder,
} from './order.ts';
import type { Pass } from './pass.ts';
import { recordConfirmedOrder, recordFailedVisit, reportReading } from './visitRecords.ts';

export type VisitEnding = Omit<TrainingBuildingResult, 'buildingType' | 'buildingId' | 'unitId'>;

const MAX_ORDER_ATTEMPTS_PER_VISIT = 2;

/** Presses, and once more only when the queue shows no trace of the first press. */
export async function placeOrder(
  pass: Pass,
  order: Order,
  reserved: Amounts | null,
  attempt = 1,
): Promise<VisitEnding> {
  const { config, village, crop } = pass;
  const { building, unit, amount, limitedBy } = order;
  const tried = { amount, limitedBy, attempts: attempt };

  const submission = await submitPlannedOrder(pass, order);
  // Counted at the press, not at the confirmation, because an unproven order may still eat crop.
  // With a net crop of 60, a press of 48 units at upkeep 1 leaves 12 for the next plan. A stopped
  // attempt adds nothing.
  if (submission.stage !== 'stopped') crop.cropUpkeepOrdered += amount * (unit.upkeep ?? 0);
  if (submission.stage === 'dry-run') {
    // If the global mode is live, the dry run must come from the village's own setting.
    return { ...tried, action: 'dry-run', reason: config.mode === 'live' ? 'military-dry-run' : 'global-dry-run' };
  }
  const clickDispatched = submission.stage === 'pressed';
  // On a first attempt nothing has been pressed yet, so this ending isn't recorded as a failed
  // visit.
  if (!clickDispatched && (attempt === 1 || submission.reason === SWITCHED_OFF)) {
    return { ...tried, action: 'failed', reason: submission.reason, clickDispatched };
  }

  // A second press that could not be made leaves the first one unproven.
  const proof = clickDispatched ? await verifySubmittedOrder(pass, order, submission.navigated) : INCONCLUSIVE;
  if (proof.status === 'confirmed') return confirm(proof);
  const isOn = pass.getIsMilitaryEnabled();
  // The switch is asked again here, as it may have gone off while the order was being proven.
  const mayRetry = proof.status === 'not-found' && isOn && attempt < MAX_ORDER_ATTEMPTS_PER_VISIT;
  const again = mayRetry ? planAgain(proof.after) : null;
  if (again) {
    logBuilding(building, `⚠️ Order not found after re-reading the queue; one more attempt with ${again.amount}`);
    return placeOrder(pass, again, reserved, attempt + 1);
  }

  const unproven = proof.status === 'not-found' ? 'order-not-confirmed' : 'order-unverifiable';
  const reason = isOn ? unproven : SWITCHED_OFF;
  logBuilding(building, `❌ Order not confirmed (${reason}) | attempt ${attempt}`);
  // A visit cut short by the switch isn't held against the building, so paused is then false.
  const paused = isOn && recordFailedVisit(pass, building, reason);
  return { ...tried, action: 'failed', reason, clickDispatched, paused };

  function confirm({ signal, after }: Proof & { status: 'confirmed' }): VisitEnding {
    const reading = { observation: after, observedAtMs: Date.now() };
    logBuilding(building, `✅ Order confirmed (${signal}) | attempt ${attempt}`);
    recordConfirmedOrder(pass, order);
    reportReading(pass, building, reading);
    // The order of the spreads matters: the fields written out below override what the outlook
    // returns.
    return {
      ...tried,
      ...lookAtSmallestBatch(config, { ...reading, ...crop, ...pass.reservation.laterFor(building), unit, limitedBy }),
      action: 'trained',
      reason: null,
      clickDispatched: true,
      verified: signal,
      queueAfterSeconds: after.queue.endSeconds,
      observedAfterAtMs: reading.observedAtMs,
    };
  }

  // Plans from the page that didn't show the order, with the same reservation as before. Null
  // means that nothing can be ordered now, and the first press then ends as unproven.
  function planAgain(before: TrainingPageObservation): Order | null {
    const planned = planFromObservation(config, building, before, { ...crop, village, reserved });
    if (planned.skipReason !== null || planned.plan.action !== 'train') return null;
    const { amount, limitedBy } = planned.plan;
    return { ...order, before, beforeAtMs: Date.now(), unit: planned.unit, amount, limitedBy };
  }
}
