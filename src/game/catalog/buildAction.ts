/*
 * Defines the actions that ask for something to be built and checks untrusted input against their
 * form. Validation looks up the building in the catalog once, branches on the action's type and
 * gathers the faults of each field instead of stopping at the first. The helpers return lists,
 * empty when nothing is wrong, which are joined in a fixed order. Resource groups name no
 * building, so they are first resolved to field keys and the level is checked against each.
 * Nothing here throws for a malformed action by design; the outcome is a result with its errors.
 */
import { isNonEmptyText, isRecord, type JsonRecord } from '../../utils/readers.ts';
import { type BuildingCatalogEntry, getBuildingCatalogEntryByKey, hasSourcedMaxLevel } from './buildingCatalog.ts';
import { isPositiveInteger } from './buildingDataChecks.ts';
import { isCitySlotId, isOrdinaryCitySlotId, isResourceFieldSlotId } from './slotDomain.ts';

/**
 * These values are the discriminators that `findFaults` switches on; a new type needs a case
 * there, or it is answered as unknown.
 */
export const BUILD_ACTION_TYPE = {
  CONSTRUCT_BUILDING: 'construct-building',
  UPGRADE_BUILDING_TO_LEVEL: 'upgrade-building-to-level',
  UPGRADE_RESOURCE_FIELD_TO_LEVEL: 'upgrade-resource-field-to-level',
  UPGRADE_RESOURCE_GROUP_TO_LEVEL: 'upgrade-resource-group-to-level',
} as const;

export const RESOURCE_GROUP = { WOOD: 'wood', CLAY: 'clay', IRON: 'iron', CROP: 'crop', ALL: 'all' } as const;

export type ResourceGroup = (typeof RESOURCE_GROUP)[keyof typeof RESOURCE_GROUP];

/** The groups of one field type; "all" spans all four and has no key of its own. */
export const RESOURCE_GROUP_BUILDING_KEY = {
  wood: 'woodcutter',
  clay: 'clayPit',
  iron: 'ironMine',
  crop: 'cropland',
} as const satisfies Record<Exclude<ResourceGroup, 'all'>, string>;

export type ResourceFieldKey = (typeof RESOURCE_GROUP_BUILDING_KEY)[keyof typeof RESOURCE_GROUP_BUILDING_KEY];

/**
 * Shared by all callers and kept in the order wood, clay, iron, crop.
 * `resolveResourceGroupBuildingKeys` hands out copies of it.
 */
export const RESOURCE_FIELD_BUILDING_KEYS: readonly ResourceFieldKey[] = Object.values(RESOURCE_GROUP_BUILDING_KEY);

export const SLOT_PREFERENCE_MODE = { AUTO: 'auto', FIXED: 'fixed' } as const;

/**
 * Only the fixed mode has a slot; validation likewise rejects an automatic preference that carries
 * a `slotId`.
 */
export type SlotPreference = { readonly mode: 'auto' } | { readonly mode: 'fixed'; readonly slotId: number };

export type ConstructBuildingAction = {
  readonly type: 'construct-building';
  readonly buildingKey: string;
  readonly targetLevel: number;
  readonly slotPreference: SlotPreference;
};

/** Several instances of one building can stand in a village, so an upgrade names its slot. */
export type UpgradeBuildingAction = {
  readonly type: 'upgrade-building-to-level';
  readonly slotId: number;
  readonly buildingKey: string;
  readonly targetLevel: number;
};

/**
 * The key is typed as any string; that it names a resource field is established by validation, not
 * by the type.
 */
export type UpgradeResourceFieldAction = {
  readonly type: 'upgrade-resource-field-to-level';
  readonly slotId: number;
  readonly buildingKey: string;
  readonly targetLevel: number;
};

export type UpgradeResourceGroupAction = {
  readonly type: 'upgrade-resource-group-to-level';
  readonly group: ResourceGroup;
  readonly targetLevel: number;
};

/** What is wanted built in a village, before any slot is chosen or any village is looked at. */
export type BuildAction =
  ConstructBuildingAction | UpgradeBuildingAction | UpgradeResourceFieldAction | UpgradeResourceGroupAction;

export const BUILD_ACTION_VALIDATION_CODE = {
  ACTION_INVALID: 'action-invalid',
  ACTION_TYPE_UNKNOWN: 'action-type-unknown',
  BUILDING_KEY_REQUIRED: 'building-key-required',
  BUILDING_KEY_UNKNOWN: 'building-key-unknown',
  TARGET_LEVEL_INVALID: 'target-level-invalid',
  TARGET_LEVEL_EXCEEDS_MAX: 'target-level-exceeds-max',
  SLOT_ID_REQUIRED: 'slot-id-required',
  SLOT_ID_INVALID: 'slot-id-invalid',
  RESOURCE_GROUP_INVALID: 'resource-group-invalid',
  BUILDING_KEY_NOT_RESOURCE_FIELD: 'building-key-not-resource-field',
  UNSUPPORTED_FIELD: 'unsupported-field',
  SLOT_PREFERENCE_REQUIRED: 'slot-preference-required',
  SLOT_PREFERENCE_INVALID: 'slot-preference-invalid',
  SLOT_PREFERENCE_MODE_INVALID: 'slot-preference-mode-invalid',
  FIXED_SLOT_ID_INVALID: 'fixed-slot-id-invalid',
} as const;

