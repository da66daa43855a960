/*
 * Turns a refusal by the control plane into a gateway failure. The reason text is looked up in two
 * tables, and the code decides whether reason and details are passed on at all. Details go through
 * a reader chosen by the reason, which picks named fields and checks their values. Anything
 * unknown falls back on the HTTP status.
 */
import { asRecord, asText, type JsonRecord } from '../../utils/readers.ts';
import { safeHolderDetails } from '../controlPlane/answers/controller.ts';
import { asCount, asIdentifier, asTimestamp } from '../controlPlane/answers/values.ts';
import type { DeviceAuthCode, FailureDetails, GatewayFailure } from './deviceAuthContract.ts';

/**
 * Each code lists the reasons that lead to it; `satisfies` checks the codes while the tables keep
 * their exact keys.
 */
type Reasons = Partial<Record<DeviceAuthCode, readonly string[]>>;

/**
 * The general meaning of each reason, asked second. Some reasons stand in the table below as well,
 * and there the other table wins: 'device-not-found' gives TARGET_NOT_FOUND, not
 * DEVICE_UNAUTHORIZED.
 */
const CONTROL_PLANE_REASON_MAPPING = {
  DEVICE_UNAUTHORIZED: [
    'unauthorized',
    'forbidden',
    'workspace-forbidden',
    'device-not-found',
    'member-not-found',
    'user-not-found',
  ],
  DEVICE_REVOKED: ['device-revoked', 'member-revoked'],
  ACCESS_SUSPENDED: ['workspace-suspended', 'user-suspended'],
  REQUEST_REJECTED: [
    'validation-failed',
    'method-not-allowed',
    'controller-designation-invalid',
    'controller-transfer-target-invalid',
    'controller-transfer-target-ambiguous',
    'controller-force-not-confirmed',
    'owner-cannot-leave-workspace',
    'world-interest-limit',
    'web-username-taken',
    'web-approval-not-pending',
    'web-view-disabled',
    'web-relay-not-executor',
    'web-relay-held-elsewhere',
    'web-relay-payload-too-large',
    'web-relay-rate-limited',
    'web-member-access-disabled',
    'web-totp-unavailable',
    'web-totp-already-enabled',
    'web-totp-not-pending',
    'web-totp-not-enabled',
    'web-totp-credential-required',
    'web-totp-code-failed',
  ],
  SERVER_ERROR: [
    'not-found',
    'signing-unavailable',
    'repository-unavailable',
    'database-unreachable',
    'migrations-unavailable',
    'migrations-incomplete',
    'internal-error',
    'settings-state-unavailable',
    'web-relay-busy',
  ],
  CONTROL_NOT_ELIGIBLE: ['controller-not-eligible'],
  CONTROL_AWAITING_ASSIGNMENT: ['controller-awaiting-owner-assignment'],
  CONTROL_HELD_ELSEWHERE: ['controller-lease-held'],
  CONTROL_LOST: ['controller-lease-lost'],
  CONTROL_UNAVAILABLE: ['controller-state-unavailable'],
  CONTROL_STATE_CHANGED: ['controller-revision-stale'],
  SETTINGS_NOT_EDITABLE: ['settings-not-editable'],
  SETTINGS_CONFLICT: ['settings-revision-conflict'],
  TARGET_NOT_FOUND: ['world-interest-not-found'],
} satisfies Reasons;

/** Between members these mean something else: a race lost to another one, a role without the right, a wrong target. */
const COLLABORATION_REASON_OVERRIDES = {
  CONTROL_STATE_CHANGED: ['conflict'],
  PERMISSION_DENIED: ['forbidden', 'workspace-forbidden'],
  TARGET_NOT_FOUND: ['not-found', 'member-not-found', 'device-not-found'],
  CONTROL_TARGET_INVALID: ['controller-designation-invalid', 'controller-transfer-target-invalid'],
  CONTROL_TARGET_AMBIGUOUS: ['controller-transfer-target-ambiguous'],
} satisfies Reasons;

const SAFE_DETAIL_ID_LIST_MAX = 20;
/**
 * A letter and then up to 127 letters, digits, underscores or dots, so at most 128 characters.
 * 'settings.mode' passes; a name with a space becomes null.
 */
const FIELD_NAME_PATTERN = /^[A-Za-z][A-Za-z0-9_.]{0,127}$/;

const readHolder = ({ holder }: JsonRecord) => ({ holder: safeHolderDetails(holder) });

/**
 * Keyed by the server's reason, not by our code. A reason without an entry gets null details, so a
 * new field reaches callers only when a reader names it here.
 */
const SAFE_DETAIL_READERS: Readonly<Record<string, (details: JsonRecord) => FailureDetails>> = {
  'validation-failed': ({ field }) => ({ field: FIELD_NAME_PATTERN.exec(asText(field) ?? '')?.[0] ?? null }),
  'controller-lease-held': readHolder,
  'controller-lease-lost': readHolder,
  'controller-revision-stale': readHolder,
  'controller-transfer-target-ambiguous': ({ deviceIds }) => ({
    deviceIds: (Array.isArray(deviceIds) ? deviceIds : []).filter(asIdentifier).slice(0, SAFE_DETAIL_ID_LIST_MAX),
  }),
  'settings-revision-conflict': ({ currentRevision, updatedAt, updatedByMemberId }) => ({
    currentRevision: asCount(currentRevision),
    updatedAt: asTimestamp(updatedAt),
    updatedByMemberId: asIdentifier(updatedByMemberId),
  }),
};

/** A reason that no table knows is never guessed into a code, nor passed on. */
export function mapControlPlaneFailure({ httpStatus, body }: { httpStatus: number; body: JsonRecord }): GatewayFailure {
  // A missing reason becomes empty text, which neither table lists.
  const reason = asText(body.reason) ?? '';
  const code = codeOf(reason, COLLABORATION_REASON_OVERRIDES) ?? codeOf(reason, CONTROL_PLANE_REASON_MAPPING);
  // The status matters only when no code was found: 401 then means DEVICE_UNAUTHORIZED, and any
  // other status SERVER_ERROR. A 401 with 'forbidden' is still PERMISSION_DENIED. With no code,
  // reason and details are both null.
  return {
    ok: false,
    code: code ?? (httpStatus === 401 ? 'DEVICE_UNAUTHORIZED' : 'SERVER_ERROR'),
    detail: null,
    httpStatus,
    serverReason: code && reason,
    details: code && toSafeFailureDetails(reason, asRecord(body.details)),
  };
}

function toSafeFailureDetails(reason: string, details: JsonRecord | null): FailureDetails | null {
  // Reached only for a reason that a table knows. That matters because a plain object also answers
  // to inherited names such as 'constructor', which would otherwise be taken for a reader.
  const read = SAFE_DETAIL_READERS[reason];
  return read && details ? Object.freeze(read(details)) : null;
}

/**
 * Goes through the codes in the order they are written and returns the first whose list holds the
 * exact reason. A reason listed twice in one table would therefore get the earlier code.
 */
function codeOf<Code extends DeviceAuthCode>(reason: string, table: Record<Code, string[]>): Code | null {
  for (const code in table) if (table[code].includes(reason)) return code;
  return null;
}
