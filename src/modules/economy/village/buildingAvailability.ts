/*
 * Judges whether a new instance of a catalog building can go up in a village, and collects every
 * objection as a blocker. The core evaluator runs a row of independent rules over the entry, the
 * village state and the context, then derives one status from the blockers they return. The rules
 * distinguish what is known to be false from what was not observed, and report the latter as
 * unknown-context blockers. Two wrappers prepare the village state from a reconciled or a
 * projected one, and a third function applies the reconciled wrapper to the whole catalog for many
 * villages. Nothing is stored between calls.
 */
import {
  type AvailabilityBlocker,
  BLOCKER_CODE,
  type UnknownContextBlocker,
} from '../../../game/catalog/availabilityBlocker.ts';
import { type BuildingCatalogEntry, getBuildingCatalog } from '../../../game/catalog/buildingCatalog.ts';
import { normalizeTribe } from '../../../game/catalog/catalogTribe.ts';
import { isSpecialSlotBuildingKey } from '../../../game/catalog/slotDomain.ts';
import {
  citySlots,
  getObservedBuildingLevel,
  hasCompatibleEmptySlot,
  hasObservedBuilding,
  highestLevel,
  slotsHolding,
  toAvailabilityVillageState,
  type VillageState,
} from './availabilityVillageState.ts';
import type { ProjectedVillageState } from './projectedVillageState.ts';
import type { ReconciledBuildState } from './reconciledBuildState.ts';

export const STATUS = {
  AVAILABLE: 'available',
  LOCKED: 'locked',
  ALREADY_BUILT: 'already-built',
  NOT_POSSIBLE_HERE: 'not-possible-here',
} as const;

export type AvailabilityStatus = (typeof STATUS)[keyof typeof STATUS];

/**
 * The blockers are empty exactly when the status is 'available'. With any other status they hold
 * all objections, not only the one that decided it.
 */
export type BuildingAvailabilityResult = {
  status: AvailabilityStatus;
  mode: 'inner-village' | 'resource-field';
  blockers: readonly AvailabilityBlocker[];
};

/**
 * The observation tells a caller whether a locked building may owe its blockers to a partial read.
 */
export type ObservedBuildingAvailabilityResult = BuildingAvailabilityResult & {
  observation: { complete: boolean; warnings: readonly string[] };
};

/** `tribe` is a catalog tribe name or the game's tribe id. */
export type AvailabilityContext = {
  readonly isCapital?: boolean | null;
  readonly tribe?: string | number | null;
};

type VillageMark = { readonly isCapital?: boolean | null } | null | undefined;
type Tribe = AvailabilityContext['tribe'];

const CODE = BLOCKER_CODE;

/** Blockers of these types are certain, so they outrank everything unknown. */
const EXCLUDING_TYPES: readonly AvailabilityBlocker['type'][] = ['tribe', 'capital', 'conflict', 'placement'];

/** Whether a new instance of the building can be constructed in this village now, and if not, every reason why. */
export function evaluateBuildingAvailability(subject: {
  catalogEntry: BuildingCatalogEntry | null | undefined;
  villageState?: VillageState;
  context?: AvailabilityContext | null;
}): BuildingAvailabilityResult {
  const { catalogEntry: entry, villageState: village } = subject;
  // A missing context is not an error. It leaves tribe and capital unknown, which blocks only
  // buildings that have a rule about them.
  const context = subject.context ?? {};
  if (!entry) throw new Error('evaluateBuildingAvailability requires a catalogEntry.');
  // Returns before the rules run: they deal with slots of the village centre, so a resource field
  // is never reported as available here.
  if (entry.isResourceField) {
    const blocker = unknown(CODE.RESOURCE_FIELD_PLACEMENT_UNKNOWN, 'resource-field-placement-mode');
    return { status: STATUS.LOCKED, mode: 'resource-field', blockers: [blocker] };
  }
  // All rules run even after one has objected, so the caller sees every reason at once. Their
  // order fixes the order of the blockers, while the status does not depend on it.
  const blockers = [
    ...tribeBlockers(entry, context.tribe),
    ...capitalBlockers(entry, context.isCapital),
    ...conflictBlockers(entry, village),
    ...uncataloguedConflictBlockers(entry, village),
    ...placementBlockers(entry, village),
    ...singleInstanceBlockers(entry, village),
    ...additionalInstanceBlockers(entry, village),
    ...prerequisiteBlockers(entry, village),
    ...unsupportedPrerequisiteBlockers(entry),
  ];
  return { status: resolveStatus(blockers), mode: 'inner-village', blockers };
}

