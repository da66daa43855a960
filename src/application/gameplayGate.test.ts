/*
 * Puts plain facts to the gate and to its storage rule, without building the gate itself. The
 * tables show which refusal wins when several facts are missing, and when the executor's standing
 * matters.
 */
import { expect, test } from 'vitest';
import type { StorageFacts } from '../modules/storage/runtimeStorage.ts';
import { authorizeGameplay, isStorageReady } from './gameplayGate.ts';

const READY = { storageReady: true, appReady: true };

// The second case lacks both storage and authority: storage is named, and the executor's status
// must not appear as the detail. Absent executor facts, like `not-configured`, don't block.
test.each([
  { facts: {}, code: 'gameplay-blocked-storage-not-ready' },
  {
    facts: { appReady: true, executorAuthority: { status: 'no-executor', hasAuthority: false } },
    code: 'gameplay-blocked-storage-not-ready',
  },
  { facts: { storageReady: true }, code: 'gameplay-blocked-app-not-ready' },
  { facts: READY, code: 'gameplay-allowed' },
  {
    facts: { ...READY, executorAuthority: { status: 'not-configured', hasAuthority: false } },
    code: 'gameplay-allowed',
  },
  {
    facts: { ...READY, executorAuthority: { status: 'held-by-this-device', hasAuthority: true } },
    code: 'gameplay-allowed',
  },
  {
    facts: { ...READY, executorAuthority: { status: 'lease-rejected', hasAuthority: false } },
    code: 'gameplay-blocked-executor-not-held',
    detail: 'lease-rejected',
  },
])('$facts: $code', ({ facts, code, detail = null }) => {
  const allowed = code === 'gameplay-allowed';
  expect(authorizeGameplay(facts)).toEqual({ allowed, code, detail, userInterfaceAvailable: true });
});

// Skipped storage counts as ready without an evaluation; otherwise permission alone isn't enough,
// as the second case shows.
test.each([
  { skipped: true, evaluated: false, gameplayStartAllowed: true, ready: true },
  { skipped: false, evaluated: false, gameplayStartAllowed: true, ready: false },
  { skipped: false, evaluated: true, gameplayStartAllowed: false, ready: false },
  { skipped: false, evaluated: true, gameplayStartAllowed: true, ready: true },
])('storage is ready: $ready', ({ ready, ...facts }) => {
  expect(isStorageReady(facts as StorageFacts)).toBe(ready);
});
