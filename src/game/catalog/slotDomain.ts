/*
 * Divides a village's slots into resource fields, ordinary city slots and the two special ones,
 * and decides which building belongs on a special slot. The range checks accept unknown values and
 * share one helper. For the wall, the slot table first says what may stand there at all, and the
 * tribe, if given, then narrows that to one wall. The same link between tribe and wall is read
 * backwards to tell a village's tribe.
 */
import { getBuildingCatalogEntryByKey } from './buildingCatalog.ts';
import { type CatalogTribe, SUPPORTED_TRIBES } from './catalogTribe.ts';

/**
 * The ranges adjoin without a gap: 1 to 18, 19 to 38, 39 to 40. Moving one bound means moving its
 * neighbour, or a slot would have two kinds or none.
 */
const RESOURCE_FIELD_SLOT_MIN = 1;
const RESOURCE_FIELD_SLOT_MAX = 18;
export const ORDINARY_CITY_SLOT_MIN = 19;
const ORDINARY_CITY_SLOT_MAX = 38;
const SPECIAL_CITY_SLOT_MIN = 39;
export const SPECIAL_CITY_SLOT_MAX = 40;
export const RALLY_POINT_SLOT_ID = 39;
export const WALL_SLOT_ID = 40;

/** What may stand on the two special slots; every tribe's wall is listed, so that the wall seen on the page passes. */
const SPECIAL_SLOT_BUILDING_KEYS: Readonly<Record<number, readonly string[]>> = {
  [RALLY_POINT_SLOT_ID]: ['rallyPoint'],
  [WALL_SLOT_ID]: ['cityWall', 'earthWall', 'palisade'],
};

/**
 * A new catalog tribe does not compile until it has a wall here. That wall must also be in the
 * list for the wall's slot, or the check refuses it before looking at the tribe.
 */
const TRIBE_WALL_BUILDING_KEY = {
  roman: 'cityWall',
  teuton: 'earthWall',
  gaul: 'palisade',
} as const satisfies Record<CatalogTribe, string>;

const SPECIAL_SLOT_CODE = {
  SLOT_NOT_SPECIAL: 'special-slot-not-special',
  BUILDING_NOT_ALLOWED_ON_SLOT: 'special-slot-building-not-allowed',
  TRIBE_UNKNOWN: 'special-slot-tribe-unknown',
  WALL_CATALOG_ENTRY_MISSING: 'special-slot-wall-catalog-entry-missing',
} as const;

type SpecialSlotCode = (typeof SPECIAL_SLOT_CODE)[keyof typeof SPECIAL_SLOT_CODE];

/**
 * Testing `ok` is enough for the compiler to know that `buildingKey` is a text.
 */
type TribeWall =
  { ok: true; buildingKey: string; code: null } | { ok: false; buildingKey: null; code: SpecialSlotCode };

export type SpecialSlotCheck =
  | { ok: true; code: null; details: null }
  | { ok: false; code: SpecialSlotCode; details: Readonly<Record<string, unknown>> };

export function isResourceFieldSlotId(slotId: unknown): boolean {
  return isSlotWithin(slotId, RESOURCE_FIELD_SLOT_MIN, RESOURCE_FIELD_SLOT_MAX);
}

export function isOrdinaryCitySlotId(slotId: unknown): boolean {
  return isSlotWithin(slotId, ORDINARY_CITY_SLOT_MIN, ORDINARY_CITY_SLOT_MAX);
}

export function isSpecialCitySlotId(slotId: unknown): boolean {
  return isSlotWithin(slotId, SPECIAL_CITY_SLOT_MIN, SPECIAL_CITY_SLOT_MAX);
}

/** A slot of the village centre, the rally point's and the wall's included. */
export function isCitySlotId(slotId: unknown): boolean {
  return isSlotWithin(slotId, ORDINARY_CITY_SLOT_MIN, SPECIAL_CITY_SLOT_MAX);
}

/**
 * A key without a catalog entry counts as no resource field.
 */
export function isResourceFieldBuildingKey(buildingKey: string): boolean {
  return getBuildingCatalogEntryByKey(buildingKey)?.isResourceField === true;
}

export function getSpecialSlotBuildingKeys(slotId: number): readonly string[] {
  return SPECIAL_SLOT_BUILDING_KEYS[slotId] ?? [];
}

