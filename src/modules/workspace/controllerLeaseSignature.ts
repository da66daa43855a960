/*
 * Checks that an unknown value is a signed controller lease for one given workspace, member and
 * device, and answers with a frozen verdict. Control runs through three steps in a fixed order:
 * the envelope is opened and its signature checked, the payload is read into a lease, and the
 * lease is compared with what the caller expects. Each step returns either its result or the name
 * of a fault, and the first fault ends the run. Fault names are keys of the code table, so a
 * refusal carries the matching code, with no key and no lease.
 */
import { asFilledText, isRecord, type JsonRecord, type Reader, recordOf } from '../../utils/readers.ts';
import { asCount, asTimestamp } from '../controlPlane/answers/values.ts';
import type { TrustedLeaseKey } from '../controlPlane/deployment.ts';
import {
  canonicalizeLeasePayload,
  decodeSignature,
  LEASE_SIGNATURE_ALGORITHM,
  verifyAgainstKey,
} from './leaseSignature.ts';

/**
 * The expiry is held twice, as ISO text and as epoch milliseconds, and both come from the same
 * Date, so they can't drift apart.
 */
export type VerifiedLease = Readonly<
  Binding & { leaseId: string; revision: number; issuedAt: string; expiresAt: string; expiresAtMs: number }
>;

/**
 * Testing `verified` narrows the whole union: key id and lease are present exactly when it is
 * true.
 */
export type LeaseVerification = Readonly<
  | { verified: true; code: typeof CODE.VERIFIED; keyId: string; lease: VerifiedLease }
  | { verified: false; code: (typeof CODE)[Fault]; keyId: null; lease: null }
>;

/** Whose lease it must be, and which one where that is known. */
export type LeaseExpectation = Binding & { trustedPublicKeys: readonly TrustedLeaseKey[]; leaseId?: string | null };

type Binding = { workspaceId: string; memberId: string; deviceId: string };
type Fault = Exclude<keyof typeof CODE, 'VERIFIED'>;

const CONTROLLER_LEASE_GRANTED_BY = 'backend-granted';

const CONTROLLER_LEASE_VERIFICATION_CODE = {
  VERIFIED: 'controller-lease-verified',
  ENVELOPE_MALFORMED: 'controller-lease-envelope-malformed',
  ENVELOPE_KIND_MISMATCH: 'controller-lease-envelope-kind-mismatch',
  ENVELOPE_VERSION_UNSUPPORTED: 'controller-lease-envelope-version-unsupported',
  ALGORITHM_UNSUPPORTED: 'controller-lease-signature-algorithm-unsupported',
  SIGNATURE_MALFORMED: 'controller-lease-signature-malformed',
  TRUST_STORE_EMPTY: 'controller-lease-trust-store-empty',
  KEY_UNDECLARED: 'controller-lease-signing-key-undeclared',
  KEY_UNKNOWN: 'controller-lease-signing-key-unknown',
  SIGNATURE_INVALID: 'controller-lease-signature-invalid',
  NOT_BACKEND_GRANTED: 'controller-lease-not-backend-granted',
  PAYLOAD_INVALID: 'controller-lease-payload-invalid',
  BINDING_UNSPECIFIED: 'controller-lease-binding-unspecified',
  WORKSPACE_MISMATCH: 'controller-lease-workspace-mismatch',
  MEMBER_MISMATCH: 'controller-lease-member-mismatch',
  DEVICE_MISMATCH: 'controller-lease-device-mismatch',
  LEASE_ID_MISMATCH: 'controller-lease-id-mismatch',
} as const;

const CODE = CONTROLLER_LEASE_VERIFICATION_CODE;
const CONTROLLER_LEASE_ENVELOPE_KIND = 'quelmar-controller-lease';
const CONTROLLER_LEASE_ENVELOPE_VERSION = 1;
const LONGEST_ID = 128;

/**
 * Returns the id as it came, untrimmed, since ids are later compared exactly. Blank text gives
 * null, as does text of more than 128 characters.
 */
const asId: Reader<string> = (raw) => (typeof raw === 'string' && raw.trim() && raw.length <= LONGEST_ID ? raw : null);

const asGrant = recordOf({
  workspaceId: asId,
  memberId: asId,
  deviceId: asId,
  leaseId: asId,
  revision: asCount,
  issuedAt: asTimestamp,
  expiresAt: asTimestamp,
});

