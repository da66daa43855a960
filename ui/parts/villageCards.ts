import type { SelectedVillage } from '../shell/selectedVillage.ts';

/** So many villages can be looked through without folding any that is on. */
const FEW_VILLAGES = 5;

export type VillageCard<Village> = { village: Village; opensByItself: boolean };

/** The chosen village is open. Of the others, those that are on are open while there are few. */
export function arrangeVillageCards<Village extends { id: string }>(
  villages: readonly Village[],
  chosenId: string | null,
  isOn: (village: Village) => boolean,
): VillageCard<Village>[] {
  const areFew = villages.length <= FEW_VILLAGES;
  return villages.map((village) => ({
    village,
    opensByItself: village.id === chosenId || (areFew && isOn(village)),
  }));
}

/** Once another village than before is chosen, its card is brought into sight; to be called after each drawing. */
export function followChosenVillage(list: HTMLElement, selected: Pick<SelectedVillage, 'id'>): () => void {
  let shownId = selected.id();

  return () => {
    const id = selected.id();
    const card = [...list.children].find((one) => one instanceof HTMLElement && one.dataset.villageId === id);
    if (id === shownId || !card) return;
    shownId = id;
    const { top } = card.getBoundingClientRect();
    if (top < 0 || top > window.innerHeight / 2) card.scrollIntoView();
  };
}
