/*
 * Gathers what a display needs to know about one task: its slots, current levels, next upgrade,
 * remaining levels and steps. The levels are read from the village first, and the catalog's policy
 * functions then derive the rest from them. If one level is unknown, the calculations run on an
 * empty field list and `currentUnknown` says so. Presenting a task also takes entries out of the
 * village's unclaimed set through `presentSteps`, so tasks should be presented once each, in the
 * order in which they may claim.
 */
import { RESOURCE_FIELD_BUILDING_KEYS, RESOURCE_GROUP } from '../../../game/catalog/buildAction.ts';
import {
  computeResourceGroupAggregateTransitions,
  countRemainingResourceFieldUpgrades,
  type FieldLevel,
  resolveLowestResourceFieldLevel,
  selectNextEvenResourceFieldUpgrade,
  selectNextResourceFieldUpgrade,
} from '../../../game/catalog/resourceGroupFieldPolicy.ts';
import { oneOf } from '../../../utils/readers.ts';
import { findSingleInstanceRetargetSlot } from '../village/buildSingleInstanceSatisfaction.ts';
import { resolveActionReservedSlotIds, resolveReservedBuildingKey } from '../village/buildSlotReservation.ts';
import type { BotBuildTask } from './botBuildTask.ts';
import type { QueueTaskGroup } from './queuePresentationTypes.ts';
import { findVillageSlot, type PresentedVillage, presentSteps } from './queueSteps.ts';

/**
 * An empty `fields` can mean unknown levels as well as a group without slots.
 */
type Target = { fields: readonly FieldLevel[]; targetLevel: number };
type NextUpgrade = QueueTaskGroup['nextFieldUpgrade'];

const asFieldKey = oneOf(RESOURCE_FIELD_BUILDING_KEYS);

/** One task with the levels that lie between the village and its target. A building counts as a group of one field. */
export function presentTask(task: BotBuildTask, village: PresentedVillage): QueueTaskGroup {
  const { action, source } = task;
  const { targetLevel } = action;
  const isResourceGroup = 'group' in action;
  const group = isResourceGroup ? action.group : null;
  // A single building may have to be followed to another slot than the action names; the action's
  // own slot is the fallback. `groupKey` keeps using the action's slot, so it can differ from
  // `slotId`.
  const slotIds = isResourceGroup
    ? action.affectedSlotIds
    : [findSingleInstanceRetargetSlot(action, village.slots)?.slotId ?? action.slotId];
  const slotId = isResourceGroup ? null : (slotIds[0] ?? null);
  const buildingKey = resolveReservedBuildingKey(action);
  // Worked out from the action alone, so the reserved slots do not follow a retargeted building.
  const reservation = resolveActionReservedSlotIds(action);

  const known = readFields(slotIds, buildingKey, village);
  // The policy functions need a list, so unknown becomes empty here. `known` itself stays null for
  // `currentUnknown` and `remainingUpgradeCount`, which must not report zero for a village that
  // was not fully read.
  const target = { fields: known ?? [], targetLevel };
  const lowestLevel = resolveLowestResourceFieldLevel(target);
  const rows = computeResourceGroupAggregateTransitions(target);
  return {
    groupKey: isResourceGroup ? `group:${action.group}` : `slot:${action.slotId}`,
    taskId: task.id,
    buildingKey,
    group,
    slotId,
    reservedSlotIds: reservation.slotIds,
    slotResolved: reservation.resolved,
    lifecycleStatus: task.lifecycle.status,
    sourceKind: source?.kind ?? null,
    sourceTemplateId: source?.templateId ?? null,
    isResourceGroup,
    fieldCount: slotIds.length,
    fields: target.fields,
    targetLevel,
    currentLevel: lowestLevel,
    lowestLevel,
    currentUnknown: known === null,
    nextFieldUpgrade: group === RESOURCE_GROUP.ALL ? nextOfAllFields(target, village) : nextOfOneType(target, village),
    remainingUpgradeCount: known && countRemaining(target, village),
    steps: presentSteps(task, { buildingKey, group, slotId }, rows, village),
  };
}

/** Null as soon as one level is unknown. Where another building stands, this one has none yet. */
function readFields(
  slotIds: readonly number[],
  buildingKey: string | null,
  village: PresentedVillage,
): FieldLevel[] | null {
  const fields = slotIds.flatMap((slotId) => {
    const slot = findVillageSlot(village, slotId);
    // Without a `buildingKey` no slot counts as occupied by another building, so each field keeps
    // its own level.
    const isOther = buildingKey && slot?.buildingKey && slot.buildingKey !== buildingKey;
    // For barracks planned where a cranny of level 5 stands, the level is 0, not 5. An empty slot
    // is 0 too, while a slot that is missing or has no observed level gives null.
    const currentLevel = slot?.empty || isOther ? 0 : (slot?.observedLevel ?? null);
    return currentLevel === null ? [] : { slotId, currentLevel };
  });
  // Unknown levels were dropped above, so a shorter list means that at least one is missing.
  return fields.length === slotIds.length ? fields : null;
}

/** Levels in the game's queue count as done. */
function countRemaining({ fields, targetLevel }: Target, village: PresentedVillage): number {
  // A field at level 4 with a queued target of 6 is passed on as level 6. Taking the larger value
  // keeps an older, lower queue target from pulling the observed level down.
  const withQueued = fields.map(({ slotId, currentLevel }) => ({
    slotId,
    currentLevel: Math.max(currentLevel, findVillageSlot(village, slotId)?.inGameTargetLevel ?? 0),
  }));
  return countRemainingResourceFieldUpgrades({ fields: withQueued, targetLevel });
}

/**
 * Unlike the choice among all fields, this one still names a field when the game's queue is
 * unknown; then no field is filtered out.
 */
function nextOfOneType({ fields, targetLevel }: Target, village: PresentedVillage): NextUpgrade {
  return selectNextResourceFieldUpgrade({ fields: freeFields(fields, village), targetLevel });
}

/** Between field types at the same level the stock decides, which is not known here: then nothing is foretold. */
function nextOfAllFields({ fields, targetLevel }: Target, village: PresentedVillage): NextUpgrade {
  if (village.queuedSlotIds === null) return null;
  const free = freeFields(fields, village);
  // Fields whose type cannot be told are dropped. The length check below then refuses a choice,
  // because a dropped field might have been the next one.
  const typed = free.flatMap((field) => {
    const buildingKey = asFieldKey(findVillageSlot(village, field.slotId)?.buildingKey);
    return buildingKey ? { ...field, buildingKey } : [];
  });
  const choice = typed.length === free.length && selectNextEvenResourceFieldUpgrade({ fields: typed, targetLevel });
  if (!choice) return null;
  const { slotId, currentLevel, attemptedTargetLevel, buildingKey } = choice;
  // A woodcutter and a clay pit both at level 3 are a tie, so null is returned. Two woodcutters at
  // 3 beside a clay pit at 4 are not, because the type is settled.
  const isTied = typed.some((field) => field.currentLevel === currentLevel && field.buildingKey !== buildingKey);
  return isTied ? null : { slotId, currentLevel, attemptedTargetLevel, buildingKey };
}

function freeFields(fields: readonly FieldLevel[], { queuedSlotIds }: PresentedVillage): FieldLevel[] {
  // With `queuedSlotIds` null the optional call gives undefined, so every field is kept.
  return fields.filter(({ slotId }) => !queuedSlotIds?.includes(slotId));
}
