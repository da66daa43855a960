/*
 * Turns the entries of an approved plan into tasks and their metadata, without storing anything.
 * Ids are hashes of the import key and the entry's id, so they can be worked out again at any time
 * from those two. Entries are handled in plan order and the first one that fails ends the run with
 * a refusal, so the caller gets tasks for the whole plan or none. Gold marks are read from the
 * template snapshot inside the approved content.
 */
import { sha256 } from '../../../utils/sha256.ts';
import { classifyBuildPlanSpecSource } from '../planning/buildPlanSource.ts';
import type { BuildApprovalContent } from '../proposals/approvalBinding.ts';
import { PLAN_ACTION_ORIGIN, type PlanEntry } from '../proposals/materializedPlan.ts';
import type { BotBuildTask } from '../tasks/botBuildTask.ts';
import { createBotBuildTask } from '../tasks/botBuildTaskLifecycle.ts';
import type { ReasonDetails } from '../tasks/reasonLike.ts';
import { findSlotReservationConflict } from '../tasks/slotReservationConflict.ts';
import { type BotBuildTaskMeta, GOLD_MARK_SOURCE_KIND, type TaskMetaById } from '../tasks/taskMeta.ts';
import { isTemplateStepMarkedForGold } from '../templates/templateGoldMark.ts';
import { BOT_BUILD_TASK_STORE_ERROR_CODE as CODE, type StoreBlocker, type StoreErrorCode } from './storeError.ts';

export type ImportRefusal = StoreBlocker & { readonly message: string };

/**
 * A different event id changes the hash even for the same content, and through it all task ids,
 * which is how a plan can be queued again after its first import is done.
 */
export function importKeyFor(candidateDigest: string, approvalEventId: string): string {
  return sha256(`${candidateDigest}:${approvalEventId}`);
}

/** The same for the same approval event, and never shared between two. */
function deriveTaskId(importKey: string, materializedEntryId: string): string {
  return sha256(`${importKey}:${materializedEntryId}`);
}

/** One task for each entry. They may share slots with each other, but must only continue what is stored. */
export function makeTasksOfPlan(
  content: BuildApprovalContent,
  importKey: string,
  storedTasks: readonly BotBuildTask[],
): { tasks: BotBuildTask[]; taskMeta: TaskMetaById } | ImportRefusal {
  const { templateId, entries } = content.materializedPlan;
  // A plan without a template id gives tasks without a source.
  const source = templateId ? { kind: classifyBuildPlanSpecSource(templateId), templateId } : null;
  // Starts with the stored ids and grows with each new task, so it catches clashes with the queue
  // and within the plan. With entries a, b, a, b the third is refused, because it derives the same
  // id as the first.
  const takenIds = new Set(storedTasks.map(({ id }) => id));
  const tasks: BotBuildTask[] = [];
  const taskMeta: Record<string, BotBuildTaskMeta> = {};

  for (const entry of entries) {
    const { id: materializedEntryId, action } = entry;
    const id = deriveTaskId(importKey, materializedEntryId);
    if (takenIds.has(id)) {
      const message = `Derived task id collides with an existing/other new task: ${id}`;
      return importRefusal(CODE.DUPLICATE_TASK_ID, message, { materializedEntryId });
    }
    const { task, blocker } = createBotBuildTask({ id, villageId: content.intendedVillageId, action, source });
    if (!task) {
      const message = `A materialized entry could not be converted into a valid durable task: ${materializedEntryId}`;
      return importRefusal(CODE.CONFLICTING_REIMPORT, message, { blocker });
    }
    // Only the stored tasks are compared, not those made in this loop. That lets one plan take
    // slot 26 to level 5 and then to 10, while a barracks on a slot where a cranny is queued is
    // refused.
    const conflict = findSlotReservationConflict({ existingTasks: storedTasks, action });
    if (conflict) {
      const message = `Physical slot ${conflict.slotId} is already reserved by an active durable BUILD task (${conflict.reason}).`;
      return importRefusal(CODE.SLOT_ALREADY_RESERVED, message, { ...conflict, materializedEntryId });
    }
    takenIds.add(id);
    tasks.push(task);
    taskMeta[id] = metaOf(entry, content, importKey);
  }
  return { tasks, taskMeta };
}

export function importRefusal(
  code: StoreErrorCode,
  message: string,
  details: ReasonDetails | null = null,
): ImportRefusal {
  return { code, message, details };
}

/**
 * `importKey` leads from the task back to its entry in the envelope's `imports`, where the whole
 * approval is kept. Unmarked tasks get no gold fields at all, as the spread then adds nothing.
 */
function metaOf(entry: PlanEntry, content: BuildApprovalContent, importKey: string): BotBuildTaskMeta {
  const { origin, dependencyKind, dependencyRelationship, sourceTemplateId, cost, id: materializedEntryId } = entry;
  return {
    provenance: {
      origin,
      dependencyKind,
      dependencyRelationship,
      sourceTemplateId,
      cost,
      materializedEntryId,
      importKey,
    },
    attempts: [],
    recovery: null,
    ...resolveEntryGoldMark(entry, content, importKey),
  };
}

/** A mark comes only from the approved template; what a marked step needs first inherits it. */
function resolveEntryGoldMark(
  { origin, owningTemplateStepId, owningTemplateStepIndex }: PlanEntry,
  { templateSnapshot, materializedPlan }: BuildApprovalContent,
  importKey: string,
): Pick<BotBuildTaskMeta, 'finishWithGold' | 'goldMarkSource'> {
  // The owning step is asked, for prerequisites as well, so an entry added for a marked step
  // passes here although it is no step itself.
  if (!isTemplateStepMarkedForGold(templateSnapshot, owningTemplateStepId)) return {};
  // The step's own entry is marked directly and names no source.
  if (origin === PLAN_ACTION_ORIGIN.ORIGINAL) return { finishWithGold: true };
  // Finds the step's own entry, which may come later in the plan than the prerequisite at hand.
  // Its task need not exist yet, since its id follows from the key and the entry alone. If the
  // plan has no such entry, the mark stays and `fromTaskId` is null.
  const stepEntry = materializedPlan.entries.find(
    (entry) => entry.origin === PLAN_ACTION_ORIGIN.ORIGINAL && entry.owningTemplateStepId === owningTemplateStepId,
  );
  return {
    finishWithGold: true,
    goldMarkSource: {
      kind: GOLD_MARK_SOURCE_KIND.INHERITED,
      fromTemplateStepId: owningTemplateStepId,
      fromTemplateStepIndex: owningTemplateStepIndex,
      fromTaskId: stepEntry ? deriveTaskId(importKey, stepEntry.id) : null,
    },
  };
}
