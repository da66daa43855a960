/*
 * Turns one request for a slot, a construction or a group of fields into its resolved description
 * and a single template step, or into a refusal. The shape of the request picks the path. Slot
 * upgrades and constructions both end in raise, which compares the target with the levels and
 * counts the upgrades, while groups do their own count over the fields. Requests must have passed
 * the reader first, since their form is not checked again here.
 */
import { SLOT_PREFERENCE_MODE } from '../../../game/catalog/buildAction.ts';
import { catalogLookup } from '../../../game/catalog/catalogLookup.ts';
import { isCitySlotId, isResourceFieldSlotId, isSpecialSlotBuildingKey } from '../../../game/catalog/slotDomain.ts';
import { BUILD_TEMPLATE_STEP_TYPE, type BuildingStep, type ResourceGroupStep } from '../templates/buildTemplate.ts';
import { DIRECT_BUILD_REQUEST_ERROR as CODE, type DirectBuildRefusal, refusal } from './directBuildError.ts';
import {
  type DirectDraftItem,
  DIRECT_BUILD_REQUEST_KIND as KIND,
  type ResolvedDirectBuildRequest,
} from './directBuildRequest.ts';
import { type DirectVillage, maxLevelIn, refuseUnclearSlotWork } from './directVillage.ts';
import { describeFieldGroup } from './fieldGroup.ts';
import { findReadSlot, judgeSlotUpgrade, refuseConstructionSite, type SlotGrowth } from './slotGrowth.ts';

/** A request for one slot or one group of fields, and the one step that plans it. */
export type ResolvedItem = {
  readonly resolved: ResolvedDirectBuildRequest;
  readonly step: BuildingStep | ResourceGroupStep;
};

/**
 * The two sides are told apart by the presence of a code, so a resolved item must never get a
 * field of that name.
 */
type Outcome = ResolvedItem | DirectBuildRefusal;
type Construction = Extract<DirectDraftItem, { buildingKey: string }>;
type GroupUpgrade = Extract<DirectDraftItem, { group: unknown }>;
/**
 * Whatever has neither a building key nor a group: the upgrades of one city building or one field.
 */
type SlotUpgrade = Exclude<DirectDraftItem, Construction | GroupUpgrade>;

/** For what concerns no single slot. */
export const NO_SUBJECT = {
  slotId: null,
  buildingKey: null,
  group: null,
  currentLevel: null,
  targetLevel: null,
  queuedTopLevel: null,
} as const;

/** A group whose fields have the level already is resolved too, with no upgrades. */
export function resolveItem(place: DirectVillage, request: DirectDraftItem, stepId: string): Outcome {
  if ('group' in request) return resolveGroupUpgrade(place, request, stepId);
  if ('buildingKey' in request) return resolveConstruction(place, request, stepId);
  return resolveSlotUpgrade(place, request, stepId);
}

/**
 * Copies only the fields it names, so callers may pass wider objects, as raise and the upgrade of
 * the whole village do. The fixed preference ties the step to this very slot.
 */
export function slotStep(id: string, work: { slotId: number; buildingKey: string; targetLevel: number }): BuildingStep {
  const { slotId, buildingKey, targetLevel } = work;
  const slotPreference = { mode: SLOT_PREFERENCE_MODE.FIXED, slotId };
  return { id, type: BUILD_TEMPLATE_STEP_TYPE.BUILDING, buildingKey, slotPreference, targetLevel };
}

function resolveSlotUpgrade(place: DirectVillage, request: SlotUpgrade, stepId: string): Outcome {
  const { kind, slotId } = request;
  const isField = kind.startsWith('resource-field-');
  // A field request for a city slot gets a code of its own; another slot number that does not fit
  // the kind is simply invalid. Slot 19 is no resource field, while a building upgrade on slot 1
  // has a wrong slot number.
  if (isField && isCitySlotId(slotId)) return refusal(CODE.SLOT_NOT_RESOURCE_FIELD, { slotId });
  if (!(isField ? isResourceFieldSlotId : isCitySlotId)(slotId)) return refusal(CODE.SLOT_ID_INVALID, { slotId });
  const slot = findReadSlot(place, slotId);
  if (!slot) return refusal(CODE.SLOT_NOT_OBSERVED, { slotId });
  // Doubt about the queue goes before the judgement of the levels, as the levels cannot be relied
  // on until it is settled.
  const growth = refuseUnclearSlotWork(place, slotId, slot.buildingKey) ?? judgeSlotUpgrade(place, slot);
  if ('code' in growth) return growth;
  return raise(stepId, isField ? 'resource-field' : 'existing-building', growth, targetOf(request, growth));
}

/**
 * A single level counts from the top of the game's queue, not from what stands now: level 5 with 6
 * queued gives 7.
 */
function targetOf(request: SlotUpgrade, { queuedTopLevel, maxLevel }: SlotGrowth): number {
  if ('targetLevel' in request) return request.targetLevel;
  return request.kind.endsWith('-to-max') ? maxLevel : queuedTopLevel + 1;
}

