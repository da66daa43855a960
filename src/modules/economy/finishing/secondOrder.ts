import {
  canStoredHeadQueueItsNextLevel,
  isStoredTaskWaitingOnItsOwnConstruction,
} from '../decide/buildStrictLookAhead.ts';
import { BUILD_EXECUTION_REVALIDATION_CODE as CODE } from '../decide/revalidation/revalidationResult.ts';
import type { BotBuildTask, BotBuildTaskStatus } from '../tasks/botBuildTask.ts';
import type { BotBuildTaskStoreEnvelope } from '../tasks/taskEnvelope.ts';
import type { GameBuildQueueSnapshot } from '../village/gameBuildQueue.ts';

const COMING: readonly BotBuildTaskStatus[] = ['planned', 'ready', 'running', 'waiting'];

/** Their order comes only after the running construction, so it is no second one beside it. */
const WAITS_FOR_ITS_END: readonly unknown[] = [CODE.PENDING_CONSTRUCTION_AT_SLOT, CODE.PREREQUISITE_UNDER_CONSTRUCTION];

/** Whether any task may still put its order beside the one that runs. */
export function canSecondOrderCome(
  envelope: BotBuildTaskStoreEnvelope | null,
  queue: GameBuildQueueSnapshot | null,
): boolean {
  const runningLevel = queue?.entries[0]?.targetLevel ?? null;
  return (envelope?.tasks ?? []).some((task) => canOrderNow(task, runningLevel));
}

function canOrderNow(task: BotBuildTask, runningLevel: number | null): boolean {
  const { status, reason } = task.lifecycle;
  if (isStoredTaskWaitingOnItsOwnConstruction(task)) return canStoredHeadQueueItsNextLevel(task, runningLevel);
  return COMING.includes(status) && !WAITS_FOR_ITS_END.includes(reason?.code);
}
