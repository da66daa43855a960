/*
 * Judges the active tasks of a queue in order against one village read, and tells for each whether
 * it can run now or what holds it back. Every task first becomes a candidate with its approval and
 * any detected cancellation. Candidates with no standing of their own are then judged for slot
 * holds, for earlier tasks on the same slots, and last by revalidation. The finished walk answers
 * two more questions: whether only the end of a construction can help, and whether the unread view
 * is worth loading.
 */
import { CANCELLATION_UNCONFIRMED_REASON_CODE } from '../tasks/attemptCancellation.ts';
import type { BotBuildTask } from '../tasks/botBuildTask.ts';
import { isBotBuildTaskActive } from '../tasks/botBuildTaskBuckets.ts';
import { collectRevalidationBlockedSlotIds } from './buildStrictLookAhead.ts';
import {
  EARLIER_TASK_ON_SLOT_ACTIVE_REASON_CODE,
  findEarlierWalkEntryOnSlots,
  type SelectableWalkEntry,
  type SlotOrder,
} from './buildTaskSelectionPolicy.ts';
import {
  type CancellationDecision,
  type CancellationDetection,
  decideTaskExternalCancellation,
  isUnattributedQueueDetection,
} from './externalCancellation.ts';
import { isBlockedOnGamePage } from './gamePageBlock.ts';
import { canUnreadViewCompleteRead } from './observationViews.ts';
import { revalidateGuarded } from './revalidation/effectiveSlotGuard.ts';
import { describeRevalidationSkip, isUnattributedQueueRevalidation } from './revalidation/revalidationResult.ts';
import { describeSlotHoldReason, findAnyTaskHoldingSlots, type SlotHold } from './slotHolds.ts';
import type { ApprovedQueue, TaskApproval } from './taskApproval.ts';
import {
  explainCancellationUnreadViewNeed,
  explainRevalidationUnreadViewNeed,
  needOf,
  type UnreadViewNeed,
} from './unreadViewNeed.ts';
import { isTaskOnObservedViews, type VillageRead } from './villageRead.ts';

/** One active task on the walk through a whole queue. */
export type BuildTaskWalkEntry = SelectableWalkEntry &
  WalkCandidate & {
    slotHold: SlotHold | null;
    slotOrder: SlotOrder | null;
  };

export type WalkCandidate = {
  task: BotBuildTask;
  approval: TaskApproval;
  /**
   * Null when nothing was detected, but also when the task's view was not read and detection never
   * ran; the standing tells the two apart.
   */
  detected: CancellationDetection | null;
  /** Null while nothing of its own holds the task back. */
  standing: WalkStanding | null;
};

export type WalkStanding = Pick<SelectableWalkEntry, 'state' | 'skipReason'>;

type Entry = BuildTaskWalkEntry;

/**
 * Defaults for an entry that is never revalidated, so that a task held back by its own standing
 * can't pass for safe or satisfied.
 */
const UNJUDGED = {
  revalidation: null,
  slotHold: null,
  slotOrder: null,
  safe: false,
  satisfied: false,
  pendingSlotIds: [],
} as const;

const VIEW_NOT_READ: WalkStanding = { state: 'view-not-read', skipReason: 'view-not-read' };

/**
 * A decision without a row here gives undefined, and previewWalkTask then falls back to the
 * approval.
 */
const STANDING_BY_DETECTION: { readonly [decision in CancellationDecision]?: WalkStanding } = {
  hold: { state: 'held', skipReason: 'held' },
  unconfirmed: { state: 'awaiting-read', skipReason: CANCELLATION_UNCONFIRMED_REASON_CODE },
  undecided: { state: 'awaiting-read', skipReason: 'cancellation-undecided' },
};

/**
 * 'view-not-read' is left out, so a single task on an unread view keeps
 * isWalkWaitingOnUnattributedQueue from being true.
 */
