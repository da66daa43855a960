import type { VillageSettingsOperations } from '../../modules/villages/villageSettings.ts';
import type { StatusSection } from './createStatusSnapshot.ts';

/** A village that the game's sidebar no longer lists is kept by its settings, and shown to nobody. */
export function createVillagesStatus({
  getVillageSettingsSnapshot,
}: Pick<VillageSettingsOperations, 'getVillageSettingsSnapshot'>): StatusSection<'villages'> {
  return () => getVillageSettingsSnapshot().filter(({ availableInSidebar }) => availableInSidebar);
}
