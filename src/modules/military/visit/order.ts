/*
 * Enters an order, presses the button, and then looks for proof in the game's own page. The
 * submission tells how far the press got, and the proof tells whether the queue shows the order.
 * The two are separate because a press may go unanswered, and a missing answer must not be taken
 * for a missing order. Both work from the reading that the order was planned from, which serves as
 * the "before" side of the comparison.
 */
import type { TrainingBuildingEntry } from '../../../config/village.ts';
import { FORM_CHANGED } from '../../../game/forms.ts';
import { logBuilding } from '../militaryLog.ts';
import type { TrainingRoute } from '../page/openTrainingBuilding.ts';
import { type OrderSignal, verifyTrainingOrder } from '../page/orderVerification.ts';
import type { TrainingPageObservation, TrainingUnit } from '../page/trainingPage.ts';
import type { FillLimit } from '../plan/fillPlan.ts';
import type { Pass } from './pass.ts';

/** One attempt at an order, with the reading that it was planned from. */
export type Order = {
  building: TrainingBuildingEntry;
  /** The way by which the building was opened. */
  route: TrainingRoute;
  before: TrainingPageObservation;
  beforeAtMs: number;
  unit: TrainingUnit;
  amount: number;
  limitedBy: FillLimit;
};

export type Submission =
  { stage: 'pressed'; navigated: boolean } | { stage: 'dry-run' } | { stage: 'stopped'; reason: string };

export type Proof =
  | { status: 'confirmed'; signal: OrderSignal; after: TrainingPageObservation }
  | { status: 'not-found'; after: TrainingPageObservation }
  | { status: 'inconclusive' };

export const SWITCHED_OFF = 'military-switched-off';
export const INCONCLUSIVE: Proof = { status: 'inconclusive' };

const REOPEN_NAVIGATION_TIMEOUT_MS = 20_000;

export async function submitPlannedOrder(pass: Pass, { building, unit, amount }: Order): Promise<Submission> {
  const { page } = pass;
  const say = (message: string) => logBuilding(building, message);
  const stop = (reason: string): Submission => ({ stage: 'stopped', reason });

  const entry = await page.enterAmount({ unitId: unit.troopId, amount });
  if (entry.clicked) say('Amount field clicked');
  if (!entry.success) return stop(entry.reason);
  say(`Amount entered and verified: ${entry.verifiedAmount}`);
  // In dry-run the amount is still entered and the pointer still moved; only the press is left
  // out.
  if (!(await page.moveToTrainButton())) return stop('train-button-position-failed');
  say('Cursor positioned over Train button');
  if (pass.mode !== 'live') {
    say('🧪 Dry-run stopped before Train click');
    return { stage: 'dry-run' };
  }

  // Both checks come after the pointer has travelled, because the form or the settings may change
  // during that time. Moved any earlier, they would miss such a change.
  if (!(await page.isAsEntered())) return stop(FORM_CHANGED);
  if (!pass.mayPress()) return stop(SWITCHED_OFF);
  // The watch is armed before the press so that a page load which starts at once isn't missed.
  const watch = page.armWatch();
  if (!(await page.pressTrainButton())) return stop('train-click-failed');
  say('Train button clicked');
  return { stage: 'pressed', ...(await watch.settle()) };
}

/** An order is missing only when a page that has provably come anew doesn't show it. */
export async function verifySubmittedOrder({ page, village }: Pass, order: Order, navigated: boolean): Promise<Proof> {
  if (navigated) {
    // This page may only confirm. If it shows no order, the building is opened again before
    // anything is concluded.
    const proof = judge(order, await page.readAfterPress(village.id));
    if (proof.status === 'confirmed') return proof;
  }
  const watch = page.armWatch(REOPEN_NAVIGATION_TIMEOUT_MS);
  const reopened = await page.open(order.building, {
    expectedVillageId: village.id,
    route: order.route,
    arrivalTimeoutMs: REOPEN_NAVIGATION_TIMEOUT_MS,
  });
  const reload = await watch.settle();
  // Both conditions are needed: without a navigation the old page could still be showing, and its
  // queue would prove nothing.
  return reopened.success && reload.navigated ? judge(order, await page.readAfterPress(village.id)) : INCONCLUSIVE;
}

function judge({ before, beforeAtMs, unit, amount }: Order, after: TrainingPageObservation | null): Proof {
  if (!after) return INCONCLUSIVE;
  // Rounded up to whole seconds, so 1,200 ms count as 2.
  const elapsedSeconds = Math.ceil((Date.now() - beforeAtMs) / 1_000);
  return { ...verifyTrainingOrder({ ...unit, before, after, amount, elapsedSeconds }), after };
}
