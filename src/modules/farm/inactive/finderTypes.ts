import type { Coordinates } from '../../../utils/worldMap.ts';
import type { InactiveFinderFilters, MeasureFrom } from './finderFilters.ts';
import type { Growth } from './growth.ts';
import type {
  InactivePlayersResponse,
  ListedPlayer,
  ListedVillage,
  PopulationSeries,
  WorldSnapshot,
} from './inactiveResponse.ts';
import type { OwnPlayer, OwnVillage, OwnWorld } from './ownWorld.ts';

/** Where a distance is measured from; a point that the owner typed has no village. */
export type MeasureOrigin = Coordinates & {
  kind: 'village' | 'custom';
  villageId: string | null;
  villageName: string | null;
};

export type MeasureFromError = 'measure-from-village-unknown' | 'measure-from-coordinates-invalid';

export type Measured = { distance: number; measuredFrom: MeasureOrigin };

export type History = { population: number | null; populationHistory: PopulationSeries; deltas: (number | null)[] };

export type FinderVillageEntry = Omit<ListedVillage, 'population'> & History & Measured;

/** One player; he is as far away as his nearest village. */
export type InactiveFinderRow = Omit<ListedPlayer, 'population' | 'villages'> &
  History &
  Measured &
  Growth & {
    growing: boolean;
    latestGrowth: number | null;
    villageCount: number;
    nearestVillage: Pick<ListedVillage, 'vid' | 'name' | 'x' | 'y'>;
    /** The nearest first. */
    villages: FinderVillageEntry[];
  };

/** Each player counts once, under the first filter that hides him. */
export type HiddenCounts = Record<
  'ownAlliance' | 'withAlliance' | 'population' | 'daysWithoutGrowth' | 'distance',
  number
>;

export type InactiveFinderView = {
  state: 'no-data' | 'pending' | OwnWorld['state'];
  worldHost: string | null;
  status: InactivePlayersResponse['status'] | null;
  generatedAt: string | null;
  mapRadius: number | null;
  snapshots: readonly WorldSnapshot[];
  deltaColumns: { newerDay: string; olderDay: string }[];
  newestFetchedAt: string | null;
  stale: boolean;
  own: OwnPlayer | null;
  ownVillages: OwnVillage[];
  filters: InactiveFinderFilters;
  measureFrom: { mode: MeasureFrom['mode']; valid: boolean; error: MeasureFromError | null };
  /** One snapshot says nothing of growth. */
  daysFilterApplied: boolean;
  historyDays: number | null;
  daysFilterTooHigh: boolean;
  rows: InactiveFinderRow[];
  ownAllianceTag: string | null;
  counts: { listedPlayers: number; matching: number; hidden: HiddenCounts };
};
