/*
 * Builds a farm runtime on a running practice game, with that game's session, navigation and
 * selected world. Settings and farm data are both pointed at the game's folder, which is deleted
 * when the game is disposed of.
 */
import { createFarmRuntime } from '../src/modules/farm/farmRuntime.ts';
import { createFarmSettings, type FarmSettings } from '../src/modules/farm/farmSettings.ts';
import { isUnidentifiedOverlayShown } from '../src/modules/pageSafety/gameDialogs.ts';
import { refuseIfPageCovered } from '../src/modules/pageSafety/installedGuard.ts';
import { reportUnidentifiedDialogUntouched } from '../src/modules/pageSafety/untouchedDialog.ts';
import type { PracticeGame } from './practiceGame.fixture.ts';

/** The farm as the bot composes it, over a practice game. */
export function createPracticeFarm(
  { config, folder, session, navigation, selectedWorldStore }: PracticeGame,
  { settings, now }: { settings: Partial<FarmSettings>; now?: () => number },
) {
  const settingsStore = createFarmSettings(() => folder);
  // The wanted settings are written before the runtime exists, so it never starts from the
  // defaults alone.
  settingsStore.updateFarmSettings(settings, config);
  return createFarmRuntime({
    config,
    settings: settingsStore,
    farmRoot: () => folder,
    navigation,
    pageSafety: { isUnidentifiedOverlayShown, reportUnidentifiedDialogUntouched, refuseIfPageCovered },
    ensureWorkerSession: session.ensureWorkerSession,
    runLoginFlow: session.runLoginFlow,
    // The runtime gets no status from here, whenever it asks.
    getStatusSnapshot: () => null,
    getWorldHost: selectedWorldStore.getSelectedWorldHost,
    now,
  });
}
