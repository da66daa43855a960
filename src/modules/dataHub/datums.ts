import type { PerResource } from '../../utils/resources.ts';

/** Those of the table below: one that it lacks can't be recorded. */
export type Datum = (typeof DATUM)[keyof typeof DATUM];

/** What the hub holds of each datum. Times are ISO texts. */
export type DatumValues = {
  stock: PerResource<number>;
  capacity: { warehouse: number; granary: number };
  /** Per hour; its crop is the net crop. */
  production: PerResource<number>;
  netCrop: number;
  buildQueue: { queue: BuildQueueRead; constructionQueueLimit: QueueLimitRead | null };
  fields: readonly unknown[];
  slots: readonly { empty?: boolean }[];
  troopsAtHome: { state: 'absent' | 'none' | 'rows'; units: readonly unknown[]; troopTotal: number | null };
  gold: number;
  silver: number;
  tribe: { id: number; name: string | null };
  plus: true;
  farmListTargets: { lists: Readonly<Record<string, { readAt: string; rows: readonly unknown[] }>> };
  attackFlags: { attackPresent: boolean; count: number | null };
  /** By the type of the training building. */
  trainingQueue: Readonly<Record<string, BuildingTraining>>;
  merchants: Merchants;
  openOffers: { count: number };
  statsConstruction: { count: number; buildings: readonly (string | null)[] };
  statsTraining: { units: readonly { unitClass: string | null; count: number | null; buildingGid: number | null }[] };
  statsMerchants: Merchants;
  statsAttacks: { total: number; byClass: { att1?: number } };
};

export type BuildQueueRead = { complete: boolean; entries: readonly unknown[] };

/** Null while it is not proven. */
export type QueueLimitRead = { limit: number | null };

export type Merchants = { available: number; total: number };

export type BuildingTraining = {
  buildingId: string | number | null;
  observedAt: string;
  endsAt: string;
  rows: readonly { unitClass: string | null; count: number | null; endsAt: string | null }[];
};

export const DATUM = {
  STOCK: 'stock',
  CAPACITY: 'capacity',
  PRODUCTION: 'production',
  NET_CROP: 'netCrop',
  BUILD_QUEUE: 'buildQueue',
  FIELDS: 'fields',
  SLOTS: 'slots',
  TROOPS_AT_HOME: 'troopsAtHome',
  GOLD: 'gold',
  SILVER: 'silver',
  TRIBE: 'tribe',
  PLUS: 'plus',
  FARM_LIST_TARGETS: 'farmListTargets',
  ATTACK_FLAGS: 'attackFlags',
  TRAINING_QUEUE: 'trainingQueue',
  MERCHANTS: 'merchants',
  OPEN_OFFERS: 'openOffers',
  STATS_CONSTRUCTION: 'statsConstruction',
  STATS_TRAINING: 'statsTraining',
  STATS_MERCHANTS: 'statsMerchants',
  STATS_ATTACKS: 'statsAttacks',
} as const satisfies Record<string, keyof DatumValues>;

export const KNOWN_DATUMS: readonly Datum[] = Object.values(DATUM).sort();

/** Nobody may act on an attack that he has not seen himself. */
export const DISPLAY_ONLY_DATUMS: readonly Datum[] = [DATUM.ATTACK_FLAGS, DATUM.STATS_ATTACKS];
