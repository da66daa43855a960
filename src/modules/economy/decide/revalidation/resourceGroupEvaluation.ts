/*
 * Judges a task that raises a recorded set of resource fields to one level, by choosing a single
 * field and planning its next level. All recorded slots must first hold a field of the group with
 * a known level. Fields with an entry in the game's queue are then set apart, and the choice falls
 * among the free ones alone. Only if none of those can be chosen does the group wait for a pending
 * field.
 */
import { buildDefaults } from '../../../../config/build.ts';
import {
  BUILD_ACTION_TYPE,
  RESOURCE_GROUP,
  resolveResourceGroupBuildingKeys,
} from '../../../../game/catalog/buildAction.ts';
import type { ResourceGroupBuildAction } from '../../../../game/catalog/concreteBuildAction.ts';
import {
  selectNextEvenResourceFieldUpgrade,
  selectNextResourceFieldUpgrade,
  type TypedFieldLevel,
} from '../../../../game/catalog/resourceGroupFieldPolicy.ts';
import { findSlot, holds } from '../../village/projectedVillageState.ts';
import {
  blocked,
  checkResources,
  entriesOnSlots,
  invalid,
  judgeUnplanned,
  type ProjectedRead,
  planOneLevel,
  readEntryTiming,
  satisfied,
  waiting,
} from './judgements.ts';
import {
  BUILD_EXECUTION_REVALIDATION_CODE as CODE,
  type Judgement,
  type RevalidationEvidence,
} from './revalidationResult.ts';

/** The recorded fields of a group: a field under construction only waits for itself, its free siblings go on. */
type GroupWork = ResourceGroupBuildAction & {
  /**
   * Levels in both lists are completed ones, and each recorded field is in exactly one of the two.
   */
  free: readonly TypedFieldLevel[];
  pending: readonly TypedFieldLevel[];
  evidence: RevalidationEvidence;
};

/** Chooses one of the fields that the task recorded, and never any other. */
export function evaluateResourceGroup(action: ResourceGroupBuildAction, read: ProjectedRead): Judgement {
  const { group, targetLevel, affectedSlotIds } = action;
  if (affectedSlotIds.length === 0) return invalid({ code: CODE.RESOURCE_GROUP_SCOPE_EMPTY, details: { group } });

  // A group that resolves to no keys ends as a mismatch of all its slots, as does a slot that the
  // read does not hold.
  const keys = resolveResourceGroupBuildingKeys(group) ?? [];
  const recorded = affectedSlotIds.map((slotId) => {
    const slot = findSlot(read.projected, slotId);
    const buildingKey = slot && keys.find((key) => holds(slot, key));
    return { slotId, buildingKey, currentLevel: slot?.observed.observedLevel ?? null };
  });
  const mismatchedSlotIds = recorded.filter(({ buildingKey }) => !buildingKey).map(({ slotId }) => slotId);
  if (mismatchedSlotIds.length > 0) {
    return blocked(
      { code: CODE.RESOURCE_FIELD_IDENTITY_MISMATCH, details: { group, mismatchedSlotIds } },
      { checkedGroup: group, originalSlotIds: affectedSlotIds },
    );
  }
  // The filter tests the level alone. Its type also promises a building key, which holds only
  // because the mismatch check above has already returned.
  const fields = recorded.filter((field): field is TypedFieldLevel => field.currentLevel !== null);
  if (fields.length < recorded.length) {
    return invalid({ code: CODE.OBSERVATION_INCOMPLETE, details: { group, reason: 'unknown-field-level' } });
  }

  const evidence = { checkedGroup: group, checkedSlotIds: affectedSlotIds };
  // Queued levels do not count, so a field at 2 with 3 in the queue keeps a group with target 3
  // open.
  if (fields.every(({ currentLevel }) => currentLevel >= targetLevel)) return satisfied(evidence);
  const pending = fields.filter(({ slotId }) => entriesOnSlots(read, [slotId]).length > 0);
  const work = { ...action, pending, free: fields.filter((field) => !pending.includes(field)), evidence };
  // Only null leads on to the wait. A chosen field that lacks resources returns its blocked
  // verdict, even while a sibling is under construction.
  return judgeChosenField(work, read) ?? waitForPendingField(work, read);
}

/** Only the chosen field is planned: what else stands in the village is no task of this group. */
function judgeChosenField(work: GroupWork, read: ProjectedRead): Judgement | null {
  const choice = work.group === RESOURCE_GROUP.ALL ? chooseEvenly(work, read) : chooseOfOneType(work);
  if (!choice) return null;
  // For a single type `rule` is empty; for all types it holds the selection rule and the net crop,
  // which the evidence keeps to explain the choice.
  const { level, ...rule } = choice;
  const { slotId, buildingKey, attemptedTargetLevel } = level;
  const evidence = { ...work.evidence, chosenSlotId: slotId, attemptedTargetLevel, ...rule };
  const type = BUILD_ACTION_TYPE.UPGRADE_RESOURCE_FIELD_TO_LEVEL;
  // Planned as an upgrade of one exact field, while the attempt below keeps the type of the group
  // action.
  const step = planOneLevel({ type, slotId, buildingKey, targetLevel: attemptedTargetLevel }, read);
  if (step.status !== 'planned') return judgeUnplanned(step, evidence);
  const { transitions, warnings } = step;
  return checkResources(read, { transitions, warnings, evidence, attempt: { type: work.type, ...level } });
}

function chooseOfOneType({ free, targetLevel }: GroupWork) {
  const choice = selectNextResourceFieldUpgrade({ fields: free, targetLevel });
  // Ties the chosen slot back to its free field for key and level; no match gives undefined, which
  // the caller takes as no choice.
  const field = free.find(({ slotId }) => slotId === choice?.slotId);
  return choice && field && { level: { ...field, attemptedTargetLevel: choice.attemptedTargetLevel } };
}

function chooseEvenly({ free, targetLevel }: GroupWork, { netCrop, observation }: ProjectedRead) {
  const choice = selectNextEvenResourceFieldUpgrade({
    fields: free,
    targetLevel,
    netCrop,
    lowNetCropFloorPerHour: buildDefaults().evenFieldsLowNetCropFloorPerHour,
    stock: observation.resources,
  });
  if (!choice) return null;
  const { rule: selectionRule, ...level } = choice;
  return { level, selectionRule, netCrop };
}

function waitForPendingField({ group, targetLevel, pending, evidence }: GroupWork, read: ProjectedRead): Judgement {
  // Fields at the target that are still being built count only if no other is pending. With target
  // 3, a field going from 3 to 4 is passed over for one going from 2 to 3.
  const unfinished = pending.filter(({ currentLevel }) => currentLevel < targetLevel);
  const slotIds = (unfinished.length > 0 ? unfinished : pending).map(({ slotId }) => slotId);
  // The first in the order of the queue, which need not be the first recorded field.
  const [entry] = entriesOnSlots(read, slotIds);
  if (!entry)
    return invalid({ code: CODE.OBSERVATION_INCOMPLETE, details: { group, reason: 'next-field-unresolved' } });
  const details = { slotId: entry.slotId, ...readEntryTiming(entry), inGameTargetLevel: entry.targetLevel };
  return waiting({ code: CODE.PENDING_CONSTRUCTION_AT_SLOT, details }, evidence);
}
