/*
 * Shows a paused training building to the owner in two ways, as a standing error alert and as a
 * journal entry. Both are keyed by village and building through stateKeyOf, so whoever lifts a
 * pause needs just that key to clear them. Raising the alert alone leaves the journal untouched,
 * while announcing a pause also writes an entry if its reason is a change.
 */
import type { TrainingBuildingEntry, VillageRecord } from '../../../config/village.ts';
import { clearActivityChange, isActivityChange } from '../../../core/activityChange.ts';
import type { ActivityInput } from '../../../core/activityEntry.ts';
import { activityFeed, clearActivityAlert, recordActivity, setActivityAlert } from '../../../core/activityFeed.ts';
import { stateKeyOf } from './buildingState.ts';

export type Pause = { village: VillageRecord; building: TrainingBuildingEntry; reason: string | null };

const ALERT_PREFIX = 'military.paused.';

const militaryPauseAlertKey = (key: string) => ALERT_PREFIX + key;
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
  // Forgetting the last reason lets a later pause for the same reason reach the journal again.
  clearActivityChange(militaryPauseChangeKey(key));
}

/** For another game world, whose owner can't lift the pauses of the one before. */
export function withdrawPauseAlerts(): void {
  for (const { key } of activityFeed.getActivitySnapshot().alerts) {
    // The prefix spares alerts raised elsewhere; the remembered reasons are left as they are.
    if (key.startsWith(ALERT_PREFIX)) clearActivityAlert(key);
  }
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
