/*
 * Tests who decides on starts and workers, with a host and without one. Without a host the bot's
 * own rules hold and a policy is turned away; on a host everything is refused until a valid policy
 * has been taken, and that one then stays.
 */
import { expect, test } from 'vitest';
import { createPlatformGameplay } from './platformGameplay.ts';

/**
 * Leaves out isLiveStatusIntervalPaused, which a host need not bring; the answer is then false.
 */
const POLICY = { authorizeStart: async () => ({ ok: true }), isWorkerAllowed: (name: string) => name === 'farm' };
const authorizeStart = async () => ({ ok: true });
const START = { shouldAbort: () => false };

test('without a host everything may run, and no policy is taken', async () => {
  const gameplay = createPlatformGameplay({ isPlatformRuntime: false, authorizeStart });
  expect(gameplay.configure(POLICY, {})).toEqual({ ok: false, code: 'platform-gameplay-not-platform-runtime' });
  expect(gameplay.isWorkerAllowed('build')).toBe(true);
  expect(await gameplay.authorizeStart(START)).toEqual({ ok: true });
});

test('on a host nothing runs before its policy is there, and only what that allows afterwards', async () => {
  const gameplay = createPlatformGameplay({ isPlatformRuntime: true, authorizeStart });
  expect(await gameplay.authorizeStart(START)).toEqual({ ok: false, code: 'platform-gameplay-policy-missing' });
  expect(gameplay.isWorkerAllowed('farm')).toBe(false);

  const invalid = { ok: false, code: 'platform-gameplay-policy-invalid' };
  // A refused policy leaves no trace, so the valid one further down can still be taken as the
  // first.
  expect(gameplay.configure({ ...POLICY, isWorkerAllowed: true }, {})).toEqual(invalid);
  expect(gameplay.configure({ ...POLICY, isLiveStatusIntervalPaused: 1 }, {})).toEqual(invalid);

  expect(gameplay.configure(POLICY, { isVillagesReady: 'handed on' })).toEqual({
    ok: true,
    code: null,
    isVillagesReady: 'handed on',
  });
  // Even a valid policy is refused now, since the first one is in force.
  expect(gameplay.configure(POLICY, {})).toEqual({ ok: false, code: 'platform-gameplay-already-configured' });
  expect([gameplay.isWorkerAllowed('farm'), gameplay.isWorkerAllowed('build')]).toEqual([true, false]);
  expect(gameplay.isLiveStatusIntervalPaused()).toBe(false);
  expect(await gameplay.authorizeStart(START)).toEqual({ ok: true });
});
