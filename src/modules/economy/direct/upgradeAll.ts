/*
 * Works out what "upgrade all" would do in a village without ordering anything. Each slot goes
 * through judge, which checks its region, then its growth through judgeSlotGrowth, then whether an
 * unclear order could concern it. The results are split into included and excluded slots, and the
 * counts and id lists are computed from those two lists.
 */
import { isCitySlotId, isResourceFieldSlotId } from '../../../game/catalog/slotDomain.ts';
import { asInteger } from '../../../utils/readers.ts';
import type { ReconciledSlot } from '../village/reconciledBuildState.ts';
import { DIRECT_BUILD_REQUEST_ERROR as CODE } from './directBuildError.ts';
import { type DirectVillage, refuseUnclearSlotWork, slotsOf } from './directVillage.ts';
import { type GrowthRefusalCode, judgeSlotGrowth } from './slotGrowth.ts';
import {
  UPGRADE_ALL_EXCLUSION_CODE as EXCLUSION,
  type UpgradeAllExcludedSlot,
  type UpgradeAllExclusionCode,
  type UpgradeAllIncludedSlot,
  type UpgradeAllRegion,
  type UpgradeAllSummary,
} from './upgradeAllSummary.ts';

/**
 * Translates growth refusals into exclusion codes. The Record type demands an entry for every
 * refusal code, so the lookup in judge cannot come back undefined.
 */
const EXCLUSION_OF_REFUSAL: Readonly<Record<GrowthRefusalCode, UpgradeAllExclusionCode>> = {
  [CODE.SLOT_NOT_OCCUPIED]: EXCLUSION.SLOT_EMPTY,
  [CODE.SLOT_BUILDING_UNKNOWN]: EXCLUSION.SLOT_BUILDING_UNKNOWN,
  [CODE.RESOURCE_FIELD_KEY_UNSUPPORTED]: EXCLUSION.RESOURCE_FIELD_KEY_UNSUPPORTED,
  [CODE.SLOT_SPECIAL_BUILDING_UNSUPPORTED]: EXCLUSION.SPECIAL_SLOT_BUILDING_UNSUPPORTED,
  [CODE.SLOT_LEVEL_UNKNOWN]: EXCLUSION.SLOT_LEVEL_UNKNOWN,
  [CODE.MAX_LEVEL_UNVERIFIED]: EXCLUSION.MAX_LEVEL_UNVERIFIED,
  [CODE.ALREADY_AT_MAX_LEVEL]: EXCLUSION.ALREADY_AT_MAX_LEVEL,
};

/** Every slot is either taken to its maximum or left out with a reason. */
export function summarizeUpgradeAll(place: DirectVillage, includeResourceFields: boolean): UpgradeAllSummary {
  const judged = slotsOf(place).map((slot) => judge(place, slot, includeResourceFields));
  // Only included slots have upgradeCount and only excluded ones have reasonCode, so each slot
  // lands in exactly one list. Filtering keeps the order that slotsOf gives.
  const included = judged.filter((slot) => 'upgradeCount' in slot);
  const excluded = judged.filter((slot) => 'reasonCode' in slot);
  const includedIn = (region: UpgradeAllRegion) =>
    included.flatMap((slot) => (slot.region === region ? slot.slotId : []));
  // An unknown village counts as not being the capital. The total adds up single levels, not
  // slots: one building at 3 of 10 and another at 5 of 20 give 7 + 15 = 22.
  return {
    includeResourceFields,
    capital: place.village?.isCapital === true,
    included,
    excluded,
    includedCount: included.length,
    excludedCount: excluded.length,
    totalUpgradeCount: included.reduce((sum, { upgradeCount }) => sum + upgradeCount, 0),
    includedResourceFieldSlotIds: includedIn('resource-field'),
    includedCitySlotIds: includedIn('city'),
  };
}

function judge(
  place: DirectVillage,
  slot: ReconciledSlot,
  includeResourceFields: boolean,
): UpgradeAllIncludedSlot | UpgradeAllExcludedSlot {
  const { slotId, empty } = slot;
  const region = regionOf(slotId);
  // What an excluded slot reports. An empty slot gets no key and level 0, while an occupied one
  // may keep a null level. Included slots take their values from the growth result instead.
  const shown = {
    slotId,
    region,
    buildingKey: empty ? null : slot.buildingKey,
    currentLevel: empty ? 0 : slot.observedLevel,
  };
  const exclude = (reasonCode: UpgradeAllExclusionCode) => ({ ...shown, maxLevel: null, reasonCode });
  if (!region) return exclude(EXCLUSION.SLOT_OUT_OF_DOMAIN);
  // Decided before growth is judged, so with fields left out even a field at its maximum is
  // reported as not included.
  if (region === 'resource-field' && !includeResourceFields) return exclude(EXCLUSION.RESOURCE_FIELDS_NOT_INCLUDED);

  const growth = judgeSlotGrowth(place, slot);
  if ('code' in growth) {
    // The details of a refusal are loosely typed, so the number is read back through asInteger.
    // For other reasons the maximum stays null.
    const maxLevel = growth.code === CODE.ALREADY_AT_MAX_LEVEL ? asInteger(growth.details.maxLevel) : null;
    return { ...exclude(EXCLUSION_OF_REFUSAL[growth.code]), maxLevel };
  }
  const { buildingKey, currentLevel, maxLevel } = growth;
  // Asked only after growth is accepted, because it needs a building key that is known to be in
  // the catalogue.
  const unclear = refuseUnclearSlotWork(place, slotId, buildingKey);
  if (unclear)
    return { ...exclude(EXCLUSION.UNCLEAR_QUEUE_ENTRY), unclearQueueEntries: unclear.details.unclearQueueEntries };
  // Levels are counted from the one observed, not from the queued one: level 5 with 6 queued and a
  // maximum of 10 counts 5 upgrades. The count is at least 1, since judgeSlotGrowth has refused a
  // level at or above the maximum.
  return {
    slotId,
    region,
    buildingKey,
    currentLevel,
    targetLevel: maxLevel,
    maxLevel,
    upgradeCount: maxLevel - currentLevel,
  };
}

function regionOf(slotId: number): UpgradeAllRegion | null {
  if (isResourceFieldSlotId(slotId)) return 'resource-field';
  return isCitySlotId(slotId) ? 'city' : null;
}
