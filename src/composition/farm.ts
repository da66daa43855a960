import type { ModuleSwitches } from '../application/moduleSwitches.ts';
import { pageReservationGate } from '../core/reservationGate.ts';
import { createFarmRuntime } from '../modules/farm/farmRuntime.ts';
import type { FarmSettingsStore } from '../modules/farm/farmSettings.ts';
import { isUnidentifiedOverlayShown } from '../modules/pageSafety/gameDialogs.ts';
import { refuseIfPageCovered } from '../modules/pageSafety/installedGuard.ts';
import { reportUnidentifiedDialogUntouched } from '../modules/pageSafety/untouchedDialog.ts';
import { FARM_ROOT } from '../modules/storage/dataRoots.ts';
import type { Foundation } from './foundation.ts';
import type { Game } from './game.ts';

export type FarmSurroundings<Snapshot> = Foundation &
  Game & {
    farmSettings: FarmSettingsStore;
    switches: ModuleSwitches;
    getStatusSnapshot: () => Snapshot;
  };

export function composeFarm<Snapshot>(surroundings: FarmSurroundings<Snapshot>) {
  const { config, session, navigation, switches, villageVisits, farmSettings, getStatusSnapshot } = surroundings;

  return createFarmRuntime({
    config,
    settings: farmSettings,
    farmRoot: FARM_ROOT.resolveActiveRoot,
    navigation,
    pageSafety: { isUnidentifiedOverlayShown, reportUnidentifiedDialogUntouched, refuseIfPageCovered },
    ensureWorkerSession: session.ensureWorkerSession,
    runLoginFlow: session.runLoginFlow,
    getStatusSnapshot,
    getWorldHost: surroundings.getSelectedWorldHost,
    isBotRunning: surroundings.isBotRunning,
    isExecutionEnabled: switches.MODULE_EXECUTION_GATES.farm,
    isManualRunAllowed: surroundings.isExecutionAllowed,
    canStartPageHold: pageReservationGate.forKey('FARM'),
    onVillageVisitEnded: villageVisits.noteVisitEnded,
  });
}
