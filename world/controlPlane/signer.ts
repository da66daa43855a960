/*
 * Signs lease payloads with a fresh ed25519 key pair and turns a sealed envelope into a faulty one
 * on request. `seal` does all signing; `spoil` unpacks an envelope and seals its payload again or
 * alters it, while a value without an object payload comes back as it is.
 */
import { generateKeyPairSync, sign } from 'node:crypto';
import type { LeaseFault } from './faults.ts';
import { type Body, isBody } from './routes.ts';

export type Signer = ReturnType<typeof createSigner>;

const KEY_ID = 'practice-lease-key';

/** Signs leases with keys that are made now and kept nowhere. */
export function createSigner() {
  const own = generateKeyPairSync('ed25519');
  const foreign = generateKeyPairSync('ed25519');

  return {
    trustedKey: { keyId: KEY_ID, publicKeyPem: String(own.publicKey.export({ type: 'spki', format: 'pem' })) },
    seal,
    spoil(envelope: unknown, fault: LeaseFault): unknown {
      if (!isBody(envelope) || !isBody(envelope.payload)) return envelope;
      const { payload } = envelope;
      // All four variants are built before `fault` picks one. `tamperedLease` keeps the old
      // signature over a changed payload, whereas `otherDevicesLease` is properly signed with
      // `own`.
      return {
        wrongSignature: seal(payload, foreign),
        tamperedLease: { ...envelope, payload: { ...payload, expiresAt: '2999-01-01T00:00:00.000Z' } },
        otherDevicesLease: seal({ ...payload, deviceId: 'dev_somebody_else' }),
        unknownKey: { ...seal(payload, foreign), keyId: 'unheard-of-key' },
      }[fault];
    },
  };

  function seal(payload: Body, { privateKey } = own) {
    // A payload is flat, so that its names in their order make it canonical.
    const text = JSON.stringify(payload, Object.keys(payload).sort());
    // The algorithm is null because ed25519 brings its own hash.
    const signature = sign(null, Buffer.from(text), privateKey).toString('base64');
    return {
      kind: 'quelmar-controller-lease',
      envelopeVersion: 1,
      algorithm: 'ed25519',
      keyId: KEY_ID,
      signature,
      payload,
    };
  }
}
