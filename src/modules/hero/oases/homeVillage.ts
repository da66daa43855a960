/*
 * Finds the hero's home among the known villages by id, either as the centre from which the map is
 * measured or to make it the active village. An id that matches no village gives null or false.
 */
import type { VillageRecord } from '../../../config/village.ts';
import type { CentreVillage } from './oasisRegistry.ts';
import { centreOf } from './scanVillages.ts';

export function homeVillageOf(
  villages: readonly Pick<VillageRecord, 'id' | 'x' | 'y'>[],
  homeVillageId: string | null | undefined,
): CentreVillage | null {
  const home = villages.find(({ id }) => id === homeVillageId);
  return home ? centreOf(home) : null;
}

export async function switchToHomeVillage<Village extends Pick<VillageRecord, 'id'>>({
  villages,
  homeVillageId,
  activateHomeVillage,
}: {
  villages: readonly Village[];
  homeVillageId: string;
  activateHomeVillage(village: Village): Promise<boolean>;
}): Promise<boolean> {
  const home = villages.find(({ id }) => id === homeVillageId);
  try {
    // The `await` must stay inside the `try`: without it a rejected activation would reach the
    // caller instead of becoming false.
    return home !== undefined && (await activateHomeVillage(home));
  } catch {
    return false;
  }
}
