/*
 * Compares a slot with what an attempt takes for granted, in two independent checks. One looks at
 * the building standing on the slot, the other at the orders the game has queued there. Both only
 * compare data they are given and answer with null or a refusal that holds the expected and
 * observed values where these help.
 */
import { BUILD_ACTION_TYPE } from '../../../game/catalog/buildAction.ts';
import type { NextBuildAttempt } from '../tasks/buildAttempt.ts';
import { type ActualBuildQueue, isActualEntrySlotPairingProven } from '../village/actualBuildQueue.ts';
import type { ReconciledBuildState } from '../village/reconciledBuildState.ts';
import { BUILD_EXACT_EXECUTOR_CODE as CODE } from './executorCodes.ts';
import { type ExecutorRefusal, refusal } from './executorResult.ts';

/** Null when the slot holds what the attempt starts from. */
export function refuseSlotForAttempt(
  { slots }: Pick<ReconciledBuildState, 'slots'>,
  { type, slotId, buildingKey, currentLevel }: NextBuildAttempt,
): ExecutorRefusal | null {
  const slot = slots.find((each) => each.slotId === slotId);
  if (!slot) return refusal(CODE.SLOT_NOT_FOUND, { slotId });
  // A new building needs only an empty slot; the building key and level are compared for upgrades
  // alone.
  if (type === BUILD_ACTION_TYPE.CONSTRUCT_BUILDING) {
    return slot.empty ? null : refusal(CODE.SLOT_OCCUPIED, { slotId, observedBuildingKey: slot.buildingKey });
  }
  if (slot.empty) return refusal(CODE.SLOT_EMPTY_FOR_UPGRADE, { slotId });
  if (slot.buildingKey !== buildingKey) {
    return refusal(CODE.BUILDING_KEY_MISMATCH, { expected: buildingKey, observed: slot.buildingKey });
  }
  // The comparison is exact in both directions, so a building that has already risen above the
  // planned level is refused as well.
  if (slot.observedLevel === currentLevel) return null;
  return refusal(CODE.OBSERVED_LEVEL_MISMATCH, { expected: currentLevel, observed: slot.observedLevel });
}

/** Null when the game has queued on the slot exactly what the attempt expects: nothing, or the levels below it. */
export function refuseSlotQueueForAttempt(
  { entries }: ActualBuildQueue,
  { slotId, currentLevel, queuedTargetLevel }: NextBuildAttempt,
): ExecutorRefusal | null {
  // Entries that were not matched to a slot do not count here, even if they carry this slot's id.
  const onSlot = entries.filter((entry) => entry.matched && entry.slotId === slotId);
  if (queuedTargetLevel === undefined) {
    const [first] = onSlot;
    if (!first) return null;
    // The position is reported only when the pairing of entry and slot is proven; the refusal
    // itself does not depend on it.
    const queuePosition = isActualEntrySlotPairingProven(first) ? first.queuePosition : null;
    return refusal(CODE.PENDING_CONSTRUCTION_AT_SLOT, { slotId, queuePosition });
  }
  // Sorted as numbers, since the default sort compares text and would put 10 before 9.
  const levels = onSlot.map(({ targetLevel }) => targetLevel).sort((one, other) => Number(one) - Number(other));
  // With current level 3 and queued target 5, exactly two entries are needed, at levels 4 and 5. A
  // pair of 4 and 4 fails at the second place. The length has to be compared too, because `every`
  // accepts an empty list.
  const isExpectedChain =
    levels.length === queuedTargetLevel - currentLevel &&
    levels.every((level, place) => level === currentLevel + 1 + place);
  if (isExpectedChain) return null;
  return refusal(CODE.PENDING_CONSTRUCTION_AT_SLOT, {
    slotId,
    reason: 'queued-level-changed',
    expectedQueuedTargetLevel: queuedTargetLevel,
    observedQueuedLevels: levels,
  });
}
