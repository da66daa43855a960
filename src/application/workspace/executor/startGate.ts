/*
 * Decides whether a game may start, and holds the start back until a displaced device has had time
 * to stop. A fresh read feeds establishAuthority, and a successful outcome passes through the
 * handover fence before it is returned. When the read fails, classifyReadFailure decides from the
 * standing alone and the fence is not waited for.
 */
import { createLogger } from '../../../logging/logger.ts';
import { wait } from '../../../utils/wait.ts';
import type { ControllerReply } from './controllerCalls.ts';
import { readControllerFacts } from './controllerFacts.ts';
import { type Executor, establishAuthority } from './establishAuthority.ts';
import type { Standing } from './standing.ts';
import {
  EXECUTOR_SERVICE_CODE,
  type ExecutorCode,
  type ExecutorOutcome,
  isUnreachable,
  NOT_REQUIRED,
  refusal,
} from './terms.ts';

const START_WAIT_SLICE_MS = 1_000;

const log = createLogger('EXECUTOR', '⛔');

/** What every start passes before a browser opens: it ends with control, without the need for it, or refused. */
export function createStartGate(executor: Executor, readController: () => Promise<ControllerReply>) {
  const { standing } = executor;
  const { state, fence, setPhase, isCoordinationRequired } = standing;

  return async function prepareGameplayStart({
    shouldAbort,
  }: {
    shouldAbort: () => boolean;
  }): Promise<ExecutorOutcome> {
    // Until this is cleared, a lapse denies authority even to a new lease and keeps
    // settleIdlePhase from writing.
    state.lapsed = false;
    const reply = await readController();
    if (!reply.ok) return classifyReadFailure(standing, reply.code);

    const { mayPlayAlone, serverNow } = readControllerFacts(reply.answer);
    if (mayPlayAlone) state.positiveRefusal = false;
    const outcome = await establishAuthority(executor, reply.answer);
    if (!outcome.ok) {
      log.info(`start refused (${outcome.code}).`);
      return outcome;
    }
    // Who plays without a lease waits all the same for a displaced device to stop.
    if (outcome === NOT_REQUIRED) fence.observe({ ...reply.answer.controller, serverNow });

    while (fence.remainingMs() > 0) {
      if (state.held) setPhase('HANDOVER_WAIT');
      if (shouldAbort()) return refusal(EXECUTOR_SERVICE_CODE.START_ABORTED);
      // Short slices let an abort or a lost lease end the wait within about a second: 2,500 ms
      // left gives waits of 1,000, 1,000 and 500.
      await wait(Math.min(START_WAIT_SLICE_MS, fence.remainingMs()));
      if (!state.held && isCoordinationRequired()) return refusal(state.code ?? 'CONTROL_LOST');
    }
    if (state.held) setPhase('ACTIVE');
    else if (!isCoordinationRequired()) fence.drop();
    // Asked again, because the abort may have come during the claim or the last slice, or there
    // was no fence to wait for.
    return shouldAbort() ? refusal(EXECUTOR_SERVICE_CODE.START_ABORTED) : outcome;
  };
}

function classifyReadFailure(standing: Standing, code: ExecutorCode): ExecutorOutcome {
  // Set first, since isCoordinationRequired reads it: a refusal can then not pass as NOT_REQUIRED.
  if (!isUnreachable(code)) standing.state.positiveRefusal = true;
  if (!standing.isCoordinationRequired()) {
    standing.setPhase('NOT_REQUIRED', code);
    return NOT_REQUIRED;
  }
  standing.setPhase('ERROR', code);
  log.info(`start refused: the control plane could not confirm control (${code}).`);
  return refusal(code);
}
