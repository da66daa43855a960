import { expect, test } from 'vitest';
import { createConfig } from '../../../config/config.ts';
import { createFarmScoutFeature } from './farmScoutFeature.ts';

function unused(): never {
  throw new Error('A refused scout asks for nothing.');
}

test.each([
  [{ isInspectionActive: () => true }, 'inspection-mode-active'],
  [{ isBotRunning: () => false }, 'scout-bot-not-running'],
  [{ isExecutionAllowed: () => false }, 'scout-gameplay-not-allowed'],
  [{}, 'scout-request-invalid'],
])('a request is only looked at while this device may play (%#)', (state, code) => {
  const scouts = createFarmScoutFeature({
    config: createConfig({}),
    settings: {
      getEffectiveScoutSettings: () => ({ maxQueued: 10, pauseMinSeconds: 30, pauseMaxSeconds: 90 }),
      updateScoutSettings: unused,
    },
    session: { ensureWorkerSession: unused, runLoginFlow: unused },
    navigation: { activateVillageForWorker: unused, openRallyPoint: unused },
    getPage: unused,
    canStartPageHold: unused,
    readTribeId: unused,
    isPersistenceBlocked: unused,
    getVillages: () => [],
    getFinderResponse: () => null,
    isInspectionActive: () => false,
    isBotRunning: () => true,
    isExecutionAllowed: () => true,
    ...state,
  });
  expect(scouts.enqueueScout(null)).toMatchObject({ ok: false, code });
});
