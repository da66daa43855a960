/*
 * Takes scout requests, queues them and sends them once the runtime gives them a page. A request
 * passes the gates for playing, is planned into orders from the current villages and finder data,
 * and waits in the runtime's queue. When its turn comes, `runSend` asks the gates and the planner
 * again before it hands the order to the page steps. The feature keeps no queue of its own: it
 * reads the runtime and the settings store for each answer.
 */
import type { Config } from '../../../config/config.ts';
import type { VillageRecord } from '../../../config/village.ts';
import { pageLock } from '../../../core/pageLock.ts';
import { TASK_PRIORITIES } from '../../../core/tasks.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import type { Navigation } from '../../navigation/navigation.ts';
import type { GameSession } from '../../session/gameSession.ts';
import { publishScoutsSent } from '../farmActivity.ts';
import type { InactivePlayersResponse } from '../inactive/inactiveResponse.ts';
import { ofOwnWorld } from '../inactive/ownWorld.ts';
import { SCOUT_COMMAND_CODE as CODE, type ScoutCode } from './scoutCodes.ts';
import { createScoutPageAdapter } from './scoutPageAdapter.ts';
import { refused, type ScoutOrder, type ScoutOutcome, type ScoutQueueSnapshot } from './scoutQueue.ts';
import { planScoutOrders } from './scoutRequest.ts';
import { createScoutRuntime, type ScoutRuntime, type ScoutRuntimeDeps } from './scoutRuntime.ts';
import { executeScoutSend } from './scoutSend.ts';
import {
  SCOUT_SETTINGS_LIMITS,
  type ScoutSettings,
  type ScoutSettingsErrors,
  type ScoutSettingsLimits,
  type ScoutSettingsStore,
} from './scoutSettings.ts';
import { resolveScoutUnit } from './scoutUnits.ts';

export type ScoutAnswer = ScoutOutcome & { snapshot: { queue: ScoutQueueSnapshot; settings: ScoutSettings } };

export type ScoutSettingsAnswer = { ok: true; settings: ScoutSettings; limits: ScoutSettingsLimits };

/**
 * `errors` is there in both cases, and empty when the refusal is not about the input, so a caller
 * can read it without looking at `ok`.
 */
export type SaveScoutSettingsAnswer = { errors: ScoutSettingsErrors } & (
  | { ok: true; code: null; settings: ScoutSettings }
  | { ok: false; code: string }
);

/** Scouts for the villages that the owner picks from the world's data. Refusals are answers, never errors. */
export type FarmScoutFeature = Pick<ScoutRuntime, 'stop' | 'whenIdle'> & {
  enqueueScout(request: unknown): ScoutAnswer;
  cancelScout(request: { id: unknown }): ScoutAnswer;
  getScoutStatus(): ScoutAnswer;
  getScoutSettings(): ScoutSettingsAnswer;
  updateScoutSettings(input: unknown): SaveScoutSettingsAnswer;
};

export type FarmScoutDeps = Pick<ScoutRuntimeDeps, 'isBotRunning' | 'getPage' | 'canStartPageHold'> & {
  config: Config;
  settings: ScoutSettingsStore;
  session: Pick<GameSession, 'ensureWorkerSession' | 'runLoginFlow'>;
  navigation: Pick<Navigation, 'activateVillageForWorker' | 'openRallyPoint'>;
  getVillages(): readonly VillageRecord[];
  readTribeId(): number | null;
  getFinderResponse(): InactivePlayersResponse | null;
  isInspectionActive(): boolean;
  isExecutionAllowed(): boolean;
  isPersistenceBlocked(): boolean;
};

const SCOUT_WORKER_NAME = '🔭 FARM SCOUT';

