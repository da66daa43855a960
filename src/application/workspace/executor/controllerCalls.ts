/*
 * Sends the requests about control and turns each gateway answer into a normalized answer or a
 * refusal. Reading the controller also records what was seen; claims and heartbeats leave that to
 * their caller. A grant counts only after `verifyGrant` has matched it to this device and checked
 * its signature.
 */
import {
  type ControllerAnswer,
  normalizeControllerResponse,
} from '../../../modules/controlPlane/answers/controller.ts';
import {
  type VerifiedLease,
  verifyControllerLeaseEnvelope,
} from '../../../modules/workspace/controllerLeaseSignature.ts';
import type { GatewayAnswer } from '../../../modules/workspace/deviceAuthContract.ts';
import type { DeviceAuthService } from '../../../modules/workspace/deviceAuthService.ts';
import type { Standing } from './standing.ts';
import { type ExecutorCode, type ExecutorRefusal, refusal } from './terms.ts';
import { DEFAULT_REQUEST_TIMEOUT_MS } from './timing.ts';

export type ControllerCalls = ReturnType<typeof createControllerCalls>;

export type ControllerReply = { ok: true; answer: ControllerAnswer } | ExecutorRefusal;

/**
 * Spread into the calls that carry a lease id, so they all share one time limit.
 */
const TIMED = { requestTimeoutMs: DEFAULT_REQUEST_TIMEOUT_MS };

/** What is asked of the control plane about control, and the proof of what it grants. */
export function createControllerCalls(deviceAuth: DeviceAuthService, standing: Pick<Standing, 'recordObserved'>) {
  const { callAuthenticated } = deviceAuth;

  return {
    async readController(): Promise<ControllerReply> {
      const reply = toReply(await callAuthenticated('getController', TIMED));
      if (reply.ok) standing.recordObserved(reply.answer);
      // On this route it means a control plane that knows nothing of control.
      return !reply.ok && reply.code === 'TARGET_NOT_FOUND' ? refusal('SERVER_ERROR', reply.details) : reply;
    },
    // Nothing is recorded here: the lease keeper first checks that no lease began or ended
    // meanwhile, and a late answer must not overwrite newer state.
    acquire: async () => toReply(await callAuthenticated('acquireController', TIMED)),
    heartbeat: async (leaseId: string) =>
      toReply(await callAuthenticated('heartbeatController', { ...TIMED, leaseId })),

    /** Answers why the control plane has not confirmed it, or null. */
    async releaseLeaseId(leaseId: string | null): Promise<ExecutorCode | null> {
      // Without an id there is nothing to give back, which counts as confirmed; no request is
      // sent.
      if (!leaseId) return null;
      const answer = await callAuthenticated('releaseController', { ...TIMED, leaseId });
      return answer.ok ? null : answer.code;
    },

    verifyGrant({ viewer, leaseEnvelope }: ControllerAnswer, leaseId: string | null): VerifiedLease | null {
      const identity = deviceAuth.getWorkspaceIdentity();
      // The answer must name the very member and device this one is signed in as. Without an
      // identity nothing can be proven, so the result is null as well.
      if (identity?.memberId !== viewer.memberId || identity.deviceId !== viewer.deviceId) return null;
      // Read at each check, so a change of keys or identity counts from the next grant.
      const trustedPublicKeys = deviceAuth.getTrustedLeaseKeys();
      return verifyControllerLeaseEnvelope(leaseEnvelope, { ...identity, trustedPublicKeys, leaseId }).lease;
    },
  };
}

function toReply(reply: GatewayAnswer): ControllerReply {
  if (!reply.ok) return refusal(reply.code, reply.details);
  const answer = normalizeControllerResponse(reply.body);
  // A reply that succeeded but cannot be normalized is treated as a server error, never as an
  // empty answer.
  return answer ? { ok: true, answer } : refusal('SERVER_ERROR');
}