/** Whether the village may have the building is the planner's question: it adds what must stand first. */
function resolveConstruction(place: DirectVillage, request: Construction, stepId: string): Outcome {
  const { slotId, buildingKey } = request;
  // The site is judged before the building, so a wrong slot is reported even when the key is
  // unknown too.
  const siteFault = refuseConstructionSite(place, slotId);
  if (siteFault) return siteFault;
  const subject = { slotId, buildingKey };
  const entry = catalogLookup(place.catalog)(buildingKey);
  if (!entry) return refusal(CODE.BUILDING_KEY_UNKNOWN, subject);
  if (entry.isResourceField) return refusal(CODE.BUILDING_KEY_IS_RESOURCE_FIELD, subject);
  if (isSpecialSlotBuildingKey(buildingKey)) return refusal(CODE.BUILDING_KEY_SPECIAL_SLOT_ONLY, subject);
  const maxLevel = maxLevelIn(place, entry);
  if (maxLevel === null) return refusal(CODE.MAX_LEVEL_UNVERIFIED, subject);
  // Only the plain construction carries a level; the other kind goes up to the highest level known
  // for this village.
  const targetLevel = request.kind === KIND.BUILDING_CONSTRUCT ? request.targetLevel : maxLevel;
  // Nothing stands or is queued on an empty slot, so the upgrade count equals the target: level 3
  // takes 3 upgrades.
  const growth = { ...subject, currentLevel: 0, queuedTopLevel: 0, maxLevel };
  return refuseUnclearSlotWork(place, slotId, buildingKey) ?? raise(stepId, 'new-construction', growth, targetLevel);
}

function raise(
  stepId: string,
  mode: ResolvedDirectBuildRequest['mode'],
  growth: SlotGrowth,
  targetLevel: number,
): Outcome {
  const { slotId, buildingKey, currentLevel, queuedTopLevel, maxLevel } = growth;
  const work = { slotId, buildingKey, currentLevel, targetLevel };
  // The current level is compared before the queued one, so that the refusal names the nearer
  // cause. At level 5 with 6 queued, a target of 5 is not above current and a target of 6 is not
  // above queued.
  if (targetLevel <= currentLevel) return refusal(CODE.TARGET_LEVEL_NOT_ABOVE_CURRENT, work);
  if (targetLevel <= queuedTopLevel) {
    return refusal(CODE.TARGET_LEVEL_NOT_ABOVE_QUEUED, { ...work, inGameTargetLevel: queuedTopLevel });
  }
  if (targetLevel > maxLevel) return refusal(CODE.TARGET_LEVEL_EXCEEDS_MAX, { ...work, maxLevel });
  // Levels already in the game's queue are not counted again: from a queued 6 to 20 makes 14.
  const physicalUpgradeCount = targetLevel - queuedTopLevel;
  return {
    resolved: { mode, ...work, group: null, queuedTopLevel, physicalUpgradeCount },
    step: slotStep(stepId, work),
  };
}

function resolveGroupUpgrade(place: DirectVillage, request: GroupUpgrade, stepId: string): Outcome {
  const { group, targetLevel, finishWithGold } = request;
  const { fields, lowestLevel, maxLevel, unclearQueue } = describeFieldGroup(place, group);
  if (unclearQueue) return unclearQueue;
  // These three checks keep the order no fields, unknown level, unknown limit, because a group
  // without fields has null levels as well.
  if (fields.length === 0) return refusal(CODE.RESOURCE_GROUP_NO_FIELDS, { group });
  if (lowestLevel === null) return refusal(CODE.SLOT_LEVEL_UNKNOWN, { group });
  if (maxLevel === null) return refusal(CODE.MAX_LEVEL_UNVERIFIED, { group });
  if (targetLevel > maxLevel) return refusal(CODE.TARGET_LEVEL_EXCEEDS_MAX, { group, targetLevel, maxLevel });
  // Each field counts from the higher of its observed and queued level, and one beyond the target
  // counts as zero instead of lowering the sum. With target 3, fields at 1, at 2 with 3 queued,
  // and at 4 need 2 + 0 + 0 = 2.
  const physicalUpgradeCount = fields
    .map(({ observedLevel, inGameTargetLevel }) => targetLevel - Math.max(observedLevel ?? 0, inGameTargetLevel ?? 0))
    .reduce((sum, missing) => sum + Math.max(0, missing), 0);
  const type = BUILD_TEMPLATE_STEP_TYPE.RESOURCE_GROUP;
  // The group's current level is that of its lowest field. The gold mark is left out of the step
  // unless it was asked for.
  return {
    resolved: {
      mode: 'resource-group',
      ...NO_SUBJECT,
      group,
      currentLevel: lowestLevel,
      targetLevel,
      physicalUpgradeCount,
    },
    step: { id: stepId, type, group, targetLevel, ...(finishWithGold && { finishWithGold }) },
  };
}
