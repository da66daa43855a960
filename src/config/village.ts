/** One village of the account, as every module sees it. */
export type VillageRecord = {
  /** The game's own id, a numeric text. */
  id: string;
  name: string;
  x: number | null;
  y: number | null;
  /** Whether modules that work per village act on it. */
  enabled: boolean;
  strategy: string;
  maxFieldLevel: number | null;
  maxFieldLevelMode?: 'auto' | 'manual' | null;
  /** Missing on records of an older form; `normalizeMilitaryConfig` reads both. */
  military?: VillageMilitary;
  isFarmEnabled: boolean;
  farmListCount: number;
  isCapital: boolean;
  /** False while the game's sidebar does not list it; never stored. */
  availableInSidebar?: boolean;
  /** What records of the older form hold instead of `military`: one barracks. */
  isMilitaryEnabled?: boolean;
  barracksId?: string | number | null;
  unitId?: string | number | null;
};

export type VillageMilitary = {
  enabled: boolean;
  mode: 'dry-run' | 'live';
  trainingBuildings: TrainingBuildingEntry[];
  resourceMode?: 'military';
  cropThreshold?: number;
  /** Share of the village's resources in percent by "type:buildingId". */
  resourceShares?: Record<string, number>;
};

export type TrainingBuildingType = 'barracks' | 'stable' | 'workshop' | 'greatBarracks' | 'greatStable';

export type TrainingBuildingEntry = {
  type: TrainingBuildingType;
  enabled: boolean;
  buildingId: string;
  unitId: string;
  label?: string;
  amountMode?: 'fixed' | 'percentage' | 'maxAvailable';
  amountPercent?: number | null;
  amountPerOrder?: number | null;
  targetQueueSeconds?: number;
};

/** The villages that modules act on, and of these only the ones that pass the test. */
export function getEnabledVillages(
  config: { villages: readonly VillageRecord[] },
  passes: (village: VillageRecord) => boolean = () => true,
): VillageRecord[] {
  return config.villages.filter((village) => village.enabled && passes(village));
}