const WALK_STATES_NEVER_RUNNABLE_BEFORE_A_QUEUE_FINISH: readonly Entry['state'][] = [
  'held',
  'approval-failed',
  'slot-held',
  'slot-ordered',
];

/** All that holds a task back before it is judged. */
export function previewWalkTask(task: BotBuildTask, queue: ApprovedQueue, read: VillageRead): WalkCandidate {
  const approval = queue.resolveTaskApprovalBinding(task);
  // Leaves before the detection, which would have no view of the task to go by. The approval is
  // still passed on, since explainFlexibleUnreadViewNeed loads no page for an unapproved task.
  if (!isTaskOnObservedViews(task, read)) return { task, approval, detected: null, standing: VIEW_NOT_READ };
  const detected = decideTaskExternalCancellation(queue.taskMeta[task.id], read);
  const unapproved: WalkStanding | null = approval.ok ? null : { state: 'approval-failed', skipReason: approval.code };
  // A detection with a standing wins over a failed approval: a task that is both on hold and
  // unapproved is 'held'.
  return { task, approval, detected, standing: (detected && STANDING_BY_DETECTION[detected.decision]) ?? unapproved };
}

/** The whole walk, with nothing written. */
export function previewWalk(queue: ApprovedQueue, read: VillageRead): Entry[] {
  const candidates = queue.tasks.filter(isBotBuildTaskActive).map((task) => previewWalkTask(task, queue, read));
  return evaluateWalk(candidates, queue, read);
}

/**
 * Candidates must come in queue order, because a task can be ordered only behind entries already
 * walked.
 */
export function evaluateWalk(candidates: readonly WalkCandidate[], queue: ApprovedQueue, read: VillageRead): Entry[] {
  // Built from all candidates before the loop, so that what the read showed of a later task is
  // known while an earlier one is judged.
  const findHold = createHoldFinder(candidates, queue);
  const walked: Entry[] = [];

  function evaluate(task: BotBuildTask): WalkStanding & Partial<Entry> {
    const slotHold = findHold(task);
    if (slotHold) return { slotHold, state: 'slot-held', skipReason: describeSlotHoldReason(slotHold, task).code };
    const slotOrder = findEarlierWalkEntryOnSlots(walked, task, read.reconciled.slots);
    if (slotOrder) return { slotOrder, state: 'slot-ordered', skipReason: EARLIER_TASK_ON_SLOT_ACTIVE_REASON_CODE };

    const revalidation = revalidateGuarded(task, read, queue);
    const safe = revalidation.decision === 'safe-candidate';
    // An 'already-satisfied' task on an incomplete read is neither safe nor satisfied, and keeps a
    // skip reason.
    return {
      state: 'evaluated',
      revalidation,
      safe,
      satisfied: revalidation.decision === 'already-satisfied' && read.reconciled.complete,
      pendingSlotIds: collectRevalidationBlockedSlotIds(revalidation),
      skipReason: safe ? null : describeRevalidationSkip(revalidation),
    };
  }

  for (const candidate of candidates) {
    // The judgement must be spread last to replace the defaults. It sets state but leaves standing
    // null, so a 'slot-held' entry still counts as having no standing of its own when the hold
    // finder is built from a finished walk.
    walked.push({ ...candidate, ...UNJUDGED, ...(candidate.standing ?? evaluate(candidate.task)) });
  }
  return walked;
}

/** Some task stands still for an entry without a slot, and no other can go on before a construction ends. */
export function isWalkWaitingOnUnattributedQueue(walk: readonly Entry[]): boolean {
  // A task is also stopped through its holder: if A stands still for such an entry and B is held
  // by A, both count.
  const isStopped = ({ detected, revalidation, slotHold }: Entry) =>
    isUnattributedQueueDetection(detected) ||
    (revalidation !== null && isUnattributedQueueRevalidation(revalidation)) ||
    isUnattributedQueueDetection(findEntry(walk, slotHold?.holderTaskId)?.detected);
  const waitsForAnEnd = ({ state, pendingSlotIds }: Entry) =>
    WALK_STATES_NEVER_RUNNABLE_BEFORE_A_QUEUE_FINISH.includes(state) || pendingSlotIds.length > 0;
  // The first test also keeps an empty walk from counting as waiting, for which every() alone
  // would be true.
  return walk.some(isStopped) && walk.every((entry) => isStopped(entry) || waitsForAnEnd(entry));
}

