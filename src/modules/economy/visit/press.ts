/*
 * Takes one approved task from a safe revalidation to a single executor call and books the answer.
 * The attempt is stored, together with the move to running, before the executor is called, so
 * whatever follows has a record to settle. A refusal closes that attempt from its reason alone and
 * stops the task. An attempted press advances the stored phase, reads the page it landed on and
 * reconciles the open attempt with it: a definite settlement closes the attempt, otherwise it
 * stays open and the task waits. A store blocker while the intent is being written returns a
 * failure, and the executor is not called.
 */
import { randomUUID } from 'node:crypto';
import { readOr } from '../../../utils/readOr.ts';
import {
  explainAttemptUnreadViewNeed,
  type OpenAttempt,
  reconcileAttemptAgainstFreshObservation,
} from '../decide/attemptSettlement.ts';
import { decisionLine } from '../decide/decisionLine.ts';
import { GAME_PAGE_BLOCK_SOURCE } from '../decide/gamePageBlock.ts';
import { resolveAttemptView } from '../decide/observationViews.ts';
import type { SafeRevalidation } from '../decide/revalidation/revalidationResult.ts';
import { buildRawActualQueue, type VillageRead } from '../decide/villageRead.ts';
import { EXECUTION_OWNERSHIP_CAPABILITY_KIND } from '../executor/buildExecutionCapability.ts';
import type { AttemptedResult, ExecutorRefusal } from '../executor/executorResult.ts';
import type { BotBuildTask } from '../tasks/botBuildTask.ts';
import { ATTEMPT_OUTCOME_CODE, ATTEMPT_PHASE, type BuildAttemptRecord } from '../tasks/buildAttempt.ts';
import { readAttemptsSinceOperatorResume } from '../tasks/taskMeta.ts';
import { recordBuildQueuedActivity } from './buildActivity.ts';
import type { Cycle, QueueCycle } from './cycle.ts';
import { decideExecutorNotAttempted } from './executorRefusal.ts';
import { collectLandedPageObservation, retireVisitObservation } from './freshObservation.ts';
import { closeAttempt, persistQueueCorrelation } from './openAttempt.ts';
import {
  type DurableOrchestrationResult,
  failResult,
  okResult,
  type PlainResult,
  BUILD_DURABLE_ORCHESTRATION_RESULT as RESULT,
} from './orchestrationResult.ts';
import { applyIntermediateHops, computeTransitionPath, concludeWith } from './taskMoves.ts';
import { blockUnapprovedTask, persistStop } from './taskWaits.ts';

/** An attempt that is written down, and its task, which that made run. */
type Intent = { task: BotBuildTask; attempt: BuildAttemptRecord };

/** The one press of a visit: written down first, made once, and booked as what the page proves. */
export async function handleSafeCandidate(
  cycle: QueueCycle,
  task: BotBuildTask,
  revalidation: SafeRevalidation,
  { knownCorrelations }: VillageRead,
): Promise<DurableOrchestrationResult> {
  // Resolved before anything is written, so an unapproved task is blocked without leaving an
  // attempt behind. The approval record found here goes on to the executor.
  const approval = cycle.queue.resolveTaskApprovalBinding(task);
  if (!approval.ok) return blockUnapprovedTask(cycle, task, approval);
  const intent = recordIntent(cycle, task, revalidation);
  // An Intent has no code, so this check tells a failed write from a stored one. Going on without
  // a stored attempt would mean a press that no later visit could settle.
  if ('code' in intent) return intent;

  const { page, config, intendedServerHost, intendedVillageId, capabilityToken, getNowIso } = cycle;
  const { attemptId } = intent.attempt;
  cycle.log(decisionLine('EXECUTE', { id: task.id, attempt: attemptId }));
  // Not caught: the executor answers whatever fails before its press, so after an exception the attempt must stay open.
  const answer = await cycle.pageSide.attemptExactBuildAction({
    page,
    config,
    intendedServerHost,
    intendedVillageId,
    nextAttempt: revalidation.evidence.nextAttempt,
    approvalRecord: approval.approvalRecord,
    attemptId,
    revalidation,
    ownership: { kind: EXECUTION_OWNERSHIP_CAPABILITY_KIND, capabilityToken },
    // A function rather than a value, so the answer comes from the store at the time of the call
    // and not from the task this visit already holds.
    isStillQueued: () => isQueued(cycle, task),
    visitObservation: cycle.visit.observation,
    getNowIso,
    correlatedQueueEntries: knownCorrelations,
  });
  // An attempted answer can still leave the click in doubt, so it is settled from the page. A
  // refusal needs no page read.
  return answer.attempted
    ? bookPress(cycle, intent, answer, knownCorrelations)
    : bookRefusal(cycle, intent, answer.reason);
}

