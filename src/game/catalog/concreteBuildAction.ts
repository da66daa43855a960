/*
 * Describes build actions whose slots are settled and checks unknown values against that shape.
 * Validation first asks for a record, then picks a rule table by the action's type and hands both
 * to `findFaults`. That applies each rule to its own field and then looks for keys that nothing
 * covers. Faults come back as pairs of code and field instead of being thrown, so a caller sees
 * them all at once.
 */
import { isNonEmptyText, isRecord, type JsonRecord } from '../../utils/readers.ts';
import { BUILD_ACTION_TYPE, isResourceGroup, type ResourceGroup } from './buildAction.ts';
import { isPositiveInteger } from './buildingDataChecks.ts';
import { isCitySlotId, isResourceFieldSlotId } from './slotDomain.ts';

/** Where in a template or plan an action comes from. */
export type BuildActionTrace = {
  templateStepId: string;
  templateStepIndex: number;
  /** Position within the expansion of a resource-group step. */
  expandedIndex: number | null;
  sourceGroup: ResourceGroup | null;
};

export type SingleSlotBuildAction = {
  type:
    | typeof BUILD_ACTION_TYPE.CONSTRUCT_BUILDING
    | typeof BUILD_ACTION_TYPE.UPGRADE_BUILDING_TO_LEVEL
    | typeof BUILD_ACTION_TYPE.UPGRADE_RESOURCE_FIELD_TO_LEVEL;
  slotId: number;
  buildingKey: string;
  targetLevel: number;
};

export type ResourceGroupBuildAction = {
  type: typeof BUILD_ACTION_TYPE.UPGRADE_RESOURCE_GROUP_TO_LEVEL;
  group: ResourceGroup;
  targetLevel: number;
  affectedSlotIds: readonly number[];
};

/** A build action whose slot is settled: what a plan entry and a build task carry. */
export type ConcreteBuildAction = (SingleSlotBuildAction | ResourceGroupBuildAction) & BuildActionTrace;

const CONCRETE_BUILD_ACTION_VALIDATION_CODE = {
  ACTION_INVALID: 'concrete-action-invalid',
  TYPE_UNKNOWN: 'concrete-action-type-unknown',
  SLOT_ID_INVALID: 'concrete-action-slot-id-invalid',
  BUILDING_KEY_INVALID: 'concrete-action-building-key-invalid',
  TARGET_LEVEL_INVALID: 'concrete-action-target-level-invalid',
  GROUP_INVALID: 'concrete-action-group-invalid',
  AFFECTED_SLOT_IDS_INVALID: 'concrete-action-affected-slot-ids-invalid',
  TEMPLATE_STEP_ID_INVALID: 'concrete-action-template-step-id-invalid',
  TEMPLATE_STEP_INDEX_INVALID: 'concrete-action-template-step-index-invalid',
  EXPANDED_INDEX_INVALID: 'concrete-action-expanded-index-invalid',
  SOURCE_GROUP_INVALID: 'concrete-action-source-group-invalid',
  UNSUPPORTED_FIELD: 'concrete-action-unsupported-field',
} as const;

export type ConcreteBuildActionError = {
  code: (typeof CONCRETE_BUILD_ACTION_VALIDATION_CODE)[keyof typeof CONCRETE_BUILD_ACTION_VALIDATION_CODE];
  field: string | null;
};

/**
 * A rule sees only the value of its own field, and undefined when the field is absent.
 */
type FieldRule = readonly [field: string, accepts: (value: unknown) => boolean, code: ConcreteBuildActionError['code']];

const CODE = CONCRETE_BUILD_ACTION_VALIDATION_CODE;

/**
 * `Number.isInteger` converts nothing, so the text '3' fails while 0 passes; `Number(value)` is
 * there because the type is still unknown.
 */
const isIndex = (value: unknown) => Number.isInteger(value) && Number(value) >= 0;

