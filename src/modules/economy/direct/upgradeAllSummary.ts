/*
 * Gives the shape of the "upgrade all" preview and its table of exclusion codes. The counts and id
 * lists repeat what the two slot lists contain, so whoever builds a summary must derive them from
 * the same lists.
 */
import type { UnclearQueueEntrySummary } from '../village/buildUnclearQueueEntries.ts';

/** Which slots "upgrade all" takes to their maximum, and why it leaves the others; both by rising slot id. */
export type UpgradeAllSummary = {
  readonly includeResourceFields: boolean;
  /**
   * False also when nothing is known about the village.
   */
  readonly capital: boolean;
  readonly included: readonly UpgradeAllIncludedSlot[];
  readonly excluded: readonly UpgradeAllExcludedSlot[];
  readonly includedCount: number;
  readonly excludedCount: number;
  /**
   * The sum of upgradeCount over the included slots, hence levels rather than buildings.
   */
  readonly totalUpgradeCount: number;
  readonly includedResourceFieldSlotIds: readonly number[];
  readonly includedCitySlotIds: readonly number[];
};

export type UpgradeAllRegion = 'resource-field' | 'city';

/**
 * The level fields depend on each other: targetLevel equals maxLevel, and upgradeCount is maxLevel
 * minus currentLevel. A slot at 7 of 10 has a count of 3.
 */
export type UpgradeAllIncludedSlot = {
  readonly slotId: number;
  readonly region: UpgradeAllRegion;
  readonly buildingKey: string;
  readonly currentLevel: number;
  readonly targetLevel: number;
  readonly maxLevel: number;
  readonly upgradeCount: number;
};

export type UpgradeAllExcludedSlot = {
  readonly slotId: number;
  /**
   * Null for a slot id that is neither a field nor a city slot, which goes with
   * SLOT_OUT_OF_DOMAIN.
   */
  readonly region: UpgradeAllRegion | null;
  readonly buildingKey: string | null;
  /**
   * Zero for an empty slot, null for a building whose level was not read.
   */
  readonly currentLevel: number | null;
  /** Only of a slot that has reached it. */
  readonly maxLevel: number | null;
  readonly reasonCode: UpgradeAllExclusionCode;
  /**
   * Present only with UNCLEAR_QUEUE_ENTRY, to show which orders stand in the way.
   */
  readonly unclearQueueEntries?: readonly UnclearQueueEntrySummary[];
};

export type UpgradeAllExclusionCode = (typeof UPGRADE_ALL_EXCLUSION_CODE)[keyof typeof UPGRADE_ALL_EXCLUSION_CODE];

/**
 * The last code has the same text as the refusal for a single request, so a reader of the codes
 * must not rely on the upgrade-all prefix.
 */
export const UPGRADE_ALL_EXCLUSION_CODE = {
  RESOURCE_FIELDS_NOT_INCLUDED: 'upgrade-all-resource-fields-not-included',
  SLOT_EMPTY: 'upgrade-all-slot-empty',
  ALREADY_AT_MAX_LEVEL: 'upgrade-all-already-at-max-level',
  SLOT_BUILDING_UNKNOWN: 'upgrade-all-slot-building-unknown',
  SLOT_LEVEL_UNKNOWN: 'upgrade-all-slot-level-unknown',
  MAX_LEVEL_UNVERIFIED: 'upgrade-all-max-level-unverified',
  SPECIAL_SLOT_BUILDING_UNSUPPORTED: 'upgrade-all-special-slot-building-unsupported',
  SLOT_OUT_OF_DOMAIN: 'upgrade-all-slot-out-of-domain',
  RESOURCE_FIELD_KEY_UNSUPPORTED: 'upgrade-all-resource-field-key-unsupported',
  UNCLEAR_QUEUE_ENTRY: 'direct-request-unclear-queue-entry',
} as const;