/** Even a task that runs can be removed by force. */
function isQueued({ taskStore, scope }: Cycle, { id: taskId }: BotBuildTask): boolean {
  // An unreadable queue, an absent envelope and a missing task all end as false, so in doubt the
  // task counts as removed.
  const tasks = readOr(() => taskStore.loadScopedQueue(scope).envelope?.tasks, null);
  return tasks?.some(({ id }) => id === taskId) === true;
}

/**
 * Writes the statuses before running one by one, then the attempt and the last move together. With
 * the path ready, running, the hop loop stores ready and recordAttemptAndTransition stores
 * running.
 */
function recordIntent(cycle: Cycle, task: BotBuildTask, { evidence }: SafeRevalidation): Intent | PlainResult {
  const { nextAttempt } = evidence;
  const { id: taskId, lifecycle } = task;
  const path = computeTransitionPath(lifecycle.status, 'running');
  // Null alone means no way. A task that already runs gives an empty array, which is truthy, so it
  // passes without hops and still records its attempt.
  if (!path) {
    return failResult(RESULT.TRANSITION_FAILED, { reason: 'no-safe-path-to-running', fromStatus: lifecycle.status });
  }
  const hop = { code: 'fresh-revalidation-safe-candidate', details: { nextAttempt } };
  // The last status is cut off because it must be stored with the attempt; writing it here would
  // let a task run with no attempt on record.
  const refused = applyIntermediateHops(cycle, taskId, path.slice(0, -1), hop);
  if (refused) return failResult(RESULT.TRANSITION_FAILED, { step: refused.failedAt, blocker: refused.blocker });

  const { slotId: slot, currentLevel, attemptedTargetLevel, queuedTargetLevel: queued } = nextAttempt;
  const level = `${currentLevel}->${attemptedTargetLevel}`;
  cycle.log(decisionLine('TASK READY', { id: taskId, slot, level, ...(queued !== undefined && { queued }) }));

  // The random part keeps two attempts of the same task apart.
  const attemptId = `${taskId}:${randomUUID()}`;
  const attempt: BuildAttemptRecord = {
    attemptId,
    taskId,
    intendedServerHost: cycle.intendedServerHost,
    intendedVillageId: cycle.intendedVillageId,
    nextAttempt,
    phase: ATTEMPT_PHASE.INTENDED,
    outcome: null,
    evidenceRefs: [],
    createdAt: cycle.now,
  };
  const transition = { to: 'running', evidence: { code: 'attempt-intended', details: { attemptId } } } as const;
  // The attempt and the status go in one store call. A blocker here returns before the executor is
  // reached.
  const { blocker } = cycle.taskStore.recordAttemptAndTransition({ ...cycle.scope, taskId, attempt, transition });
  if (blocker) return failResult(RESULT.ATTEMPT_PERSIST_FAILED, { blocker });
  // The task passed in still has its old status. The copy says running because the later moves
  // compute their path from this field and would otherwise start from the wrong status.
  return { attempt, task: { ...task, lifecycle: { ...lifecycle, status: transition.to } } };
}

/**
 * Closes the attempt as one without evidence, then lets persistStop move the task by the decided
 * status.
 */
function bookRefusal(
  cycle: QueueCycle,
  { task, attempt }: Intent,
  refusal: ExecutorRefusal,
): DurableOrchestrationResult {
  const { taskId, attemptId, nextAttempt } = attempt;
  const reasonCode = refusal.code;
  // The task's recorded attempts and the configured limit go in with the refusal, so the decision
  // can depend on earlier attempts as well as on this one.
  const { decision, navigationCode, structuralRepeat } = decideExecutorNotAttempted(
    refusal,
    readAttemptsSinceOperatorResume(cycle.queue.taskMeta[taskId]),
    cycle.config.buildStructuralNavigationFailureLimit,
  );
  const outcome = {
    code: ATTEMPT_OUTCOME_CODE.NO_ATTEMPT_EVIDENCE,
    details: { reasonCode, ...(navigationCode && { navigationCode }) },
  };
  cycle.taskStore.resolveTaskAttemptOutcome({ ...cycle.scope, taskId, attemptId, outcome, resolvedAt: cycle.now });

  const reasonDetails = { ...refusal.details, ...(structuralRepeat && { structuralRepeat }) };
  // The source mark goes into the stored reason alone; the reasonDetails in the result stay
  // without it.
  const reason = { code: reasonCode, details: { ...reasonDetails, source: GAME_PAGE_BLOCK_SOURCE } };
  // Read anew instead of using cycle.now, because the executor has run in the meantime.
  const decidedAt = cycle.getNowIso();
  const { type: actionType, slotId, buildingKey, currentLevel, attemptedTargetLevel } = nextAttempt;
  const target = { attemptId, taskId, actionType, slotId, buildingKey, currentLevel, attemptedTargetLevel };
  // No stock reading belongs to a refusal, so the decision time stands in for it and the capacity
  // stays unknown.
  const stop = { to: decision, reason, decidedAt, stockReadAt: decidedAt, capacity: null };
  // The result is built from the status persistStop settles on, which can differ from the decision
  // above: a lack of resources turns a block into a wait.
  return persistStop(cycle, task, stop, ({ to }) => ({
    ok: true,
    code: RESULT.EXECUTOR_NOT_ATTEMPTED,
    details: { ...target, executorOutcome: 'not-attempted', reasonCode, reasonDetails, lifecycleDecision: to },
  }));
}