/** The only way a grant of control is accepted. The payload is read only once it is proven; time is not judged here. */
export function verifyControllerLeaseEnvelope(envelope: unknown, expected: LeaseExpectation): LeaseVerification {
  const signed = openEnvelope(envelope, expected.trustedPublicKeys);
  // A string stands for a fault and an object for success; the same convention holds for the lease
  // below.
  if (typeof signed === 'string') return refuse(signed);
  const lease = readLease(signed.payload);
  if (typeof lease === 'string') return refuse(lease);
  const mismatch = findMismatch(lease, expected);
  return mismatch
    ? refuse(mismatch)
    : Object.freeze({ verified: true, code: CODE.VERIFIED, keyId: signed.keyId, lease });
}

/**
 * The checks go from shape to signature, so the costlier key work is reached only by an envelope
 * of the right kind, version and algorithm. Their order also decides which fault is reported when
 * several apply.
 */
function openEnvelope(
  envelope: unknown,
  keys: readonly TrustedLeaseKey[],
): { keyId: string; payload: JsonRecord } | Fault {
  if (!isRecord(envelope)) return 'ENVELOPE_MALFORMED';
  const { kind, envelopeVersion, payload, algorithm } = envelope;
  if (kind !== CONTROLLER_LEASE_ENVELOPE_KIND) return 'ENVELOPE_KIND_MISMATCH';
  if (envelopeVersion !== CONTROLLER_LEASE_ENVELOPE_VERSION) return 'ENVELOPE_VERSION_UNSUPPORTED';
  if (!isRecord(payload)) return 'ENVELOPE_MALFORMED';
  if (algorithm !== LEASE_SIGNATURE_ALGORITHM) return 'ALGORITHM_UNSUPPORTED';
  const signature = decodeSignature(envelope.signature);
  if (!signature) return 'SIGNATURE_MALFORMED';
  if (keys.length === 0) return 'TRUST_STORE_EMPTY';
  const keyId = asFilledText(envelope.keyId);
  if (!keyId) return 'KEY_UNDECLARED';
  // More than one key may carry the same id; it is enough that one of them verifies.
  const candidates = keys.filter((key) => key.keyId === keyId);
  if (candidates.length === 0) return 'KEY_UNKNOWN';
  // The text to verify is rebuilt from the payload itself, and that same payload object is
  // returned, so what is read later is what was signed. A payload without a canonical form gives
  // null and ends as SIGNATURE_INVALID.
  const text = canonicalizeLeasePayload(payload);
  const isSigned = text !== null && candidates.some((key) => verifyAgainstKey(key, text, signature));
  return isSigned ? { keyId, payload } : 'SIGNATURE_INVALID';
}

function readLease(payload: JsonRecord): VerifiedLease | Fault {
  if (payload.grantedBy !== CONTROLLER_LEASE_GRANTED_BY) return 'NOT_BACKEND_GRANTED';
  const grant = asGrant(payload);
  if (!grant) return 'PAYLOAD_INVALID';
  const issued = new Date(grant.issuedAt);
  const expires = new Date(grant.expiresAt);
  // Dates compare by their time value, so a lease that expires at the very moment of issue is
  // refused too.
  if (expires <= issued) return 'PAYLOAD_INVALID';
  // Spread first, so the normalised times replace the raw ones: 2030-01-01T00:00:00Z would become
  // 2030-01-01T00:00:00.000Z.
  return Object.freeze({
    ...grant,
    issuedAt: issued.toISOString(),
    expiresAt: expires.toISOString(),
    expiresAtMs: expires.getTime(),
  });
}

function findMismatch(
  lease: VerifiedLease,
  { workspaceId, memberId, deviceId, leaseId }: LeaseExpectation,
): Fault | null {
  // A caller who leaves part of the binding blank gets a code of its own instead of a mismatch.
  if (![workspaceId, memberId, deviceId].every(asFilledText)) return 'BINDING_UNSPECIFIED';
  if (lease.workspaceId !== workspaceId) return 'WORKSPACE_MISMATCH';
  if (lease.memberId !== memberId) return 'MEMBER_MISMATCH';
  if (lease.deviceId !== deviceId) return 'DEVICE_MISMATCH';
  // Without an expected lease id the lease's own id is compared with itself, so any id passes.
  return lease.leaseId === (leaseId ?? lease.leaseId) ? null : 'LEASE_ID_MISMATCH';
}

function refuse(fault: Fault): LeaseVerification {
  return Object.freeze({ verified: false, code: CODE[fault], keyId: null, lease: null });
}
