/*
 * Wraps the two gateway calls for the switches and reduces each outcome to a normalized answer or
 * a shared code. Callers steer by that code: a conflict earns a fresh read, a missing permission
 * or an unavailable state empties the queue of disarms, and other failures leave it for later.
 */
import {
  normalizeOperationalStateResponse,
  type OperationalStateAnswer,
} from '../../../modules/controlPlane/answers/operationalState.ts';
import type { OperationalChanges } from '../../../modules/controlPlane/methods.ts';
import type { DeviceAuthCode, GatewayAnswer, GatewayFailure } from '../../../modules/workspace/deviceAuthContract.ts';
import type { DeviceAuthService } from '../../../modules/workspace/deviceAuthService.ts';
import type { Generation } from '../generation.ts';
import { SHARED_OPERATIONAL_STATE_CODE as CODE, type SharedStateCode } from './terms.ts';

export type StateCalls = ReturnType<typeof createStateCalls>;

/**
 * The never fields keep a body from being both at once, and let a check of action tell the
 * compiler that changes is there.
 */
export type SwitchWrite = { changes: OperationalChanges; action?: never } | { action: 'stop-all'; changes?: never };

export type StateReply =
  { ok: true; answer: OperationalStateAnswer } | { ok: false; code: SharedStateCode; cause: DeviceAuthCode };

/** Reads and writes the workspace's switches. Each throws when the workspace has changed before its answer came. */
export function createStateCalls(
  { callAuthenticated }: Pick<DeviceAuthService, 'callAuthenticated'>,
  generation: Generation,
) {
  // The reply is converted inside the generation's guard, so callers get either a StateReply or a
  // rejection, which they have to catch.
  const ask = (call: Promise<GatewayAnswer>) => generation.within(call.then(toReply));

  return {
    fetchState: () => ask(callAuthenticated('getOperationalState', {})),
    write: (expectedRevision: number, body: SwitchWrite) =>
      ask(callAuthenticated('updateOperationalState', { expectedRevision, ...body })),
  };
}

/**
 * A successful call with a body that can't be normalized still counts as a failure, so no caller
 * adopts it.
 */
function toReply(reply: GatewayAnswer): StateReply {
  if (!reply.ok) return { ok: false, code: classifyFailure(reply), cause: reply.code };
  const answer = normalizeOperationalStateResponse(reply.body);
  return answer ? { ok: true, answer } : { ok: false, code: CODE.FAILED, cause: 'SERVER_ERROR' };
}

/**
 * The order matters, as the HTTP status is looked at before the general codes. A 400 with
 * 'validation-failed' on a field such as 'changes.modules.x' means an unsupported module; a 400 on
 * another field falls through to the codes below. What matches nothing ends as FAILED.
 */
function classifyFailure({ code, httpStatus, serverReason, details }: GatewayFailure): SharedStateCode {
  const refusesModule = serverReason === 'validation-failed' && details?.field?.startsWith('changes.modules.');
  if (httpStatus === 404) return CODE.UNAVAILABLE;
  if (httpStatus === 400 && refusesModule) return CODE.MODULE_UNSUPPORTED;
  if (httpStatus === 409 || code === 'SETTINGS_CONFLICT') return CODE.CONFLICT;
  if (code === 'SETTINGS_NOT_EDITABLE' || code === 'PERMISSION_DENIED') return CODE.NOT_PERMITTED;
  return code === 'NETWORK_ERROR' || code === 'SERVER_ERROR' ? CODE.UNREACHABLE : CODE.FAILED;
}
