/*
 * Builds a hero runtime for tests from a test store, real settings and surroundings that a test
 * can steer. The store is filled with oases, discovery, a snapshot, adventures and a decision
 * before the runtime is created. Tests then change `scene` and call `wake`, which runs one queue
 * cycle.
 */
import { NEVER_RESERVED } from '../../core/collaborators.fixture.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import { buildSafeDefaultVillage } from '../villages/defaultVillage.ts';
import { heroInputs, NO_DODGES } from './decision/decision.fixture.ts';
import { createHeroRuntime } from './heroRuntime.ts';
import { tileAt } from './map/map.fixture.ts';
import type { TileObservation } from './map/tileObservation.ts';
import { HOME, knowing } from './oases/oases.fixture.ts';
import { createHeroSettings } from './settings/heroSettings.ts';
import { updateDecision } from './state/decisionUpdate.ts';
import { at, MINUTE, NOON, openTestStore, TIMING } from './state/hero.fixture.ts';

/**
 * Rejects, so that a task which tries to navigate fails at once instead of seeming to succeed.
 */
const untouched = () => Promise.reject(new Error('No page here.'));

/** The real runtime on real files at noon, just after the hero was read at home. It has no page; every draw is lowest. */
export function openRuntime(readings: readonly TileObservation[] = []) {
  // The surroundings read these fields at call time, so a change takes effect on a runtime that
  // already exists.
  const scene = {
    minutes: 0,
    isEnabled: true,
    isInspected: false,
    hasWaiter: false,
    hasSession: true,
    serverKey: 'ts1' as string | null,
  };
  // Time moves only when a test sets the minutes: 20 means twenty minutes past noon.
  const now = () => NOON + scene.minutes * MINUTE;
  const files = openTestStore(now);
  const { store } = files;
  const settings = createHeroSettings(() => files.root);
  const { oasesState, discovery } = knowing(readings);
  store.writeOases(oasesState);
  store.writeDiscovery(discovery);
  store.saveHeroSnapshot(heroInputs().heroState);
  store.writeAdventures({
    version: 1,
    lastRead: null,
    lastAttempt: { at: at(0), ok: true, reason: null, detail: null },
  });
  // The hero counts as read at minute 0, on the tile of his home.
  const heroRead = { attemptedAt: at(0), observedAt: at(0), homeMapId: tileAt(0, 0).mapId };
  updateDecision(store, { heroRead, heroInputs: heroInputs() });

  const surroundings: Parameters<typeof createHeroRuntime>[0] = {
    store,
    now,
    random: () => 0,
    loadHeroSettings: settings.loadHeroSettings,
    canStartPageHold: NEVER_RESERVED,
    navigation: { activateVillageForWorker: untouched, clickVillageViewControl: untouched, openRallyPoint: untouched },
    ensureSession: async () => scene.hasSession,
    getTiming: () => TIMING,
    getIsHeroEnabled: () => scene.isEnabled,
    isBotRunning: () => true,
    isInspectionActive: () => scene.isInspected,
    getVillages: () => [{ ...buildSafeDefaultVillage(HOME.id, HOME.name), ...HOME }],
    getVillageIndex: () => null,
    getServerKey: () => scene.serverKey,
    getAutoDodgeSnapshot: () => NO_DODGES,
    hasHigherPriorityWaiter: () => scene.hasWaiter,
  };
  const runtime = createHeroRuntime(surroundings);
  // The default page is an empty object, so calling a method on it throws.
  const wake = (page: Partial<GamePage> = {}) => runtime.runHeroQueueCycle(page as GamePage);
  // The spread also carries the dispose method that `using` needs in the tests.
  return { ...files, scene, settings, surroundings, runtime, wake };
}
