/*
 * Decides from one controller answer whether this device may play. The checks run in order: a
 * lease of its own, a lease held elsewhere, eligibility, then role. A claim goes through the lease
 * keeper and its outcome is judged here, which sets the phase and the refusal flag in the shared
 * standing.
 */
import type { ControllerAnswer } from '../../../modules/controlPlane/answers/controller.ts';
import { readControllerFacts } from './controllerFacts.ts';
import type { LeaseKeeper } from './leaseKeeper.ts';
import type { Standing } from './standing.ts';
import {
  EXECUTOR_SERVICE_CODE,
  type ExecutorCode,
  type ExecutorOutcome,
  type ExecutorPhase,
  type ExecutorRefusal,
  isSuperseded,
  isUnreachable,
  NOT_REQUIRED,
  READY,
  refusal,
} from './terms.ts';

export type Executor = { standing: Standing; keeper: LeaseKeeper };

const PHASE_OF_REFUSAL: Partial<Record<ExecutorCode, ExecutorPhase>> = {
  CONTROL_HELD_ELSEWHERE: 'HELD_ELSEWHERE',
  CONTROL_NOT_ELIGIBLE: 'NOT_ELIGIBLE',
};

/** Comes by control as the answer allows, and never pushes another device aside. Only an owner mints a lease. */
export async function establishAuthority({ standing, keeper }: Executor, answer: ControllerAnswer) {
  const { state, setPhase } = standing;
  const { ownLeaseId, isHeldElsewhere, isOwner, isCoordinated, mayPlayAlone } = readControllerFacts(answer);

  if (ownLeaseId) {
    // Already held, so no second claim is made and the phase stays as it is.
    if (state.held?.leaseId === ownLeaseId) return READY;
    // A member does not take back a lease it has lost, even if the control plane still names this
    // device; it waits to be assigned again. An owner may adopt it.
    if (!isOwner && state.lostLeaseIds.has(ownLeaseId)) return standing.awaitAssignment();
    return judgeClaim(await keeper.claimByAdoption(ownLeaseId));
  }
  if (isHeldElsewhere) return refuse(refusal('CONTROL_HELD_ELSEWHERE', { holder: state.holder }));
  if (!answer.viewer.mayHoldController) return mayPlayAlone ? playAlone() : refuse(refusal('CONTROL_NOT_ELIGIBLE'));
  if (!isOwner) return standing.awaitAssignment();
  setPhase('ACQUIRING');
  return judgeClaim(await keeper.claimWithAcquire());

  function judgeClaim(outcome: ExecutorOutcome): ExecutorOutcome {
    // A superseded claim must not touch the phase, which by now belongs to whatever overtook it.
    if (outcome.ok || isSuperseded(outcome)) return outcome;
    const { code } = outcome;
    if (code === EXECUTOR_SERVICE_CODE.AWAITING_ASSIGNMENT || code === 'CONTROL_AWAITING_ASSIGNMENT') {
      return standing.awaitAssignment();
    }
    const isOwnerOffline = isUnreachable(code) && standing.getRole() === 'OWNER';
    // An owner who cannot reach the control plane plays on alone only in an uncoordinated
    // workspace, and only if no refusal stands. Silence does not undo an earlier no.
    return isOwnerOffline && !isCoordinated && !state.positiveRefusal ? playAlone(code) : refuse(outcome);
  }

  function playAlone(code?: ExecutorCode): ExecutorOutcome {
    setPhase('NOT_REQUIRED', code);
    return NOT_REQUIRED;
  }

  function refuse(outcome: ExecutorRefusal): ExecutorRefusal {
    // Being unreachable is no verdict, so it leaves the flag alone. Once set, it stays until a
    // lease is adopted.
    if (!isUnreachable(outcome.code)) state.positiveRefusal = true;
    // A code without an entry falls back to 'ERROR': 'LEASE_SIGNATURE_INVALID' ends there,
    // 'CONTROL_HELD_ELSEWHERE' becomes 'HELD_ELSEWHERE'.
    setPhase(PHASE_OF_REFUSAL[outcome.code] ?? 'ERROR', outcome.code);
    return outcome;
  }
}
