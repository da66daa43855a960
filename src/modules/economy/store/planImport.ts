/*
 * Brings an approved plan into a village's queue. The request is proven before the stored queue is
 * consulted; then, inside one `files.change`, an earlier import is looked for, and only without
 * one are tasks made and saved. Import entry, tasks and metadata go into the same save, so they
 * cannot get out of step. The refusals made here come back as a `blocker` in the result.
 */
import { isTimestamp } from '../../../utils/isoTime.ts';
import { jsonCopy } from '../../../utils/jsonCopy.ts';
import { isNonEmptyText } from '../../../utils/readers.ts';
import { type BuildApprovalRecord, validateApprovalRecord } from '../proposals/approvalBinding.ts';
import { validateMaterializedPlan } from '../proposals/materializedPlan.ts';
import { isTerminalTask } from '../tasks/botBuildTask.ts';
import {
  type BotBuildTaskImportEntry,
  type BotBuildTaskStoreEnvelope,
  type BuildScope,
  emptyEnvelope,
} from '../tasks/taskEnvelope.ts';
import { type ImportRefusal, importKeyFor, importRefusal, makeTasksOfPlan } from './planTasks.ts';
import { isProvenApproval } from './recordChecks.ts';
import { BOT_BUILD_TASK_STORE_ERROR_CODE as CODE } from './storeError.ts';
import type { PlanImportRequest, PlanImportResult } from './storeTypes.ts';
import { requireScope } from './tasksRoot.ts';
import { NO_QUEUE, type VillageFiles } from './villageFiles.ts';

/** The only way for tasks into the store: every entry of an approved plan in one write, or none. */
export function importApprovedPlan(files: VillageFiles, request: PlanImportRequest): PlanImportResult {
  requireScope(request);
  const approvalRecord = proveRequest(request);
  // Only a proven record has a `candidate`, so this tells it from a refusal.
  if (!('candidate' in approvalRecord)) return refuse(approvalRecord);
  const { candidateDigest, approvalId } = approvalRecord;
  const { approvalEventId, importedAt } = request;
  // Content and event together make the key: sending the same event again finds its entry, while a
  // new approval of equal content gets another key.
  const importKey = importKeyFor(candidateDigest, approvalEventId);

  return files.change(request, (stored, save) => {
    const envelope = stored?.envelope ?? emptyEnvelope(request);
    // The exact key counts even when all its tasks have ended, so a resent event adds no work
    // twice. The search by content comes second and needs unfinished tasks.
    const earlier = envelope.imports[importKey] ?? findImportWithLiveWork(envelope, candidateDigest);
    // A repeat answers with the earlier task ids and does not save, so the revision stays as it
    // was.
    if (stored && earlier) {
      return { ok: true, blocker: null, ...stored, taskIds: earlier.taskIds, addedTasks: 0, alreadyImported: true };
    }

    const made = makeTasksOfPlan(approvalRecord.candidate.content, importKey, envelope.tasks);
    // Leaving before `save` is what makes a refusal whole: tasks already made for earlier entries
    // are simply dropped.
    if ('code' in made) return refuse(made);
    const taskIds = made.tasks.map(({ id }) => id);
    const entry = { candidateDigest, approvalId, approvalEventId, importedAt, taskIds, approvalRecord };
    // New tasks go behind the stored ones, and the envelope's own objects are spread into new ones
    // instead of being changed in place.
    const saved = save({
      imports: { ...envelope.imports, [importKey]: entry },
      tasks: [...envelope.tasks, ...made.tasks],
      taskMeta: { ...envelope.taskMeta, ...made.taskMeta },
    });
    return { ok: true, blocker: null, ...saved, taskIds, addedTasks: taskIds.length, alreadyImported: false };
  });
}

/** The store's own copy of the approval, once nothing in it has been taken at face value. */
function proveRequest(request: PlanImportRequest): BuildApprovalRecord | ImportRefusal {
  // The order matters: the scope and plan checks reach deep into the record, so its integrity has
  // to be proven first.
  const { approvalEventId, importedAt, approvalRecord } = request;
  if (!isNonEmptyText(approvalEventId))
    return importRefusal(CODE.APPROVAL_EVENT_ID_REQUIRED, 'approvalEventId is required.');
  if (!isTimestamp(importedAt)) {
    return importRefusal(CODE.ATTEMPT_INVALID, 'importedAt must be a caller-supplied ISO timestamp.');
  }
  if (!isProvenApproval(approvalRecord)) {
    // The verdict has already fallen; this call only collects the errors to report.
    const { errors } = validateApprovalRecord(approvalRecord);
    return importRefusal(CODE.APPROVAL_RECORD_INVALID, 'The approval record failed integrity validation.', { errors });
  }
  // Each check answers null when it passes, so the first refusal wins and the copy is made only
  // when both pass.
  return checkScope(approvalRecord, request) ?? checkPlan(approvalRecord) ?? jsonCopy(approvalRecord);
}

/**
 * Host and village must both match: an approval for village 8 is refused for any other village,
 * even on the same host.
 */
function checkScope({ candidate: { content } }: BuildApprovalRecord, scope: BuildScope): ImportRefusal | null {
  const expected = { serverHost: scope.serverHost, villageId: scope.villageId };
  const actual = { serverHost: content.intendedServerHost, villageId: content.intendedVillageId };
  if (actual.serverHost === expected.serverHost && actual.villageId === expected.villageId) return null;
  const message = 'The approval record scope does not match the requested serverHost/villageId.';
  return importRefusal(CODE.APPROVAL_SCOPE_MISMATCH, message, { expected, actual });
}

/** A digest proves that nothing changed, not that a plan was ever there. */
function checkPlan({ candidate: { content } }: BuildApprovalRecord): ImportRefusal | null {
  const plan = content.materializedPlan;
  if (!isNonEmptyText(plan?.reviewedProposalDigest)) {
    const message = 'The approved plan is missing its reviewed-proposal binding.';
    return importRefusal(CODE.REVIEWED_PROPOSAL_BINDING_MISSING, message);
  }
  // A blocker list that is not an array is treated like a blocked plan, so a missing list cannot
  // pass for an empty one.
  if (!Array.isArray(plan.blockers) || plan.blockers.length > 0) {
    const message = 'The approved plan still has remaining blockers and cannot be imported.';
    return importRefusal(CODE.MATERIALIZED_PLAN_BLOCKED, message);
  }
  const { valid, errors } = validateMaterializedPlan({ ...plan, ok: true });
  const message = 'The approved plan failed structural/concrete-action validation.';
  return valid ? null : importRefusal(CODE.MATERIALIZED_PLAN_INVALID, message, { errors });
}

/** The same content may be approved again, but only once nothing of its earlier import is left to do. */
function findImportWithLiveWork(
  { imports, tasks }: BotBuildTaskStoreEnvelope,
  candidateDigest: string,
): BotBuildTaskImportEntry | undefined {
  // One unfinished task is enough: if an import made two tasks and one has ended, the same content
  // still counts as imported. Tasks no longer in the queue do not count as live.
  const liveIds = new Set(tasks.filter((task) => !isTerminalTask(task)).map(({ id }) => id));
  return Object.values(imports).find(
    (entry) => entry.candidateDigest === candidateDigest && entry.taskIds.some((id) => liveIds.has(id)),
  );
}

/**
 * A refusal has the same fields as a success, with no task ids and nothing added, so callers can
 * read either without a special case.
 */
function refuse(blocker: ImportRefusal): PlanImportResult {
  return { ok: false, blocker, ...NO_QUEUE, taskIds: [], addedTasks: 0, alreadyImported: false };
}