export function isSpecialSlotBuildingKey(buildingKey: string): boolean {
  return Object.values(SPECIAL_SLOT_BUILDING_KEYS).some((keys) => keys.includes(buildingKey));
}

/** A conquered village keeps its tribe, which only its wall tells; null for a wall that the catalog does not know. */
export function resolveVillageTribe(
  slots: readonly { slotId: number; empty: boolean; buildingKey: string | null }[],
  accountTribe: CatalogTribe | null,
): CatalogTribe | null {
  const wall = slots.find(({ slotId, empty }) => slotId === WALL_SLOT_ID && !empty);
  // With no wall slot in the list, or an empty one, nothing contradicts the account's tribe, which
  // may itself be null.
  if (!wall) return accountTribe;
  // A wall whose key is null or unlisted gives null instead of the account's tribe, since the
  // village may have been conquered.
  return SUPPORTED_TRIBES.find((tribe) => TRIBE_WALL_BUILDING_KEY[tribe] === wall.buildingKey) ?? null;
}

/**
 * Fails in two distinct ways: the tribe has no wall here, or the catalog has no entry for that
 * wall.
 */
function resolveTribeWallBuildingKey(tribe: string | null | undefined): TribeWall {
  const buildingKey = isTribe(tribe) ? TRIBE_WALL_BUILDING_KEY[tribe] : null;
  if (!buildingKey) return { ok: false, buildingKey: null, code: SPECIAL_SLOT_CODE.TRIBE_UNKNOWN };
  if (!getBuildingCatalogEntryByKey(buildingKey)) {
    return { ok: false, buildingKey: null, code: SPECIAL_SLOT_CODE.WALL_CATALOG_ENTRY_MISSING };
  }
  return { ok: true, buildingKey, code: null };
}

/** Whether an upgrade at this special slot may work on this building; what stands there now is the caller's to know. */
export function checkSpecialSlotBuildingIdentity(subject: {
  slotId?: number | null;
  buildingKey?: string | null;
  tribe?: string | null;
}): SpecialSlotCheck {
  // The defaults turn undefined into null, so the details of a refusal show null for a value that
  // was not given.
  const { slotId = null, buildingKey = null, tribe } = subject;
  if (slotId === null || !isSpecialCitySlotId(slotId)) {
    return { ok: false, code: SPECIAL_SLOT_CODE.SLOT_NOT_SPECIAL, details: { slotId } };
  }
  const allowed = getSpecialSlotBuildingKeys(slotId);
  // Comes before any look at the tribe, so a smithy on slot 40 is refused with the full list of
  // walls, whatever the tribe.
  if (buildingKey === null || !allowed.includes(buildingKey)) {
    return {
      ok: false,
      code: SPECIAL_SLOT_CODE.BUILDING_NOT_ALLOWED_ON_SLOT,
      details: { slotId, buildingKey, allowed },
    };
  }
  // The rally point is the same for all tribes. Without a tribe, any of the three walls passes.
  if (slotId !== WALL_SLOT_ID || !tribe) return { ok: true, code: null, details: null };
  const wall = resolveTribeWallBuildingKey(tribe);
  if (!wall.ok) return { ok: false, code: wall.code, details: { slotId, tribe } };
  if (wall.buildingKey === buildingKey) return { ok: true, code: null, details: null };
  // A palisade for 'roman' ends here, with 'cityWall' as the expected key.
  return {
    ok: false,
    code: SPECIAL_SLOT_CODE.BUILDING_NOT_ALLOWED_ON_SLOT,
    details: { slotId, buildingKey, tribe, expectedBuildingKey: wall.buildingKey },
  };
}

/**
 * Both bounds are included, and nothing is converted: 19.5 and the text '19' lie in no range.
 */
function isSlotWithin(slotId: unknown, min: number, max: number): boolean {
  return Number.isInteger(slotId) && Number(slotId) >= min && Number(slotId) <= max;
}

function isTribe(tribe: string | null | undefined): tribe is CatalogTribe {
  // `Object.hasOwn` keeps out inherited names such as 'toString', which the `in` operator would
  // accept as a tribe.
  return typeof tribe === 'string' && Object.hasOwn(TRIBE_WALL_BUILDING_KEY, tribe);
}
