/*
 * Checks the verdict on signed controller leases. A test signer seals a good envelope, the table
 * pairs altered envelopes with the expected code, and a last case uses a fixed signature made
 * outside the test signer.
 */
import { expect, test } from 'vitest';
import { createSigner } from '../../../world/controlPlane/signer.ts';
import { verifyControllerLeaseEnvelope } from './controllerLeaseSignature.ts';

/**
 * These ids stand in the payload and are also passed as the expected ones, so a mismatch row needs
 * to change only one side.
 */
const binding = { workspaceId: 'w', memberId: 'm', deviceId: 'd', leaseId: 'l' };
/**
 * Both times are long past and the lease still verifies, so the verdict does not depend on the
 * current time.
 */
const times = { issuedAt: '2020-01-01T00:00:00Z', expiresAt: '2020-01-01T00:02:00Z' };
const payload = { revision: 3, ...binding, ...times, grantedBy: 'backend-granted' };
const { seal, spoil, trustedKey } = createSigner();
const good = seal(payload);

// Spaces round the key id and signature are tolerated, as is missing base64 padding, but 'w ' is
// not taken for 'w'. Rows built with seal are signed after the change, so they get past the
// signature and fail on their content. A lease that expires at the moment of issue is invalid.
test.each([
  ['verified', good],
  ['verified', { ...good, keyId: ` ${good.keyId} `, signature: ` ${good.signature.replace(/=/g, '')}` }],
  ['envelope-malformed', { ...good, payload: [] }],
  ['envelope-kind-mismatch', { ...good, kind: 'other' }],
  ['envelope-version-unsupported', { ...good, envelopeVersion: '1' }],
  ['signature-algorithm-unsupported', { ...good, algorithm: 'Ed25519' }],
  ['signature-malformed', { ...good, signature: `-${good.signature.slice(1)}` }],
  ['signing-key-undeclared', { ...good, keyId: ' ' }],
  ['signing-key-unknown', spoil(good, 'unknownKey')],
  ['signature-invalid', spoil(good, 'wrongSignature')],
  ['signature-invalid', spoil(good, 'tamperedLease')],
  ['not-backend-granted', seal({ ...payload, grantedBy: 'me' })],
  ['payload-invalid', seal({ ...payload, expiresAt: times.issuedAt })],
  ['workspace-mismatch', seal({ ...payload, workspaceId: 'w ' })],
  ['member-mismatch', seal({ ...payload, memberId: 'other' })],
  ['device-mismatch', spoil(good, 'otherDevicesLease')],
  ['id-mismatch', seal({ ...payload, leaseId: 'other' })],
])('%s (%#)', (code, envelope) => {
  // An older key under the same name comes first.
  const trustedPublicKeys = [createSigner().trustedKey, trustedKey];
  // The good rows pass only if the search goes on past the first key with a matching name.
  expect(verifyControllerLeaseEnvelope(envelope, { ...binding, trustedPublicKeys })).toMatchObject({
    code: `controller-lease-${code}`,
    verified: code === 'verified',
    lease: code === 'verified' ? { expiresAt: '2020-01-01T00:02:00.000Z' } : null,
  });
});

test('accepts what `openssl pkeyutl -sign -rawin` has signed', () => {
  const publicKeyPem =
    '-----BEGIN PUBLIC KEY-----\nMCowBQYDK2VwAyEAK70bwd21468qZ1Ex2Va+RB8YzWNZp3JanltsCQxTV5I=\n-----END PUBLIC KEY-----';
  const signature = 'OjkmQsg4jOKKgPTXPoYjI8VxK26kb7sWxbsH3D/5uCgQQGSKnWnNL7ZpZNUSQgegxwsPVruJL5QFbJyPVKbACQ==';
  // The signature fits one exact byte sequence. The note tests how key order, a non-ASCII letter,
  // a line break, a large number and null are written. Changing payload, binding or times above
  // also breaks this case and calls for a new signature.
  const envelope = { ...good, signature, payload: { ...payload, note: { b: ['é\n', 1e21], B: null } } };
  const trustedPublicKeys = [{ keyId: good.keyId, publicKeyPem }];
  expect(verifyControllerLeaseEnvelope(envelope, { ...binding, trustedPublicKeys }).verified).toBe(true);
});
