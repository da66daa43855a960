import type { TrainingBuildingEntry, VillageRecord } from '../../../config/village.ts';
import { clearActivityChange, isActivityChange } from '../../../core/activityChange.ts';
import type { ActivityInput } from '../../../core/activityEntry.ts';
import { clearActivityAlert, recordActivity, setActivityAlert } from '../../../core/activityFeed.ts';
import { stateKeyOf } from './buildingState.ts';

export type Pause = { village: VillageRecord; building: TrainingBuildingEntry; reason: string | null };

const militaryPauseAlertKey = (key: string) => `military.paused.${key}`;
const militaryPauseChangeKey = (key: string) => `military:paused:${key}`;

export function raisePauseAlert(pause: Pause): void {
  setActivityAlert(militaryPauseAlertKey(keyOf(pause)), { ...activityOf(pause), level: 'error' });
}

/** For a pause that has just begun: the journal hears of each reason once. */
export function announcePause(pause: Pause): void {
  raisePauseAlert(pause);
  if (isActivityChange(militaryPauseChangeKey(keyOf(pause)), pause.reason)) recordActivity(activityOf(pause));
}

export function clearPauseSignals(key: string): void {
  clearActivityAlert(militaryPauseAlertKey(key));
  clearActivityChange(militaryPauseChangeKey(key));
}

function keyOf({ village, building }: Pause): string {
  return stateKeyOf(village.id, building);
}

function activityOf({ village, building, reason }: Pause): ActivityInput {
  return {
    module: 'military',
    kind: 'buildingPaused',
    villageId: village.id,
    villageName: village.name,
    params: { building: building.type, reason },
  };
}
