/*
 * Tests the small commands and read-outs that report on the bot: the gate for statistics visits,
 * long breaks, village reports, the NPC exchange, the village overview and the capital check.
 * Their dependencies are passed in as plain objects, so each test sets the few facts it needs, and
 * some change them between two calls to show that values are read anew.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { LifecycleState } from '../application/runtimeState.ts';
import { createConfig } from '../config/config.ts';
import { LONG_BREAK_SETTINGS_DEFAULTS } from '../modules/longBreaks/longBreakDefaults.ts';
import { buildSafeDefaultVillage } from '../modules/villages/defaultVillage.ts';
import type { GamePage } from '../utils/gamePage.ts';
import { createCapitalCommand } from './capitalCommand.ts';
import { createLiveStatusCommands } from './liveStatusCommands.ts';
import { createNpcExchangeReadOut } from './npcExchangeReadOut.ts';
import { createStatisticsVisitGate } from './statisticsVisitGate.ts';
import { createVillageOverviewCommands } from './villageOverviewCommands.ts';
import { createVillageReadOuts } from './villageReadOuts.ts';

const page = {} as GamePage;

// Puts console.warn back after the test that replaces it, whether that test passed or not.
afterEach(() => vi.restoreAllMocks());

/**
 * Two villages that differ on purpose: the first has a name with spaces around it and coordinates,
 * the second a blank name and no place in the sidebar. The ids passed in are marked as capitals,
 * so none, one or both can be.
 */
function createVillages(...capitalIds: string[]) {
  const config = createConfig({});
  config.villages = [
    { ...buildSafeDefaultVillage('1', ' Nord '), x: 3, y: -4 },
    { ...buildSafeDefaultVillage('2', ' '), availableInSidebar: false },
  ].map((village) => ({ ...village, isCapital: capitalIds.includes(village.id) }));
  return config;
}

// The first case has every condition met and expects no reason; each of the others breaks exactly
// one and expects the reason for it.
test.each<{
  why: string | null;
  state?: LifecycleState;
  villagesReady?: boolean;
  isFarmOn?: boolean;
  allowed?: boolean;
  onBreak?: boolean;
}>([
  { why: null },
  { why: 'bot-not-running', state: 'stopping' },
  { why: 'villages-not-ready', villagesReady: false },
  { why: 'automation-stopped', isFarmOn: false },
  { why: 'gameplay-not-authorized', allowed: false },
  { why: 'long-break-active', onBreak: true },
])('the automatic statistics visit: $why', (scene) => {
  const { why, state = 'running', villagesReady = true, isFarmOn = true, allowed = true, onBreak = false } = scene;
  // With all other modules off, the farm switch alone decides whether any automation is on.
  const off = { build: false, military: false, npc: false, attackDetection: false, autoDodge: false, hero: false };
  const canVisit = createStatisticsVisitGate({
    runtimeState: { getLifecycleState: () => state, isVillagesReady: () => villagesReady },
    readLocalOperationalState: () => ({ modules: { ...off, farm: isFarmOn }, autoDodgeMode: 'live' }),
    authorizeGameplay: () => ({ allowed }),
    isLongBreakActiveNow: () => onBreak,
  });
  expect(canVisit()).toEqual({ ok: why === null, reason: why });
});

// The clock stands at 1000, so these cases sit right on the limits: a break due at 1000 counts,
// one due at 1001 does not, and one that ends at 1001 is still under way.
test.each([
  { enabled: true, nextBreakAt: 1_000, breakEndsAt: null, expected: true, why: 'due but not begun' },
  { enabled: true, nextBreakAt: 1_001, breakEndsAt: null, expected: false, why: 'not due yet' },
  { enabled: false, nextBreakAt: 1_000, breakEndsAt: null, expected: false, why: 'switched off' },
  { enabled: true, nextBreakAt: null, breakEndsAt: 1_001, expected: true, why: 'under way' },
])('a long break counts: $expected, $why', async ({ enabled, nextBreakAt, breakEndsAt, expected }) => {
  const config = createConfig({});
  config.humanBehavior.longBreak = { ...structuredClone(LONG_BREAK_SETTINGS_DEFAULTS), enabled };
  const commands = createLiveStatusCommands({
    config,
    runtimeState: { getLifecycleState: () => 'stopped' },
    liveStatus: {
      getProjection: () => ({ refreshing: false }) as never,
      // This refresh is skipped, so villageList has to be null below, although the reconciler does
      // have an outcome to offer.
      refresh: async () => ({ ok: false, skipped: true, reason: 'bot-not-running' }),
    },
    villageReconciler: { getLastOutcome: () => ({ applied: true, changed: false, reason: null }) },
    longBreaks: { getLongBreakScheduleState: () => ({ nextBreakAt, breakEndsAt }) },
    sessionClock: { getOnlineTodayMs: () => 5 },
    now: () => 1_000,
  });
  expect(commands.isLongBreakActiveNow()).toBe(expected);
  // The answer still carries a full status after a refresh that did not happen, with the session
  // worked out from the stopped state.
  expect(await commands.refreshLiveStatusCommand()).toMatchObject({
    ok: false,
    reason: 'bot-not-running',
    villageList: null,
    liveStatus: { refreshing: false, session: { state: 'offline', onlineTodayMs: 5 } },
  });
});

