/*
 * Supplies ready-made snapshots for tests: one resource field, one centre slot, a clock that
 * counts from a fixed moment, and a queue maker. A view read starts from the empty snapshot, lays
 * the slots of one view over it and stamps only that view and the queue as observed, so the other
 * view keeps what the empty snapshot says.
 */
import { type BuildingSnapshot, emptyBuildingSnapshot, VIEW_PART, type VillageView } from './buildingSnapshot.ts';
import type { GameBuildQueueEntry, GameBuildQueueSnapshot } from './gameBuildQueue.ts';

export const FIELDS = [{ aid: '1', level: 3, gid: 1, underConstruction: false }];

export const CENTRE = [
  {
    slotId: 26,
    gid: 15,
    buildingKey: 'mainBuilding',
    observedLevel: 5,
    empty: false,
    special: false,
    isMaxLevel: false,
    underConstruction: false,
  },
];

/** So many seconds after ten o'clock. */
export const at = (seconds: number): string => new Date(Date.UTC(2030, 0, 1, 10, 0, seconds)).toISOString();

export function gameQueueOf(...rows: Partial<GameBuildQueueEntry>[]): GameBuildQueueSnapshot {
  // The row is spread last, so a test names just the values it cares about; a second row without a
  // position or event id gets 2 and 501.
  const entries = rows.map((row, index) => ({
    position: index + 1,
    eventId: 500 + index,
    queueEntryId: null,
    buildingName: 'Woodcutter',
    targetLevel: 4,
    remainingSeconds: 600,
    timerCounting: true,
    displayTime: null,
    ...row,
  }));
  return { entries, activeCount: entries.length, complete: true, warnings: [] };
}

/** A complete read of one view and an empty queue. */
export function viewReadOf(view: VillageView, seconds: number, did = '7'): BuildingSnapshot {
  const empty = emptyBuildingSnapshot(did, at(seconds));
  return {
    ...empty,
    ...(view === 'resource' ? { resourceFields: FIELDS } : { mainBuildingSlots: CENTRE }),
    travianBuildQueue: gameQueueOf(),
    partsObservedAt: { ...empty.partsObservedAt, [VIEW_PART[view]]: at(seconds), travianBuildQueue: at(seconds) },
    complete: true,
  };
}
