/*
 * Runs the login store on the real AES-GCM storage and temporary folders, with single cipher
 * methods swapped out to provoke each refusal. The first test opens a sealed text with Node's own
 * decipher, so the byte layout is checked independently of `decryptString`. The others follow a
 * login through saving, a change of key, a damaged header and clearing.
 */
import { createDecipheriv } from 'node:crypto';
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { expectMode } from '../../../modules/storage/fileMode.fixture.ts';
import type { CredentialCipher } from '../../../modules/storage/sealedText.ts';
import { makeFolder } from '../../../modules/workspace/device.fixture.ts';
import { createSafeStorageCredentialCipher } from '../../../modules/workspace/secureCredentialCipher.ts';
import { createGameLoginCredentialStore } from './gameLoginStore.ts';
import { createAndroidSafeStorage } from './safeStorage.ts';

const KEY = Buffer.alloc(32, 7);
/**
 * The password has outer spaces and a letter of two UTF-8 bytes, so trimming or a wrong encoding
 * would show.
 */
const LOGIN = { username: 'Ada', password: ' sécret ' };

/**
 * `spoilt` replaces single methods of a working cipher. `safeStorage` is handed back so that a
 * test can change the key under an existing store.
 */
function open(spoilt: Partial<CredentialCipher> = {}, folder = makeFolder()) {
  const safeStorage = createAndroidSafeStorage();
  safeStorage.replaceKey(KEY);
  const cipher = { ...createSafeStorageCredentialCipher({ safeStorage, platform: 'android' }), ...spoilt };
  const store = createGameLoginCredentialStore(() => folder, cipher);
  return { safeStorage, store, folder, file: join(folder, 'game-login-credentials.json') };
}

test('a sealed text keeps its layout, and opens with no bit changed', () => {
  const { safeStorage } = open();
  // A refused key must leave the held one in place; the decipher below still opens the text with
  // KEY.
  expect(safeStorage.replaceKey(Buffer.alloc(16))).toBe(false);
  const sealed = safeStorage.encryptString('é');
  // Byte 0 is the version, 1 to 12 the IV, 13 to 28 the tag, and the ciphertext starts at 29.
  const decipher = createDecipheriv('aes-256-gcm', KEY, sealed.subarray(1, 13));
  decipher.setAAD(Buffer.from('taloven.android.sealed-text.1')).setAuthTag(sealed.subarray(13, 29));
  expect([sealed[0], `${decipher.update(sealed.subarray(29))}${decipher.final()}`]).toEqual([1, 'é']);
  // A fresh IV for each call makes two seals of one text differ.
  expect(safeStorage.encryptString('é')).not.toEqual(sealed);
  expect(safeStorage.decryptString(safeStorage.encryptString(''))).toBe('');

  // Flips the lowest bit of one byte at a time. 'é' seals to 29 + 2 = 31 bytes, so there are 31
  // spoilt copies, covering version, IV, tag and ciphertext.
  const changed = [...sealed.keys()].map((at) => Buffer.from(sealed.map((byte, index) => byte ^ Number(index === at))));
  for (const bytes of [...changed, sealed.subarray(0, 20)]) {
    expect(() => safeStorage.decryptString(bytes)).toThrow('The sealed value could not be opened.');
  }
  expect(() => createAndroidSafeStorage().encryptString('a')).toThrow('Secure storage is unavailable.');
});

test('the login is its owner’s alone, and unreadable under another key', () => {
  const { store, safeStorage, file } = open();
  expect(store.save({ ...LOGIN, username: ' Ada ' })).toEqual({ ok: true, code: 'game-login-saved' });
  expect(store.read()).toEqual(LOGIN);
  expectMode(file, 0o600);

  // The record keeps its shape, but its tags fail under the new key: still saved, yet unreadable.
  safeStorage.replaceKey(Buffer.alloc(32, 8));
  expect([store.read(), store.describe()]).toMatchObject([null, { saved: true, savedUnreadable: true }]);
  writeFileSync(file, readFileSync(file, 'utf8').replace('"recordVersion": 1', '"recordVersion": "1"'));
  expect(store.describe()).toEqual({ saved: false, savedUnreadable: false, secureStorageAvailable: true });
  expect([store.clear(), store.clear()]).toEqual(Array(2).fill({ ok: true, code: 'game-login-cleared' }));
});

// Each row holds the expected code, the login fields to override and the cipher methods to
// replace.
test.each<[string, object, Partial<CredentialCipher>]>([
  ['invalid-game-login-username', { username: undefined }, {}],
  ['invalid-game-login-username', { username: 'a'.repeat(101) }, {}],
  ['invalid-game-login-username', { username: 'a\tb' }, {}],
  ['invalid-game-login-password', { password: 'a'.repeat(129) }, {}],
  ['invalid-game-login-password', { password: 'a\x7f' }, {}],
  ['game-login-secure-storage-unavailable', {}, { isAvailable: () => ({ ok: false, code: '' }) }],
  [
    'game-login-seal-failed',
    {},
    { encrypt: (text) => Buffer.from(`#${text}`), decrypt: (bytes) => `${bytes}`.slice(1) },
  ],
  ['game-login-seal-failed', {}, { decrypt: () => 'other' }],
])('%s for %j, and nothing is written', (code, login, cipher) => {
  const { store, folder } = open(cipher);
  expect(store.save({ ...LOGIN, ...login })).toEqual({ ok: false, code });
  expect(readdirSync(folder)).toEqual([]);
});

test('a folder that can’t be written is told', () => {
  const { file } = open();
  writeFileSync(file, '');
  // The existing file is passed as the folder, so the store's path lies beneath a regular file and
  // the write must fail.
  expect(open({}, file).store.save(LOGIN)).toEqual({ ok: false, code: 'game-login-persist-failed' });
});

test('a value of one character is saved every time, although every ninth seal happens to contain it', () => {
  // One letter seals to 30 bytes, 29 of them as good as random, so a given byte turns up in about
  // 1 − (255/256)^29, or 11%. Refusing every such seal would almost surely show within these 100.
  const { store } = open();
  const outcomes = Array.from({ length: 50 }, () => store.save({ username: 'a', password: 'b' }).code);
  expect(new Set(outcomes)).toEqual(new Set(['game-login-saved']));
});
