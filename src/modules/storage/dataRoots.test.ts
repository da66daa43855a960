/*
 * Checks which folder a store gets: refusals for overlapping folders, the separate folder that
 * other processes need, and the fixed folders of the application. The data root is decided once
 * per loaded module, so tests that depend on it stub the environment and then import the modules
 * afresh.
 */
import { join } from 'node:path';
import { afterEach, expect, test, vi } from 'vitest';
import { REPOSITORY_ROOT_DIR } from './appManifest.ts';
import { createDataRootBoundary } from './dataRootBoundary.ts';
import type * as roots from './dataRoots.ts';
import { classifyEntrypoint } from './entrypoint.ts';
import { isSamePathOrInside } from './paths.ts';

const STORE = createDataRootBoundary({ envVar: 'OWN_ROOT', productionDir: '/production/store', label: 'Own store' });

// Dropping the loaded modules also drops the data root they decided; otherwise the next test would
// inherit it.
afterEach(() => {
  vi.unstubAllEnvs();
  vi.resetModules();
});

// Each row names the first rule it breaks. "/production/store/" equals the production root once
// normalised, which counts as inside; the repository folder is refused because it contains data/.
test.each([
  { raw: ' ', reason: 'it must be a non-empty string' },
  { raw: 'own', reason: 'it must be an absolute path' },
  { raw: '/x/..', reason: 'it must not be a filesystem root' },
  { raw: '/app-data/state', reason: 'it must not be inside the application data directory' },
  { raw: join(REPOSITORY_ROOT_DIR, 'data'), reason: 'it must not be inside the legacy repository data directory' },
  { raw: REPOSITORY_ROOT_DIR, reason: 'it must not contain the legacy repository data directory' },
  { raw: '/production/store/', reason: 'it must not be inside the production data root' },
  { raw: '/production', reason: 'it must not contain the production data root' },
])('refuses "$raw": $reason', async ({ raw, reason }) => {
  // Must stand before the first validation, which settles the data root.
  vi.stubEnv('TRAVIAN_APP_DATA_DIR', '/app-data');
  const fresh = await import('./dataRootBoundary.ts');
  const store = fresh.createDataRootBoundary({ envVar: 'OWN_ROOT', productionDir: '/production/store', label: 'Own' });
  const refusal = { code: 'data-root-invalid', message: `Own root from rootDir is unusable: ${reason}.` };
  expect(() => store.resolveRoot(raw, 'rootDir')).toThrow(expect.objectContaining(refusal));
});

test('a process that is not the application needs a folder of its own', () => {
  // A test run isn't the application, and OWN_ROOT isn't set yet.
  expect(() => STORE.resolveActiveRoot()).toThrow(expect.objectContaining({ code: 'data-root-required' }));
  vi.stubEnv('OWN_ROOT', '/tmp/own/../mine');
  // The value from the environment comes back normalised, with ".." worked out.
  expect(STORE.resolveRoot()).toBe('/tmp/mine');
  // An explicit folder wins even though OWN_ROOT is still set.
  expect(STORE.resolveRoot('/tmp/explicit', 'rootDir')).toBe('/tmp/explicit');
});

test('the application uses the folders of its data root, whatever else is named', async () => {
  vi.stubEnv('TRAVIAN_APP_DATA_DIR', '/app-data');
  // Named only to show that the application ignores it.
  vi.stubEnv('QUELMAR_SETTINGS_ROOT', '/tmp/own');
  // Makes this process look as if it was started through the application's script.
  vi.spyOn(process, 'argv', 'get').mockReturnValue(['node', join(REPOSITORY_ROOT_DIR, 'scripts/start.mjs')]);
  const app: typeof roots = await import('./dataRoots.ts');
  expect(app.SETTINGS_ROOT.resolveActiveRoot()).toBe('/app-data/config');
  expect(app.AUTO_DODGE_ROOT.resolveActiveRoot()).toBe('/app-data/state');
  expect(app.ATTACK_DETECTION_ROOT.resolveActiveRoot()).toBe('/app-data/state/attackDetection');
  expect(app.BUILD_TASKS_DIR()).toBe('/app-data/state/build/tasks');
});

test.each([
  { file: 'dist/index.js', kind: 'app' },
  { file: 'scripts/start.mjs', kind: 'app' },
  { file: 'dist/desktop/main.js', kind: 'app' },
  { file: 'dist/src/platform/android/main.js', kind: 'app' },
  { file: 'index.js', kind: 'other' },
])('$file is $kind', ({ file, kind }) => {
  // The place counts, not just the name: index.js belongs to the application in dist/ but not at
  // the top.
  expect(classifyEntrypoint(join(REPOSITORY_ROOT_DIR, file), {})).toBe(kind);
  expect(classifyEntrypoint()).toBe('test');
});

// "/a/..b" is a child whose name merely starts with two dots, while "/ab" only shares its first
// letters with "/a". A plain prefix check would get the second one wrong.
test.each([
  { candidate: '/a', inside: true },
  { candidate: '/a/..b', inside: true },
  { candidate: '/ab', inside: false },
  { candidate: '/', inside: false },
])('$candidate lies in /a: $inside', ({ candidate, inside }) => {
  expect(isSamePathOrInside(candidate, '/a')).toBe(inside);
});
