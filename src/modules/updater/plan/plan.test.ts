/*
 * Pins the refusal codes and accepted values of the updater's planning functions: envelope,
 * payload, configuration, executable paths and apply arguments. Most tables start from one valid
 * fixture and change a single part of it, so a row shows which check answers for that part. The
 * signature constant belongs to the exact payload and key above it; `configure` builds a valid
 * packaged Windows build for the configuration rows.
 */
import { generateKeyPairSync } from 'node:crypto';
import { expect, test } from 'vitest';
import { buildPortableApplyArguments, parsePortableApplyArguments } from './applyArguments.ts';
import { isPortableTargetExecutablePath, isWindowsPortableExecutablePath } from './executablePaths.ts';
import { parseUpdateManifestText, verifyUpdateManifestEnvelope } from './manifestEnvelope.ts';
import { validateUpdateManifestPayload } from './manifestPayload.ts';
import { type Build, resolveUpdateConfiguration } from './updateConfiguration.ts';

/** Signed by `openssl pkeyutl -sign -rawin`, with a key that was thrown away. */
const KEY = {
  keyId: 'release-1',
  publicKeyPem:
    '-----BEGIN PUBLIC KEY-----\nMCowBQYDK2VwAyEAX+uaTpv8ubOrpjurRZr+zqneFu4tbBalLfLWV0EyN+U=\n-----END PUBLIC KEY-----\n',
};
const TARGET = { channel: 'stable', platform: 'win32', arch: 'x64', distribution: 'portable' } as const;
/**
 * 86 characters and two padding signs are the base64 length of 64 bytes, which is the size of a
 * SHA-512 digest.
 */
const ARTIFACT = { fileName: 'Taloven-0.2.0.exe', sha512: `${'A'.repeat(86)}==`, size: 1024 };
/**
 * Changing any value here breaks the fixed signature below, and the unchanged envelope would no
 * longer verify.
 */
const PAYLOAD = {
  schemaVersion: 2,
  appId: 'app.taloven.desktop',
  ...TARGET,
  version: '0.2.0',
  releasedAt: '2026-12-01T10:00:00Z',
  artifact: ARTIFACT,
};
const SIGNATURE = 'jTzZM2JNsZt4sYO8ZMXWNS1EkPQ8rbZS+JtsCXasUb35HJNbNsjDzJFvEShZgrNi3ScKMjrfkbqEHbijQDswCA==';
const ENVELOPE = {
  kind: 'taloven-update-manifest',
  envelopeVersion: 1,
  algorithm: 'ed25519',
  keyId: KEY.keyId,
  payload: PAYLOAD,
  signature: SIGNATURE,
};

/**
 * A fresh pair for each run: only its private half is used, as an entry that the trust list must
 * refuse.
 */
const { privateKey } = generateKeyPairSync('ed25519');
const PRIVATE_PEM = privateKey.export({ type: 'pkcs8', format: 'pem' });

// The first row changes nothing and must verify, which proves that the fixture is sound and that
// the other rows fail through their own change. Near misses count as well: a version given as
// text, 'Ed25519' and 'Release-1' with another case, and a signature without its padding.
test.each<[object, string | undefined]>([
  [{}, undefined],
  [{ comment: '' }, 'update-manifest-malformed'],
  [{ kind: 'other' }, 'update-manifest-kind-mismatch'],
  [{ envelopeVersion: '1' }, 'update-manifest-version-unsupported'],
  [{ algorithm: 'Ed25519' }, 'update-signature-algorithm-unsupported'],
  [{ signature: SIGNATURE.slice(0, -2) }, 'update-signature-malformed'],
  [{ keyId: 'Release-1' }, 'update-signing-key-unknown'],
  [{ payload: { ...PAYLOAD, version: '0.2.1' } }, 'update-signature-invalid'],
])('a manifest signed elsewhere, with %j: %s', (change, code) => {
  const verdict = verifyUpdateManifestEnvelope({ ...ENVELOPE, ...change }, [KEY]);
  expect(verdict.ok ? undefined : verdict.code).toBe(code);
});

test('hostile texts are refused, however deep', () => {
  // Each 'é' takes two bytes in UTF-8, so this text has 40,000 characters but 80,000 bytes.
  expect(parseUpdateManifestText('é'.repeat(40_000))).toMatchObject({ code: 'update-manifest-too-large' });
  // A byte order mark before otherwise valid JSON is refused, not skipped.
  expect(parseUpdateManifestText('\uFEFF{}')).toMatchObject({ code: 'update-manifest-malformed' });
  // 30,000 nested arrays could exhaust the stack of a recursive walk; the verifier has to answer
  // with a code instead of throwing.
  const payload = { deep: JSON.parse(`${'['.repeat(30_000)}${']'.repeat(30_000)}`) };
  expect(verifyUpdateManifestEnvelope({ ...ENVELOPE, payload }, [KEY])).toMatchObject({
    code: 'update-signature-invalid',
  });
});

// These rows call the payload check directly, so they need no signature. 2026 is no leap year,
// which makes 29 February an invalid date, and 'installer' is a known distribution but not that of
// the target.
test.each<[object, string]>([
  [{ more: 1 }, 'payload-invalid'],
  [{ schemaVersion: 1 }, 'version-unsupported'],
  [{ distribution: 'installer' }, 'target-mismatch'],
  [{ appId: 'other' }, 'target-mismatch'],
  [{ version: '0.2.0 ' }, 'version-invalid'],
  [{ releasedAt: '2026-02-29T10:00:00Z' }, 'payload-invalid'],
  [{ artifact: { ...ARTIFACT, fileName: '../a.exe' } }, 'payload-invalid'],
  [{ artifact: { ...ARTIFACT, fileName: 'a.zip' } }, 'payload-invalid'],
  [{ artifact: { ...ARTIFACT, size: 2 ** 31 + 1 } }, 'payload-invalid'],
])('a signed payload with %j is %s', (change, code) => {
  expect(validateUpdateManifestPayload({ ...PAYLOAD, ...change }, TARGET)).toEqual({
    ok: false,
    code: `update-manifest-${code}`,
  });
});

