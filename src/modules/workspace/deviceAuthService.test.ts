/*
 * Runs the device gateway against a control plane started for the test, and the failure mapping on
 * its own. The plane's ledger shows which requests arrived, so the tests can prove that local
 * faults send nothing and that transport faults are not retried. Other tests cover settings
 * conflicts, the filtering of server details, and what is remembered or removed on disk.
 */
import { readdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startControlPlane } from '../../../world/controlPlane/controlPlane.ts';
import { resolveControlPlaneDeployment } from '../controlPlane/deployment.ts';
import { FLIPPING_CIPHER, joinPlane } from './device.fixture.ts';
import type { DeviceAuthDeps } from './deviceAuthService.ts';
import { mapControlPlaneFailure } from './failureMapping.ts';
import { createUnavailableCredentialCipher } from './secureCredentialCipher.ts';

/**
 * A dev build whose metadata names no lease keys, so the gateway must stop before it looks at the
 * credential.
 */
const withoutKeys = () =>
  resolveControlPlaneDeployment({ env: {}, packaged: false, packageMetadata: { releaseChannel: 'dev' } });

// Each row breaks one dependency of a device that is otherwise in order. The files on disk were
// sealed with the flipping cipher in every row, so the last one finds a sound record and fails
// only on the value that decryption gives.
test.each<[string, string, Partial<DeviceAuthDeps>]>([
  ['CONFIGURATION_ERROR', 'trust-store-empty', { resolveDeployment: withoutKeys }],
  ['CREDENTIAL_ABSENT', 'device-credential-absent', { folder: () => '/no/such/folder' }],
  ['SECURE_STORAGE_UNAVAILABLE', 'secure-storage-not-provided', { cipher: createUnavailableCredentialCipher() }],
  ['CREDENTIAL_UNREADABLE', 'device-credential-unreadable', { cipher: { ...FLIPPING_CIPHER, decrypt: () => 'short' } }],
])('%s is answered without a request', async (code, detail, deps) => {
  using plane = await startControlPlane();
  const { deviceAuth } = joinPlane(plane, plane.owner, deps);
  // Exact equality also shows that no status or server reason is attached to a local failure.
  expect(await deviceAuth.callAuthenticated('getController', {})).toEqual({ ok: false, code, detail });
  expect(plane.ledger).toEqual([]);
});

// The plane is told to fail in a set way. A redirect counts as a network error, while an answer
// that arrives but can't be used counts as a server error.
test.each([
  ['down', 'NETWORK_ERROR'],
  ['redirect', 'NETWORK_ERROR'],
  ['broken', 'SERVER_ERROR'],
  ['oversize', 'SERVER_ERROR'],
] as const)('a control plane that is %s is asked once and gives %s', async (fault, code) => {
  using plane = await startControlPlane();
  plane.fault(fault);
  expect(await joinPlane(plane, plane.owner).deviceAuth.callAuthenticated('getController', {})).toMatchObject({ code });
  // One ledger entry means one request, with no silent retry.
  expect(plane.ledger.map(({ method }) => method)).toEqual(['getController']);
});

test('a save over a newer one is refused with what is safe to know, and no caller brings his own credential', async () => {
  using plane = await startControlPlane();
  const { deviceAuth } = joinPlane(plane, plane.owner);
  // The input carries Dana's credential on purpose. The conflict below names the owner as the last
  // to save, which shows that the gateway put its own credential in its place.
  const input = { expectedRevision: 0, payload: {}, deviceCredential: plane.addDual('Dana').credential };
  expect((await deviceAuth.callAuthenticated('updateWorkspaceSettings', input)).ok).toBe(true);
  // The same input again: the first save moved the revision from 0 to 1, so expecting 0 is now out
  // of date.
  const refusal = await deviceAuth.callAuthenticated('updateWorkspaceSettings', input);
  expect(refusal).toMatchObject({
    code: 'SETTINGS_CONFLICT',
    httpStatus: 409,
    serverReason: 'settings-revision-conflict',
  });
  expect(!refusal.ok && refusal.details).toEqual({
    currentRevision: 1,
    updatedAt: expect.any(String),
    updatedByMemberId: plane.owner.member.id,
  });
});

// Covers the precedence of the tables and the filtering of details. 'forbidden' beats the fallback
// for status 401. 'constructor' is a name that every plain object inherits, and it must not count
// as a known reason. The ids with a space and the number 1 are dropped.
test.each([
  [401, { reason: 'forbidden' }, { code: 'PERMISSION_DENIED', serverReason: 'forbidden' }],
  [401, {}, { code: 'DEVICE_UNAUTHORIZED' }],
  [500, { reason: 'constructor', details: {} }, { code: 'SERVER_ERROR', serverReason: null, details: null }],
  [
    409,
    { reason: 'controller-lease-held', details: { holder: { memberId: 'm', deviceId: 'a b' } } },
    { code: 'CONTROL_HELD_ELSEWHERE', details: { holder: null } },
  ],
  [
    409,
    { reason: 'controller-transfer-target-ambiguous', details: { deviceIds: ['a', 1, 'a b', 'c'] } },
    { code: 'CONTROL_TARGET_AMBIGUOUS', details: { deviceIds: ['a', 'c'] } },
  ],
])('status %i with %j', (httpStatus, body, failure) => {
  expect(mapControlPlaneFailure({ httpStatus, body })).toMatchObject(failure);
});

test('remembers only news of this very device, and forgets both files when it may write', async () => {
  using plane = await startControlPlane();
  let isBlocked = false;
  const { deviceAuth, folder } = joinPlane(plane, plane.owner, { isPersistenceBlocked: () => isBlocked });
  const observed = { memberId: plane.owner.member.id, deviceId: plane.owner.id, controlMode: 'SHARED' } as const;
  // Another device's report is ignored, the first matching one is news, and its repetition is not.
  const reports = [{ ...observed, deviceId: 'other' }, observed, observed];
  expect(reports.map(deviceAuth.recordObservedCollaboration)).toEqual([false, true, false]);
  expect(deviceAuth.getWorkspaceIdentity()).toMatchObject({ role: 'OWNER', lastObservedControlMode: 'SHARED' });

  // A damaged credential must still be seen as present, and must still be removable.
  writeFileSync(join(folder, 'device-credential.json'), 'damaged');
  isBlocked = true;
  // While writing is blocked the removal fails as a whole and the credential file stays.
  expect([(await deviceAuth.forgetDepartedMembership()).code, deviceAuth.hasCredentialFile()]).toEqual([
    'LOCAL_STORAGE_ERROR',
    true,
  ]);
  isBlocked = false;
  expect([(await deviceAuth.forgetDepartedMembership()).ok, readdirSync(folder)]).toEqual([true, []]);
});
