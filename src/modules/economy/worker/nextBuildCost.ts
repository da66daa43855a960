/*
 * Works out what the village's next build step will cost. It first looks for a price among the
 * deciders of the visit's resource timing, provided their task still has levels to go. Failing
 * that, it lays out the queue from the snapshot and the preview, finds the first step not yet
 * dispatched and prices one unit of it. The answer is null when no such step is found or when
 * something other than resources holds it back.
 */
import type { BuildingCosts } from '../../../game/catalog/buildingLevelData.ts';
import type { DurableBuildHeadPreview } from '../decide/passive/headPreview.ts';
import { buildQueuePresentationForVillage } from '../tasks/buildQueuePresentation.ts';
import type { QueueStep } from '../tasks/queuePresentationTypes.ts';
import { priceOfOneUnit } from '../tasks/queueSteps.ts';
import { createActualTravianBuildQueue } from '../village/actualBuildQueue.ts';
import type { BuildingSnapshot } from '../village/buildingSnapshot.ts';
import { reconcileBuildState } from '../village/buildStateReconciliation.ts';
import { checkCapacityForUpgrade } from '../village/stock.ts';
import type { VisitStep } from './visitOutcome.ts';

/** After a press, the price just paid is the nearest that is known of the task's next level. */
export function readNextBuildCost(
  { result, preview }: VisitStep,
  snapshot: BuildingSnapshot | null,
): BuildingCosts | null {
  const deciders = result.resourceTiming?.deciders ?? [];
  // A group task counts as unfinished whatever is queued. For the others the queued level must be
  // below the target: 4 queued of 5 goes on, 5 of 5 is done, and nothing queued counts as 0.
  // Without a preview no task qualifies.
  const hasLevelsLeft = (taskId: string) =>
    preview?.candidates.some(
      ({ task, queuedTargetLevel }) =>
        task.id === taskId && ('group' in task.action || (queuedTargetLevel ?? 0) < task.action.targetLevel),
    );
  const [cost = null] = deciders.flatMap(
    (decider) => ('cost' in decider && hasLevelsLeft(decider.taskId) && decider.cost) || [],
  );
  if (cost || !preview || !snapshot) return cost;

  const next = findFirstUnpaidStep(preview, snapshot);
  // Saving up for a step that waits for storage or for something else would not bring it closer,
  // so its price is withheld below.
  const isStuck = deciders.some(
    ({ taskId, kind }) => taskId === next?.taskId && (kind === 'storage' || kind === 'other'),
  );
  const price = next ? priceOfOneUnit(next) : null;
  const storage = { warehouse: snapshot.warehouseCapacity, granary: snapshot.granaryCapacity };
  const { missing } = checkCapacityForUpgrade(price, storage);
  // A price that the warehouse or granary could not hold is withheld too, since stock can't reach
  // it at the present capacity.
  return isStuck || missing === 'warehouse' || missing === 'granary' ? null : price;
}

/** What comes once the levels in the game's queue are built. */
function findFirstUnpaidStep(
  { candidates, knownCorrelations }: DurableBuildHeadPreview,
  snapshot: BuildingSnapshot,
): QueueStep | undefined {
  const reconciledState = reconcileBuildState({ ...snapshot, correlatedQueueEntries: knownCorrelations });
  const actualQueue = createActualTravianBuildQueue({ ...snapshot, villageId: snapshot.did, reconciledState });
  const tasks = candidates.map(({ task }) => task);
  const { groups } = buildQueuePresentationForVillage({ tasks, actualQueue, reconciledState });
  const isUnpaid = ({ dispatched }: QueueStep) => !dispatched;
  // A group whose current level is unknown ends the search even if it has no unpaid step. The
  // answer is then undefined, and a later task's price is not passed off as the next one.
  const next = groups.find(({ currentUnknown, steps }) => currentUnknown || steps.some(isUnpaid));
  // A held slot also gives undefined instead of moving on to the next task.
  const isHeld = candidates.some(({ task, slotHeld }) => task.id === next?.taskId && slotHeld);
  return isHeld ? undefined : next?.steps.find(isUnpaid);
}
