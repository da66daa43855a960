/*
 * Builds the model of what can be asked for on each field, city slot and group of fields in a
 * village. Levels, limits and costs are gathered first, and then verdictOf settles whether the
 * slot or group is actionable and, if not, for what reason. The checks are those that the
 * resolution of requests uses too, which keeps the offered actions in line with what is accepted
 * later. Faults end up as reason codes on the cards and do not stop the rest of the model.
 */
import type { ResourceGroup } from '../../../game/catalog/buildAction.ts';
import type { BuildingCatalogEntry } from '../../../game/catalog/buildingCatalog.ts';
import { catalogLookup } from '../../../game/catalog/catalogLookup.ts';
import { isCitySlotId, isResourceFieldSlotId } from '../../../game/catalog/slotDomain.ts';
import { resolveUnclearQueueScopeOfState, summarizeUnclearQueueEntries } from '../village/buildUnclearQueueEntries.ts';
import type { ReconciledSlot } from '../village/reconciledBuildState.ts';
import { DIRECT_BUILD_REQUEST_ERROR as CODE, type DirectBuildRefusal } from './directBuildError.ts';
import {
  type DirectVillage,
  maxLevelIn,
  refuseIncompleteObservation,
  refuseUnclearSlotWork,
  slotsOf,
  type UnclearQueueRefusal,
} from './directVillage.ts';
import { describeFieldGroup, type FieldGroup } from './fieldGroup.ts';
import { isSpecialSlot, judgeSlotUpgrade, refuseConstructionSite } from './slotGrowth.ts';
import {
  DIRECT_SLOT_ACTION as ACTION,
  type DirectCityCard,
  type DirectResourceGroup,
  type DirectSlotActionModel,
  type LevelCost,
  type SlotCardFacts,
  type Verdict,
} from './slotPanelTypes.ts';

/**
 * The groups appear in the model in this order.
 */
const GROUPS: readonly ResourceGroup[] = ['all', 'wood', 'clay', 'iron', 'crop'];
const BUILD_ACTIONS = [ACTION.BUILD, ACTION.BUILD_MAX];
const UPGRADE_ACTIONS = [ACTION.UPGRADE_ONE_LEVEL, ACTION.UPGRADE_TO_LEVEL, ACTION.UPGRADE_TO_MAX];

/** What can be asked for on every slot, and why not; it plans nothing. */
export function getDirectBuildSlotActionModel(place: DirectVillage): DirectSlotActionModel {
  const { complete, villageWide, entries } = resolveUnclearQueueScopeOfState(place.reconciledState);
  const slots = slotsOf(place);
  // The queue counts as unclear for the whole village only if there is at least one unclear entry.
  // A slot that is neither a field nor a city slot appears in no list.
  return {
    observationComplete: complete,
    observationWarnings: place.reconciledState?.warnings ?? [],
    unclearQueueVillageWide: villageWide && entries.length > 0,
    unclearQueueEntries: summarizeUnclearQueueEntries(entries),
    resourceFields: slots
      .filter(({ slotId }) => isResourceFieldSlotId(slotId))
      .map((slot) => ({ ...describeSlot(place, slot), region: 'resource-field' })),
    resourceGroups: GROUPS.map((group) => describeGroup(place, group)),
    cityBuildings: slots.filter(({ slotId }) => isCitySlotId(slotId)).map((slot) => describeCitySlot(place, slot)),
  };
}

/**
 * Null when the building is unknown or has no row for that level, as happens beyond its last one.
 */
export function costOfLevel(entry: BuildingCatalogEntry | null, level: number): LevelCost | null {
  const row = entry?.levels?.find((row) => row.level === level);
  if (!row) return null;
  const { wood, clay, iron, crop, buildTimeSeconds1x } = row;
  return { level, wood, clay, iron, crop, buildTimeSeconds1x };
}