/** Only a task ahead of the first one that can be pressed is worth another page load. */
export function explainFlexibleUnreadViewNeed(queue: ApprovedQueue, read: VillageRead): UnreadViewNeed | null {
  const walk = previewWalk(queue, read);
  const findHold = createHoldFinder(walk, queue);
  const firstClear = walk.find(({ safe, task }) => safe && !isBlockedOnGamePage(task));

  function explain({ task, state, approval, detected, revalidation, slotHold, slotOrder }: Entry) {
    if (state === 'view-not-read') {
      // An entry on an unread view was never checked for holds, and its slotHold is null for that
      // reason alone, so the check is made here.
      const isPassedOver = !approval.ok || findHold(task) || (firstClear && isBlockedOnGamePage(task));
      // Built by hand, since needOf would turn the empty entries into no need at all.
      return isPassedOver ? null : ({ reason: 'task-on-unread-view', taskId: task.id, entries: [] } as const);
    }
    if (revalidation) return explainRevalidationUnreadViewNeed(task, revalidation, read);
    const earlier = findEntry(walk, slotOrder?.earlierTaskId);
    // The need names the earlier task, not this one: its satisfaction is what the complete read
    // would settle.
    if (earlier?.revalidation?.decision === 'already-satisfied') {
      const entries = canUnreadViewCompleteRead(read.reconciled, read.observation.observedViews);
      return needOf('earlier-task-satisfaction-needs-complete-read', earlier.task.id, entries);
    }
    // For a held slot the open question is the holder's cancellation. A holder that is not on the
    // walk leaves the task's own detection to go by.
    const undecided = findEntry(walk, slotHold?.holderTaskId) ?? { task, detected };
    return explainCancellationUnreadViewNeed(undecided.task, undecided.detected, read);
  }

  for (const entry of walk) {
    // With no clear task firstClear is undefined, matches no entry, and the whole walk is
    // searched.
    if (entry === firstClear) break;
    const need = explain(entry);
    if (need) return need;
  }
  return null;
}

/** What this read showed of a task's construction holds over what is stored of it. */
function createHoldFinder(
  walk: readonly WalkCandidate[],
  queue: ApprovedQueue,
): (task: BotBuildTask) => SlotHold | null {
  const holdingOverrides = new Map<string, boolean>();
  for (const entry of walk) {
    const isHolding = readWalkSlotHolding(entry);
    // A null answer sets no override, so a read that can't tell doesn't pass for one that saw no
    // hold.
    if (isHolding !== null) holdingOverrides.set(entry.task.id, isHolding);
  }
  return (task) =>
    findAnyTaskHoldingSlots({ orderedTasks: queue.tasks, taskMetaById: queue.taskMeta, task, holdingOverrides });
}

/** Null where the read can't tell. */
function readWalkSlotHolding({ standing, detected }: WalkCandidate): boolean | null {
  const state = standing?.state;
  // Must come before the last line: an undecided task stands at 'awaiting-read' too and would
  // otherwise count as holding.
  if (state === 'view-not-read' || detected?.decision === 'undecided') return null;
  if (state === 'approval-failed' && !detected) return null;
  return state === 'held' || state === 'awaiting-read';
}

function findEntry(walk: readonly Entry[], taskId: string | undefined): Entry | undefined {
  return taskId === undefined ? undefined : walk.find(({ task }) => task.id === taskId);
}
