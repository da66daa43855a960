/*
 * Reads a village's training settings from either form of its record into one NormalizedMilitary,
 * from which the other functions work out active buildings, eligibility, the execution mode and
 * claimed shares. Unusable values fall back to a default or are left out, without an error. Shares
 * are joined to buildings through a text key of type and building id, so resourceShareKey and
 * RESOURCE_SHARE_KEY_PATTERN have to agree on its form.
 */
import type {
  TrainingBuildingEntry,
  TrainingBuildingType,
  VillageMilitary,
  VillageRecord,
} from '../../config/village.ts';
import { asInteger, isRecord, within } from '../../utils/readers.ts';

/** A village's training settings, in one shape whatever form its record has. */
export type NormalizedMilitary = {
  enabled: boolean;
  /** Null on records of the older form, which know none. */
  mode: VillageMilitary['mode'] | null;
  trainingBuildings: TrainingBuildingEntry[];
  resourceMode: ResourceMode;
  /** The village's own floor of net crop per hour. */
  cropThreshold: number | null;
  /** In percent, by share key. */
  resourceShares: Record<string, number>;
  /**
   * Tells resolveMilitaryExecutionMode that a null mode means the village has no say of its own.
   */
  isLegacy: boolean;
};

/** What a village's resources go to first. */
export type ResourceMode = 'economy' | 'military';

export type MilitaryMode = VillageMilitary['mode'];

type TrainingBuilding = Pick<TrainingBuildingEntry, 'type' | 'buildingId'>;

/**
 * The share key pattern is built from this list, so a type added here is accepted in share keys
 * too.
 */
export const VALID_TRAINING_BUILDING_TYPES: readonly TrainingBuildingType[] = [
  'barracks',
  'stable',
  'workshop',
  'greatBarracks',
  'greatStable',
];
export const BUILDING_TYPE_LABELS: Readonly<Record<TrainingBuildingType, string>> = {
  barracks: 'Barracks',
  stable: 'Stable',
  workshop: 'Workshop',
  greatBarracks: 'Great Barracks',
  greatStable: 'Great Stable',
};
export const VALID_AMOUNT_MODES = ['fixed', 'percentage', 'maxAvailable'] as const;
export const DEFAULT_MILITARY_MODE = 'dry-run';

/**
 * Anchored at both ends and digits only after the colon: 'barracks:19' passes, 'barracks:' and
 * 'barracks:19a' do not.
 */
export const RESOURCE_SHARE_KEY_PATTERN = new RegExp(`^(?:${VALID_TRAINING_BUILDING_TYPES.join('|')}):[0-9]+$`);
export const MIN_RESOURCE_SHARE = 1;
export const MAX_RESOURCE_SHARE = 100;
export const MAX_RESOURCE_SHARE_TOTAL = 100;

/**
 * Gives null for a value it does not accept, such as 0; callers then skip the share or count it as
 * 0.
 */
const readShare = within(MIN_RESOURCE_SHARE, MAX_RESOURCE_SHARE, asInteger);

export function normalizeMilitaryConfig(village: VillageRecord | null | undefined): NormalizedMilitary {
  const military = village?.military;
  if (!isRecord(military)) return normalizeOlderForm(village);
  // Only a literal true switches training on. The entries of trainingBuildings are passed on
  // unchecked, which is why getActiveTrainingBuildings has to allow for an empty one.
  return {
    enabled: military.enabled === true,
    mode: military.mode,
    trainingBuildings: Array.isArray(military.trainingBuildings) ? military.trainingBuildings : [],
    resourceMode: military.resourceMode === 'military' ? 'military' : 'economy',
    cropThreshold: asInteger(military.cropThreshold),
    resourceShares: normalizeResourceShares(military.resourceShares),
    isLegacy: false,
  };
}

export function getActiveTrainingBuildings({
  trainingBuildings,
}: Pick<NormalizedMilitary, 'trainingBuildings'>): TrainingBuildingEntry[] {
  // An entry without an `enabled` field counts as active, unlike the village's own switch, which
  // must be true. Order and duplicates are kept.
  return trainingBuildings.filter((building) => building && building.enabled !== false);
}

export function activeBuildingsOf(village: VillageRecord): TrainingBuildingEntry[] {
  return getActiveTrainingBuildings(normalizeMilitaryConfig(village));
}

export function isVillageEligibleForMilitary(village: VillageRecord): boolean {
  // The first two flags block only when they are false, so a record that lacks them can still
  // qualify.
  return village.enabled !== false && village.availableInSidebar !== false && normalizeMilitaryConfig(village).enabled;
}

/** Live only where both the whole bot and the village say so. */
export function resolveMilitaryExecutionMode(globalMode: string, { mode, isLegacy }: NormalizedMilitary): MilitaryMode {
  // With 'live' globally, a village on 'dry-run' stays dry, while an older record, whose mode is
  // null, follows the global setting. A global value other than 'live' gives 'dry-run'.
  return globalMode === 'live' && (isLegacy || mode === 'live') ? 'live' : 'dry-run';
}

/** Such as "barracks:19". */
export function resourceShareKey({ type, buildingId }: TrainingBuilding): string {
  // The ids 19 and ' 19 ' give the same key. A missing id gives 'barracks:', which the pattern
  // refuses, so it finds no share in a normalized map.
  return `${type}:${String(buildingId ?? '').trim()}`;
}

function normalizeResourceShares(raw: unknown): Record<string, number> {
  const shares: Record<string, number> = {};
  for (const [key, value] of Object.entries(isRecord(raw) ? raw : {})) {
    const share = readShare(value);
    // A bad share is dropped, not clamped. The total is not limited here: 60 and 70 for two
    // buildings both stay.
    if (share !== null && RESOURCE_SHARE_KEY_PATTERN.test(key)) shares[key] = share;
  }
  return shares;
}

/** What the given buildings claim together; one that is listed twice counts once. */
export function sumOfActiveShares(
  shares: Record<string, number>,
  activeBuildings: readonly TrainingBuilding[],
): number {
  // Two entries for barracks 19 with a share of 30 make one key and add 30. A building without a
  // share adds 0.
  const keys = new Set(activeBuildings.map(resourceShareKey));
  return [...keys].reduce((sum, key) => sum + (readShare(shares[key]) ?? 0), 0);
}

/** Names a training building among those of all villages. */
export function buildingStateKey(villageId: string, type: string, buildingId: string): string {
  // The parts are joined untrimmed, unlike in resourceShareKey, so ' 19' and '19' name different
  // buildings.
  return [villageId, type, buildingId].join('|');
}

/**
 * A null village ends up here as well and comes out disabled, with no buildings.
 */
function normalizeOlderForm(village: VillageRecord | null | undefined): NormalizedMilitary {
  const { isMilitaryEnabled, barracksId, unitId } = village ?? {};
  // Built before barracksId is known to exist; without one the id would read 'undefined', but the
  // entry is then not used.
  const barracks: TrainingBuildingEntry = {
    type: 'barracks',
    buildingId: String(barracksId),
    unitId: String(unitId ?? ''),
    enabled: true,
  };
  return {
    enabled: isMilitaryEnabled === true,
    mode: null,
    trainingBuildings: barracksId ? [barracks] : [],
    resourceMode: 'economy',
    cropThreshold: null,
    resourceShares: {},
    isLegacy: true,
  };
}