test('reports name the villages that the sidebar lists, and the capital once it is known', () => {
  const config = createVillages('1');
  const runtimeState = { isVillagesReady: () => false };
  const scan = {
    complete: true,
    reportedVillages: [
      { villageId: '1', incomingAttacksAmount: null },
      { villageId: '2', incomingAttacksAmount: 0 },
    ],
  };
  const readOuts = createVillageReadOuts({ config, runtimeState, getAttackScan: () => scan });
  // The second village is missing because the sidebar does not list it. The capital is not named
  // yet, although the flag is set, since the villages are not ready.
  expect(readOuts.getTelemetryVillageList()).toEqual([{ villageId: '1', x: 3, y: -4 }]);
  // The same read-outs are asked again after this change, so they must call the function on
  // runtimeState each time and not hold on to an early answer.
  runtimeState.isVillagesReady = () => true;
  expect(readOuts.getTelemetryVillageList()).toEqual([{ villageId: '1', x: 3, y: -4, capital: true }]);
  // Spaces around a name are trimmed, and a name of nothing but spaces counts as none.
  expect([readOuts.readConfigVillageName('1'), readOuts.readConfigVillageName('2')]).toEqual(['Nord', null]);
  // A null amount still means an attack, one whose size is unknown; only the 0 gives false. The
  // village outside the sidebar is reported here as well.
  expect(readOuts.getTelemetryUnderAttackByVillage()).toEqual({ 1: true, 2: false });
  // After an incomplete scan nothing is claimed of any village, not even that it is free of
  // attacks.
  scan.complete = false;
  expect(readOuts.getTelemetryUnderAttackByVillage()).toEqual({});
});

// The first two cases have no earlier run, so the capital alone decides. The running case has
// neither a capital nor a good last result and still expects "running", which fixes the order of
// precedence. The last one failed, yet shows its step instead of "error".
test.each([
  { capitals: ['1'], status: 'ready' },
  { capitals: ['1', '2'], status: 'capital-not-unique' },
  { capitals: ['1'], result: { success: true, redeemed: true, step: 'redeemed' }, status: 'done' },
  { capitals: ['1'], result: { success: true, redeemed: false, step: 'prepared' }, status: 'prepared-unconfirmed' },
  { capitals: ['1'], result: { success: false, redeemed: false, step: 'open-dialog' }, status: 'error' },
  {
    capitals: [],
    result: { success: false, redeemed: false, step: 'open-dialog' },
    isRunning: true,
    status: 'running',
  },
  {
    capitals: ['1'],
    result: { success: false, redeemed: false, step: 'daily-limit-reached' },
    status: 'daily-limit-reached',
  },
])('the manual NPC exchange is $status', ({ capitals, result = null, isRunning = false, status }) => {
  const buildNpcExchangeSnapshotForUI = createNpcExchangeReadOut({
    config: createVillages(...capitals),
    runtimeState: { isVillagesReady: () => true },
    isNpcExchangeInFlight: () => isRunning,
    getLastResult: () => result,
  });
  // The last result is handed through as it is, even while the status speaks of something else.
  expect(buildNpcExchangeSnapshotForUI()).toMatchObject({ status, running: isRunning, lastResult: result });
});

// A cycle that ran is not enough for success: with plus-not-confirmed in its snapshot the answer
// is a refusal and no visit is noted. A partial snapshot does count. When the cycle itself fails,
// its reason and retry time are passed on.
test.each([
  { cycle: { ok: true, snapshot: { state: 'partial' } }, answer: { ok: true }, isNoted: true },
  {
    cycle: { ok: true, snapshot: { state: 'plus-not-confirmed', reason: 'plus-not-confirmed' } },
    answer: { ok: false, reason: 'plus-not-confirmed', observedAt: 'then' },
    isNoted: false,
  },
  {
    cycle: { ok: false, reason: 'dodge-reserved', retryAtMs: 9 },
    answer: { ok: false, reason: 'dodge-reserved', retryAtMs: 9 },
    isNoted: false,
  },
])('a village overview refresh that ends with $cycle', async ({ cycle, answer, isNoted }) => {
  const noteVisit = vi.fn();
  const { refreshVillageOverviewCommand } = createVillageOverviewCommands({
    statistics: {
      runVillageStatisticsRefreshQueueCycle: async () => cycle as never,
      // The time 'then' in the second case's answer can come only from this projection, since the
      // cycle's own snapshot has none.
      getAccountOverviewProjection: () => ({ reason: null, snapshot: { observedAt: 'then' } }) as never,
    },
    autoVisitSchedule: { noteVisit },
  });
  expect(await refreshVillageOverviewCommand(page)).toMatchObject(answer);
  // The automatic schedule hears of a visit only if the refresh succeeded, so a failed one does
  // not count as a visit made.
  expect(noteVisit).toHaveBeenCalledTimes(isNoted ? 1 : 0);
});

// The diagnostic goes to the log and not to the caller: toEqual would fail if the answer held it
// as an extra field.
test('a capital that was not found stays what it was, and the log says what was seen', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const refreshCapitalCommand = createCapitalCommand({
    runCapitalCheckQueueCycle: async () => ({ ok: false, reason: 'not-own-profile', diagnostic: 'two players' }),
  });
  expect(await refreshCapitalCommand(page)).toEqual({ ok: false, reason: 'not-own-profile' });
  expect(warn).toHaveBeenCalledWith(
    '⚠️ VILLAGES | Capital check not applied (not-own-profile); keeping existing isCapital flags. | seen: two players',
  );
});
