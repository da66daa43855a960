/*
 * Brings a stored envelope back to a usable state after a restart, in one pass over its tasks.
 * Terminal tasks pass through; for the others the recovery flag is worked out from the last
 * attempt, and a running one is also moved to waiting by the ordinary lifecycle transition. The
 * result is all or nothing, so one refused transition discards the flags and moves of the whole
 * pass. The given envelope is not altered, and the same object comes back when there was nothing
 * to do.
 */
import { type BotBuildTask, isTerminalTask, type LifecycleBlocker } from './botBuildTask.ts';
import { transitionBotBuildTask } from './botBuildTaskLifecycle.ts';
import { isUnresolvedAttempt } from './buildAttempt.ts';
import type { ReasonDetails } from './reasonLike.ts';
import type { BotBuildTaskStoreEnvelope } from './taskEnvelope.ts';
import type { BotBuildTaskMeta, BotBuildTaskRecoveryFlag } from './taskMeta.ts';

export type RecoveryTransition =
  | { taskId: string; ok: true; from: 'running'; to: 'waiting'; preservedAttemptId: string | null }
  | { taskId: string; ok: false; blocker: LifecycleBlocker };

export type BotBuildTaskRecoveryResult = { changed: boolean; transitions: RecoveryTransition[] } & (
  | { ok: true; envelope: BotBuildTaskStoreEnvelope; blocker: null }
  | { ok: false; envelope: null; blocker: { code: string; details: ReasonDetails } }
);

type Restart = { restartId: string; recoveredAt: string | null };

const RESTART_RECOVERY_REASON_CODE = 'build-task-restart-unknown-outcome';
const UNRESOLVED_ATTEMPT_REASON_CODE = 'build-task-unresolved-attempt-requires-resolution';

const BOT_BUILD_TASK_RECOVERY_ERROR_CODE = {
  ENVELOPE_INVALID: 'bot-build-task-recovery-envelope-invalid',
  RESTART_ID_REQUIRED: 'bot-build-task-recovery-restart-id-required',
  TRANSITION_FAILED: 'bot-build-task-recovery-transition-failed',
} as const;

const CODE = BOT_BUILD_TASK_RECOVERY_ERROR_CODE;

/**
 * Makes a queue honest after the process may have stopped in the middle of a press: a running task waits again, and
 * a task whose last attempt is unresolved is flagged for as long as it is. No attempt is made up or resolved.
 */
export function recoverBotBuildTaskQueue({
  envelope,
  restartId,
  recoveredAt = null,
}: {
  envelope: BotBuildTaskStoreEnvelope;
  restartId: string;
  recoveredAt?: string | null;
}): BotBuildTaskRecoveryResult {
  // Terminal tasks are checked here too: one task without metadata refuses the whole envelope
  // before anything is worked out.
  const orphan = envelope.tasks.find(({ id }) => !envelope.taskMeta[id]);
  if (orphan) return refuse(CODE.ENVELOPE_INVALID, { reason: 'malformed durable attempt metadata', taskId: orphan.id });
  if (!restartId) return refuse(CODE.RESTART_ID_REQUIRED, {});

  const restart = { restartId, recoveredAt };
  const reflagged: Record<string, BotBuildTaskMeta> = {};
  const transitions: RecoveryTransition[] = [];
  const tasks = envelope.tasks.map((task) => {
    const meta = envelope.taskMeta[task.id];
    if (!meta || isTerminalTask(task)) return task;
    const recovery = computeNextRecoveryFlag(meta, restart);
    // The comparison is by identity, which works because a flag that still holds is returned as
    // the stored object itself. A missing flag counts as null, so a task that never had one is not
    // rewritten. When an attempt has since been resolved, null replaces the old flag.
    if (recovery !== (meta.recovery ?? null)) reflagged[task.id] = { ...meta, recovery };
    // The flag is settled before this return, so a task that already waits can gain or lose its
    // flag without any transition being reported.
    if (task.lifecycle.status !== 'running') return task;
    const interrupted = interrupt(task, meta, restart);
    transitions.push(interrupted.transition);
    return interrupted.task;
  });

  if (transitions.some(({ ok }) => !ok)) return refuse(CODE.TRANSITION_FAILED, { transitions });
  // A new or cleared flag alone counts as a change, even with an empty list of transitions.
  const changed = transitions.length + Object.keys(reflagged).length > 0;
  const recovered = changed ? { ...envelope, tasks, taskMeta: { ...envelope.taskMeta, ...reflagged } } : envelope;
  return { ok: true, changed, envelope: recovered, transitions, blocker: null };
}

/** The stored flag stays while its fact holds, so that a recovery over an unchanged queue writes nothing. */
function computeNextRecoveryFlag(
  { attempts, recovery }: BotBuildTaskMeta,
  { restartId, recoveredAt }: Restart,
): BotBuildTaskRecoveryFlag | null {
  const latest = attempts.at(-1);
  if (!latest || !isUnresolvedAttempt(latest)) return null;
  // The flag is tied to one attempt. If a second restart finds the same attempt still unresolved,
  // the restart id and time of the first stay; if a newer attempt is now the unresolved one, a
  // fresh flag replaces the old.
  if (recovery?.requiresResolution && recovery.latestAttemptId === latest.attemptId) return recovery;
  return {
    requiresResolution: true,
    flaggedAt: recoveredAt,
    restartId,
    latestAttemptId: latest.attemptId,
    reason: { code: UNRESOLVED_ATTEMPT_REASON_CODE, details: { outcomeKnown: false } },
  };
}

function interrupt(
  task: BotBuildTask,
  meta: BotBuildTaskMeta,
  restart: Restart,
): { task: BotBuildTask; transition: RecoveryTransition } {
  const taskId = task.id;
  // Null when the task was running but had no attempt written down yet.
  const preservedAttemptId = meta.attempts.at(-1)?.attemptId ?? null;
  const details = { ...restart, priorStatus: 'running', preservedAttemptId, outcomeKnown: false };
  const moved = transitionBotBuildTask(task, {
    to: 'waiting',
    reason: { code: RESTART_RECOVERY_REASON_CODE, details },
  });
  // On refusal the task is handed back unmoved, but the caller drops it anyway and passes the
  // blocker on in the transitions.
  return moved.ok
    ? { task: moved.task, transition: { taskId, ok: true, from: 'running', to: 'waiting', preservedAttemptId } }
    : { task, transition: { taskId, ok: false, blocker: moved.blocker } };
}

function refuse(code: string, details: ReasonDetails): BotBuildTaskRecoveryResult {
  return { ok: false, changed: false, envelope: null, transitions: [], blocker: { code, details } };
}
