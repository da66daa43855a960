/*
 * Checks profile use and folder creation against the real file system: one test asks before and
 * after a server listens behind the profile's link, the other puts a plain file where a parent
 * folder is needed.
 */
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, symlinkSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { isProfileInUse, makeProfileFolder } from './profileInUse.ts';

test.skipIf(process.platform === 'win32').each([
  { name: 'profile', where: 'on a usual path' },
  { name: 'a long name '.repeat(10), where: 'on a path that is too long for a socket' },
])('a running browser is noticed $where', async ({ name }) => {
  const folder = mkdtempSync(join(tmpdir(), 'profile-'));
  // Twelve characters repeated ten times give a 120-character name, more than a socket address can
  // hold, so this case passes only if the link is resolved first.
  const profile = join(folder, name);
  mkdirSync(profile);
  const socket = join(folder, 's');
  // As the browser does it: its socket lies on a short path, with a link in the profile.
  symlinkSync(socket, join(profile, 'SingletonSocket'));
  // The link still points at nothing, so the path can't be resolved and the answer is false
  // without a connection.
  expect(await isProfileInUse(profile)).toBe(false);

  const browser = createServer().listen(socket);
  await once(browser, 'listening');
  expect(await isProfileInUse(profile)).toBe(true);
  browser.close();
});

test('a folder that can not be written is named', () => {
  const folder = join(mkdtempSync(join(tmpdir(), 'profile-')), 'profiles');
  makeProfileFolder(join(folder, 'first'));
  const file = join(folder, 'file');
  writeFileSync(file, '');
  const refusal = { code: 'browser-profile-unwritable', message: expect.stringContaining(file) };
  expect(() => makeProfileFolder(join(file, 'profile'))).toThrow(expect.objectContaining(refusal));
});
