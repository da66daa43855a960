/*
 * Turns a lease and the facts around it into the frozen record that tells whether this device may
 * play. The clock, the ids and the end of a handover all come in from the caller, so equal facts
 * give equal records. The evaluation only picks a status and a code; one shared builder derives
 * the authority flag and its source from that status, so a record can't claim authority under a
 * status other than held-by-this-device.
 */
import { toIso } from '../../utils/isoTime.ts';

/** Whether this device may play, as every gate reads it. */
export type ExecutorAuthorityRecord = Readonly<{
  status: (typeof STATUS)[keyof typeof STATUS];
  applicable: boolean;
  hasAuthority: boolean;
  source: (typeof EXECUTOR_AUTHORITY_SOURCE)[keyof typeof EXECUTOR_AUTHORITY_SOURCE];
  code: (typeof EXECUTOR_REJECTION_CODE)[keyof typeof EXECUTOR_REJECTION_CODE] | null;
  deviceId: string | null;
  leaseId: string | null;
  revision: number | null;
  expiresAt: string | null;
}>;

/** Made only from a grant whose signature was verified. */
export type ExecutorLease = {
  workspaceId: string;
  deviceId: string;
  leaseId: string;
  revision: number;
  expiresAtMs: number;
};

export type ExecutorFacts = {
  lease: ExecutorLease;
  deviceId: string;
  workspaceId: string;
  now: number;
  /** Until then the device that was displaced may still be playing. */
  notBefore: number | null;
};

const EXECUTOR_AUTHORITY_STATUS = {
  NOT_CONFIGURED: 'not-configured',
  NO_EXECUTOR: 'no-executor',
  HELD_BY_THIS_DEVICE: 'held-by-this-device',
  HELD_BY_ANOTHER_DEVICE: 'held-by-another-device',
  LEASE_EXPIRED: 'lease-expired',
  LEASE_REJECTED: 'lease-rejected',
} as const;

const STATUS = EXECUTOR_AUTHORITY_STATUS;
const EXECUTOR_AUTHORITY_SOURCE = { BACKEND_GRANTED: 'backend-granted', NONE: 'none' } as const;

const EXECUTOR_REJECTION_CODE = {
  WORKSPACE_MISMATCH: 'executor-lease-workspace-mismatch',
  HANDOVER_PENDING: 'executor-lease-handover-pending',
} as const;

/** For a device that needs nobody's leave. */
export const createUnconfiguredExecutorAuthority = () => toRecord(STATUS.NOT_CONFIGURED);

/** For one that does, and has none. */
export const createMissingExecutorAuthority = () => toRecord(STATUS.NO_EXECUTOR);

export function evaluateExecutorAuthority(facts: ExecutorFacts): ExecutorAuthorityRecord {
  const { lease, deviceId, workspaceId, now, notBefore } = facts;
  const { WORKSPACE_MISMATCH, HANDOVER_PENDING } = EXECUTOR_REJECTION_CODE;
  // The order decides which status wins. A lease of another workspace is refused first, and its
  // record carries the code but none of the lease's fields.
  if (lease.workspaceId !== workspaceId) return toRecord(STATUS.LEASE_REJECTED, null, WORKSPACE_MISMATCH);
  // The last millisecond still counts: with expiresAtMs 1000 the lease holds at 1000 and has
  // expired at 1001, whichever device it names.
  if (now > lease.expiresAtMs) return toRecord(STATUS.LEASE_EXPIRED, lease);
  if (lease.deviceId !== deviceId) return toRecord(STATUS.HELD_BY_ANOTHER_DEVICE, lease);
  // The lease is this device's own by now, yet the wait may still run. With notBefore 5000, 4999
  // is rejected as pending and 5000 is held.
  if (notBefore !== null && now < notBefore) return toRecord(STATUS.LEASE_REJECTED, lease, HANDOVER_PENDING);
  return toRecord(STATUS.HELD_BY_THIS_DEVICE, lease);
}

function toRecord(
  status: ExecutorAuthorityRecord['status'],
  lease: ExecutorLease | null = null,
  code: ExecutorAuthorityRecord['code'] = null,
): ExecutorAuthorityRecord {
  const hasAuthority = status === STATUS.HELD_BY_THIS_DEVICE;
  return Object.freeze({
    status,
    applicable: status !== STATUS.NOT_CONFIGURED,
    hasAuthority,
    source: hasAuthority ? EXECUTOR_AUTHORITY_SOURCE.BACKEND_GRANTED : EXECUTOR_AUTHORITY_SOURCE.NONE,
    code,
    deviceId: lease?.deviceId ?? null,
    leaseId: lease?.leaseId ?? null,
    revision: lease?.revision ?? null,
    expiresAt: lease && toIso(lease.expiresAtMs),
  });
}
