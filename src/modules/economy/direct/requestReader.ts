/*
 * Checks the form of an unknown value and passes it on unchanged as a request, or names its first
 * fault. The kind selects the permitted fields, a field outside that list is refused, and each
 * permitted one must then satisfy its rule. The items of a draft go through the same checks, and
 * their faults are wrapped with the row they came from.
 */
import { RESOURCE_GROUP } from '../../../game/catalog/buildAction.ts';
import { isPositiveInteger } from '../../../game/catalog/buildingDataChecks.ts';
import { asInteger, isNonEmptyText, isRecord, type JsonRecord, oneOf } from '../../../utils/readers.ts';
import {
  DIRECT_BUILD_REQUEST_ERROR as CODE,
  type DirectBuildErrorCode,
  type DirectBuildRefusal,
  refusal,
} from './directBuildError.ts';
import {
  DIRECT_DRAFT_MAX_ITEMS,
  type DirectBuildRequest,
  type DirectBuildRequestKind,
  DIRECT_BUILD_REQUEST_KIND as KIND,
} from './directBuildRequest.ts';

type Field = keyof typeof FIELD_RULES;
/**
 * The rule also gets the whole request, because the gold mark depends on the group beside it.
 */
type FieldRule = readonly [accepts: (value: unknown, request: JsonRecord) => boolean, code: DirectBuildErrorCode];

const asKind = oneOf(Object.values(KIND));
const asGroup = oneOf(Object.values(RESOURCE_GROUP));

/**
 * Checked with satisfies instead of a type annotation, so that the field names stay literal and
 * Field can be derived from them. The gold mark is the one field that may be missing; it must
 * otherwise be true, and only for the group of all fields. For a slot only the number's form is
 * tested here, not its range.
 */
const FIELD_RULES = {
  slotId: [(value) => asInteger(value) !== null, CODE.SLOT_ID_INVALID],
  buildingKey: [isNonEmptyText, CODE.BUILDING_KEY_REQUIRED],
  group: [(value) => asGroup(value) !== null, CODE.RESOURCE_GROUP_INVALID],
  targetLevel: [isPositiveInteger, CODE.TARGET_LEVEL_INVALID],
  finishWithGold: [
    (value, { group }) => value === undefined || (value === true && group === RESOURCE_GROUP.ALL),
    CODE.FINISH_WITH_GOLD_INVALID,
  ],
  includeResourceFields: [(value) => typeof value === 'boolean', CODE.INCLUDE_RESOURCE_FIELDS_INVALID],
  items: [Array.isArray, CODE.DRAFT_ITEMS_INVALID],
} satisfies Record<string, FieldRule>;

/**
 * Serves both as the list of permitted fields and as the order of checking: with a bad slot and a
 * bad level, the slot is reported.
 */
const FIELDS_OF_KIND: Readonly<Record<DirectBuildRequestKind, readonly Field[]>> = {
  [KIND.BUILDING_UPGRADE_ONE_LEVEL]: ['slotId'],
  [KIND.BUILDING_UPGRADE_TO_LEVEL]: ['slotId', 'targetLevel'],
  [KIND.BUILDING_UPGRADE_TO_MAX]: ['slotId'],
  [KIND.BUILDING_CONSTRUCT]: ['slotId', 'buildingKey', 'targetLevel'],
  [KIND.BUILDING_CONSTRUCT_MAX]: ['slotId', 'buildingKey'],
  [KIND.RESOURCE_FIELD_UPGRADE_ONE_LEVEL]: ['slotId'],
  [KIND.RESOURCE_FIELD_UPGRADE_TO_LEVEL]: ['slotId', 'targetLevel'],
  [KIND.RESOURCE_FIELD_UPGRADE_TO_MAX]: ['slotId'],
  [KIND.RESOURCE_GROUP_UPGRADE_TO_LEVEL]: ['group', 'targetLevel', 'finishWithGold'],
  [KIND.VILLAGE_UPGRADE_ALL_TO_MAX]: ['includeResourceFields'],
  [KIND.DRAFT]: ['items'],
};

/** The request as it arrived, once its form is proven; whether the village can take it is not asked here. */
export function readDirectBuildRequest(raw: unknown): DirectBuildRequest | DirectBuildRefusal {
  return isRequest(raw) ? raw : (findFault(raw) ?? refusal(CODE.INVALID));
}

/**
 * Shared with the resolution of drafts, so a bad form and a village's refusal reach the caller in
 * the same shape.
 */
export function refuseDraftItem(itemIndex: number, itemError: DirectBuildRefusal): DirectBuildRefusal {
  return refusal(CODE.DRAFT_ITEM_INVALID, { itemIndex, itemError });
}

function isRequest(raw: unknown): raw is DirectBuildRequest {
  return findFault(raw) === null;
}

function findFault(request: unknown): DirectBuildRefusal | null {
  if (!isRecord(request)) return refusal(CODE.INVALID);
  const kind = asKind(request.kind);
  // The kind must be known before it serves as an index below; a name such as toString would
  // otherwise find an inherited member.
  if (!kind) return refusal(CODE.KIND_UNKNOWN, { kind: request.kind ?? null });
  const allowed = FIELDS_OF_KIND[kind];
  // All surplus names are collected and told at once, unlike the rules below, which stop at the
  // first fault.
  const fields = Object.keys(request).filter((name) => name !== 'kind' && !allowed.some((field) => field === name));
  if (fields.length > 0) return refusal(CODE.UNSUPPORTED_FIELD, { kind, fields });
  for (const field of allowed) {
    const [accepts, code]: FieldRule = FIELD_RULES[field];
    if (!accepts(request[field], request)) return refusal(code, { [field]: request[field] ?? null });
  }
  // Only a draft may have items, so an array here means a draft.
  return Array.isArray(request.items) ? findDraftFault(request.items) : null;
}

function findDraftFault(items: readonly unknown[]): DirectBuildRefusal | null {
  if (items.length === 0) return refusal(CODE.DRAFT_EMPTY);
  if (items.length > DIRECT_DRAFT_MAX_ITEMS) {
    return refusal(CODE.DRAFT_TOO_MANY_ITEMS, { itemCount: items.length, maxItems: DIRECT_DRAFT_MAX_ITEMS });
  }
  for (const [itemIndex, item] of items.entries()) {
    const kind = isRecord(item) ? item.kind : null;
    // These two kinds are requests in their own right and could pass findFault, so they must be
    // refused before it is called. This also keeps the recursion one level deep.
    if (kind === KIND.DRAFT) return refusal(CODE.DRAFT_ITEM_NESTED_DRAFT, { itemIndex });
    if (kind === KIND.VILLAGE_UPGRADE_ALL_TO_MAX) return refusal(CODE.DRAFT_ITEM_UPGRADE_ALL, { itemIndex });
    const itemError = findFault(item);
    // The first faulty row ends the check. A row that is no record lands here as well, with a null
    // kind and an invalid request as its error.
    if (itemError) return refuseDraftItem(itemIndex, itemError);
  }
  return null;
}
