/*
 * Checks the order that a registry of browser runtimes keeps: one is registered, then adopted, and
 * adopting closes the registry. Each test makes its own registry, so no state passes between them.
 */
import { expect, test } from 'vitest';
import { createPlatformBrowserRuntimes } from './platformBrowserRuntime.ts';

/**
 * A new object at each call, since the registry is expected to tell runtimes apart by identity,
 * not by shape.
 */
const runtime = () => ({
  start: async () => {},
  stop: async () => {},
  getTravianPage: () => null,
  isStarted: () => false,
  getContext: () => null,
});

test('the composition adopts the one runtime that was registered in time', () => {
  const runtimes = createPlatformBrowserRuntimes();
  const first = runtime();

  // A refused runtime takes no place: the valid one still registers after it.
  expect(runtimes.register({ ...first, getContext: null }).code).toBe('platform-browser-runtime-invalid');
  expect(runtimes.register(first).ok).toBe(true);
  expect(runtimes.register(runtime()).code).toBe('platform-browser-runtime-already-registered');
  expect(runtimes.isAdopted(first)).toBe(false);
  expect(runtimes.adopt()).toBe(first);
  expect([runtimes.isAdopted(), runtimes.isAdopted(first), runtimes.isAdopted(runtime())]).toEqual([true, true, false]);
});

test('a desktop adopts nothing, and a late runtime is refused', () => {
  const runtimes = createPlatformBrowserRuntimes();
  // Adopting ends registration even when it finds nothing.
  expect(runtimes.adopt()).toBe(null);
  expect(runtimes.register(runtime()).code).toBe('platform-browser-runtime-composition-already-loaded');
  expect(runtimes.isAdopted()).toBe(false);
});
