/*
 * Declares what the military worker needs from the rest of the program and holds two checks that
 * its parts share: whether the module may work now, and which village record is current and
 * eligible. Both checks read their sources at the moment of the call and keep nothing, so callers
 * repeat them after an await.
 */
import type { Config } from '../../../config/config.ts';
import type { VillageRecord } from '../../../config/village.ts';
import type { ModuleHealthRecorder } from '../../../core/moduleHealth.ts';
import type { PageLock } from '../../../core/pageLock.ts';
import type { PageHoldCheck } from '../../../core/reservationGate.ts';
import type { VillageVisitCoordinator } from '../../../core/villageVisits.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import type { DataHubReader } from '../../dataHub/dataHubReader.ts';
import type { PassiveVillageObserver } from '../../economy/reading/passive/passiveVillageObserver.ts';
import type { NetCrop } from '../../liveStatus/liveStatusStore.ts';
import type { Navigation } from '../../navigation/navigation.ts';
import { isVillageEligibleForMilitary } from '../../villages/villageMilitary.ts';
import type { TrainingPageSide } from '../page/pageSide.ts';
import type { PassDeps } from '../visit/pass.ts';

export type MilitaryRuntimeDeps = PassDeps & {
  /**
   * Adds the villages to the config that comes with PassDeps; the two types are intersected, so
   * the fields of both are available.
   */
  config: Pick<Config, 'villages'>;
  isBotRunning(): boolean;
  ensureSession(page: GamePage, workerName: string): Promise<boolean>;
  navigation: Pick<Navigation, 'activateVillageForWorker' | 'navigateToVillageView' | 'getCurrentActiveVillageId'>;
  pageSideOf(page: GamePage): TrainingPageSide;
  pageLock: Pick<PageLock, 'withPageLock' | 'hasWaiterAbove'>;
  canStartPageHold: PageHoldCheck;
  healthRecorder: ModuleHealthRecorder;
  observePassiveVillagePage: PassiveVillageObserver['observe'];
  getNetCrop(villageId: string): NetCrop;
  readDataHub: DataHubReader['read'];
  /** The village that the page showed when it was last read. */
  getActiveVillageIdHint(): string | null;
  /**
   * Used in both directions: the joins register this module as a target here, and the village task
   * reports its finished visits.
   */
  villageVisitCoordinator: VillageVisitCoordinator;
  requestVillageVisitWake(): void;
  isOnMilitaryLongBreak(): boolean;
};

/** Its name before the health recorder, the long breaks and the other visitors of villages. */
export const MILITARY_MODULE = 'military';

/**
 * Both switches must be on. Callers ask again between steps, since either can change during a
 * visit.
 */
export function isWorking({ isBotRunning, getIsMilitaryEnabled }: MilitaryRuntimeDeps): boolean {
  return isBotRunning() && getIsMilitaryEnabled();
}

/** Settings replace a village's record, so it is looked up anew at every use. */
export function findEligibleVillage({ config }: MilitaryRuntimeDeps, villageId: string): VillageRecord | undefined {
  // Undefined stands for an unknown id as well as for a village that is no longer eligible.
  return config.villages.find((village) => village.id === villageId && isVillageEligibleForMilitary(village));
}
