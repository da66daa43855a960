/*
 * Checks what resolveControlPlaneDeployment makes of a build's metadata and environment. One table
 * covers how the endpoint is chosen and checked; the other covers the list of trusted lease keys,
 * with a key pair made on the spot.
 */
import { generateKeyPairSync } from 'node:crypto';
import { expect, test } from 'vitest';
import { resolveControlPlaneDeployment } from './deployment.ts';

const pair = generateKeyPairSync('ed25519');
const publicKeyPem = pair.publicKey.export({ type: 'spki', format: 'pem' });
/**
 * Keys share one PEM by default and differ only by name, so most rows test the name; the private
 * key row passes its own text.
 */
const key = (keyId: string, pem = publicKeyPem) => ({ keyId, publicKeyPem: pem });

// A row that names no channel runs as dev, and one without packaged runs unpackaged. The row with
// port 443 shows both clean-ups: the default port goes, and /p/// becomes /p. In the beta row the
// environment's insecure value is refused although the metadata holds a good one.
test.each([
  { expected: 'http://127.0.0.1:4781' },
  { packaged: true, env: 'https://evil.test', expected: 'control-plane-endpoint-missing' },
  { packaged: true, env: 'https://evil.test', url: 'https://a.test:443/p///', expected: 'https://a.test/p' },
  { packaged: true, url: 'http://[::1]:81', expected: 'http://[::1]:81' },
  { env: '  ', url: 'https://a.test', expected: 'https://a.test' },
  { channel: 'beta', env: 'http://127.0.0.1', url: 'https://a.test', expected: 'control-plane-endpoint-insecure' },
  { channel: 'nightly', expected: 'control-plane-endpoint-missing' },
  { env: 'http://a.test', expected: 'control-plane-endpoint-insecure' },
  ...['https://a.test?x', 'https://a.test#x', 'https://me@a.test', 'ftp://a.test', 'a.test'].map((env) => ({
    env,
    expected: 'control-plane-endpoint-invalid',
  })),
] as { packaged?: boolean; channel?: string; env?: string; url?: string; expected: string }[])(
  'the endpoint of %j',
  ({ packaged = false, channel = 'dev', env, url, expected }) => {
    const { controlPlane } = resolveControlPlaneDeployment({
      env: { TALOVEN_CONTROL_PLANE_URL: env },
      packaged,
      packageMetadata: { releaseChannel: channel, taloven: { controlPlaneUrl: url } },
    });
    // One of the two is null in either case, so a single column can hold the address or the
    // refusal.
    expect(controlPlane.baseUrl ?? controlPlane.code).toBe(expected);
  },
);

test.each([
  ['no list', 'dev', undefined, 'empty'],
  ['two keys', 'stable', [key('a'), key('b')], 'configured'],
  ['a development key in development', 'dev', [key('taloven-local-dev-1')], 'configured'],
  ['a development key elsewhere', 'beta', [key('a'), key('taloven-local-dev-1')], 'deployed-keys-invalid'],
  ['the reserved name', 'dev', [key('development-operator-key')], 'deployed-keys-invalid'],
  ['one name twice', 'dev', [key('a'), key('a')], 'deployed-keys-invalid'],
  [
    'a private key',
    'dev',
    [key('a', pair.privateKey.export({ type: 'pkcs8', format: 'pem' }))],
    'deployed-keys-invalid',
  ],
  ['no list at all', 'dev', 'a', 'deployed-keys-invalid'],
])('trust with %s', (_, releaseChannel, trustedLeaseKeys, code) => {
  const packageMetadata = { releaseChannel, taloven: { trustedLeaseKeys } };
  // One bad key costs the whole list: the beta row expects no keys at all, although its first key
  // would pass alone.
  expect(resolveControlPlaneDeployment({ env: {}, packaged: true, packageMetadata }).trust).toMatchObject({
    code: `trust-store-${code}`,
    keys: code === 'configured' ? trustedLeaseKeys : [],
  });
});