/** A partial read proves nothing: a building absent from it is unknown, not missing. */
export function evaluateBuildingAvailabilityFromReconciledState(subject: {
  catalogEntry: BuildingCatalogEntry | null | undefined;
  reconciledState: Pick<ReconciledBuildState, 'complete' | 'slots' | 'warnings'> | null | undefined;
  village?: VillageMark;
  tribe?: Tribe;
}): ObservedBuildingAvailabilityResult {
  const { catalogEntry, reconciledState, village, tribe } = subject;
  const complete = reconciledState?.complete === true;
  // Slots of an incomplete read are dropped altogether, so the rules that need them answer
  // unknown. The tribe and capital rules use the context alone and can still exclude the building.
  const villageState = complete ? reconciledState : null;
  const context = { isCapital: village?.isCapital, tribe };
  return {
    ...evaluateBuildingAvailability({ catalogEntry, villageState, context }),
    observation: { complete, warnings: reconciledState?.warnings ?? [] },
  };
}

/** Every catalog building of every village that has been read. */
export function buildAvailabilityByVillageId(subject: {
  reconciledStateByVillageId: Readonly<Record<string, ReconciledBuildState | null | undefined>>;
  villages: readonly { readonly id: string | number; readonly isCapital?: boolean | null }[];
  tribe?: Tribe;
}): Record<string, Record<string, ObservedBuildingAvailabilityResult>> {
  const catalog = getBuildingCatalog();
  // Record keys are strings while a village id may be a number, so both sides are compared as
  // strings: id 7 matches the key '7'.
  const villageById = new Map(subject.villages.map((village) => [String(village.id), village]));
  const availability: Record<string, Record<string, ObservedBuildingAvailabilityResult>> = {};
  for (const [villageId, reconciledState] of Object.entries(subject.reconciledStateByVillageId)) {
    // An unread village gets no key at all, which differs from a partly read one, whose buildings
    // are all answered.
    if (!reconciledState) continue;
    // Undefined for a village that is not in the list. Its buildings are still judged, with the
    // capital status unknown.
    const village = villageById.get(villageId);
    availability[villageId] = Object.fromEntries(
      catalog.map((catalogEntry) => [
        catalogEntry.key,
        evaluateBuildingAvailabilityFromReconciledState({
          catalogEntry,
          reconciledState,
          village,
          tribe: subject.tribe,
        }),
      ]),
    );
  }
  return availability;
}

export function evaluateBuildingAvailabilityFromProjectedState(subject: {
  catalogEntry: BuildingCatalogEntry | null | undefined;
  projectedState: ProjectedVillageState | null | undefined;
  village?: VillageMark;
  tribe?: Tribe;
}): BuildingAvailabilityResult {
  const { catalogEntry, projectedState, village, tribe } = subject;
  // Planned levels take the place of observed ones here, so the same rules treat a planned
  // building as a standing one.
  const villageState = toAvailabilityVillageState(projectedState);
  return evaluateBuildingAvailability({
    catalogEntry,
    villageState,
    context: { isCapital: village?.isCapital, tribe },
  });
}

/**
 * The order of the tests is the ranking. A single-instance building standing in a full village has
 * both an already-built and a placement blocker, and is reported as already built.
 */
function resolveStatus(blockers: readonly AvailabilityBlocker[]): AvailabilityStatus {
  if (blockers.some(({ code }) => code === CODE.ALREADY_BUILT)) return STATUS.ALREADY_BUILT;
  if (blockers.some(({ type }) => EXCLUDING_TYPES.includes(type))) return STATUS.NOT_POSSIBLE_HERE;
  // What is left can change with time or with a better read: missing prerequisites, a threshold
  // not yet reached, conditions that cannot be checked, and unknown facts.
  return blockers.length > 0 ? STATUS.LOCKED : STATUS.AVAILABLE;
}

