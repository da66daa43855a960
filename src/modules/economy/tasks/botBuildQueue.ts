/*
 * Checks the entries of the bot's own build queue and gathers them, with their faults, into one
 * queue value. A single entry is judged by text, action, source, trace and field checks whose
 * errors are joined, so one pass reports several faults at once. Building a queue runs that check
 * on each entry in order, adds the entry's place to its errors and looks for repeated ids among
 * the valid ones. Faults are returned as data, so a caller must look at the valid flag before
 * using the entries.
 */
import {
  type ConcreteBuildAction,
  type ConcreteBuildActionError,
  validateConcreteBuildAction,
} from '../../../game/catalog/concreteBuildAction.ts';
import { jsonCopy } from '../../../utils/jsonCopy.ts';
import { isNonEmptyText, isRecord, type JsonRecord } from '../../../utils/readers.ts';
import { BUILD_PLAN_SOURCE_KIND, type BuildPlanSourceKind } from '../planning/buildPlanSource.ts';
import { type FieldTests, isAbsent, isClosedRecord, unsupportedFields } from './recordFields.ts';

/** Work that the bot means to do, never a proof that the game's own queue holds it. */
export type BotBuildQueueEntry = {
  readonly id: string;
  readonly villageId: string;
  readonly action: ConcreteBuildAction;
  /**
   * May be left out on the way in; a valid entry leaves the queue builder with null in its place.
   */
  readonly source?: BotBuildQueueSource | null;
};

/** Where an entry came from. What it says of the step must agree with the action's own trace. */
export type BotBuildQueueSource = {
  readonly kind?: BuildPlanSourceKind | null;
  readonly templateId?: string | null;
  readonly templateStepId?: string | null;
  readonly templateStepIndex?: number | null;
  readonly expandedIndex?: number | null;
  readonly sourceGroup?: string | null;
};

/**
 * The field is null when the entry as a whole is at fault, and details are filled only for an
 * action that its own validator refused.
 */
export type EntryError = { code: string; field: string | null; details?: ConcreteBuildActionError[] };

type QueueError = EntryError & { index: number; entryId: string };

/** An invalid queue still lists every entry, so that an error's index leads to it. */
export type BotBuildQueue = {
  readonly kind: typeof BOT_BUILD_QUEUE_KIND;
  /**
   * True only when there is no error at all, so one bad or repeated entry makes the whole queue
   * invalid.
   */
  readonly valid: boolean;
  readonly entries: readonly BotBuildQueueEntry[];
  readonly errors: readonly QueueError[];
};

const BOT_BUILD_QUEUE_KIND = 'bot-build-queue';

const BOT_BUILD_QUEUE_ENTRY_VALIDATION_CODE = {
  ENTRY_INVALID: 'entry-invalid',
  ID_REQUIRED: 'id-required',
  ID_INVALID: 'id-invalid',
  VILLAGE_ID_REQUIRED: 'village-id-required',
  VILLAGE_ID_INVALID: 'village-id-invalid',
  ACTION_REQUIRED: 'action-required',
  ACTION_INVALID: 'action-invalid',
  ACTION_UNRESOLVED_AUTO: 'action-unresolved-auto',
  SOURCE_INVALID: 'source-invalid',
  SOURCE_ACTION_TRACE_CONFLICT: 'source-action-trace-conflict',
  UNSUPPORTED_FIELD: 'unsupported-field',
} as const;

const BOT_BUILD_QUEUE_VALIDATION_CODE = { DUPLICATE_ENTRY_ID: 'duplicate-entry-id' } as const;

const CODE = BOT_BUILD_QUEUE_ENTRY_VALIDATION_CODE;
const ENTRY_FIELDS = ['id', 'villageId', 'action', 'source'];
/**
 * These fields can stand both on the source and on the action, so they are the ones compared for a
 * conflict.
 */
const SOURCE_ACTION_TRACE_OVERLAP_FIELDS = ['templateStepId', 'templateStepIndex', 'expandedIndex', 'sourceGroup'];

const isTextIfStated = (value: unknown) => isAbsent(value) || typeof value === 'string';
const isIntegerIfStated = (value: unknown) => isAbsent(value) || Number.isInteger(value);

/**
 * The closed list of what a source may hold: null or a missing value passes each test, while a
 * field not named here makes the source invalid.
 */
