import type { GamePage } from '../../utils/gamePage.ts';

const ACTIVE_VILLAGE = '.villageList .listEntry.village.active[data-did]';

/** The village that the sidebar marks as active; null when the page does not say. */
export function readActiveVillageId(page: GamePage): Promise<string | null> {
  return page.$$eval(ACTIVE_VILLAGE, ([row]) => row?.getAttribute('data-did') ?? null).catch(() => null);
}