function tribeBlockers({ restrictions }: BuildingCatalogEntry, rawTribe: Tribe): AvailabilityBlocker[] {
  const tribesAllowed = restrictions?.tribesAllowed ?? [];
  // Without a tribe rule the tribe is not even looked at, so an unknown one does not lock the
  // building.
  if (tribesAllowed.length === 0) return [];
  const tribe = normalizeTribe(rawTribe);
  if (!tribe) return [unknown(CODE.TRIBE_UNKNOWN, 'tribe')];
  return tribesAllowed.includes(tribe) ? [] : [{ type: 'tribe', code: CODE.TRIBE_NOT_ALLOWED, tribe, tribesAllowed }];
}

function capitalBlockers(
  { restrictions }: BuildingCatalogEntry,
  isCapital: AvailabilityContext['isCapital'],
): AvailabilityBlocker[] {
  const rule = restrictions?.capital;
  if (!rule) return [];
  // Null and undefined both mean unknown. Treating them as false would wrongly exclude buildings
  // that need a capital, and wrongly admit those forbidden there.
  if (typeof isCapital !== 'boolean') return [unknown(CODE.CAPITAL_UNKNOWN, 'capital')];
  if (rule === 'required' && !isCapital) {
    return [{ type: 'capital', code: CODE.CAPITAL_REQUIRED, rule, observedIsCapital: false }];
  }
  if (rule === 'forbidden' && isCapital) {
    return [{ type: 'capital', code: CODE.CAPITAL_FORBIDDEN, rule, observedIsCapital: true }];
  }
  return [];
}

function conflictBlockers({ restrictions }: BuildingCatalogEntry, village: VillageState): AvailabilityBlocker[] {
  return (restrictions?.conflictsWith ?? []).flatMap((buildingKey): AvailabilityBlocker[] => {
    // Three answers are possible, and null must be tested before the truth check below, which
    // would take it for an absent building.
    const stands = hasObservedBuilding(village, buildingKey);
    if (stands === null) return [unknown(CODE.CONFLICT_OBSERVATION_UNKNOWN, 'conflict', { buildingKey })];
    return stands ? [{ type: 'conflict', code: CODE.BUILDING_CONFLICT, buildingKey }] : [];
  });
}

function uncataloguedConflictBlockers(
  { restrictions }: BuildingCatalogEntry,
  village: VillageState,
): AvailabilityBlocker[] {
  // These buildings are named by gid because they may have no catalog key by which to look them
  // up.
  const gids = restrictions?.notWithGid ?? [];
  if (gids.length === 0) return [];
  const slots = citySlots(village);
  const occupied = slots.filter((slot) => !slot.empty);
  const standing = gids.filter((gid) => occupied.some((slot) => slot.gid === gid));
  // One certain conflict is enough to exclude the building, so doubts about other gids or
  // unidentified slots are not added to it.
  if (standing.length > 0) return standing.map((gid) => ({ type: 'conflict', code: CODE.BUILDING_CONFLICT, gid }));
  // A building that nobody could identify may be the forbidden one.
  const isCertain = slots.length > 0 && occupied.every((slot) => slot.gid !== null || slot.buildingKey !== null);
  // The test on the length above is needed because `every` is true for an empty list: without it,
  // a centre with no slots read would pass as free of conflicts.
  return isCertain ? [] : gids.map((gid) => unknown(CODE.CONFLICT_OBSERVATION_UNKNOWN, 'conflict', { gid }));
}

function placementBlockers({ key }: BuildingCatalogEntry, village: VillageState): AvailabilityBlocker[] {
  // False means that the centre was read and is full, null that this cannot be told. Only the
  // former excludes the building.
  const hasSlot = hasCompatibleEmptySlot(village);
  if (hasSlot === null) return [unknown(CODE.PLACEMENT_UNKNOWN, 'placement')];
  // The rally point and the walls have slots of their own, where nothing is ever constructed.
  if (hasSlot && !isSpecialSlotBuildingKey(key)) return [];
  // Reached both by a full village and by the rally point and walls, whatever else is empty; the
  // reason given is the same.
  return [{ type: 'placement', code: CODE.NO_COMPATIBLE_SLOT, reason: 'no-empty-slot' }];
}

