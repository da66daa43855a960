import type { SelectedVillage } from '../shell/selectedVillage.ts';

/** So many villages can be looked through without folding any that is on. */
const FEW_VILLAGES = 5;

export type VillageCard<Village> = { village: Village; opensByItself: boolean };

/** The chosen village comes first and open. Of the others, those that are on are open while there are few. */
export function arrangeVillageCards<Village extends { id: string }>(
  villages: readonly Village[],
  chosenId: string | null,
  isOn: (village: Village) => boolean,
): VillageCard<Village>[] {
  const isChosen = ({ id }: Village) => id === chosenId;
  const areFew = villages.length <= FEW_VILLAGES;
  return [...villages.filter(isChosen), ...villages.filter((village) => !isChosen(village))].map((village) => ({
    village,
    opensByItself: isChosen(village) || (areFew && isOn(village)),
  }));
}

/** Answers the chosen village, and brings its card into view when it is another one than before. */
export function followChosenVillage(selected: Pick<SelectedVillage, 'id'>): () => string | null {
  let shownId = selected.id();

  return () => {
    const id = selected.id();
    if (id !== shownId) window.scrollTo(0, 0);
    shownId = id;
    return id;
  };
}
