/*
 * Decides whether values of unknown shape are well-formed attempts, task metadata or import
 * entries. Tables map each field to a test, and `closed` turns such a table into a predicate that
 * can itself serve as a field test in a larger table. The exported guards for metadata and imports
 * run their table first and then add the rules that tie one field to another.
 */
import { isTimestamp } from '../../../utils/isoTime.ts';
import { isNonEmptyText, isRecord } from '../../../utils/readers.ts';
import { type BuildApprovalRecord, validateApprovalRecord } from '../proposals/approvalBinding.ts';
import { ATTEMPT_PHASE } from '../tasks/buildAttempt.ts';
import { isValidReasonLikeShape } from '../tasks/reasonLike.ts';
import { everyOne, type FieldTests, isClosedRecord, isCount, optional, orNull } from '../tasks/recordFields.ts';
import type { BotBuildTaskImportEntry } from '../tasks/taskEnvelope.ts';
import { type BotBuildTaskMeta, GOLD_MARK_SOURCE_KIND } from '../tasks/taskMeta.ts';

/**
 * For fields that belong to the record but whose content is not judged here.
 */
const anything = () => true;
const closed = (tests: FieldTests) => (value: unknown) => isClosedRecord(value, tests);

/**
 * `Object.values<unknown>` widens the list, so `includes` takes a value of any type without a
 * cast.
 */
export const isAttemptPhase = (value: unknown) => Object.values<unknown>(ATTEMPT_PHASE).includes(value);

export const isValidAttemptRecord = closed({
  attemptId: isNonEmptyText,
  taskId: isNonEmptyText,
  intendedServerHost: isNonEmptyText,
  intendedVillageId: isNonEmptyText,
  nextAttempt: isRecord,
  phase: isAttemptPhase,
  outcome: orNull(isValidReasonLikeShape),
  evidenceRefs: everyOne(isValidReasonLikeShape),
  createdAt: isTimestamp,
  updatedAt: optional(orNull(isTimestamp)),
});

const isValidProvenance = closed({
  origin: anything,
  dependencyKind: anything,
  dependencyRelationship: anything,
  sourceTemplateId: anything,
  cost: anything,
  materializedEntryId: anything,
  importKey: isNonEmptyText,
});

const isValidRecoveryFlag = orNull(
  closed({
    requiresResolution: (value) => typeof value === 'boolean',
    flaggedAt: orNull(isNonEmptyText),
    restartId: orNull(isNonEmptyText),
    latestAttemptId: orNull(isNonEmptyText),
    reason: isValidReasonLikeShape,
  }),
);

const isValidOperatorResume = closed({ attemptCount: isCount, resumedAt: isTimestamp });

const isValidGoldMarkSource = closed({
  kind: (value) => value === GOLD_MARK_SOURCE_KIND.INHERITED,
  fromTemplateStepId: isNonEmptyText,
  fromTemplateStepIndex: orNull(isCount),
  fromTaskId: orNull(isNonEmptyText),
});

/**
 * The table is built when the module loads, so the `const` predicates it names have to stand above
 * it. `finishWithGold` accepts `true` but not `false`: a task without the mark leaves the field
 * out.
 */
const META_FIELDS: FieldTests = {
  provenance: isValidProvenance,
  attempts: everyOne(isValidAttemptRecord),
  recovery: optional(isValidRecoveryFlag),
  operatorResume: optional(isValidOperatorResume),
  finishWithGold: optional((value) => value === true),
  goldMarkSource: optional(isValidGoldMarkSource),
};

/**
 * `isProvenApproval` may stand further down because function declarations are hoisted.
 */
const IMPORT_FIELDS: FieldTests = {
  candidateDigest: isNonEmptyText,
  approvalId: isNonEmptyText,
  approvalEventId: isNonEmptyText,
  importedAt: isTimestamp,
  taskIds: everyOne(isNonEmptyText),
  approvalRecord: isProvenApproval,
};

/**
 * A gold mark's source makes sense only beside the mark: metadata with `goldMarkSource` but no
 * `finishWithGold` is refused, while the mark without a source passes.
 */
export function isValidTaskMetaEntry(meta: unknown): meta is BotBuildTaskMeta {
  return isClosedRecord(meta, META_FIELDS) && (meta.goldMarkSource === undefined || meta.finishWithGold === true);
}

/**
 * The digest and approval id stand both on the entry and inside its approval record. They must
 * agree, or an entry could point to one approval and carry another. The second `isRecord` narrows
 * the type for these comparisons.
 */
export function isValidImportEntry(entry: unknown): entry is BotBuildTaskImportEntry {
  return (
    isClosedRecord(entry, IMPORT_FIELDS) &&
    isRecord(entry.approvalRecord) &&
    entry.approvalRecord.candidateDigest === entry.candidateDigest &&
    entry.approvalRecord.approvalId === entry.approvalId
  );
}

/** Its digest is computed anew, so a record that was edited is none. */
export function isProvenApproval(record: unknown): record is BuildApprovalRecord {
  return validateApprovalRecord(record).valid;
}
