import type { BotBuildTask } from '../tasks/botBuildTask.ts';
import { hasUnresolvedAttempt, type TaskMetaById } from '../tasks/taskMeta.ts';
import { findSingleInstanceElsewhere, type ObservedSlot } from '../village/buildSingleInstanceSatisfaction.ts';
import { isBlockedOnGamePage } from './gamePageBlock.ts';
import type { RevalidationResult } from './revalidation/revalidationResult.ts';
import { readTaskSlotIds } from './slotHolds.ts';

/** What selection reads of one task in the walk through a flexible queue. */
export type SelectableWalkEntry = {
  readonly task: BotBuildTask;
  readonly state: BuildTaskWalkState;
  readonly skipReason: string | null;
  readonly safe: boolean;
  readonly satisfied: boolean;
  /** The slots whose running constructions the task waits for. */
  readonly pendingSlotIds: readonly number[];
  /** Only of an entry that was evaluated. */
  readonly revalidation: RevalidationResult | null;
};

type BuildTaskWalkState = (typeof BUILD_TASK_WALK_STATE)[keyof typeof BUILD_TASK_WALK_STATE];

export type BuildTaskSelectionRule = (typeof BUILD_TASK_SELECTION_RULE)[keyof typeof BUILD_TASK_SELECTION_RULE];

export type FlexibleSelection<Entry = SelectableWalkEntry> = { entry: Entry | null; rule: BuildTaskSelectionRule };

export type SlotOrder = { earlierTaskId: string; slotIds: number[] };

export const BUILD_TASK_SELECTION_RULE = {
  STRICT_HEAD: 'strict-head',
  UNRESOLVED_ATTEMPT: 'unresolved-attempt',
  FIRST_SAFE: 'first-safe',
  BLOCKED_LAST_RESORT: 'blocked-last-resort',
  NO_SAFE_HEAD: 'no-safe-head',
} as const;

const BUILD_TASK_WALK_STATE = {
  VIEW_NOT_READ: 'view-not-read',
  HELD: 'held',
  AWAITING_READ: 'awaiting-read',
  APPROVAL_FAILED: 'approval-failed',
  SLOT_HELD: 'slot-held',
  SLOT_ORDERED: 'slot-ordered',
  EVALUATED: 'evaluated',
} as const;

const BUILD_TASK_WALK_SKIP_REASON = { BLOCKED_DEFERRED: 'blocked-deferred', SAFE_LATER: 'safe-later' } as const;

export const EARLIER_TASK_ON_SLOT_ACTIVE_REASON_CODE = 'earlier-task-on-slot-active';

const RULE = BUILD_TASK_SELECTION_RULE;
const STATES_THAT_NEED_A_READ: readonly BuildTaskWalkState[] = ['awaiting-read', 'view-not-read'];

export function selectStrictHeadTask(activeTasks: readonly BotBuildTask[]): BotBuildTask | null {
  return activeTasks[0] ?? null;
}

/** In either order, an open press is settled before anything else is pressed. */
export function findTaskRequiringReconciliation(
  activeTasks: readonly BotBuildTask[],
  taskMetaById: TaskMetaById,
): BotBuildTask | null {
  return activeTasks.find((task) => hasUnresolvedAttempt(taskMetaById[task.id])) ?? null;
}

/** Flexible order never overtakes on one slot: the first earlier task that is still open and shares a slot. */
export function findEarlierWalkEntryOnSlots(
  earlierEntries: readonly SelectableWalkEntry[],
  task: BotBuildTask,
  observedSlots: readonly ObservedSlot[] | null = null,
): SlotOrder | null {
  const wanted = readTaskSlotIds(task);
  for (const entry of earlierEntries) {
    if (isEvaluated(entry) && entry.satisfied) continue;
    const slotIds = readEntrySlotIds(entry, observedSlots).filter((slotId) => wanted.includes(slotId));
    if (slotIds.length > 0) return { earlierTaskId: entry.task.id, slotIds };
  }
  return null;
}

/** The first task that can be done; one that the game's page refused before comes last. */
export function selectFlexibleTask<Entry extends SelectableWalkEntry>(
  walkEntries: readonly Entry[],
): FlexibleSelection<Entry> {
  const safeEntries = walkEntries.filter((entry) => isEvaluated(entry) && entry.safe);
  const unblocked = safeEntries.find((entry) => !isBlockedOnGamePage(entry.task));
  if (unblocked) return { entry: unblocked, rule: RULE.FIRST_SAFE };
  const [blocked] = safeEntries;
  return blocked ? { entry: blocked, rule: RULE.BLOCKED_LAST_RESORT } : { entry: null, rule: RULE.NO_SAFE_HEAD };
}

export function explainUnselectedWalkEntry({ task, skipReason }: SelectableWalkEntry): string {
  if (skipReason) return skipReason;
  return isBlockedOnGamePage(task)
    ? BUILD_TASK_WALK_SKIP_REASON.BLOCKED_DEFERRED
    : BUILD_TASK_WALK_SKIP_REASON.SAFE_LATER;
}

/** The constructions until whose end the village may be left alone; none when any task could go on sooner. */
export function resolveFlexibleDeadlineSlotIds(walkEntries: readonly SelectableWalkEntry[]): number[] {
  if (walkEntries.some(({ state }) => STATES_THAT_NEED_A_READ.includes(state))) return [];
  const evaluated = walkEntries.filter(isEvaluated);
  if (evaluated.some(({ safe, pendingSlotIds }) => safe || pendingSlotIds.length === 0)) return [];
  return [...new Set(evaluated.flatMap(({ pendingSlotIds }) => pendingSlotIds))];
}

function isEvaluated({ state }: SelectableWalkEntry): boolean {
  return state === BUILD_TASK_WALK_STATE.EVALUATED;
}

function readEntrySlotIds(entry: SelectableWalkEntry, observedSlots: readonly ObservedSlot[] | null): number[] {
  const own = readTaskSlotIds(entry.task);
  const effective = isEvaluated(entry)
    ? entry.revalidation?.evidence.effectiveSlotId
    : findSingleInstanceElsewhere(entry.task.action, observedSlots)?.slotId;
  return typeof effective === 'number' && !own.includes(effective) ? [...own, effective] : own;
}
