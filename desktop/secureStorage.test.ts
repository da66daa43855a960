/*
 * Seals and opens text through a real key file in a temporary folder, then harms that file and
 * looks at what still opens. The storage is made once and asks for the path whenever it is used,
 * so beforeEach only has to set keyFile. Loss and damage are played after sealing, since sealing
 * is what creates the key.
 */
import { chmodSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, test } from 'vitest';
import { expectMode } from '../src/modules/storage/fileMode.fixture.ts';
import { sealText, unsealText } from '../src/modules/storage/sealedText.ts';
import { createSecureStorage } from './secureStorage.ts';

let keyFile: string;
const storage = createSecureStorage(() => keyFile);
const seal = (text: string) => sealText(storage, text) ?? 'not sealed';

beforeEach(() => {
  // The folder "state" doesn't exist yet, so storing the first key has to create it too.
  keyFile = join(mkdtempSync(join(tmpdir(), 'key-')), 'state', 'key');
});

test('a secret opens again, with a key that only its owner reads', () => {
  expect(storage.isAvailable()).toEqual({ ok: true, code: 'secure-storage-available' });
  const sealed = seal('päss');
  expect(unsealText(storage, sealed)).toBe('päss');
  expect(seal('päss')).not.toBe(sealed);
  expectMode(keyFile, 0o600);
  // Outside Windows, 0o644 & 0o077 leaves 0o044, so the next reading of the key sets the mode
  // back.
  chmodSync(keyFile, 0o644);
  expect(unsealText(storage, sealed)).toBe('päss');
  expectMode(keyFile, 0o600);
});

test('a damaged key is kept aside', () => {
  seal('secret');
  // Five bytes instead of 32 can't be a key, but as they aren't nothing they are kept.
  writeFileSync(keyFile, 'short');
  expect(storage.isAvailable().ok).toBe(true);
  expect(readFileSync(`${keyFile}.damaged`, 'utf8')).toBe('short');
});

test('the empty file that a full disk has left is no lost key', () => {
  const folder = join(keyFile, '..');
  mkdirSync(folder);
  writeFileSync(keyFile, '');
  expect(storage.isAvailable().ok).toBe(true);
  expect(readdirSync(folder)).toEqual(['key']);
});

// The last key has the right 32 bytes and is used as it stands: only the GCM tag tells that it
// didn't seal the old text.
test.each([
  { why: 'lost', lose: () => rmSync(keyFile) },
  { why: 'damaged', lose: () => writeFileSync(keyFile, 'short') },
  { why: 'of another installation', lose: () => writeFileSync(keyFile, Buffer.alloc(32)) },
])('with a key that is $why, old secrets stay shut and new ones are kept', ({ lose }) => {
  const sealed = seal('secret');
  lose();
  expect(unsealText(storage, sealed)).toBeNull();
  expect(unsealText(storage, seal('another'))).toBe('another');
  // Four characters can't hold a nonce of 12 bytes and a tag of 16.
  expect(unsealText(storage, 'AAAA')).toBeNull();
});

test('where no key can be kept there is no secure storage', () => {
  const file = join(mkdtempSync(join(tmpdir(), 'key-')), 'file');
  writeFileSync(file, '');
  // A plain file stands where the folder should be, which stops even root, as a folder's mode
  // would not.
  keyFile = join(file, 'key');
  expect(storage.isAvailable()).toEqual({ ok: false, code: 'secure-storage-unavailable' });
  expect(sealText(storage, 'secret')).toBeNull();
});