function describeCitySlot(place: DirectVillage, slot: ReconciledSlot): DirectCityCard {
  const special = isSpecialSlot(slot);
  return {
    ...describeSlot(place, slot),
    empty: slot.empty,
    special,
    region: special ? 'special-slot' : 'ordinary-slot',
  };
}

function describeSlot(place: DirectVillage, slot: ReconciledSlot): SlotCardFacts {
  const { slotId, gid, empty, inGameTargetLevel } = slot;
  // An empty slot is treated as having no building, whatever key the state holds for it.
  const buildingKey = empty ? null : slot.buildingKey;
  const entry = buildingKey ? catalogLookup(place.catalog)(buildingKey) : null;
  // The two judges answer differently: a construction site yields a refusal or null, an upgrade
  // yields a refusal or its growth. The next two lines sort that out, so an empty slot never has a
  // growth.
  const judged = empty ? refuseConstructionSite(place, slotId) : judgeSlotUpgrade(place, slot);
  const growth = judged && !('code' in judged) ? judged : null;
  const fault = judged && 'code' in judged ? judged.code : null;
  const verdict = verdictOf(place, refuseUnclearSlotWork(place, slotId, buildingKey), fault);
  const offered = empty ? BUILD_ACTIONS : UPGRADE_ACTIONS;
  // The next cost starts from the top of the game's queue: at level 5 with 6 queued it is that of
  // level 7. It is null for an empty slot or a refused upgrade. A card without a favourable
  // verdict offers no actions, but still shows its levels.
  return {
    slotId,
    buildingKey,
    gid,
    currentLevel: empty ? 0 : slot.observedLevel,
    inGameTargetLevel,
    maxLevel: maxLevelIn(place, entry),
    nextLevelCost: growth && costOfLevel(entry, growth.queuedTopLevel + 1),
    actions: verdict.actionable ? offered : [],
    ...verdict,
  };
}

function describeGroup(place: DirectVillage, group: ResourceGroup): DirectResourceGroup {
  const described = describeFieldGroup(place, group);
  // What remains in levels is the lowest, highest and maximum level, which go onto the card as
  // they are.
  const { fields, unclearQueue, ...levels } = described;
  return {
    group,
    fieldCount: fields.length,
    fieldSlotIds: fields.map(({ slotId }) => slotId),
    ...levels,
    ...verdictOf(place, unclearQueue, findGroupFault(described)),
  };
}

/**
 * The lowest field decides, since a group has work left as long as one field can rise. With a
 * maximum of 10, fields at 9 and 10 have no fault, while all at 10 are finished. The null checks
 * must come before that comparison.
 */
function findGroupFault({ fields, lowestLevel, maxLevel }: FieldGroup): DirectBuildRefusal['code'] | null {
  if (fields.length === 0) return CODE.RESOURCE_GROUP_NO_FIELDS;
  if (lowestLevel === null) return CODE.SLOT_LEVEL_UNKNOWN;
  if (maxLevel === null) return CODE.MAX_LEVEL_UNVERIFIED;
  return lowestLevel >= maxLevel ? CODE.ALREADY_AT_MAX_LEVEL : null;
}

/** A doubtful read goes before whatever it seems to show. */
function verdictOf(
  place: DirectVillage,
  unclearQueue: UnclearQueueRefusal | null,
  fault: DirectBuildRefusal['code'] | null,
): Verdict {
  // The order is incomplete observation, unclear queue, then the slot's or group's own fault. A
  // field at its highest level is therefore still reported as unclear while the queue is in doubt.
  if (refuseIncompleteObservation(place)) return { actionable: false, reasonCode: CODE.OBSERVATION_INCOMPLETE };
  if (!unclearQueue) return { actionable: fault === null, reasonCode: fault };
  const { code, details } = unclearQueue;
  // Only this verdict carries the queue entries that caused it.
  return { actionable: false, reasonCode: code, unclearQueueEntries: details.unclearQueueEntries };
}
