/*
 * Tells whether a build task has reached its target in the observed village and, if so, builds the
 * evidence for completing it. Both exported checks go through one search, so a task counts as
 * satisfied exactly when evidence can be given for it.
 */
import { BUILD_ACTION_TYPE } from '../../../game/catalog/buildAction.ts';
import type { BotBuildTask } from '../tasks/botBuildTask.ts';
import type { ReconciliationEvidence } from '../tasks/reconciledCompletion.ts';
import { findSingleInstanceSatisfyingSlot } from '../village/buildSingleInstanceSatisfaction.ts';
import type { ReconciledSlot } from '../village/reconciledBuildState.ts';
import type { VillageRead } from './villageRead.ts';

type ReachedTarget = Pick<ReconciliationEvidence, 'observedIdentity' | 'observedLevel'>;

/** Only completed levels count, never queued ones. */
export function isFullTargetSatisfied(task: BotBuildTask, slots: readonly ReconciledSlot[]): boolean {
  return findReachedTarget(task, slots) !== null;
}

/** What proves to the store that a task is done; null while it is not. */
export function buildReconciliationCompletionEvidence(
  task: BotBuildTask,
  { scope, reconciled, observation, evaluatedAt }: VillageRead,
): ReconciliationEvidence | null {
  const reached = findReachedTarget(task, reconciled.slots);
  if (!reached) return null;
  return {
    intendedServerHost: scope.serverHost,
    intendedVillageId: scope.villageId,
    taskId: task.id,
    ...reached,
    targetLevel: task.action.targetLevel,
    capturedAt: observation.capturedAt,
    evaluatedAt,
  };
}

/** The level that this building has completed on the slot; 0 where it does not stand there. */
export function completedLevelOf(slot: ReconciledSlot | undefined, buildingKey: string): number {
  // A different building counts as 0 whatever its level, and so does a level that was not read.
  return slot && !slot.empty && slot.buildingKey === buildingKey ? (slot.observedLevel ?? 0) : 0;
}

function findReachedTarget({ action }: BotBuildTask, slots: readonly ReconciledSlot[]): ReachedTarget | null {
  const slotOf = (id: number) => slots.find(({ slotId }) => slotId === id);
  if (action.type === BUILD_ACTION_TYPE.UPGRADE_RESOURCE_GROUP_TO_LEVEL) {
    const { affectedSlotIds, targetLevel } = action;
    // A missing slot or unread level becomes 0, so a gap in the read can't complete a group with a
    // positive target: levels 5, 5 and unread miss a target of 5.
    const observedLevel = affectedSlotIds.map((id) => slotOf(id)?.observedLevel ?? 0);
    const isReached = observedLevel.every((level) => level >= targetLevel);
    return isReached ? { observedIdentity: { affectedSlotIds }, observedLevel } : null;
  }

  const { slotId, buildingKey, targetLevel } = action;
  const observedLevel = completedLevelOf(slotOf(slotId), buildingKey);
  if (observedLevel >= targetLevel) return { observedIdentity: { slotId, buildingKey }, observedLevel };
  // Asked only after the task's own slot falls short. The evidence then keeps the intended slot
  // and names the satisfying one beside it, with the level taken from there.
  const elsewhere = findSingleInstanceSatisfyingSlot(action, slots);
  if (!elsewhere) return null;
  return {
    observedIdentity: { slotId, buildingKey, satisfiedBySlotId: elsewhere.slotId },
    observedLevel: completedLevelOf(elsewhere, buildingKey),
  };
}
