/*
 * Runs one automatic check from its gates to its recorded result while the crop threshold rises
 * above the stock at one of two moments, or not at all. Browser, navigation and exchange are
 * stubs; the queue, the page lock and the claim are the real ones. Each case changes the very
 * config object the check was built with, so the outcome shows at which points the threshold is
 * read again.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { createConfig } from '../../../config/config.ts';
import { UNRECORDED_HEALTH } from '../../../core/collaborators.fixture.ts';
import { withPageLock } from '../../../core/pageLock.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { buildSafeDefaultVillage } from '../../villages/defaultVillage.ts';
import { createNpcClaim } from '../claim.ts';
import { toResult } from '../exchange/exchangeResult.ts';
import { createNpcCheck } from './check.ts';
import { freshWorkerState } from './workerState.ts';

test.each([
  { raised: 'before its turn on the page', status: 'skipped-below-threshold', step: undefined },
  { raised: 'while the dialog is filled', status: 'disabled', step: 'not-allowed' },
  { raised: 'never', status: 'executed', step: 'redeemed' },
])('a threshold raised above the stock $raised: $status', async ({ raised, status, step }) => {
  vi.spyOn(console, 'log').mockImplementation(() => {});
  onTestFinished(() => void vi.restoreAllMocks());
  const config = createConfig();
  config.villages = [{ ...buildSafeDefaultVillage('7', 'Oakford'), isCapital: true }];
  const { auto } = config.npcExchange;
  auto.enabled = true;
  const raise = (moment: string) => {
    // 13,000 lies above the 12,000 crop on the page but below its 14,000 granary, so the raised
    // minimum is unmet rather than out of reach.
    if (moment === raised) auto.minimumCropToExchange = 13_000;
  };
  const amounts = { wood: null, clay: null, iron: null, crop: '12,000' };
  const shown = { isThere: true, amounts, warehouse: null, granary: '14,000', freeCrop: null };
  const page: GamePage = Object.assign(Object.create(null), { evaluate: async () => shown });
  const { runNpcExchangeWorkerCycle } = createNpcCheck({
    config,
    claim: createNpcClaim(),
    getVillagesReady: () => true,
    isStillAllowed: () => true,
    healthRecorder: UNRECORDED_HEALTH,
    reportNpcExchangeUsage: () => {},
    onExchangeDone: () => {},
    onVillageVisitEnded: () => {},
    session: { detectAuthRequired: async () => null, classifyPage: vi.fn() },
    navigation: {
      ensureSafePage: vi.fn().mockResolvedValue({ success: true }),
      switchVillage: vi.fn().mockResolvedValue({ success: true }),
      verifyActiveVillage: async () => true,
      navigateToVillageView: vi.fn().mockResolvedValue({ ok: false }),
      openCityBuildingSlot: vi.fn().mockResolvedValue({ ok: false }),
    },
    ensureSession: async () => true,
    getCapitalSnapshot: () => null,
    observeLoadedVillagePage: async () => ({ ok: true }),
    async runCapitalNpcExchange(_, { isStillAllowed }) {
      raise('while the dialog is filled');
      // deps.isStillAllowed is true throughout, so a 'not-allowed' here comes from the threshold
      // raised just before.
      return toResult('live', { step: isStillAllowed() ? 'redeemed' : 'not-allowed' });
    },
  });

  const state = freshWorkerState();
  const check = await withPageLock(() => {
    // The check is started while this callback holds the page lock, so the threshold can rise
    // after the gates have passed but before the visit begins. The promise goes back inside an
    // object because a bare one would be awaited along with the lock's own result.
    const ended = runNpcExchangeWorkerCycle(page, state, 'forecast');
    raise('before its turn on the page');
    return { ended };
  });
  await check.ended;
  expect([state.lastResult?.status, state.lastResult?.step]).toEqual([status, step]);
});
