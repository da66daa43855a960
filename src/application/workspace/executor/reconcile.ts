/*
 * Settles what a fresh controller read means for this device's lease. A failed read goes to
 * afterFailedRead; for a good one, reconcile takes the first branch that fits: confirm the lease
 * held, adopt one that names this device, stop the game, claim control, or just show the idle
 * state. The keeper claims and gives up leases, while the shared standing carries the phase, the
 * code and the positiveRefusal flag that later authority checks read.
 */
import type { ControllerAnswer } from '../../../modules/controlPlane/answers/controller.ts';
import type { ControllerReply } from './controllerCalls.ts';
import { readControllerFacts } from './controllerFacts.ts';
import { type Executor, establishAuthority } from './establishAuthority.ts';
import type { HeldLease, Standing } from './standing.ts';
import { type ExecutorCode, type ExecutorOutcome, isSuperseded, isUnreachable } from './terms.ts';

/**
 * Brings this device into agreement with a fresh read. An idle one only adopts what already names it; a playing one
 * ends up with the lease or stopped. Answers whether there was nothing to do but to show how things stand.
 */
export async function reconcile(executor: Executor, reply: ControllerReply, isPlaying: boolean): Promise<boolean> {
  const { standing, keeper } = executor;
  const { held, lostLeaseIds } = standing.state;
  if (!reply.ok) {
    await afterFailedRead(executor, reply.code, isPlaying);
    return false;
  }

  const { answer } = reply;
  const { ownLeaseId, isHeldElsewhere, isLive, mayPlayAlone } = readControllerFacts(answer);
  if (held) {
    await confirmLease(executor, held, answer);
  } else if (ownLeaseId && !lostLeaseIds.has(ownLeaseId)) {
    const outcome = await keeper.claimByAdoption(ownLeaseId);
    // An unreachable plane or a superseded claim proves nothing against this device, so neither
    // puts ERROR on show.
    if (isDenied(outcome)) standing.setPhase('ERROR', outcome.code);
  } else if (isPlaying && isHeldElsewhere) {
    await keeper.loseAuthority('CONTROL_HELD_ELSEWHERE');
  } else if (isPlaying && !mayPlayAlone) {
    const outcome = await establishAuthority(executor, answer);
    if (!outcome.ok && !isSuperseded(outcome)) await keeper.loseAuthority(outcome.code);
  } else if (isPlaying && !isLive && answer.viewer.mayAcquire) {
    const outcome = await keeper.claimWithAcquire();
    if (isDenied(outcome)) await keeper.loseAuthority(outcome.code);
  } else {
    settleIdle(standing, answer);
    return true;
  }
  return false;
}

async function afterFailedRead({ standing, keeper }: Executor, code: ExecutorCode, isPlaying: boolean): Promise<void> {
  const { state } = standing;
  // Its heartbeat decides.
  if (state.held?.mode === 'strict') return;
  // A refusal sets positiveRefusal before the idle phase is chosen, so an idle device then needs
  // coordination and shows ERROR. An unreachable code leaves the flag alone: an idle owner who
  // shares nothing shows NOT_REQUIRED with the code beside it, and a tracking lease stays.
  if (!isUnreachable(code)) {
    state.positiveRefusal = true;
    if (isPlaying || state.held) return keeper.loseAuthority(code);
  }
  if (!state.held) standing.settleIdlePhase(standing.isCoordinationRequired() ? 'ERROR' : 'NOT_REQUIRED', code);
}

async function confirmLease({ keeper }: Executor, held: HeldLease, answer: ControllerAnswer): Promise<void> {
  const { ownLeaseId, holdMode, isCoordinated, isHeldElsewhere, isLive } = readControllerFacts(answer);
  // The same lease may change its mode between two reads, as when an owner begins to share, so the
  // mode follows the answer without a new claim.
  if (ownLeaseId === held.leaseId) held.mode = holdMode;
  else if (held.mode === 'tracking' && !isCoordinated && !isLive) await keeper.reclaimTracking();
  else await keeper.loseAuthority('CONTROL_LOST', isHeldElsewhere);
}

function settleIdle({ state, settleIdlePhase, awaitAssignment }: Standing, answer: ControllerAnswer): void {
  const { isLive, isCoordinated, isOwner, mayPlayAlone } = readControllerFacts(answer);
  if (isLive) {
    // Written both ways, so that an earlier refusal is lifted once this device may play alone.
    state.positiveRefusal = !mayPlayAlone;
    if (isCoordinated) settleIdlePhase('HELD_ELSEWHERE', 'CONTROL_HELD_ELSEWHERE');
    else settleIdlePhase('NOT_REQUIRED');
  } else if (!answer.viewer.mayHoldController && !mayPlayAlone) {
    state.positiveRefusal = true;
    settleIdlePhase('NOT_ELIGIBLE', 'CONTROL_NOT_ELIGIBLE');
  } else if (!isOwner) {
    awaitAssignment();
  } else {
    state.positiveRefusal = false;
    settleIdlePhase(isCoordinated ? 'AVAILABLE' : 'NOT_REQUIRED');
  }
}

function isDenied(outcome: ExecutorOutcome): boolean {
  return !outcome.ok && !isUnreachable(outcome.code) && !isSuperseded(outcome);
}