const SOURCE_FIELDS: FieldTests = {
  kind: (value) => isAbsent(value) || Object.values<unknown>(BUILD_PLAN_SOURCE_KIND).includes(value),
  templateId: isTextIfStated,
  templateStepId: isTextIfStated,
  templateStepIndex: isIntegerIfStated,
  expandedIndex: isIntegerIfStated,
  sourceGroup: isTextIfStated,
};

/** Shapes, types and ranges only: what planning settled is not judged again. */
export function validateBotBuildQueueEntry(entry: unknown): { valid: boolean; errors: EntryError[] } {
  // The field checks read properties, so anything that is not a record stops here with a single
  // error.
  const errors = isRecord(entry) ? findEntryErrors(entry) : [{ code: CODE.ENTRY_INVALID, field: null }];
  return { valid: errors.length === 0, errors };
}

export function createBotBuildQueue(given: readonly BotBuildQueueEntry[] = []): BotBuildQueue {
  const errors: QueueError[] = [];
  const seenIds = new Set<string>();
  const entries = given.map((entry, index) => {
    const place = { index, entryId: entry.id };
    const validation = validateBotBuildQueueEntry(entry);
    errors.push(...validation.errors.map((error) => ({ ...error, ...place })));
    // An invalid entry is kept as given, to hold its index, and its id is not remembered: a later
    // valid entry with the same id is no duplicate.
    if (!validation.valid) return { ...entry };
    // The first holder of an id stays clean and each later one gets the error, yet the repeated
    // entry is still listed.
    if (seenIds.has(entry.id)) {
      errors.push({ code: BOT_BUILD_QUEUE_VALIDATION_CODE.DUPLICATE_ENTRY_ID, field: 'id', ...place });
    }
    seenIds.add(entry.id);
    // Rebuilt from the four known fields, so that each valid entry has the same shape.
    return jsonCopy({ id: entry.id, villageId: entry.villageId, action: entry.action, source: entry.source ?? null });
  });
  return { kind: BOT_BUILD_QUEUE_KIND, valid: errors.length === 0, entries, errors };
}

function findEntryErrors(entry: JsonRecord): EntryError[] {
  return [
    ...findTextErrors(entry, 'id', CODE.ID_REQUIRED, CODE.ID_INVALID),
    ...findTextErrors(entry, 'villageId', CODE.VILLAGE_ID_REQUIRED, CODE.VILLAGE_ID_INVALID),
    ...findActionErrors(entry.action),
    ...findSourceErrors(entry.source),
    ...findTraceConflicts(entry),
    ...unsupportedFields(entry, ENTRY_FIELDS).map((field) => ({ code: CODE.UNSUPPORTED_FIELD, field })),
  ];
}

/**
 * Tells a missing value from a wrong one: a null id gives the required code, an empty string the
 * invalid code.
 */
function findTextErrors(entry: JsonRecord, field: string, required: string, invalid: string): EntryError[] {
  if (isNonEmptyText(entry[field])) return [];
  return [{ code: isAbsent(entry[field]) ? required : invalid, field }];
}

function findActionErrors(action: unknown): EntryError[] {
  if (isAbsent(action)) return [{ code: CODE.ACTION_REQUIRED, field: 'action' }];
  // The mere presence of the key counts, even with null as its value. This comes before the
  // general check so that an action whose slot is still to be chosen gets its own code and not a
  // plain invalid one.
  if (isRecord(action) && 'slotPreference' in action) return [{ code: CODE.ACTION_UNRESOLVED_AUTO, field: 'action' }];
  const details = validateConcreteBuildAction(action);
  return details.length === 0 ? [] : [{ code: CODE.ACTION_INVALID, field: 'action', details }];
}

function findSourceErrors(source: unknown): EntryError[] {
  return isAbsent(source) || isClosedRecord(source, SOURCE_FIELDS)
    ? []
    : [{ code: CODE.SOURCE_INVALID, field: 'source' }];
}

function findTraceConflicts({ source, action }: JsonRecord): EntryError[] {
  // Without both records there is nothing to compare, and the other checks have already reported a
  // malformed one.
  if (!isRecord(source) || !isRecord(action)) return [];
  return SOURCE_ACTION_TRACE_OVERLAP_FIELDS.filter(
    (field) => source[field] !== undefined && source[field] !== action[field],
  ).map((field) => ({ code: CODE.SOURCE_ACTION_TRACE_CONFLICT, field }));
}
