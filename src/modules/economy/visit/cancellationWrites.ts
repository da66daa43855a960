/*
 * Carries out what a cancellation detection has decided. The first step writes evidence to the
 * attempt or moves the task to held, and answers with a result when the task must not go on. When
 * the visit ends with that result, concludeCancellation also moves an unconfirmed task to waiting.
 * Details of a destroyed building go into the selection that the visit's steps share.
 */
import { readOr } from '../../../utils/readOr.ts';
import type { CancellationDetection } from '../decide/externalCancellation.ts';
import {
  CANCELLATION_DESTROYED_EVIDENCE_CODE,
  CANCELLATION_ENTRY_OBSERVED_EVIDENCE_CODE,
  CANCELLATION_UNCONFIRMED_EVIDENCE_CODE,
  CANCELLATION_UNCONFIRMED_REASON_CODE,
} from '../tasks/attemptCancellation.ts';
import { BOT_BUILD_TASK_HOLD_REASON_CODE, type BotBuildTask } from '../tasks/botBuildTask.ts';
import type { Cycle } from './cycle.ts';
import { okResult, type PlainResult, BUILD_DURABLE_ORCHESTRATION_RESULT as RESULT } from './orchestrationResult.ts';
import { concludeWith } from './taskMoves.ts';

/**
 * Writes what a detection calls for, and answers null when the task may go on to be judged. A task whose construction
 * is missing for the first time only gets its marker here: it is moved if the visit ends with it.
 */
export function applyExternalCancellationDecision(
  cycle: Cycle,
  task: BotBuildTask,
  detected: CancellationDetection | null,
): PlainResult | null {
  if (!detected) return null;
  const { decision, details, facts, confirmation } = detected;
  const taskId = task.id;
  switch (decision) {
    case 'level-raised':
      return null;
    case 'entry-present':
      // Only an attempt with a pending marker needs this note: it ends the doubt, so a later
      // absence starts again as unconfirmed.
      if (detected.pendingMarker) appendAttemptEvidence(cycle, detected, CANCELLATION_ENTRY_OBSERVED_EVIDENCE_CODE);
      return null;
    case 'destroyed':
      appendAttemptEvidence(cycle, detected, CANCELLATION_DESTROYED_EVIDENCE_CODE);
      return null;
    // Nothing is written here: the task keeps its state, and the result carries the facts that
    // stood in the way of a decision.
    case 'undecided': {
      const { entryPresent, levelState, unclearQueueEntries } = facts;
      const doubts = { entryPresent, levelState, unclearQueueEntries };
      return okResult(RESULT.EXTERNAL_CANCELLATION_UNDECIDED, { taskId, ...details, ...doubts });
    }
    case 'unconfirmed': {
      // The result says whether the marker was stored, because the next read can only confirm the
      // absence if it finds it.
      const markerPersisted = appendAttemptEvidence(cycle, detected, CANCELLATION_UNCONFIRMED_EVIDENCE_CODE);
      return okResult(RESULT.EXTERNAL_CANCELLATION_UNCONFIRMED, { taskId, ...details, markerPersisted });
    }
    case 'hold': {
      // The confirmation tells how the absence was established, such as before-finish or
      // second-read. It goes into the stored reason and the result alike.
      const reason = { code: BOT_BUILD_TASK_HOLD_REASON_CODE, details: { ...details, confirmation } };
      const held = okResult(RESULT.EXTERNAL_CANCELLATION_HELD, { taskId, ...reason.details });
      return concludeWith(cycle, task, { to: 'held', reason, evidence: reason }, held);
    }
  }
}

/** The visit ends with this task and the result of its check. */
export function concludeCancellation(
  cycle: Cycle,
  task: BotBuildTask,
  { decision, details }: CancellationDetection,
  result: PlainResult,
): PlainResult {
  // A hold has already moved its task, and an undecided one is to stay as it is, so both pass
  // through unchanged.
  if (decision !== 'unconfirmed') return result;
  const reason = { code: CANCELLATION_UNCONFIRMED_REASON_CODE, details };
  return concludeWith(cycle, task, { to: 'waiting', reason }, result);
}

export function noteExternalDestruction({ selection }: Cycle, detected: CancellationDetection | null): void {
  if (detected?.decision === 'destroyed') selection.externalDestruction = detected.details;
}

function appendAttemptEvidence({ taskStore, scope }: Cycle, detected: CancellationDetection, code: string): boolean {
  const { attempt, details } = detected;
  const { taskId, attemptId, phase } = attempt;
  // The phase is the one that the attempt already has, so the update adds evidence without moving
  // the attempt on.
  const update = { taskId, attemptId, phase, evidenceRef: { code, details }, updatedAt: details.evaluatedAt };
  // A refused or failed write becomes false and does not end the visit.
  return readOr(() => taskStore.updateTaskAttemptPhase({ ...scope, ...update }).ok, false);
}
