/*
 * Finds the prerequisites of a new building that only levels still in the game's queue fulfil, and
 * describes the wait for them. Each requirement is compared with the observed level and with the
 * projected one, and counts only if it lies above the first and not above the second. The first
 * such requirement fills the top of the result, which also lists them all with the slots they
 * depend on.
 */
import { type BuildingPrerequisite, getBuildingCatalogEntryByKey } from '../../../../game/catalog/buildingCatalog.ts';
import type { SingleSlotBuildAction } from '../../../../game/catalog/concreteBuildAction.ts';
import { isActualEntrySlotPairingProven } from '../../village/actualBuildQueue.ts';
import { getObservedBuildingLevel, toAvailabilityVillageState } from '../../village/availabilityVillageState.ts';
import { holds } from '../../village/projectedVillageState.ts';
import { entriesOnSlots, type ProjectedRead } from './judgements.ts';
import type { PrerequisiteUnderConstruction, PrerequisiteWait } from './revalidationResult.ts';

/**
 * Sorts entries without a known queue position behind all the others.
 */
const LAST_POSITION = Number.MAX_SAFE_INTEGER;

/** The planner counts queued levels as built; the game offers a new building only once they are finished. */
export function findPrerequisiteWait(
  { buildingKey, slotId }: SingleSlotBuildAction,
  read: ProjectedRead,
): PrerequisiteWait | null {
  const unfinished = requirementsOf(buildingKey).flatMap((requirement) => describeUnfinished(requirement, read) ?? []);
  const [first] = unfinished;
  if (!first) return null;
  return {
    targetBuildingKey: buildingKey,
    targetSlotId: slotId,
    ...first,
    pendingSlotIds: [...new Set(unfinished.flatMap(({ pendingSlotIds }) => pendingSlotIds))],
    prerequisitesUnderConstruction: unfinished,
  };
}

/** A further instance also needs the level that one of the standing ones must have. */
function requirementsOf(buildingKey: string): readonly BuildingPrerequisite[] {
  const entry = getBuildingCatalogEntryByKey(buildingKey);
  const { prerequisites = [], additionalInstancesAllowedAfterLevel: level } = entry ?? {};
  // For a second cranny this adds the cranny itself at level 10.
  return level === undefined ? prerequisites : [...prerequisites, { buildingKey, level }];
}

function describeUnfinished(
  { buildingKey, level: requiredLevel }: BuildingPrerequisite,
  read: ProjectedRead,
): PrerequisiteUnderConstruction | null {
  const observedLevel = getObservedBuildingLevel(read.reconciled, buildingKey);
  const projectedLevel = getObservedBuildingLevel(toAvailabilityVillageState(read.projected), buildingKey);
  if (observedLevel === null || projectedLevel === null) return null;
  // Neither a finished requirement nor one that the queue will not reach is a wait. Level 3
  // required, 2 observed and 3 projected is one.
  if (observedLevel >= requiredLevel || projectedLevel < requiredLevel) return null;

  const slotIds = read.projected.slots.filter((slot) => holds(slot, buildingKey)).map(({ slotId }) => slotId);
  const pending = entriesOnSlots(read, slotIds).sort(
    (a, b) => (a.queuePosition ?? LAST_POSITION) - (b.queuePosition ?? LAST_POSITION),
  );
  // The wait ends with the entry that reaches the required level, not with the first in the queue:
  // if 10 is needed and 9 and 10 are queued, the one for 10 counts. If no entry is known to reach
  // it, all pending ones stand in.
  const reaching = pending.filter(({ targetLevel }) => targetLevel !== null && targetLevel >= requiredLevel);
  const deadlineEntries = reaching.length > 0 ? reaching : pending;
  const [completing] = deadlineEntries;
  return {
    buildingKey,
    requiredLevel,
    observedLevel,
    projectedLevel,
    pendingEntry: completing
      ? {
          slotId: isActualEntrySlotPairingProven(completing) ? completing.slotId : null,
          queuePosition: completing.queuePosition,
          remainingSeconds: completing.remainingSeconds,
          inGameTargetLevel: completing.targetLevel,
        }
      : null,
    pendingSlotIds: [...new Set(deadlineEntries.map(({ slotId }) => slotId))],
  };
}
