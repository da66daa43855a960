import type { ControllerAnswer, Holder } from '../../../modules/controlPlane/answers/controller.ts';
import { isCoordinatedControlMode } from '../../../modules/controlPlane/answers/workspaceModel.ts';
import type { DeviceAuthService, WorkspaceIdentity } from '../../../modules/workspace/deviceAuthService.ts';
import { toIsoTime } from '../../../utils/isoTime.ts';
import {
  createMissingExecutorAuthority,
  createUnconfiguredExecutorAuthority,
  type ExecutorAuthorityRecord,
  type ExecutorLease,
  evaluateExecutorAuthority,
} from '../executorContract.ts';
import { createHandoverFence } from './handoverFence.ts';
import {
  EXECUTOR_SERVICE_CODE,
  type ExecutorCode,
  type ExecutorPhase,
  type ExecutorPublicState,
  type ExecutorRefusal,
  type HoldMode,
  refusal,
} from './terms.ts';
import { LAPSE_SAFETY_MARGIN_MS } from './timing.ts';

export type Standing = ReturnType<typeof createStanding>;

/** Its expiry is by this machine's clock. */
export type HeldLease = ExecutorLease & { mode: HoldMode };

type ExecutorState = {
  phase: ExecutorPhase;
  code: ExecutorCode | null;
  held: HeldLease | null;
  holder: Holder | null;
  observed: Pick<ControllerAnswer, 'controlMode' | 'viewer'> | null;
  /** The control plane has said no, or control was lost: from then on this device needs a lease. */
  positiveRefusal: boolean;
  /** The lease ran out. Nothing resumes by itself, and the reason stays in sight. */
  lapsed: boolean;
  reclaiming: boolean;
  /** Given up, lost or never proven: the background never adopts one of them again. */
  lostLeaseIds: Set<string>;
};

const IDENTITY_CACHE_MS = 30_000;
/** A member of some workspace in an unknown role, which is never the same as having none. */
const UNREADABLE_IDENTITY = {};

export const lapsesAt = (lease: HeldLease) => lease.expiresAtMs - LAPSE_SAFETY_MARGIN_MS;

/** All that this device knows of its right to play, and what follows from it. Nothing here asks the control plane. */
export function createStanding(deviceAuth: DeviceAuthService) {
  const state = knowingNothing();
  const fence = createHandoverFence();
  let cached: { identity: Partial<WorkspaceIdentity> | null; at: number } | null = null;
  let lastCheckedAt: string | null = null;

  return {
    state,
    fence,
    getRole,
    isCoordinationRequired,
    getExecutorAuthority,
    setPhase,
    settleIdlePhase,

    awaitAssignment(): ExecutorRefusal {
      state.positiveRefusal = true;
      settleIdlePhase('AWAITING_ASSIGNMENT', EXECUTOR_SERVICE_CODE.AWAITING_ASSIGNMENT);
      return refusal(EXECUTOR_SERVICE_CODE.AWAITING_ASSIGNMENT);
    },
    recordObserved({ controlMode, viewer, controller }: ControllerAnswer): void {
      state.observed = { controlMode, viewer };
      lastCheckedAt = toIsoTime(Date.now());
      if (deviceAuth.recordObservedCollaboration({ ...viewer, controlMode })) cached = null;
      state.holder =
        controller?.status === 'held' && controller.holderDeviceId
          ? {
              memberId: controller.holderMemberId,
              deviceId: controller.holderDeviceId,
              expiresAt: controller.expiresAt,
            }
          : null;
    },
    forget(): void {
      Object.assign(state, knowingNothing());
      fence.drop();
      cached = null;
    },
    getPublicState(): ExecutorPublicState {
      const { phase, code, held, holder, observed } = state;
      const { applicable, hasAuthority } = getExecutorAuthority();
      return Object.freeze({
        phase,
        code,
        coordinationRequired: isCoordinationRequired(),
        controlMode: getControlMode(),
        controlModeObserved: observed !== null,
        role: getRole(),
        holding: held !== null,
        holdMode: held?.mode ?? null,
        hasAuthority: hasAuthority || !applicable,
        holder,
        handoverRemainingMs: fence.remainingMs(),
        leaseExpiresAt: toIsoTime(held?.expiresAtMs),
        lastCheckedAt,
      });
    },
  };

  function getIdentity(): Partial<WorkspaceIdentity> | null {
    if (!cached || Date.now() - cached.at >= IDENTITY_CACHE_MS) {
      const identity =
        deviceAuth.getWorkspaceIdentity() ?? (deviceAuth.isWorkspaceIdentityUnreadable() ? UNREADABLE_IDENTITY : null);
      cached = { identity, at: Date.now() };
    }
    return cached.identity;
  }

  function getRole(): ExecutorPublicState['role'] {
    const { memberId, role = null } = getIdentity() ?? {};
    const viewer = state.observed?.viewer;
    return viewer && (!memberId || memberId === viewer.memberId) ? viewer.role : role;
  }

  function getControlMode(): ExecutorPublicState['controlMode'] {
    return state.observed?.controlMode ?? getIdentity()?.lastObservedControlMode ?? null;
  }

  /** Only on evidence: a failing network never blocks an owner who shares nothing. */
  function isCoordinationRequired(): boolean {
    if (state.positiveRefusal || state.held?.mode === 'strict') return true;
    const role = getRole();
    if (role === 'DUAL' || (getIdentity() && role !== 'OWNER')) return true;
    return isCoordinatedControlMode(getControlMode());
  }

  function getExecutorAuthority(): ExecutorAuthorityRecord {
    const { held: lease, reclaiming, lapsed } = state;
    const now = Date.now();
    if (reclaiming || lapsed || (lease && now >= lapsesAt(lease))) return createMissingExecutorAuthority();
    if (!lease)
      return isCoordinationRequired() ? createMissingExecutorAuthority() : createUnconfiguredExecutorAuthority();
    const { deviceId, workspaceId } = lease;
    return evaluateExecutorAuthority({ lease, deviceId, workspaceId, now, notBefore: fence.endsAt() });
  }

  function setPhase(phase: ExecutorPhase, code: ExecutorCode | null = null): void {
    state.phase = phase;
    state.code = code;
  }

  /** What an idle device sees must not hide why it stopped. */
  function settleIdlePhase(phase: ExecutorPhase, code: ExecutorCode | null = null): void {
    if (!state.lapsed) setPhase(phase, code);
  }
}

function knowingNothing(): ExecutorState {
  return {
    phase: 'UNKNOWN',
    code: null,
    held: null,
    holder: null,
    observed: null,
    positiveRefusal: false,
    lapsed: false,
    reclaiming: false,
    lostLeaseIds: new Set(),
  };
}