test.each<[Partial<Build> & { channel?: string; update?: object }, object]>([
  [
    {},
    {
      updateMode: 'portable-self-update',
      manifestUrl: 'https://feed.test/a/stable/win32-x64/portable/update-manifest.json',
    },
  ],
  [{ packaged: false }, { availability: 'disabled', code: 'update-runtime-not-packaged' }],
  [{ channel: 'nightly' }, { code: 'update-channel-invalid' }],
  [{ platform: 'linux' }, { code: 'update-platform-unsupported' }],
  [{ packageMetadata: { releaseChannel: 'dev' } }, { availability: 'disabled', code: 'update-not-configured' }],
  [{ packageMetadata: { releaseChannel: 'beta' } }, { code: 'update-configuration-missing' }],
  [{ update: { more: 1 } }, { code: 'update-configuration-invalid' }],
  [{ update: { feedUrl: 'https://feed.test/?' } }, { code: 'update-feed-invalid' }],
  [{ update: { feedUrl: 'http://127.1' } }, { code: 'update-feed-insecure' }],
  [{ update: { feedUrl: 'http://0x7f.1' }, channel: 'dev' }, { code: null }],
  [{ update: { feedUrl: 'https://[::ffff:127.0.0.1]' } }, { code: 'update-feed-loopback' }],
  [{ update: { trustedUpdateKeys: [] } }, { code: 'update-trust-missing' }],
  [{ update: { trustedUpdateKeys: [KEY, KEY] } }, { code: 'update-trust-invalid' }],
  [
    { update: { trustedUpdateKeys: [{ ...KEY, keyId: 'taloven-local-dev-1' }] } },
    { code: 'update-trust-development-key' },
  ],
  [{ portableExecutablePath: null }, { installUnsupportedCode: 'update-install-portable-executable-unresolved' }],
  [{ platform: 'darwin', arch: 'arm64', update: { distribution: 'installer' } }, { updateMode: 'manual-update' }],
])('a build with %j is configured %j', (build, expected) => {
  // Only the listed fields are compared, so a row says nothing about the rest of the
  // configuration.
  expect(configure(build)).toMatchObject(expected);
});

test('a private key is never trusted', () => {
  // Node can derive a public key from a private PEM, so being readable as a key is not enough to
  // be accepted.
  expect(configure({ update: { trustedUpdateKeys: [{ ...KEY, publicKeyPem: PRIVATE_PEM }] } }).code).toBe(
    'update-trust-invalid',
  );
});

// The second column is the stricter rule: forward slashes pass as a target but not as a launcher.
// The seven paths below fail both, among them a bare extension, a stream name after a colon,
// device prefixes and a relative path.
test.each([
  ['C:\\Games\\Taloven.EXE', true, true],
  ['\\\\server\\share\\a.exe', true, true],
  ['C:\\Games/Taloven.exe', false, true],
  ['/opt/Taloven.exe', false, true],
  ...['C:\\.exe', 'C:\\\\a.exe', 'C:\\a.txt:b.exe', '\\\\.\\C\\a.exe', '\\\\?\\C:\\a.exe', '/a\\b.exe', 'a.exe'].map(
    (path) => [path, false, false],
  ),
])('%s is a launcher: %s, a target: %s', (path, isLauncher, isTarget) => {
  expect([isWindowsPortableExecutablePath(path), isPortableTargetExecutablePath(path)]).toEqual([isLauncher, isTarget]);
});

test('only its own arguments make an apply run', () => {
  // The empty defaults only keep both values typed as strings.
  const [apply = '', wait = ''] = buildPortableApplyArguments('0.2.0-0123456789ab', 42);
  // Order does not matter, and a foreign argument between the two is ignored.
  expect(parsePortableApplyArguments([wait, '--headless', apply])).toMatchObject({
    stageId: '0.2.0-0123456789ab',
    waitPid: 42,
  });
  expect(parsePortableApplyArguments([wait])).toEqual({ requested: false });
  // A repeated argument, a process id with a leading zero and the stage id '..' still count as a
  // request, but an invalid one; that differs from no request at all.
  for (const args of [[apply, apply], [apply, wait.replace('42', '042')], [apply.replace(/=.*/, '=..')]]) {
    expect(parsePortableApplyArguments(args)).toMatchObject({ requested: true, ok: false });
  }
});

/**
 * `update` is merged into the valid section field by field, whereas the remaining build fields are
 * spread last and replace the defaults whole.
 */
function configure({ channel = 'stable', update, ...build }: Partial<Build> & { channel?: string; update?: object }) {
  const section = {
    feedUrl: 'https://feed.test:443/a//',
    trustedUpdateKeys: [KEY],
    macCodeSigning: 'ad-hoc',
    distribution: 'portable',
  };
  return resolveUpdateConfiguration({
    packaged: true,
    packageMetadata: { releaseChannel: channel, taloven: { update: { ...section, ...update } } },
    platform: 'win32',
    arch: 'x64',
    portableExecutablePath: 'C:\\Taloven.exe',
    ...build,
  });
}