/**
 * These apply to all action types. Null has to be written out: an absent `expandedIndex` reads as
 * undefined, which is neither null nor an index, and is a fault.
 */
const TRACE_RULES: readonly FieldRule[] = [
  ['templateStepId', isNonEmptyText, CODE.TEMPLATE_STEP_ID_INVALID],
  ['templateStepIndex', isIndex, CODE.TEMPLATE_STEP_INDEX_INVALID],
  ['expandedIndex', (value) => value === null || isIndex(value), CODE.EXPANDED_INDEX_INVALID],
  ['sourceGroup', (value) => value === null || isResourceGroup(value), CODE.SOURCE_GROUP_INVALID],
];

const singleSlotRules = (isSlot: (value: unknown) => boolean): readonly FieldRule[] => [
  ['slotId', isSlot, CODE.SLOT_ID_INVALID],
  ['buildingKey', isNonEmptyText, CODE.BUILDING_KEY_INVALID],
  ['targetLevel', isPositiveInteger, CODE.TARGET_LEVEL_INVALID],
  ...TRACE_RULES,
];

/**
 * The slot check is the only difference: buildings take slots 19 to 40, the rally point's and the
 * wall's included, and fields take 1 to 18.
 */
const BUILDING_RULES = singleSlotRules(isCitySlotId);
const FIELD_RULES = singleSlotRules(isResourceFieldSlotId);
/**
 * `every` holds for an empty list, so a group that affects no slots passes; a single slot outside
 * 1 to 18 fails the whole field.
 */
const GROUP_RULES: readonly FieldRule[] = [
  ['group', isResourceGroup, CODE.GROUP_INVALID],
  ['targetLevel', isPositiveInteger, CODE.TARGET_LEVEL_INVALID],
  [
    'affectedSlotIds',
    (value) => Array.isArray(value) && value.every(isResourceFieldSlotId),
    CODE.AFFECTED_SLOT_IDS_INVALID,
  ],
  ...TRACE_RULES,
];

/** Every structural fault of an action; an empty list means it is valid. */
export function validateConcreteBuildAction(action: unknown): ConcreteBuildActionError[] {
  if (!isRecord(action)) return [{ code: CODE.ACTION_INVALID, field: null }];
  switch (action.type) {
    case BUILD_ACTION_TYPE.CONSTRUCT_BUILDING:
    case BUILD_ACTION_TYPE.UPGRADE_BUILDING_TO_LEVEL:
      // These names have no rule: the switch has already judged `type`, and `slotPreference` is
      // tolerated whatever its value.
      return findFaults(action, BUILDING_RULES, ['type', 'slotPreference']);
    case BUILD_ACTION_TYPE.UPGRADE_RESOURCE_FIELD_TO_LEVEL:
      return findFaults(action, FIELD_RULES, ['type', 'slotPreference']);
    case BUILD_ACTION_TYPE.UPGRADE_RESOURCE_GROUP_TO_LEVEL:
      // A group has no single slot, so here `slotPreference` is reported as unsupported.
      return findFaults(action, GROUP_RULES, ['type']);
    default:
      return [{ code: CODE.TYPE_UNKNOWN, field: 'type' }];
  }
}

function findFaults(
  action: JsonRecord,
  rules: readonly FieldRule[],
  otherFields: readonly string[],
): ConcreteBuildActionError[] {
  const faults = rules
    .filter(([field, accepts]) => !accepts(action[field]))
    .map(([field, , code]) => ({ code, field }));
  // Sorted by name, so that the result does not depend on the order in which keys were added. A
  // group action with `templateStepIndex` -1 and an extra `slotId` yields the index fault first,
  // then `slotId` as unsupported.
  const unsupported = Object.keys(action)
    .filter((name) => !otherFields.includes(name) && !rules.some(([field]) => field === name))
    .sort()
    .map((field) => ({ code: CODE.UNSUPPORTED_FIELD, field }));
  return [...faults, ...unsupported];
}