/**
 * One fault of one field. A fault inside the slot preference names `slotPreference` as its field,
 * not the nested property.
 */
export type BuildActionValidationError = {
  readonly code: (typeof BUILD_ACTION_VALIDATION_CODE)[keyof typeof BUILD_ACTION_VALIDATION_CODE];
  /** Null when the action as a whole is at fault. */
  readonly field: string | null;
};

/**
 * `valid` is true exactly when `errors` is empty.
 */
export type BuildActionValidationResult = { valid: boolean; errors: readonly BuildActionValidationError[] };

type Fault = BuildActionValidationError;

const CODE = BUILD_ACTION_VALIDATION_CODE;

/** The form of an action against the catalog alone; whether a village can carry it out is the planner's question. */
export function validateBuildAction(action: unknown): BuildActionValidationResult {
  const errors = isRecord(action) ? findFaults(action) : [fault(CODE.ACTION_INVALID, null)];
  return { valid: errors.length === 0, errors };
}

/** The field types of a group in a list of its own, or null for anything that is no group. */
export function resolveResourceGroupBuildingKeys(group: unknown): ResourceFieldKey[] | null {
  // Copies the shared list, so that a caller who changes the answer does not change later ones.
  if (group === RESOURCE_GROUP.ALL) return [...RESOURCE_FIELD_BUILDING_KEYS];
  return isSingleGroup(group) ? [RESOURCE_GROUP_BUILDING_KEY[group]] : null;
}

/**
 * Expects a record and returns its faults in the order of the helper calls, which the tests rely
 * on.
 */
function findFaults(action: JsonRecord): Fault[] {
  const { buildingKey, targetLevel } = action;
  // Null stands for a key that is absent, malformed or not in the catalog. `buildingKeyFaults`
  // tells these apart, and the other checks skip what they cannot judge without an entry.
  const entry = isNonEmptyText(buildingKey) ? getBuildingCatalogEntryByKey(buildingKey) : null;

  switch (action.type) {
    case BUILD_ACTION_TYPE.CONSTRUCT_BUILDING:
      return [
        ...buildingKeyFaults(buildingKey, entry),
        ...targetLevelFaults(targetLevel, entry),
        ...slotPreferenceFaults(action.slotPreference),
        ...unsupportedFields(action, ['type', 'buildingKey', 'targetLevel', 'slotPreference']),
      ];
    case BUILD_ACTION_TYPE.UPGRADE_BUILDING_TO_LEVEL:
      // Any city slot will do here, whereas a fixed preference for a new building must name an
      // ordinary one: slot 40 passes as an upgrade but not as a preference.
      return [
        ...slotFaults(action, isCitySlotId),
        ...buildingKeyFaults(buildingKey, entry),
        ...targetLevelFaults(targetLevel, entry),
        ...unsupportedFields(action, ['type', 'slotId', 'buildingKey', 'targetLevel']),
      ];
    case BUILD_ACTION_TYPE.UPGRADE_RESOURCE_FIELD_TO_LEVEL:
      // The resource field check needs a known entry, so 'warehouse' is reported as no resource
      // field, while 'castle' is reported only as unknown.
      return [
        ...slotFaults(action, isResourceFieldSlotId),
        ...buildingKeyFaults(buildingKey, entry),
        ...(entry && !entry.isResourceField ? [fault(CODE.BUILDING_KEY_NOT_RESOURCE_FIELD, 'buildingKey')] : []),
        ...targetLevelFaults(targetLevel, entry),
        ...unsupportedFields(action, ['type', 'slotId', 'buildingKey', 'targetLevel']),
      ];
    case BUILD_ACTION_TYPE.UPGRADE_RESOURCE_GROUP_TO_LEVEL:
      return [
        ...groupFaults(action.group, targetLevel),
        ...unsupportedFields(action, ['type', 'group', 'targetLevel']),
      ];
    default:
      // Without a known type there is no telling which fields belong, so this is the only fault:
      // `{ type: 'demolish', slotId: 7 }` says nothing about the slot.
      return [fault(CODE.ACTION_TYPE_UNKNOWN, 'type')];
  }
}

/**
 * A key that is missing, empty or not text counts as required; text that the catalog does not know
 * counts as unknown.
 */
function buildingKeyFaults(buildingKey: unknown, entry: BuildingCatalogEntry | null): Fault[] {
  if (!isNonEmptyText(buildingKey)) return [fault(CODE.BUILDING_KEY_REQUIRED, 'buildingKey')];
  return entry ? [] : [fault(CODE.BUILDING_KEY_UNKNOWN, 'buildingKey')];
}