function singleInstanceBlockers(
  { key: buildingKey, singleInstance }: BuildingCatalogEntry,
  village: VillageState,
): AvailabilityBlocker[] {
  const stands = hasObservedBuilding(village, buildingKey);
  if (stands === null) return [unknown(CODE.OBSERVATION_UNKNOWN, 'single-instance', { buildingKey })];
  // A building that may stand several times passes here. Any level it must reach first is checked
  // by additionalInstanceBlockers.
  if (!stands || singleInstance === false) return [];
  if (singleInstance) return [{ type: 'single-instance', code: CODE.ALREADY_BUILT, buildingKey }];
  // Only an undefined `singleInstance` gets here: a building of this kind stands, and the catalog
  // does not say whether a second may join it.
  return [unknown(CODE.MULTIPLICITY_UNKNOWN, 'single-instance-multiplicity', { buildingKey })];
}

/** A further instance waits until one of the standing ones has reached the threshold; the first never waits. */
function additionalInstanceBlockers(
  { key: buildingKey, additionalInstancesAllowedAfterLevel: requiredLevel }: BuildingCatalogEntry,
  village: VillageState,
): AvailabilityBlocker[] {
  const instances = requiredLevel === undefined ? [] : slotsHolding(village, buildingKey);
  if (requiredLevel === undefined || instances.length === 0) return [];
  // Checked before the highest level is taken, so levels of 20 and unknown give an unknown answer
  // even though 20 alone would meet a threshold of 20.
  if (instances.some((slot) => slot.observedLevel === null)) {
    return [unknown(CODE.MULTIPLICITY_UNKNOWN, 'additional-instance-threshold', { buildingKey })];
  }
  // One instance at the threshold is enough. Levels 3 and 20 pass a threshold of 20, while 3 and
  // 19 are refused with 19 as the observed level.
  const observedLevel = highestLevel(instances);
  if (observedLevel >= requiredLevel) return [];
  const code = CODE.ADDITIONAL_INSTANCE_THRESHOLD;
  return [{ type: 'single-instance', code, buildingKey, requiredLevel, observedLevel }];
}

function prerequisiteBlockers({ prerequisites }: BuildingCatalogEntry, village: VillageState): AvailabilityBlocker[] {
  return (prerequisites ?? []).flatMap(({ buildingKey, level: requiredLevel }): AvailabilityBlocker[] => {
    // Null and 0 differ: null means that the level could not be observed, 0 that the building is
    // known to be absent or not yet built.
    const observedLevel = getObservedBuildingLevel(village, buildingKey);
    if (observedLevel === null) {
      return [unknown(CODE.PREREQUISITE_OBSERVATION_UNKNOWN, 'prerequisite', { buildingKey })];
    }
    if (observedLevel >= requiredLevel) return [];
    // With level 5 required, an observed 0 is reported as missing and an observed 4 as too low.
    // Both lock the building without excluding it.
    const code = observedLevel === 0 ? CODE.PREREQUISITE_MISSING : CODE.PREREQUISITE_LEVEL;
    return [{ type: 'prerequisite', code, buildingKey, requiredLevel, observedLevel }];
  });
}

/**
 * Conditions that these rules cannot evaluate block the building whenever the entry lists any,
 * whatever the village looks like. They share one blocker.
 */
function unsupportedPrerequisiteBlockers(entry: BuildingCatalogEntry): AvailabilityBlocker[] {
  // Each condition is copied, so a caller that changes a blocker does not replace fields on the
  // catalog's own condition objects.
  const conditions = (entry.unsupportedPrerequisites ?? []).map((condition) => ({ ...condition }));
  if (conditions.length === 0) return [];
  return [
    { type: 'unsupported-prerequisite', code: CODE.PREREQUISITE_UNSUPPORTED, buildingKey: entry.key, conditions },
  ];
}

/**
 * Builds the one kind of blocker that stands for missing knowledge. Its type is not among the
 * excluding ones, so by itself it leads to 'locked'.
 */
function unknown(
  code: UnknownContextBlocker['code'],
  field: string,
  subject: { buildingKey?: string; gid?: number } = {},
): UnknownContextBlocker {
  return { type: 'unknown-context', code, field, ...subject };
}
