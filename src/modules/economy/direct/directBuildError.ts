/*
 * Holds the codes for refusing a direct build request and joins a code with its facts into a
 * refusal. The code types are derived from the two constant objects, so a new row widens them by
 * itself. Refusals are plain values to be returned, not errors to be thrown.
 */
import type { JsonRecord } from '../../../utils/readers.ts';

/**
 * The union of the values, not of the keys: 'direct-request-draft-empty' belongs to it,
 * 'DRAFT_EMPTY' does not. Without "as const" on the object it would widen to any string.
 */
export type DirectBuildErrorCode = (typeof DIRECT_BUILD_REQUEST_ERROR)[keyof typeof DIRECT_BUILD_REQUEST_ERROR];

export type DirectBuildRefusal = {
  /**
   * Wider than DirectBuildErrorCode by the upgrade-all codes, so whoever handles every refusal
   * must cover both sets.
   */
  readonly code: DirectBuildErrorCode | (typeof UPGRADE_ALL_ERROR)[keyof typeof UPGRADE_ALL_ERROR];
  /** The facts that the owner's sentence is made of. */
  readonly details: JsonRecord;
};

/**
 * OBSERVATION_INCOMPLETE refuses when doubt covers the whole village, UNCLEAR_QUEUE_ENTRY when a
 * queue entry could concern the work asked for.
 */
export const DIRECT_BUILD_REQUEST_ERROR = {
  INVALID: 'direct-request-invalid',
  KIND_UNKNOWN: 'direct-request-kind-unknown',
  UNSUPPORTED_FIELD: 'direct-request-unsupported-field',
  FINISH_WITH_GOLD_INVALID: 'direct-request-finish-with-gold-invalid',
  INCLUDE_RESOURCE_FIELDS_INVALID: 'direct-request-include-resource-fields-invalid',
  BUILDING_KEY_REQUIRED: 'direct-request-building-key-required',
  RESOURCE_GROUP_INVALID: 'direct-request-resource-group-invalid',
  OBSERVATION_INCOMPLETE: 'direct-request-observation-incomplete',
  UNCLEAR_QUEUE_ENTRY: 'direct-request-unclear-queue-entry',
  SLOT_ID_INVALID: 'direct-request-slot-id-invalid',
  SLOT_NOT_OCCUPIED: 'direct-request-slot-not-occupied',
  SLOT_NOT_EMPTY: 'direct-request-slot-not-empty',
  SLOT_NOT_OBSERVED: 'direct-request-slot-not-observed',
  SLOT_BUILDING_UNKNOWN: 'direct-request-slot-building-unknown',
  SLOT_LEVEL_UNKNOWN: 'direct-request-slot-level-unknown',
  SLOT_SPECIAL_UNSUPPORTED: 'direct-request-slot-special-unsupported',
  SLOT_SPECIAL_BUILDING_UNSUPPORTED: 'direct-request-slot-special-building-unsupported',
  SLOT_NOT_RESOURCE_FIELD: 'direct-request-slot-not-resource-field',
  RESOURCE_FIELD_KEY_UNSUPPORTED: 'direct-request-resource-field-key-unsupported',
  BUILDING_KEY_UNKNOWN: 'direct-request-building-key-unknown',
  BUILDING_KEY_IS_RESOURCE_FIELD: 'direct-request-building-key-is-resource-field',
  BUILDING_KEY_SPECIAL_SLOT_ONLY: 'direct-request-building-key-special-slot-only',
  MAX_LEVEL_UNVERIFIED: 'direct-request-max-level-unverified',
  ALREADY_AT_MAX_LEVEL: 'direct-request-already-at-max-level',
  QUEUED_TO_MAX_LEVEL: 'direct-request-queued-to-max-level',
  TARGET_LEVEL_INVALID: 'direct-request-target-level-invalid',
  TARGET_LEVEL_NOT_ABOVE_CURRENT: 'direct-request-target-level-not-above-current',
  TARGET_LEVEL_NOT_ABOVE_QUEUED: 'direct-request-target-level-not-above-queued',
  TARGET_LEVEL_EXCEEDS_MAX: 'direct-request-target-level-exceeds-max',
  RESOURCE_GROUP_NO_FIELDS: 'direct-request-resource-group-no-fields',
  RESOURCE_GROUP_ALREADY_SATISFIED: 'direct-request-resource-group-already-satisfied',
  DRAFT_ITEMS_INVALID: 'direct-request-draft-items-invalid',
  DRAFT_EMPTY: 'direct-request-draft-empty',
  DRAFT_TOO_MANY_ITEMS: 'direct-request-draft-too-many-items',
  DRAFT_ITEM_NESTED_DRAFT: 'direct-request-draft-item-nested-draft',
  DRAFT_ITEM_UPGRADE_ALL: 'direct-request-draft-item-upgrade-all',
  DRAFT_ITEM_INVALID: 'direct-request-draft-item-invalid',
} as const;

/**
 * OBSERVATION_INCOMPLETE is a key here too but with another string, so a comparison with one never
 * matches the other.
 */
export const UPGRADE_ALL_ERROR = {
  OBSERVATION_INCOMPLETE: 'upgrade-all-observation-incomplete',
  NOTHING_TO_UPGRADE: 'upgrade-all-nothing-to-upgrade',
} as const;

/**
 * Details default to an empty object, so readers need no null check. The return type keeps them a
 * general record, which is why refuseUnclearQueue builds its narrower refusal itself.
 */
export function refusal(code: DirectBuildRefusal['code'], details: JsonRecord = {}): DirectBuildRefusal {
  return { code, details };
}
