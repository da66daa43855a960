/*
 * Checks that a scout request is judged twice: when it is made, and again when its turn to be sent
 * comes. `openScouts` builds the feature from dependencies that throw when called, apart from
 * those a refusal reads, and each test replaces what it needs.
 */
import { expect, test, vi } from 'vitest';
import { createConfig } from '../../../config/config.ts';
import { NEVER_RESERVED } from '../../../core/collaborators.fixture.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { buildSafeDefaultVillage } from '../../villages/defaultVillage.ts';
import { dataOf, OWN_VILLAGES, PLANTED } from '../inactive/plantedWorld.fixture.ts';
import { createFarmScoutFeature, type FarmScoutDeps } from './farmScoutFeature.ts';

/**
 * The return type `never` fits whatever a dependency should return, so one function can serve many
 * of them.
 */
function unused(): never {
  throw new Error('A refused scout asks for nothing.');
}

function openScouts(state: Partial<FarmScoutDeps>) {
  return createFarmScoutFeature({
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
}

// The first three rows close one gate each. The last leaves them open, so the null request reaches
// the planner and is refused for its own sake.
test.each([
  [{ isInspectionActive: () => true }, 'inspection-mode-active'],
  [{ isBotRunning: () => false }, 'scout-bot-not-running'],
  [{ isExecutionAllowed: () => false }, 'scout-gameplay-not-allowed'],
  [{}, 'scout-request-invalid'],
])('a request is only looked at while this device may play (%#)', (state, code) => {
  expect(openScouts(state).enqueueScout(null)).toMatchObject({ ok: false, code });
});

test('no scouts leave for a player who joined the own alliance while they were queued', async () => {
  vi.spyOn(console, 'log').mockImplementation(() => {});
  let data = dataOf();
  const scouts = openScouts({
    // An empty page is enough, because the refusal comes before `runSend` builds the page adapter.
    getPage: () => ({}) as GamePage,
    canStartPageHold: NEVER_RESERVED,
    getVillages: () => OWN_VILLAGES.map((own) => ({ ...buildSafeDefaultVillage(own.id, own.name), ...own })),
    getFinderResponse: () => data,
  });
  const request = { targetVid: 200, missions: ['resources'], count: 1, sourceVillageId: '11' };
  expect(scouts.enqueueScout(request).ok).toBe(true);
  // Changed after the order was queued but before the test first awaits, so the second planning
  // finds the planted players in alliance 7.
  data = dataOf(PLANTED.map((player) => ({ ...player, allianceId: 7 })));
  await scouts.whenIdle();
  const { items } = scouts.getScoutStatus().snapshot.queue;
  expect(items).toMatchObject([{ status: 'failed', reason: 'scout-target-own-alliance' }]);
});
