export type DiscoveryState = {
  version: 1;
  /** By map id. */
  tiles: Record<string, TileRecord>;
  /** By the id of the village in their middle. */
  scans: Record<string, ScanRecord>;
  moves: DayCounter;
  clicks: DayCounter;
  lastStop: DiscoveryStop | null;
  /** Whether a tile's raid link has borne out how map ids are reckoned; unproven when it is missing. */
  world?: { mapIdProven: boolean; provenAt: string | null; provenByMapId: number | null };
  /** When a tile was last learned from the map's own data, without a press. */
  methodB?: { lastBodyAt: string };
  tileSources?: { day: string; fromBodies: number; fromClicks: number };
};

export type TileRecord = { x: number; y: number; kind: string; checkedAt: string; source: string };

export type ScanRecord = {
  x: number;
  y: number;
  radiusFields: number;
  planned: number;
  done: number;
  updatedAt: string;
  completedAt: string | null;
};

/** One of another local day counts 0. */
type DayCounter = { day: string | null; count: number };

type DiscoveryStop = {
  code: string;
  at: string;
  villageId: string | null;
  phase?: 'tile-dialogs' | 'hover-refresh' | null;
  fromBodies?: number;
  fromClicks?: number;
  targetsFromBodies?: number;
};
