/*
 * Judges what a village slot can still take: more levels on the building that stands there, or
 * something new on free ground. judgeSlotGrowth is the base and yields either the level facts or a
 * refusal, which callers tell apart by the presence of `code`. judgeSlotUpgrade passes that result
 * through and adds one stricter test against the game's queue. refuseConstructionSite is a
 * separate path that works from a slot id and answers null for yes.
 */
import { catalogLookup } from '../../../game/catalog/catalogLookup.ts';
import {
  checkSpecialSlotBuildingIdentity,
  isOrdinaryCitySlotId,
  isResourceFieldSlotId,
  isSpecialCitySlotId,
} from '../../../game/catalog/slotDomain.ts';
import type { ReconciledSlot } from '../village/reconciledBuildState.ts';
import { DIRECT_BUILD_REQUEST_ERROR as CODE, type DirectBuildRefusal, refusal } from './directBuildError.ts';
import { type DirectVillage, maxLevelIn, slotsOf } from './directVillage.ts';

/** A building that has levels left. */
export type SlotGrowth = {
  readonly slotId: number;
  readonly buildingKey: string;
  readonly currentLevel: number;
  /** Where the game's own queue takes it already; else the current level. */
  readonly queuedTopLevel: number;
  readonly maxLevel: number;
};

/**
 * Narrowing the code to this union lets upgradeAll.ts key a complete table by it, so a code added
 * here must be mapped there before the program type-checks.
 */
export type GrowthRefusal = DirectBuildRefusal & { readonly code: GrowthRefusalCode };

export type GrowthRefusalCode = (typeof CODE)[
  | 'SLOT_NOT_OCCUPIED'
  | 'SLOT_BUILDING_UNKNOWN'
  | 'RESOURCE_FIELD_KEY_UNSUPPORTED'
  | 'SLOT_SPECIAL_BUILDING_UNSUPPORTED'
  | 'SLOT_LEVEL_UNKNOWN'
  | 'MAX_LEVEL_UNVERIFIED'
  | 'ALREADY_AT_MAX_LEVEL'];

/** One judgement for the slot's card, for a request and for "upgrade all", so that they never disagree. */
export function judgeSlotGrowth(place: DirectVillage, slot: ReconciledSlot): SlotGrowth | GrowthRefusal {
  const { slotId, gid, buildingKey, observedLevel: currentLevel, inGameTargetLevel } = slot;
  const entry = buildingKey ? catalogLookup(place.catalog)(buildingKey) : null;
  // Looked up before the checks so that each refusal below can report it, even one that is not
  // about the maximum.
  const maxLevel = maxLevelIn(place, entry);
  const refuse = (code: GrowthRefusalCode) => ({ code, details: { slotId, buildingKey, gid, currentLevel, maxLevel } });

  // The first failing check decides the code. Emptiness comes first because an empty slot without
  // a key would otherwise be reported as an unknown building.
  if (slot.empty) return refuse(CODE.SLOT_NOT_OCCUPIED);
  if (!entry) return refuse(CODE.SLOT_BUILDING_UNKNOWN);
  if (isResourceFieldSlotId(slotId) && !entry.isResourceField) return refuse(CODE.RESOURCE_FIELD_KEY_UNSUPPORTED);
  if (isSpecialSlot(slot) && !checkSpecialSlotBuildingIdentity({ slotId, buildingKey, tribe: place.tribe }).ok) {
    return refuse(CODE.SLOT_SPECIAL_BUILDING_UNSUPPORTED);
  }
  // Compared with null rather than tested for falsiness, because 0 is a usable level and must
  // pass.
  if (currentLevel === null) return refuse(CODE.SLOT_LEVEL_UNKNOWN);
  if (maxLevel === null) return refuse(CODE.MAX_LEVEL_UNVERIFIED);
  // A level read as higher than the maximum is refused too, so an accepted slot has at least one
  // level left.
  if (currentLevel >= maxLevel) return refuse(CODE.ALREADY_AT_MAX_LEVEL);
  // A missing target counts as 0 and loses to the current level. Level 5 with a target of 6 gives
  // 6, and level 5 with no target gives 5.
  const queuedTopLevel = Math.max(currentLevel, inGameTargetLevel ?? 0);
  return { slotId, buildingKey: entry.key, currentLevel, queuedTopLevel, maxLevel };
}

/** The same for one more order on the slot: what the game has queued must leave a level too. */
export function judgeSlotUpgrade(place: DirectVillage, slot: ReconciledSlot): SlotGrowth | DirectBuildRefusal {
  const growth = judgeSlotGrowth(place, slot);
  // Refusals pass through unchanged. At level 9 of 10 with 10 queued, judgeSlotGrowth accepts but
  // this test does not, since another order would have no level to reach.
  if ('code' in growth || growth.queuedTopLevel < growth.maxLevel) return growth;
  const { queuedTopLevel, ...facts } = growth;
  return refusal(CODE.QUEUED_TO_MAX_LEVEL, { ...facts, inGameTargetLevel: queuedTopLevel });
}

/** Null when something new may be built on the slot. */
export function refuseConstructionSite(place: DirectVillage, slotId: number): DirectBuildRefusal | null {
  if (isSpecialCitySlotId(slotId)) return refusal(CODE.SLOT_SPECIAL_UNSUPPORTED, { slotId });
  if (!isOrdinaryCitySlotId(slotId)) return refusal(CODE.SLOT_ID_INVALID, { slotId });
  // A slot that was not read is refused separately from an occupied one, because its content is
  // unknown.
  const slot = findReadSlot(place, slotId);
  if (!slot) return refusal(CODE.SLOT_NOT_OBSERVED, { slotId });
  // The read can mark a slot as special even when its id lies in the ordinary range, so the id
  // check above is not enough.
  if (slot.special) return refusal(CODE.SLOT_SPECIAL_UNSUPPORTED, { slotId });
  return slot.empty ? null : refusal(CODE.SLOT_NOT_EMPTY, { slotId, buildingKey: slot.buildingKey });
}

export function findReadSlot(place: DirectVillage, slotId: number): ReconciledSlot | undefined {
  return slotsOf(place).find((slot) => slot.slotId === slotId);
}

export function isSpecialSlot({ slotId, special }: ReconciledSlot): boolean {
  return special || isSpecialCitySlotId(slotId);
}
