/*
 * Decides whether this device may serve the web panel, and how soon to look again if not. The
 * checks cover the device's standing, the policy that was read and the outcome of a call; null
 * from the first two means no objection. A refusal carries a code and a recheck delay, which is
 * null where a failed call may pass by itself. One group of server reasons also marks the policy
 * as stale.
 */
import type { DeviceAuthCode, GatewayFailure } from '../../../../modules/workspace/deviceAuthContract.ts';
import type { ExecutorPublicState } from '../../executor/terms.ts';
import { WEB_ACCESS_CODE, type WebAccessCode } from '../terms.ts';
import type { PolicyRead } from './policyCache.ts';
import { WEB_RELAY_CLIENT_CODE as CODE, type RelayRefusal, WEB_RELAY_CLIENT_TIMING as TIMING } from './terms.ts';

export type ExecutorStanding = Pick<ExecutorPublicState, 'role' | 'holding' | 'coordinationRequired'>;

const SERVER_REASONS_THAT_STALE_THE_POLICY: readonly unknown[] = ['forbidden', 'web-view-disabled', 'not-found'];

/**
 * Includes the reasons that stale the policy, so adding one there makes it permanent here as well.
 * Permanent only means the long idle recheck, not that it is never tried again.
 */
const PERMANENT_SERVER_REASONS: readonly unknown[] = [
  ...SERVER_REASONS_THAT_STALE_THE_POLICY,
  'web-relay-not-executor',
  'web-relay-held-elsewhere',
  'unauthorized',
  'device-revoked',
  'member-revoked',
  'workspace-suspended',
  'user-suspended',
];

const PERMANENT_DEVICE_CODES: readonly (DeviceAuthCode | WebAccessCode)[] = [
  'CREDENTIAL_ABSENT',
  'CONFIGURATION_ERROR',
  'SECURE_STORAGE_UNAVAILABLE',
  'CREDENTIAL_UNREADABLE',
  'DEVICE_UNAUTHORIZED',
  'DEVICE_REVOKED',
  'ACCESS_SUSPENDED',
  'PERMISSION_DENIED',
  WEB_ACCESS_CODE.NOT_CONFIGURED,
  WEB_ACCESS_CODE.OWNER_ONLY,
  WEB_ACCESS_CODE.SERVER_UNSUPPORTED,
  WEB_ACCESS_CODE.VIEW_DISABLED,
];

/** Only the device that drives the account serves the panel. */
export function refusalOfDevice({ role, holding, coordinationRequired }: ExecutorStanding): RelayRefusal | null {
  // Holding is not enough without a role: that case falls through to ROLE_UNKNOWN.
  if (holding && role) return null;
  // An owner who does not hold may still serve, as long as no coordination is required.
  if (role === 'OWNER' && !coordinationRequired) return null;
  return { code: role ? CODE.NOT_EXECUTOR : CODE.ROLE_UNKNOWN, recheckMs: TIMING.localGateRecheckMs };
}

export function refusalOfPolicy(read: PolicyRead): RelayRefusal | null {
  if (!read.ok) return refusalOfCall(read);
  if (!read.policy.switches.viewEnabled) return { code: CODE.VIEW_OFF, recheckMs: TIMING.idleRecheckMs };
  // Zero approved sessions refuse, one is enough. The view switch is tested first, so its code
  // wins when both apply.
  return read.policy.approvedSessions < 1 ? { code: CODE.NO_SESSIONS, recheckMs: TIMING.idleRecheckMs } : null;
}

export function refusalOfCall({ code, serverReason }: { code: WebAccessCode; serverReason?: string | null }) {
  // Either list is enough: a familiar server reason counts even when the device code is not
  // listed.
  const isPermanent = PERMANENT_SERVER_REASONS.includes(serverReason) || PERMANENT_DEVICE_CODES.includes(code);
  // The server's reason is preferred, being the more exact; the device code stands in when there
  // is none.
  return { code: serverReason ?? code, recheckMs: isPermanent ? TIMING.idleRecheckMs : null };
}

export function stalesThePolicy({ serverReason }: GatewayFailure): boolean {
  return SERVER_REASONS_THAT_STALE_THE_POLICY.includes(serverReason);
}
