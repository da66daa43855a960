/*
 * Runs storage startup against real temporary folders and checks both the facts it reports and
 * what it leaves on disk. Most tests lay out a data root first and then start storage over it, as
 * what lies there decides between ready, a move of older data and a block. The last ones hand
 * facts to the persistence policy, which turns them into a yes or no on saving and into refusals.
 */
import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import { createAppDataRoot } from './appDataRoot.ts';
import { createStoragePersistencePolicy } from './persistencePolicy.ts';
import { createRuntimeStorage } from './runtimeStorage.ts';

const JOBS = 'auto-dodge-jobs.json';

let root: string;
beforeEach(() => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  vi.spyOn(console, 'log').mockImplementation(() => {});
  // The data root itself does not exist yet, so a test can tell whether storage made it, and can
  // put a plain file in its place.
  root = join(mkdtempSync(join(tmpdir(), 'storage-')), 'data');
});

/**
 * Each call builds a new storage object over the same folder, as a restart would.
 */
const start = (isApplication = true) => {
  const { getDecision } = createAppDataRoot(() => ({ TRAVIAN_APP_DATA_DIR: root }));
  return createRuntimeStorage({ isApplication: () => isApplication, getDecision });
};
const put = (path: string, text: string) => {
  // For `state/x.json` the `..` step leaves `state` as the folder to make; for a bare name it
  // leaves the root.
  mkdirSync(join(root, path, '..'), { recursive: true });
  writeFileSync(join(root, path), text);
};
const read = (path: string) => readFileSync(join(root, path), 'utf8');

test('an empty data root is ready at once, and stays so', () => {
  const storage = start();
  expect(storage.getFacts()).toMatchObject({ evaluated: false, status: null });
  const facts = storage.initialize();
  expect(facts).toMatchObject({ evaluated: true, status: 'ready', gameplayStartAllowed: true, layoutVersion: 1 });
  // The list is exact, so a leftover temporary file would show here too.
  expect(readdirSync(root).sort()).toEqual(
    ['config', 'diagnostics', 'logs', 'profiles', 'state', 'storage-layout.json', 'temp'].sort(),
  );
  // A ready result is kept: the very same object comes back, not an equal one.
  expect(storage.initialize()).toBe(facts);
  expect(storage.getFacts()).toBe(facts);
  // A second start must accept the marker that the first one wrote.
  expect(start().initialize().status).toBe('ready');
  // The facts must not give away where the owner's folder lies.
  expect(JSON.stringify(facts)).not.toContain(root);
});

test('the dodge jobs of an older layout move to the state folder', () => {
  put(JOBS, '{"jobs":[]}');
  const moved = { status: 'ready', migrationPerformed: true, migratedCategories: ['state'], legacyDetected: true };
  expect(start().initialize()).toMatchObject(moved);
  expect(read(`state/${JOBS}`)).toBe('{"jobs":[]}');
  expect(existsSync(join(root, JOBS))).toBe(false);
});

test('two versions of the same data block, and neither is touched', () => {
  put(JOBS, 'old');
  put(`state/${JOBS}`, 'new');
  expect(start().initialize()).toMatchObject({
    status: 'storage-conflict',
    conflict: true,
    gameplayStartAllowed: false,
  });
  // Both must survive, as choosing one would lose what the other holds.
  expect([read(JOBS), read(`state/${JOBS}`)]).toEqual(['old', 'new']);
});

test('data of a newer version is left alone', () => {
  put('storage-layout.json', '{"layoutVersion":2}');
  expect(start().initialize()).toMatchObject({ status: 'migration-required', layoutVersion: 2 });
  // Not even the category folders are made beside a layout of a higher version.
  expect(readdirSync(root)).toEqual(['storage-layout.json']);
});

// The first text is cut off; the other two parse, yet hold no layout version.
test.each(['{"layoutVers', '{"made":"elsewhere"}', '[]'])('a marker that reads %s is kept and written anew', (text) => {
  put('storage-layout.json', text);
  expect(start().initialize().status).toBe('ready');
  expect(read('storage-layout.json.damaged')).toBe(text);
  // Exactly one copy: keeping the marker twice would leave a `.damaged-2` as well.
  expect(readdirSync(root).filter((name) => name.includes('damaged'))).toHaveLength(1);
});

test('a data root that cannot be used blocks without an error', () => {
  // A plain file at an absolute path fails only when the root is used; the relative path further
  // down is already rejected as a choice.
  writeFileSync(root, 'a file');
  expect(start().initialize()).toMatchObject({ status: 'storage-invalid', code: 'storage-root-unusable' });
  root = 'relative';
  expect(start().initialize()).toMatchObject({ status: 'storage-invalid', overrideDecision: 'rejected' });
});

test('what was in the way, such as a full disk, may be over at the next start', () => {
  writeFileSync(root, 'a file');
  const storage = start();
  expect(storage.initialize().gameplayStartAllowed).toBe(false);
  // The same storage object is asked again, so a failed result must not be kept the way a ready
  // one is.
  rmSync(root);
  expect(storage.initialize().status).toBe('ready');
  expect(storage.getFacts().gameplayStartAllowed).toBe(true);
});

test('another process never touches the data root, and saves only when it keeps its data apart', () => {
  const storage = start(false);
  // Outside the application the facts count as evaluated before any initialize call, with a status
  // that blocks.
  expect(storage.getFacts()).toMatchObject({ evaluated: true, status: 'storage-invalid' });
  const apart = start(false);
  // Skipping alone lifts the block for this process, and the data root still is not made.
  apart.initialize({ skip: true });
  expect(
    [storage, apart].map(({ getFacts }) => createStoragePersistencePolicy(getFacts).isPersistenceBlocked()),
  ).toEqual([true, false]);
  expect(existsSync(root)).toBe(false);
});

// The first row is not blocked, yet its refusal names a cause: the policy has no reason for ready
// and falls back to not-evaluated.
test.each([
  { facts: { evaluated: true, status: 'ready' }, blocked: false, cause: 'not-evaluated' },
  { facts: { evaluated: false, status: null }, blocked: true, cause: 'not-evaluated' },
  { facts: { evaluated: true, status: 'storage-conflict' }, blocked: true, cause: 'storage-conflict' },
  { facts: { evaluated: true, status: 'melted' }, blocked: true, cause: 'unrecognised-status' },
])('with $facts saving is blocked: $blocked', ({ facts, blocked, cause }) => {
  // With skipped false, evaluated and status alone decide.
  const policy = createStoragePersistencePolicy(() => ({ ...facts, skipped: false }));
  expect(policy.isPersistenceBlocked()).toBe(blocked);
  const { error, message } = policy.refuseSettingsChange();
  expect(error).toBe(`storage-persistence-blocked-${cause}`);
  expect(message).toMatch(/^Saving is withheld until the runtime storage layout is confirmed safe: \w/);
});

test('each refusal has the shape its callers answer with', () => {
  const policy = createStoragePersistencePolicy(() => {
    // The policy catches this and takes storage as not evaluated, so it blocks instead of passing
    // the error on.
    throw new Error('no facts');
  });
  const { error: code, message } = policy.refuseSettingsChange();
  const blocker = { code, message };
  expect(policy.isPersistenceBlocked()).toBe(true);
  expect(policy.refuseControlSettingsChange()).toEqual({ success: false, reason: code, message });
  expect(policy.refuseTemplateMutation()).toEqual({ success: false, reason: code, message });
  expect(policy.refuseQueueImport()).toEqual({ ok: false, blocker });
  expect(policy.refuseTaskRemoval()).toEqual({ ok: false, removed: false, blocker });
});
