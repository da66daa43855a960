/*
 * Tests the stores for the shared settings state and the shared-mode classification on real files,
 * in a folder that each `open` asks for. Odd or broken content is written straight to the file,
 * past the stores. Blocked storage is switched on midway, to show which calls still succeed and
 * that the file stays as it was.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { makeFolder } from './device.fixture.ts';
import { createSharedModeClassificationStore } from './sharedModeClassificationStore.ts';
import { createSharedSettingsStateStore } from './sharedSettingsStateStore.ts';

const STATE = {
  workspaceId: 'a',
  lastSyncedRevision: 3,
  lastSyncedDigest: 'f'.repeat(64),
  syncModel: 'dual-v1.1',
} as const;
const RECORD = { kind: 'taloven-shared-settings-state', recordVersion: 1, state: STATE };

function open() {
  const root = makeFolder();
  // The stores ask for this flag through a closure, so a test can flip it after they have been
  // created.
  const storage = { isBlocked: false };
  const files = { folder: () => root, isPersistenceBlocked: () => storage.isBlocked };
  return {
    storage,
    stateFile: join(root, 'shared-settings-state.json'),
    modeFile: join(root, 'shared-mode-classification.json'),
    states: createSharedSettingsStateStore(files),
    modes: createSharedModeClassificationStore(files),
  };
}

// A wrong version or another workspace costs the whole state, while a single bad field only
// becomes null and leaves the rest.
test.each([
  [{ recordVersion: 2 }, null],
  [{ state: { ...STATE, workspaceId: 'b' } }, null],
  [{ state: { ...STATE, lastSyncedRevision: '3' } }, { ...STATE, lastSyncedRevision: null }],
  [{ state: { ...STATE, lastSyncedDigest: 'F'.repeat(64) } }, { ...STATE, lastSyncedDigest: null }],
  [{ state: { ...STATE, syncModel: 'dual-v1' } }, { ...STATE, syncModel: null }],
])('a sync state with %j reads as %j', (change, expected) => {
  const { states, stateFile } = open();
  writeFileSync(stateFile, JSON.stringify({ ...RECORD, ...change }));
  expect(states.loadSharedSettingsState('a')).toEqual(expected);
});

test('a sync state is cleared only for its own workspace, and blocked storage leaves it alone', () => {
  const { states, stateFile, storage } = open();
  // Clearing for 'b' is true because there is no state of 'b' to remove; that the state of 'a'
  // outlives it shows in the file check below.
  expect([states.saveSharedSettingsState(STATE), states.clearSharedSettingsState('b')]).toEqual([true, true]);
  storage.isBlocked = true;
  expect(states.saveSharedSettingsState({ ...STATE, lastSyncedRevision: 4 })).toBe(false);
  expect(states.clearSharedSettingsState('a')).toBe(false);
  // Still revision 3: neither the refused save of revision 4 nor the refused clearing touched the
  // file.
  expect(readFileSync(stateFile, 'utf8')).toBe(`${JSON.stringify(RECORD, null, 2)}\n`);
  storage.isBlocked = false;
  expect([states.clearSharedSettingsState('a'), states.loadSharedSettingsState('a')]).toEqual([true, null]);
});

test('the twenty newest classifications are kept, each with the time it was first seen', () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const { modes, modeFile, storage } = open();
  writeFileSync(modeFile, 'broken');
  // Saves 21 different ids, ws0 twice. The repeat doesn't renew its time, so ws0 is still the
  // oldest when ws20 arrives and is the one dropped.
  for (const id of [0, 1, 0, ...Array.from({ length: 19 }, (_, index) => index + 2)]) {
    vi.advanceTimersByTime(1_000);
    modes.save(`ws${id}`, 'SHARED');
  }
  expect([modes.load('ws0'), modes.load('ws1'), modes.load('ws20')]).toEqual([null, 'SHARED', 'SHARED']);
  expect([modes.save('a.b', 'SOLO'), modes.clear('ws1'), modes.load('ws1')]).toEqual([false, true, null]);
  storage.isBlocked = true;
  // Saving what is already stored needs no write and succeeds; a changed value and a clearing both
  // need one and fail.
  expect([modes.save('ws2', 'SHARED'), modes.save('ws2', 'SOLO'), modes.clear('ws2')]).toEqual([true, false, false]);
});
