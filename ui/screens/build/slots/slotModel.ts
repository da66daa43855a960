import type { DirectSlotActionModel, DirectSlotCard } from '../../../../src/modules/economy/direct/slotPanelTypes.ts';
import { letGo } from '../../../parts/letGo.ts';
import type { BuildFrame } from '../frame.ts';

/** What the back end lets the owner ask of each slot of the village shown. */
export type SlotModel = {
  /** Asks again once the village, or what is known of it, is another. */
  follow(): void;
  /** While a newer one is on its way, still the last of this village. */
  current(): DirectSlotActionModel | null;
  isUpToDate(): boolean;
  errorCode(): string | null;
};

type Loaded = { villageId: string; basis: string; model: DirectSlotActionModel | null; errorCode: string | null };

export function createSlotModel(frame: BuildFrame): SlotModel {
  const { commands, status } = frame.page;
  let loaded: Loaded | null = null;
  let isInFlight = false;

  const ofVillage = () => (loaded?.villageId === frame.villageId() ? loaded : null);
  const isUpToDate = () => {
    const own = ofVillage();
    return own !== null && own.basis === basisOf(own.villageId);
  };

  return {
    follow() {
      const villageId = frame.villageId();
      if (villageId !== null && !isInFlight && !isUpToDate()) letGo(refreshBuildDirectModel(villageId));
    },
    current: () => ofVillage()?.model ?? null,
    isUpToDate,
    errorCode: () => ofVillage()?.errorCode ?? null,
  };

  /** A capital's fields grow higher. */
  function basisOf(villageId: string): string {
    const isCapital = status.current()?.villages.find(({ id }) => id === villageId)?.isCapital;
    return `${frame.build()?.snapshotsByVillageId[villageId]?.snapshotAt} ${isCapital}`;
  }

  /** A refusal stands until something changes; a call without an answer is made again with the next status. */
  async function refreshBuildDirectModel(villageId: string): Promise<void> {
    const basis = basisOf(villageId);
    isInFlight = true;
    try {
      const answer = await commands.getDirectBuildSlotActions(villageId);
      const errorCode = answer.ok ? null : (answer.error?.code ?? 'slot-actions-failed');
      loaded = { villageId, basis, model: answer.ok ? answer.model : null, errorCode };
    } finally {
      isInFlight = false;
    }
    frame.redraw();
  }
}

export function findSlotCard(model: DirectSlotActionModel | null, slotId: number): DirectSlotCard | null {
  const isIt = (card: DirectSlotCard) => card.slotId === slotId;
  return model?.cityBuildings.find(isIt) ?? model?.resourceFields.find(isIt) ?? null;
}

export function isEmptyCard(card: DirectSlotCard): boolean {
  return card.region !== 'resource-field' && card.empty;
}

export function isAtMaxLevel({ currentLevel, maxLevel }: DirectSlotCard): boolean {
  return currentLevel !== null && maxLevel !== null && currentLevel >= maxLevel;
}
