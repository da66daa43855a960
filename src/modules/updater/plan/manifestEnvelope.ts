/*
 * Signs release data into an envelope, and opens such an envelope only after checking it. Reading
 * takes two steps: the text becomes a record, and then the envelope's fields, key and signature
 * are checked before the payload is handed out. Both sides build the signed bytes with the same
 * function, so a change to the kind, the version or the canonical form makes signatures issued
 * earlier fail. Reading answers with refusal codes, while signing throws.
 */
import { type KeyObject, sign, verify } from 'node:crypto';
import { canonicalStringify } from '../../../game/catalog/canonicalJson.ts';
import { ED25519_SIGNATURE_BYTES, readCanonicalBase64, readEd25519PublicKey } from '../../../utils/ed25519.ts';
import { asRecord, isRecord, type JsonRecord } from '../../../utils/readers.ts';
import { readOr } from '../../../utils/readOr.ts';
import { TRUSTED_UPDATE_KEY_ID_PATTERN, type TrustedUpdateKey } from './trustedKeys.ts';

export type ManifestRefusal = { ok: false; code: (typeof UPDATE_MANIFEST_CODE)[keyof typeof UPDATE_MANIFEST_CODE] };

export const UPDATE_MANIFEST_MAX_BYTES = 65_536;

/** The control page picks its hint by the words in these. */
export const UPDATE_MANIFEST_CODE = {
  MALFORMED: 'update-manifest-malformed',
  TOO_LARGE: 'update-manifest-too-large',
  KIND_MISMATCH: 'update-manifest-kind-mismatch',
  VERSION_UNSUPPORTED: 'update-manifest-version-unsupported',
  ALGORITHM_UNSUPPORTED: 'update-signature-algorithm-unsupported',
  SIGNATURE_MALFORMED: 'update-signature-malformed',
  TRUST_STORE_EMPTY: 'update-trust-store-empty',
  KEY_UNKNOWN: 'update-signing-key-unknown',
  SIGNATURE_INVALID: 'update-signature-invalid',
  PAYLOAD_INVALID: 'update-manifest-payload-invalid',
  TARGET_MISMATCH: 'update-manifest-target-mismatch',
  RELEASE_VERSION_INVALID: 'update-manifest-version-invalid',
} as const;

const UPDATE_MANIFEST_KIND = 'taloven-update-manifest';
const UPDATE_MANIFEST_ENVELOPE_VERSION = 1;
const UPDATE_SIGNATURE_ALGORITHM = 'ed25519';
const UPDATE_MANIFEST_ENVELOPE_FIELDS = ['kind', 'envelopeVersion', 'algorithm', 'keyId', 'payload', 'signature'];

export function parseUpdateManifestText(text: string): { ok: true; envelope: JsonRecord } | ManifestRefusal {
  // Counts UTF-8 bytes and not characters, as `é` takes two. The limit is checked before
  // JSON.parse sees the text.
  if (Buffer.byteLength(text) > UPDATE_MANIFEST_MAX_BYTES) return refuseManifest('TOO_LARGE');
  // Broken JSON and valid JSON that is no record, such as a bare number, end alike as MALFORMED.
  const envelope = readOr(() => asRecord(JSON.parse(text)), null);
  return envelope ? { ok: true, envelope } : refuseManifest('MALFORMED');
}

/** The only way to a payload: nothing in it is looked at before its signature holds. */
export function verifyUpdateManifestEnvelope(
  envelope: JsonRecord,
  trustedKeys: readonly TrustedUpdateKey[],
): { ok: true; payload: JsonRecord } | ManifestRefusal {
  const { kind, envelopeVersion, payload, algorithm, keyId } = envelope;
  // Catches only surplus fields. A missing one is undefined and fails its own check further down:
  // without `keyId`, for instance, no key matches and the answer is KEY_UNKNOWN.
  if (Object.keys(envelope).some((field) => !UPDATE_MANIFEST_ENVELOPE_FIELDS.includes(field))) {
    return refuseManifest('MALFORMED');
  }
  if (kind !== UPDATE_MANIFEST_KIND) return refuseManifest('KIND_MISMATCH');
  if (envelopeVersion !== UPDATE_MANIFEST_ENVELOPE_VERSION) return refuseManifest('VERSION_UNSUPPORTED');
  if (!isRecord(payload)) return refuseManifest('MALFORMED');
  if (algorithm !== UPDATE_SIGNATURE_ALGORITHM) return refuseManifest('ALGORITHM_UNSUPPORTED');
  const signature = readCanonicalBase64(envelope.signature, ED25519_SIGNATURE_BYTES);
  if (!signature) return refuseManifest('SIGNATURE_MALFORMED');
  // Told apart from an unknown key, because with no keys at all no manifest could ever pass.
  if (trustedKeys.length === 0) return refuseManifest('TRUST_STORE_EMPTY');
  // Two keys under one id count as none, since it would be unclear which of them should decide.
  const [trusted, ...namesakes] = trustedKeys.filter((key) => key.keyId === keyId);
  if (!trusted || namesakes.length > 0) return refuseManifest('KEY_UNKNOWN');

  const key = readEd25519PublicKey(trusted.publicKeyPem);
  // Ed25519 takes no separate digest, hence the null. A payload that can't be put into canonical
  // form makes the signing input throw, and readOr turns that into a signature that doesn't hold;
  // an unreadable key ends the same way.
  const holds = key && readOr(() => verify(null, createUpdateManifestSigningInput(payload), key, signature), false);
  return holds ? { ok: true, payload } : refuseManifest('SIGNATURE_INVALID');
}

/** For whoever publishes a release; the running program only verifies. */
export function signUpdateManifestPayload(
  payload: JsonRecord,
  { keyId, privateKey }: { keyId: string; privateKey: KeyObject },
) {
  // Both checks come before signing, so a wrong key or id gives no envelope that readers would
  // refuse later.
  if (!TRUSTED_UPDATE_KEY_ID_PATTERN.test(keyId)) throw new TypeError(`"${keyId}" is no key id.`);
  if (privateKey.asymmetricKeyType !== UPDATE_SIGNATURE_ALGORITHM) throw new TypeError('The key is no Ed25519 key.');
  // The signature covers kind, version and payload. `algorithm` and `keyId` stand outside it: the
  // reader accepts one fixed algorithm, and a changed id merely selects another trusted key or
  // none.
  return {
    kind: UPDATE_MANIFEST_KIND,
    envelopeVersion: UPDATE_MANIFEST_ENVELOPE_VERSION,
    algorithm: UPDATE_SIGNATURE_ALGORITHM,
    keyId,
    payload,
    signature: sign(null, createUpdateManifestSigningInput(payload), privateKey).toString('base64'),
  };
}

export function refuseManifest(why: keyof typeof UPDATE_MANIFEST_CODE): ManifestRefusal {
  return { ok: false, code: UPDATE_MANIFEST_CODE[why] };
}

/** With its kind ahead, no signature of another record can pass for a manifest's. */
function createUpdateManifestSigningInput(payload: JsonRecord): Buffer {
  // The signature is made over the data and not over the text it arrived in, so new spacing in the
  // file doesn't break it.
  const canonical = canonicalStringify(payload);
  if (canonical === null) throw new TypeError('The payload is not plain JSON.');
  // The kind, the number 1 and the canonical payload, each on a line of its own. As the version is
  // part of the bytes, a signature made for version 1 won't hold for another.
  return Buffer.from(`${UPDATE_MANIFEST_KIND}\n${UPDATE_MANIFEST_ENVELOPE_VERSION}\n${canonical}`);
}
