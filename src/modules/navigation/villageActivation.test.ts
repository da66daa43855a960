/*
 * Exercises the village activation with a stubbed session, switch and observer, so no browser
 * takes part. One test follows a successful switch to the merged configuration and the observer's
 * call; the other shows that a failed switch and a login request both end in null before the
 * observer is reached. The helper starts a run and hands back its pending answer together with the
 * observer's spy.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createConfig } from '../../config/config.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import { buildSafeDefaultVillage } from '../villages/defaultVillage.ts';
import { createVillageActivation } from './villageActivation.ts';
import type { VillageSwitch } from './villageSwitch.ts';

const page = {} as GamePage;
/**
 * The 12 is looked for again in the answer, to show that the village's own setting reaches the
 * merged configuration.
 */
const village = { ...buildSafeDefaultVillage('7', 'Oakford'), maxFieldLevel: 12 };
const activated: VillageSwitch = { success: true, clicked: true, villageId: '7', reason: 'activated', presses: 1 };

// These spies keep the console quiet and also record the lines that the tests compare.
beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => {});
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});
afterEach(() => {
  vi.restoreAllMocks();
});

/**
 * The answer is returned while still pending, so a test must await it before it looks at any spy.
 */
function activate(switchResult: VillageSwitch, asksForLogin = false) {
  const observeAfterSwitch = vi.fn(async () => ({ observed: false, reason: 'no-switch' }) as const);
  const auth = { success: false, reason: 'AUTH_REQUIRED', url: '' } as const;
  const activateVillageForWorker = createVillageActivation({
    config: createConfig({}),
    session: { detectAuthRequired: async () => (asksForLogin ? auth : null) },
    switchVillage: async () => switchResult,
    observeAfterSwitch,
  });
  return { observeAfterSwitch, answer: activateVillageForWorker(page, village, '🌾 FARM') };
}

test("answers the configuration with the village's settings over it, and lets others read the page", async () => {
  const { answer, observeAfterSwitch } = activate(activated);
  const own = { id: '7', maxFieldLevel: 12, currentVillage: village, villageSwitchReason: 'activated', mode: 'live' };
  expect(await answer).toMatchObject(own);
  expect(observeAfterSwitch).toHaveBeenCalledWith(page, { switchResult: activated, workerName: '🌾 FARM' });
  expect(console.log).toHaveBeenCalledWith('🌾 FARM | 🏘 Oakford');
});

test('answers nothing when the switch fails or a login is asked for', async () => {
  const failed = { success: false, clicked: true, reason: 'active-state-not-confirmed', activeVillageId: '8' } as const;
  const refusals = [activate({ ...failed, villageId: '7' }), activate(activated, true)];
  for (const { answer, observeAfterSwitch } of refusals) {
    expect(await answer).toBeNull();
    expect(observeAfterSwitch).not.toHaveBeenCalled();
  }
  const line = '🌾 FARM | Village switch failed: active-state-not-confirmed (target 7, active 8)';
  // The whole list of warnings is compared: the login refusal follows a successful switch and must
  // add no line of its own.
  expect(vi.mocked(console.warn).mock.calls).toEqual([[line]]);
});
