import type { VillageRecord } from '../../../config/village.ts';
import { safeErrorMessage } from '../../../utils/errors.ts';
import {
  activeBuildingsOf,
  isVillageEligibleForMilitary,
  normalizeMilitaryConfig,
} from '../../villages/villageMilitary.ts';
import { log } from '../militaryLog.ts';
import { stateKeyOf } from '../state/buildingState.ts';
import type { BuildingStateStore } from '../state/buildingStateStore.ts';

export type SettingsWakes = {
  noteSettingsChanged(village: VillageRecord | undefined): void;
  /** However many villages the work changes, the worker is woken once, and only if the work succeeded. */
  withOneMilitaryWake<Result>(work: () => Result, hasSucceeded: (result: Result) => boolean): Result;
};

export function createSettingsWakes(requestWake: () => void): SettingsWakes {
  let gathered: { isWanted: boolean } | null = null;

  return {
    noteSettingsChanged(village) {
      if (!village || !shouldWakeAfterMilitarySettingsChange(village)) return;
      if (gathered) gathered.isWanted = true;
      else requestWake();
    },
    withOneMilitaryWake(work, hasSucceeded) {
      const wake = { isWanted: false };
      gathered = wake;
      try {
        const result = work();
        if (wake.isWanted && hasSucceeded(result)) requestWake();
        return result;
      } finally {
        gathered = null;
      }
    },
  };
}

/** Orders that waited until the stock holds the next build's price as well may come now. Answers whether any did. */
export function bringWaitingOrdersForward(
  villages: readonly VillageRecord[],
  states: Pick<BuildingStateStore, 'readAllBuildingStates' | 'makeVisitDue'>,
): boolean {
  const { buildings } = states.readAllBuildingStates();
  const waiting = villages
    .filter((village) => normalizeMilitaryConfig(village).resourceMode === 'economy')
    .flatMap((village) => activeBuildingsOf(village).map((building) => stateKeyOf(village.id, building)))
    .filter((key) => buildings?.[key]?.schedule?.fillable && buildings[key].schedule.reason !== 'queue');
  for (const key of waiting) states.makeVisitDue(key);
  return waiting.length > 0;
}

/** Switching off and on again is the owner's way out of a pause, and of a file that can't be read. Never throws. */
export function clearMilitaryBuildingPauses(states: Pick<BuildingStateStore, 'clearAllBuildingStates'>): void {
  const warn = (error: string | null) => log.info(`⚠️ Building pauses could not be cleared (${error})`);
  try {
    const answer = states.clearAllBuildingStates();
    if (!answer.ok) warn(answer.error);
    else if (answer.cleared.length > 0 || answer.resetUnreadable) {
      log.info('▶️ Building pauses and planned visits cleared (MILITARY switched off)');
    }
  } catch (error) {
    warn(safeErrorMessage(error));
  }
}

function shouldWakeAfterMilitarySettingsChange(village: VillageRecord): boolean {
  return isVillageEligibleForMilitary(village) && activeBuildingsOf(village).length > 0;
}
