/*
 * Runs the release service with replaceable sources and checks both halves of its public
 * projection: the identity, and the readiness with its blocker codes. serve() supplies a set of
 * sources under which the state is 'ready', so each row names only what differs from it.
 */
import { expect, test, vi } from 'vitest';
import { getStorageFacts, type StorageFacts } from '../../modules/storage/runtimeStorage.ts';
import { createPersistenceProbe, createReleaseService, type ReleaseServiceDeps } from './releaseService.ts';

const ACCOUNT = { TRAVIAN_USERNAME: 'Bea', TRAVIAN_PASSWORD: 'secret' };
const METADATA = { name: 'taloven', version: '1.2.3', releaseChannel: 'stable' };

/**
 * Takes the facts of the storage module and swaps only the status. Passing fail as the second
 * argument gives a root that throws when it is resolved.
 */
const probe = (status: StorageFacts['status'], resolveActiveRoot = () => '/data') =>
  createPersistenceProbe({ roots: [{ resolveActiveRoot }], getStorageFacts: () => ({ ...getStorageFacts(), status }) });
const fail = () => {
  throw new Error('no');
};
const serve = (given: Partial<ReleaseServiceDeps>) =>
  createReleaseService({
    packageMetadata: METADATA,
    isPackaged: false,
    env: ACCOUNT,
    // Ends in a line break as git's output does; the first identity row expects the build without
    // it.
    runGit: () => '0123456789ab\n',
    persistenceProbe: probe('ready'),
    updateProvider: () => ({ phase: 'disabled' }),
    ...given,
  });

// The channel name is case-sensitive: 'Beta' is invalid and not read as 'beta'. In the packaged
// row the variable says 'dev', yet the metadata's 'stable' is expected, and build is null although
// runGit would answer.
test.each<[Partial<ReleaseServiceDeps>, object]>([
  [{}, { productName: 'taloven', version: '1.2.3', build: '0123456789ab', channel: 'stable', runtime: 'development' }],
  [{ env: { QUELMAR_RELEASE_CHANNEL: 'beta' } }, { channel: 'beta' }],
  [{ env: { QUELMAR_RELEASE_CHANNEL: 'Beta' } }, { channel: null, channelValid: false }],
  [
    { env: { QUELMAR_RELEASE_CHANNEL: 'dev' }, isPackaged: true },
    { channel: 'stable', build: null, runtime: 'packaged' },
  ],
  [
    { runGit: fail, packageMetadata: { version: 'abc' } },
    { productName: 'Quelmar', build: null, versionValid: false },
  ],
])('%j is the release %j', (given, identity) => {
  expect(serve(given).getPublicProjection().identity).toMatchObject(identity);
});

// Missing metadata blocks twice, with the version ahead of the channel. In the last row the
// storage status is fine, but the root throws, and that alone must block the start.
test.each<[Partial<ReleaseServiceDeps>, string, string[]]>([
  [{}, 'ready', []],
  [{ env: {} }, 'configuration-required', ['required-configuration-missing']],
  [{ packageMetadata: null }, 'configuration-required', ['app-version-unresolved', 'release-channel-invalid']],
  [{ persistenceProbe: probe('migration-required') }, 'startup-blocked', ['storage-migration-required']],
  [{ persistenceProbe: probe('ready', fail) }, 'startup-blocked', ['persistence-initialization-failed']],
])('%j is %s', (given, state, codes) => {
  const { readiness } = serve(given).getPublicProjection();
  expect([readiness.state, readiness.blockers.map(({ code }) => code)]).toEqual([state, codes]);
});

test('asks git once, and answers without an updater', () => {
  // Both getIdentity and getPublicProjection need the identity, so a single call shows that it is
  // kept between them. The failing updater may cost only its own entry, not the projection.
  const runGit = vi.fn(() => 'abcdef0');
  const service = serve({ runGit, updateProvider: fail });
  service.getIdentity();
  expect(service.getPublicProjection().readiness.notEvaluated).toEqual(['update']);
  expect(runGit).toHaveBeenCalledOnce();
});