/**
 * Order matters here: the phase is stored first, then the page is read, then the correlation is
 * kept, and the outcome comes last.
 */
async function bookPress(
  cycle: Cycle,
  { task, attempt: intended }: Intent,
  { outcome, evidence, attemptObservation }: AttemptedResult,
  knownCorrelations: OpenAttempt['knownCorrelations'],
): Promise<DurableOrchestrationResult> {
  // What was observed before the press may no longer hold after it, so it is retired before the
  // landed page is collected.
  retireVisitObservation(cycle);
  const { scope, now } = cycle;
  const isDispatched = outcome === 'click-dispatched';
  // Just click-dispatched counts as sent. Another attempted outcome is stored as unknown, since
  // the click may or may not have gone out.
  const attempt = { ...intended, phase: isDispatched ? ATTEMPT_PHASE.CLICK_SENT : ATTEMPT_PHASE.OUTCOME_UNKNOWN };
  const { taskId, attemptId, nextAttempt, phase } = attempt;
  const evidenceRef = { code: outcome, details: evidence };
  // Stored before the page is read, so that an exception below still leaves a record that a press
  // was attempted.
  cycle.taskStore.updateTaskAttemptPhase({ ...scope, taskId, attemptId, phase, evidenceRef, updatedAt: now });

  const preDispatchActualQueue = evidence.preDispatchActualQueue ?? null;
  const open: OpenAttempt = { scope, task, nextAttempt, preDispatchActualQueue, knownCorrelations, now };
  const landed = await collectLandedPageObservation(cycle, attemptObservation.snapshot, {
    finalView: resolveAttemptView(nextAttempt),
    explainUnreadViewNeed: (observation) => explainAttemptUnreadViewNeed(open, observation),
  });
  // A failed read does not end the booking. Reconciliation then runs with null, and the settlement
  // has to do without the page.
  const observation = landed.ok ? landed.observation : null;
  const queue = observation && buildRawActualQueue(scope.villageId, observation);
  // Set for an unknown outcome too. The queue is handed on only when it was read completely,
  // because a partial list could pass for a shorter queue.
  const afterDispatch = { dispatched: true, actualQueue: queue?.complete ? queue : null } as const;

  const settlement = reconcileAttemptAgainstFreshObservation(open, observation);
  // Before the outcome, so that a crash between the two keeps the proof of which slot the press took.
  if (settlement.correlation) persistQueueCorrelation(cycle, attempt, settlement.correlation);
  if (settlement.definite) {
    const correlatedQueueEntryId = settlement.correlation?.queueEntryId ?? null;
    const proven = okResult(settlement.code, { taskId, attemptId, correlatedQueueEntryId });
    const result = closeAttempt(cycle, task, attemptId, settlement, proven);
    // Recorded after the close was accepted, so a refused close leaves no activity entry.
    if (result.ok) recordBuildQueuedActivity(scope.villageId, nextAttempt);
    return { ...result, afterDispatch };
  }

  const code = isDispatched ? RESULT.EXECUTOR_CLICK_DISPATCHED : RESULT.EXECUTOR_DISPATCH_UNKNOWN;
  const uncertain = okResult(code, { taskId, attemptId, uncertain: true, reconciliationReason: settlement.reason });
  const reason = { code: 'attempt-outcome-uncertain', details: { attemptId, executorOutcome: outcome } };
  // The attempt is not closed here: it keeps its phase and evidence while its task goes from
  // running to waiting, so that it can still be settled later.
  return { ...concludeWith(cycle, task, { to: 'waiting', reason }, uncertain), afterDispatch };
}
