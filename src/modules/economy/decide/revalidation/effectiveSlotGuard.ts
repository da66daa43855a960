import type { BotBuildTask } from '../../tasks/botBuildTask.ts';
import type { BotBuildTaskStoreEnvelope } from '../../tasks/taskEnvelope.ts';
import { EFFECTIVE_SLOT_SHARED_REASON_CODE, findEffectiveSlotConflict } from '../slotHolds.ts';
import type { VillageRead } from '../villageRead.ts';
import { revalidateBuildExecution } from './revalidateBuildExecution.ts';
import type { RevalidationReason, RevalidationResult } from './revalidationResult.ts';

/** All stored tasks of a village in their order, with their journals. */
export type SlotContext = Pick<BotBuildTaskStoreEnvelope, 'tasks' | 'taskMeta'>;

/** The revalidation on which a press may follow. */
export function revalidateGuarded(task: BotBuildTask, read: VillageRead, envelope: SlotContext): RevalidationResult {
  return guardEffectiveSlot(revalidateBuildExecution(task, read), { envelope, task });
}

export function readEffectiveSlotId({ evidence }: RevalidationResult): number | null {
  return evidence.effectiveSlotId ?? null;
}

/** The slot rules see only the slots a task reserved, but a construction may go on where its building stands already. */
function guardEffectiveSlot(
  revalidation: RevalidationResult,
  { envelope, task }: { envelope: SlotContext; task: BotBuildTask },
): RevalidationResult {
  const effectiveSlotId = readEffectiveSlotId(revalidation);
  if (revalidation.decision !== 'safe-candidate' || effectiveSlotId === null) return revalidation;
  const conflict = findEffectiveSlotConflict({
    orderedTasks: envelope.tasks,
    taskMetaById: envelope.taskMeta,
    task,
    effectiveSlotId,
  });
  if (!conflict) return revalidation;
  const reason: RevalidationReason = { code: EFFECTIVE_SLOT_SHARED_REASON_CODE, details: { ...conflict } };
  return conflict.otherHolding
    ? { ...revalidation, decision: 'blocked', blockers: [reason], warnings: [] }
    : { ...revalidation, decision: 'waiting', blockers: [], warnings: [reason] };
}
