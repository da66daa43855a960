/*
 * Joins the part that finishes builds for gold with the commands by which the owner steers it.
 * Both halves get the same task store and draw on one settings store, so they work from one set of
 * tasks and settings. What the rest of building knows, such as snapshots, the tribe and the wake,
 * comes in through the parts argument. The result is one flat record, which building passes on to
 * its runtime and its queue commands.
 */
import { GAMEPLAY_AUTHORIZATION_CODE } from '../application/gameplayGate.ts';
import { type BuildGoldCommandsDeps, createBuildGoldCommands } from '../control/build/goldCommands.ts';
import { createFinishingPage } from '../modules/economy/finishing/finishingPage.ts';
import { createGoldFinisher } from '../modules/economy/finishing/goldFinisher.ts';
import { createBuildGoldSettingsStore } from '../modules/economy/finishing/goldSettings.ts';
import type { BuildingSnapshotStore } from '../modules/economy/store/buildSnapshotStore.ts';
import { recoverFromBlockingDialogOverlay } from '../modules/pageSafety/blockingDialog.ts';
import { SETTINGS_ROOT } from '../modules/storage/dataRoots.ts';
import { isHidden } from '../modules/villages/villageListMerge.ts';
import type { BuildingSurroundings } from './building.ts';

type BuildParts = Pick<BuildGoldCommandsDeps, 'taskStore' | 'requestBuildWake'> & {
  snapshotStore: BuildingSnapshotStore;
  getTribeId: () => number | null;
  isWorkingIn: (villageId: string) => boolean;
};

/** The part of building that spends gold. */
export function composeBuildGold(surroundings: BuildingSurroundings, parts: BuildParts) {
  const { foundation, controls, hub, game, villages, gold, getNpcDailyCap } = surroundings;
  const { config, authorizeGameplay } = foundation;
  const { taskStore, snapshotStore, requestBuildWake } = parts;
  const settings = createBuildGoldSettingsStore(SETTINGS_ROOT.resolveActiveRoot);
  const pageDeps = { views: game.navigation, closeGameDialog: recoverFromBlockingDialogOverlay };

  const finisher = createGoldFinisher({
    taskStore,
    loadBuildGoldSettings: settings.loadBuildGoldSettings,
    ledger: gold.buildLedger,
    journal: gold.journal,
    onPage: (page, scope) => createFinishingPage(pageDeps, page, scope),
    // Null covers both a village without a snapshot and a snapshot without a queue, so the
    // finisher cannot tell the two apart.
    getSeenQueue: (villageId) => snapshotStore.getLatestBuildingSnapshot(villageId)?.travianBuildQueue ?? null,
    isBuildWorkingIn: parts.isWorkingIn,
    // Just one code counts as not held. A refusal for another reason still gives true here, so
    // this must not be read as leave to play.
    isExecutorHeld: () => authorizeGameplay().code !== GAMEPLAY_AUTHORIZATION_CODE.EXECUTOR_NOT_HELD,
    readConfigVillageName: hub.villageReadOuts.readConfigVillageName,
  });
  const commands = createBuildGoldCommands({
    settings,
    taskStore,
    requestBuildWake,
    getNpcDailyCap,
    books: gold,
    guard: controls.settingsGates.guard,
    getSelectedGameWorldUrl: foundation.getSelectedGameWorldUrl,
    // The list is filtered anew at each call, so a village hidden later drops out without
    // composing again.
    listSidebarVillageIds: () => config.villages.filter((village) => !isHidden(village)).map(({ id }) => id),
    readAccount: () => ({ tribeId: parts.getTribeId(), plusActive: villages.getSeenPlusActive() }),
  });

  // Commands are spread last and would win if both halves offered the same name.
  return { ...finisher, ...commands };
}
