import type { VillageRecord } from '../../config/village.ts';
import { DEFAULT_MILITARY_MODE } from './villageMilitary.ts';

/** A village as it is before the owner has set anything: it may be built, and nothing else. */
export function buildSafeDefaultVillage(id: string, name: string): VillageRecord {
  return {
    id,
    name,
    enabled: true,
    strategy: 'auto',
    maxFieldLevel: 10,
    military: { enabled: false, mode: DEFAULT_MILITARY_MODE, trainingBuildings: [] },
    isFarmEnabled: false,
    farmListCount: 0,
    isCapital: false,
    x: null,
    y: null,
  };
}