/**
 * The number's own form is judged first, so '5' and 2.5 are invalid whatever the building is.
 * Without an entry there is no maximum to compare with, and the key or group fault speaks for
 * itself.
 */
function targetLevelFaults(targetLevel: unknown, entry: BuildingCatalogEntry | null): Fault[] {
  if (!isPositiveInteger(targetLevel)) return [fault(CODE.TARGET_LEVEL_INVALID, 'targetLevel')];
  if (!entry) return [];
  // An entry without a sourced maximum cannot confirm any level, so even a well-formed one is
  // refused. This check must precede the comparison with `maxLevel`.
  if (!hasSourcedMaxLevel(entry)) return [fault(CODE.TARGET_LEVEL_INVALID, 'targetLevel')];
  return targetLevel > entry.maxLevel ? [fault(CODE.TARGET_LEVEL_EXCEEDS_MAX, 'targetLevel')] : [];
}

/**
 * Only undefined counts as missing; null is a given but invalid slot. The range check receives the
 * raw value and so must judge its type as well.
 */
function slotFaults(action: JsonRecord, isInRange: (slotId: unknown) => boolean): Fault[] {
  if (action.slotId === undefined) return [fault(CODE.SLOT_ID_REQUIRED, 'slotId')];
  return isInRange(action.slotId) ? [] : [fault(CODE.SLOT_ID_INVALID, 'slotId')];
}

function slotPreferenceFaults(preference: unknown): Fault[] {
  const field = 'slotPreference';
  // Unlike a slot id, a preference of null counts as missing.
  if (preference === undefined || preference === null) return [fault(CODE.SLOT_PREFERENCE_REQUIRED, field)];
  if (!isRecord(preference)) return [fault(CODE.SLOT_PREFERENCE_INVALID, field)];
  const { mode, slotId } = preference;
  const isFixed = mode === SLOT_PREFERENCE_MODE.FIXED;
  // The match is exact, so 'Auto' is refused. Past this line the mode is one of the two known
  // ones.
  if (!isFixed && mode !== SLOT_PREFERENCE_MODE.AUTO) return [fault(CODE.SLOT_PREFERENCE_MODE_INVALID, field)];
  // Surplus names are not listed one by one: however many there are, they make a single fault on
  // the preference. `{ mode: 'fixed', slotId: 40, near: 'wall' }` yields that fault and the one
  // for its slot.
  const surplus = unsupportedFields(preference, isFixed ? ['mode', 'slotId'] : ['mode']);
  return [
    ...(surplus.length > 0 ? [fault(CODE.SLOT_PREFERENCE_INVALID, field)] : []),
    ...(isFixed && !isOrdinaryCitySlotId(slotId) ? [fault(CODE.FIXED_SLOT_ID_INVALID, field)] : []),
  ];
}

function groupFaults(group: unknown, targetLevel: unknown): Fault[] {
  const keys = resolveResourceGroupBuildingKeys(group);
  // With no group there are no maximum levels to compare with, but the level's form is still
  // checked: 'stone' with 99 gives one fault, 'stone' with 2.5 gives two.
  if (!keys) return [fault(CODE.RESOURCE_GROUP_INVALID, 'group'), ...targetLevelFaults(targetLevel, null)];
  // The level must suit every field type in the group, so the lowest maximum among them decides.
  const faults = keys.flatMap((key) => targetLevelFaults(targetLevel, getBuildingCatalogEntryByKey(key)));
  // Keeps the first fault of each code. For 'all' with level 99 the four keys produce the same
  // fault four times, and one is reported.
  return faults.filter(({ code }, index) => faults.findIndex((other) => other.code === code) === index);
}

/**
 * Sorting makes the answer independent of the order in which the fields were written: `why` before
 * `because` is still reported as `because`, then `why`.
 */
function unsupportedFields(record: JsonRecord, supported: readonly string[]): Fault[] {
  return Object.keys(record)
    .filter((name) => !supported.includes(name))
    .sort()
    .map((name) => fault(CODE.UNSUPPORTED_FIELD, name));
}

function fault(code: Fault['code'], field: string | null): Fault {
  return { code, field };
}

/**
 * Includes 'all', unlike `isSingleGroup`, and returns a plain boolean that does not narrow the
 * value's type.
 */
export function isResourceGroup(value: unknown): boolean {
  return Object.values<unknown>(RESOURCE_GROUP).includes(value);
}

/**
 * `Object.hasOwn` looks at own keys only, so an inherited name such as 'toString' is no group.
 * 'all' fails too, as it has no key in the map, so callers must handle it beforehand.
 */
function isSingleGroup(group: unknown): group is keyof typeof RESOURCE_GROUP_BUILDING_KEY {
  return typeof group === 'string' && Object.hasOwn(RESOURCE_GROUP_BUILDING_KEY, group);
}
