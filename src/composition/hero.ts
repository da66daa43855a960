/*
 * Wires the hero module: its settings, its store, the runtime that works the hero's queue, and the
 * commands and status the owner sees. Settings and store feed the runtime, and the worker,
 * commands and status all go through that one runtime, so they share its state and its action
 * queue. World, villages, timing and dodge state come in as functions, so the runtime asks for
 * them when it needs them. A restart first leaves an old round and then resets the run state.
 */
import { createHeroCommands } from '../control/hero/heroCommands.ts';
import { createHeroStatus } from '../control/status/heroStatus.ts';
import { pageLock } from '../core/pageLock.ts';
import { pageReservationGate } from '../core/reservationGate.ts';
import { resolveServerKey } from '../game/serverKey.ts';
import { createHeroRuntime } from '../modules/hero/heroRuntime.ts';
import { withFarmListMembership } from '../modules/hero/oases/farmListMembership.ts';
import type { VillageIndex } from '../modules/hero/oases/scanVillages.ts';
import { HERO_WORKER_LABEL } from '../modules/hero/runtime/runtimeTypes.ts';
import { createHeroSettings } from '../modules/hero/settings/heroSettings.ts';
import { createHeroStore } from '../modules/hero/state/heroStore.ts';
import { createRoundChange } from '../modules/hero/state/worldRound.ts';
import { HERO_ROOT, SETTINGS_ROOT } from '../modules/storage/dataRoots.ts';
import { defineModule } from './botModule.ts';
import type { Controls } from './controls.ts';
import type { Defence } from './defence.ts';
import type { composeFarm } from './farm.ts';
import type { Foundation } from './foundation.ts';
import type { Game } from './game.ts';

/**
 * Only one function is taken from the farm module, and the village index is a getter that may
 * answer null, so the runtime has to cope without an index.
 */
export type HeroSurroundings = {
  foundation: Foundation;
  controls: Controls;
  game: Game;
  defence: Defence;
  farm: Pick<ReturnType<typeof composeFarm>, 'loadFarmListTargets'>;
  getVillageIndex: () => VillageIndex | null;
};

/** Sends the hero on adventures and against oases. */
export function composeHero({ foundation, controls, game, defence, farm, getVillageIndex }: HeroSurroundings) {
  const { config, switches, runtimeState, getSelectedGameWorldUrl } = foundation;
  const { session } = game;
  // Two different questions are kept apart here: the runtime and the worker ask this execution
  // gate, while the status and the commands ask the plain switch below it.
  const isExecutionEnabled = switches.MODULE_EXECUTION_GATES.hero;
  const isHeroEnabled = () => switches.isOn('hero');

  const settings = createHeroSettings(SETTINGS_ROOT.resolveActiveRoot);
  const roundChange = createRoundChange({
    heroRoot: HERO_ROOT.resolveActiveRoot,
    selectedWorld: foundation.selectedWorldStore,
    settings,
  });
  // The store is wrapped so that farm list targets can be taken into account. The targets are
  // loaded through a callback for the currently selected world; with no world selected it answers
  // null and no farm list is loaded.
  const store = withFarmListMembership(
    createHeroStore({ heroRoot: HERO_ROOT.resolveActiveRoot, getSelectedGameWorldUrl }),
    () => {
      const host = foundation.getSelectedWorldHost();
      return host ? farm.loadFarmListTargets(host) : null;
    },
  );
  const runtime = createHeroRuntime({
    store,
    getVillageIndex,
    loadHeroSettings: settings.loadHeroSettings,
    getTiming: () => config.timing.hero,
    getIsHeroEnabled: isExecutionEnabled,
    isBotRunning: foundation.isBotRunning,
    // Inspection is derived as the exact opposite of execution being allowed: whenever
    // foundation.isExecutionAllowed() is false, the runtime sees inspection as active.
    isInspectionActive: () => !foundation.isExecutionAllowed(),
    // Until the villages are ready the runtime gets an empty list, even if config already holds
    // some, so callers must not read an empty list as an account without villages.
    getVillages: () => (runtimeState.isVillagesReady() ? config.villages : []),
    getServerKey() {
      const url = getSelectedGameWorldUrl();
      return url && resolveServerKey(url);
    },
    getAutoDodgeSnapshot: () => defence.getAutoDodgeSchedulerSnapshot(),
    hasHigherPriorityWaiter: pageLock.hasWaiterAbove,
    canStartPageHold: pageReservationGate.forKey('HERO'),
    navigation: game.navigation,
    ensureSession: (page) => session.ensureWorkerSession(page, HERO_WORKER_LABEL, session.runLoginFlow),
  });
  const commands = createHeroCommands({
    runtime,
    settings,
    isHeroEnabled,
    guard: controls.settingsGates.guard,
    sharedOperationalState: controls.sharedOperationalState,
  });

  return defineModule({
    switches: {
      hero: { startsOn: settings.getHeroEnabledPreference, savePreference: settings.setHeroEnabledPreference },
    },
    workers: [
      {
        name: 'hero',
        // Round first, run state second: the reset then happens after the old round has been left.
        // Both calls are synchronous here.
        restore() {
          roundChange.leaveOldRound();
          runtime.resetRunState();
        },
        // The shared worker loop drives the hero: it asks the runtime for the interval, runs one
        // queue cycle, and hands the planned wake back through recordNextWake.
        start: (page, { signal }) =>
          game.runAutonomousWorker({
            name: HERO_WORKER_LABEL,
            page,
            signal,
            isEnabled: isExecutionEnabled,
            getInterval: runtime.getDiscoveryIntervalMinutes,
            runCycle: runtime.runHeroQueueCycle,
            onScheduled: runtime.recordNextWake,
            longBreakModule: 'hero',
          }),
        reset: () => runtime.heroActionQueue.clear(),
      },
    ],
    status: { hero: createHeroStatus({ isHeroEnabled, getHeroSummary: runtime.getDashboardSummary }) },
    commands: { 'hero.toggle': controls.moduleCommands.toggleHeroEnabledCommand },
    operations: {
      getHeroOverview: commands.getHeroOverviewCommand,
      saveHeroSettings: commands.saveHeroSettingsCommand,
      setHeroMode: commands.setHeroModeCommand,
    },
    onWorldSelected: runtime.forgetWorld,
    onNewRound: roundChange.disarm,
  });
}
