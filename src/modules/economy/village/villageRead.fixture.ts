import { getBuildingCatalogEntryByKey } from '../../../game/catalog/buildingCatalog.ts';
import { isResourceFieldSlotId, isSpecialCitySlotId } from '../../../game/catalog/slotDomain.ts';
import type { MainBuildingSlot } from './buildingSnapshot.ts';
import type { GameBuildQueueSnapshot } from './gameBuildQueue.ts';

/** What stands on each slot, and whether the page marks it as under construction; null for an empty slot. */
export type ShownSlots = Record<number, readonly [buildingKey: string, level: number, marked?: boolean] | null>;

export type ShownOrder = readonly [buildingKey: string, level: number | null];

/** One read of a village. Its orders have the event ids 11, 12 and so on, and end after one minute, two and so on. */
export function villageRead(shown: ShownSlots, orders: readonly ShownOrder[] = []) {
  const slots = Object.entries(shown).map(([id, building]): MainBuildingSlot => {
    const [buildingKey = null, observedLevel = 0, underConstruction = false] = building ?? [];
    return {
      slotId: Number(id),
      gid: getBuildingCatalogEntryByKey(buildingKey ?? '')?.gid ?? null,
      buildingKey,
      observedLevel,
      empty: building === null,
      special: isSpecialCitySlotId(Number(id)),
      isMaxLevel: false,
      underConstruction,
    };
  });
  const entries = orders.map(([buildingKey, targetLevel], index) => ({
    position: index + 1,
    eventId: index + 11,
    queueEntryId: String(index + 11),
    buildingName: getBuildingCatalogEntryByKey(buildingKey)?.name ?? buildingKey,
    targetLevel,
    remainingSeconds: 60 * (index + 1),
    timerCounting: true,
    displayTime: null,
  }));
  const travianBuildQueue: GameBuildQueueSnapshot = {
    entries,
    activeCount: entries.length,
    complete: true,
    warnings: [],
  };
  return {
    resourceFields: slots
      .filter(({ slotId }) => isResourceFieldSlotId(slotId))
      .map(({ slotId, gid, observedLevel, underConstruction }) => ({
        aid: String(slotId),
        gid: gid ?? 0,
        level: observedLevel,
        underConstruction: underConstruction === true,
      })),
    mainBuildingSlots: slots.filter(({ slotId }) => !isResourceFieldSlotId(slotId)),
    travianBuildQueue,
  };
}