export function createFarmScoutFeature(deps: FarmScoutDeps): FarmScoutFeature {
  const { session, navigation, getVillages } = deps;
  // Taken off the store and called without it, so the store's method must not depend on `this`.
  const getSettings = deps.settings.getEffectiveScoutSettings;
  // `runSend` uses `runtime`, which has no value until this call returns, so the runtime must not
  // start a send while it is being created.
  const runtime = createScoutRuntime({ ...deps, getSettings, getSendRefusal, runSend });
  // The outcome is worked out before the snapshot is taken, so the queue shown already reflects
  // the request being answered.
  const answer = (outcome: ScoutOutcome) => ({
    ...outcome,
    snapshot: { queue: runtime.snapshot(), settings: getSettings() },
  });

  return {
    stop: runtime.stop,
    whenIdle: runtime.whenIdle,
    // A refusal is a code, thus a string, while a plan is an array; `typeof` tells them apart.
    // Nothing is planned while a gate is closed.
    enqueueScout(request) {
      const orders = getSendRefusal() ?? planOrders(request);
      return answer(typeof orders === 'string' ? refused(orders) : runtime.enqueue(orders));
    },
    // No gate is asked here, unlike for a new request. An id that is empty or no string is refused
    // before it reaches the queue.
    cancelScout: ({ id }) => answer(typeof id === 'string' && id ? runtime.cancel(id) : refused(CODE.INVALID_REQUEST)),
    getScoutStatus: () => answer({ ok: true, code: null }),
    getScoutSettings: () => ({ ok: true, settings: getSettings(), limits: SCOUT_SETTINGS_LIMITS }),
    updateScoutSettings(input) {
      // Both checks come before the store is called, so a refused save changes nothing there.
      // Whether the bot runs does not matter for settings.
      if (deps.isInspectionActive()) return { ok: false, code: CODE.INSPECTION, errors: {} };
      if (deps.isPersistenceBlocked()) return { ok: false, code: CODE.PERSISTENCE_BLOCKED, errors: {} };
      const saved = deps.settings.updateScoutSettings(input);
      if (!saved.success) return { ok: false, code: saved.error, errors: saved.errors };
      return { ok: true, code: null, settings: saved.settings, errors: {} };
    },
  };

  // The order decides which code is answered when several gates are closed: inspection goes ahead
  // of a stopped bot.
  function getSendRefusal(): ScoutCode | null {
    if (deps.isInspectionActive()) return CODE.INSPECTION;
    if (!deps.isBotRunning()) return CODE.BOT_NOT_RUNNING;
    return deps.isExecutionAllowed() ? null : CODE.GAMEPLAY_NOT_ALLOWED;
  }

  function planOrders(request: unknown): ScoutOrder[] | ScoutCode {
    const villages = getVillages();
    // Only an explicit false leaves a village out; one without the field counts as present. The
    // planner still gets the full list as well.
    const present = villages.filter(({ availableInSidebar }) => availableInSidebar !== false);
    return planScoutOrders(request, villages, ofOwnWorld(deps.getFinderResponse(), present));
  }

  async function runSend(page: GamePage, order: ScoutOrder): Promise<ScoutOutcome> {
    // Since it was queued, newer data may have made the target an ally.
    const orders = runtime.checkStop() ?? planOrders({ ...order, missions: [order.mission] });
    // The new plan serves as a verdict alone: what gets sent is the queued order, with the names
    // and coordinates it already had.
    if (typeof orders === 'string') return refused(orders);
    const outcome = await executeScoutSend(order, {
      adapter: createScoutPageAdapter(page, deps.config.timing.farmScout),
      checkStop: runtime.checkStop,
      // Gives way to waiters above normal priority, not to those at the same level.
      shouldYield: () => pageLock.hasWaiterAbove(TASK_PRIORITIES.NORMAL),
      ensureSession: () => session.ensureWorkerSession(page, SCOUT_WORKER_NAME, session.runLoginFlow),
      resolveScoutUnit: () => resolveScoutUnit(deps.readTribeId()),
      // Looked up when the send asks for it, so a village that has gone since the order was queued
      // gives null.
      resolveSourceVillage: (id) => getVillages().find((village) => village.id === id) ?? null,
      activateVillage: async (village) =>
        (await navigation.activateVillageForWorker(page, village, SCOUT_WORKER_NAME)) !== null,
      openSendTroops: async (expectedVillageId) =>
        (await navigation.openRallyPoint(page, { tab: 'send-troops', expectedVillageId })).success,
    });
    // A send that failed or yielded publishes nothing.
    if (outcome.ok) publishScoutsSent(order);
    return outcome;
  }
}
