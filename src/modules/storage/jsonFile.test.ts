/*
 * Exercises reading and writing JSON files in a real temporary folder, new for each test. Several
 * tests list the folder afterwards, so a leftover temporary file or an extra copy shows. Trouble
 * with a read comes from broken text, a folder in the file's place or scripted errors of
 * readFileSync.
 */
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import { readJsonFile, writeJsonFile } from './jsonFile.ts';

// The real functions stay in use behind spies; only the last test makes readFileSync fail.
vi.mock(import('node:fs'), { spy: true });

let folder: string;
let path: string;
beforeEach(() => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  folder = mkdtempSync(join(tmpdir(), 'json-'));
  path = join(folder, 'farm.json');
});

// A copy is kept when the old text does not parse or is of another kind than the new object, as
// the list is. `{"own":1}` is an object too, and blank text counts as missing.
test.each([
  { content: '{"half":', kept: true, why: 'a half-written file' },
  { content: '["someone else"]', kept: true, why: 'a file of another kind' },
  { content: '{"own":1}', kept: false, why: 'an older state of its own' },
  { content: ' \n', kept: false, why: 'a blank file' },
])('$why is replaced; kept beside: $kept', ({ content, kept }) => {
  writeFileSync(path, content);
  expect(writeJsonFile(path, { own: 2 })).toBe(true);
  expect(readJsonFile(path)).toEqual({ state: 'loaded', value: { own: 2 } });
  expect(readdirSync(folder)).toEqual(kept ? ['farm.json', 'farm.json.damaged'] : ['farm.json']);
});

test('a second damaged file does not replace the first one kept', () => {
  for (const content of ['{1', '{2']) {
    writeFileSync(path, content);
    writeJsonFile(path, {});
  }
  const kept = ['farm.json.damaged', 'farm.json.damaged-2'].map((name) => readFileSync(join(folder, name), 'utf8'));
  expect(kept).toEqual(['{1', '{2']);
});

test('what cannot be read is left alone, and the write fails', () => {
  // A folder here gives EISDIR rather than ENOENT, so the write stops at its first look, before a
  // temporary file exists.
  mkdirSync(path);
  expect(readJsonFile(path).state).toBe('unreadable');
  expect(() => writeJsonFile(path, {})).toThrow('EISDIR');
  expect(readdirSync(folder)).toEqual(['farm.json']);
});

test('equal content is not written again', () => {
  writeJsonFile(path, { a: [1] });
  // A replacement is a renamed temporary file with an inode of its own, so the same inode shows
  // that the file was not replaced.
  const { ino } = statSync(path);
  expect(writeJsonFile(path, { a: [1] })).toBe(false);
  expect(statSync(path).ino).toBe(ino);
});

test('a byte order mark does no harm, and a broken file is never quoted', () => {
  writeFileSync(path, '\uFEFF{"a":1}');
  expect(readJsonFile(path)).toEqual({ state: 'loaded', value: { a: 1 } });
  writeFileSync(path, '{"token": s3cret}');
  expect(readJsonFile(path)).toEqual({ state: 'unreadable', message: 'not valid JSON' });
});

// Six tries in all: five failures leave one that succeeds, six leave none. EACCES ends a read at
// once, though replaceFile tries again after it.
test.each([
  { code: 'EBUSY', failures: 5, state: 'loaded', why: 'held by another program for a moment' },
  { code: 'EBUSY', failures: 6, state: 'unreadable', why: 'held for longer' },
  { code: 'EACCES', failures: 1, state: 'unreadable', why: "somebody else's" },
])('a file that is $why is $state', ({ code, failures, state }) => {
  writeFileSync(path, '{}');
  for (let left = failures; left > 0; left -= 1) {
    vi.mocked(readFileSync).mockImplementationOnce(() => {
      throw Object.assign(new Error(code), { code });
    });
  }
  expect(readJsonFile(path).state).toBe(state);
});
