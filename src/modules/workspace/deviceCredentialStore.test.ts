/*
 * Tests the credential store on real files in a temporary folder. One test follows a credential
 * through saving, loading, damage and restoring; the other varies the operating system's storage
 * and checks when saving must be refused. The store's own codes serve as the expected results.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { expectMode } from '../storage/fileMode.fixture.ts';
import { FLIPPING_CIPHER, makeFolder } from './device.fixture.ts';
import { createDeviceCredentialStore } from './deviceCredentialStore.ts';
import { createSafeStorageCredentialCipher, type SafeStorage } from './secureCredentialCipher.ts';

/**
 * Well formed by the store's rule, unlike 'too short', which is refused below.
 */
const CREDENTIAL = 'c'.repeat(16);

function openStore(cipher = FLIPPING_CIPHER) {
  const folder = makeFolder();
  const store = createDeviceCredentialStore({ folder: () => folder, isPersistenceBlocked: () => false }, cipher);
  // Adds the file's path, so that a test can look at the file or damage it behind the store's
  // back.
  return { ...store, file: join(folder, 'device-credential.json') };
}

test('keeps a credential sealed and for its owner only, and puts a snapshot back', () => {
  const store = openStore();
  // Taken before the first save, so it records that there is no file; putting it back at the end
  // therefore removes the credential.
  const before = store.readSealedDeviceCredentialSnapshot();
  expect(store.saveDeviceCredential('too short').code).toBe('device-credential-value-invalid');
  expect(store.saveDeviceCredential(CREDENTIAL).ok).toBe(true);
  expect(store.loadDeviceCredential()).toMatchObject({ deviceCredential: CREDENTIAL });
  // The plain secret must not appear anywhere in the file.
  expect(readFileSync(store.file, 'utf8')).not.toContain(CREDENTIAL);
  expectMode(store.file, 0o600);

  // Turns the record version from the number 1 into the text "1". The sealed value is untouched,
  // so the refusal shows that the header is compared strictly.
  writeFileSync(store.file, readFileSync(store.file, 'utf8').replace('": 1', '": "1"'));
  expect(store.loadDeviceCredential().code).toBe('device-credential-unreadable');
  store.restoreSealedDeviceCredentialSnapshot(before);
  expect(store.loadDeviceCredential().code).toBe('device-credential-absent');
});

// Each row changes one trait of a storage that otherwise works. On Linux a backend must be named,
// and availability must be exactly true, so 1 does not count. The last row decrypts correctly and
// is still refused, because its sealed bytes are the plain text itself.
test.each<[string, string, Partial<SafeStorage>, string]>([
  ['a sound storage', 'win32', {}, 'saved'],
  ['a keyring', 'linux', { getSelectedStorageBackend: () => 'keyring' }, 'saved'],
  ['one that names no keyring', 'linux', {}, 'secure-storage-unavailable'],
  ['one that is not sure', 'win32', { isEncryptionAvailable: () => 1 }, 'secure-storage-unavailable'],
  ['one that answers a text', 'win32', { encryptString: (text) => text }, 'seal-failed'],
  [
    'one that hides nothing',
    'win32',
    { encryptString: (text) => Buffer.from(text), decryptString: String },
    'seal-failed',
  ],
])('saving with %s on %s', (_, platform, differences, code) => {
  const { encrypt: encryptString, decrypt: decryptString } = FLIPPING_CIPHER;
  const safeStorage = { isEncryptionAvailable: () => true, encryptString, decryptString, ...differences };
  const store = openStore(createSafeStorageCredentialCipher({ safeStorage, platform }));
  // The last column is the end of the code: 'saved' stands for 'device-credential-saved'.
  expect(store.saveDeviceCredential(CREDENTIAL).code).toBe(`device-credential-${code}`);
  // A refused save must leave no record behind.
  expect(store.hasStoredDeviceCredential()).toBe(code === 'saved');
});
