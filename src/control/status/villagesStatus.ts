import type { VillageSettingsOperations } from '../../modules/villages/villageSettings.ts';
import type { StatusSnapshot } from './statusSnapshot.ts';

/** A village that the game's sidebar no longer lists is kept by its settings, and shown to nobody. */
export function createVillagesStatus({
  getVillageSettingsSnapshot,
}: Pick<VillageSettingsOperations, 'getVillageSettingsSnapshot'>): () => StatusSnapshot['villages'] {
  return () => getVillageSettingsSnapshot().filter(({ availableInSidebar }) => availableInSidebar);
}
