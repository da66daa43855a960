/** The oases that were seen, by map id. */
export type OasesState = { version: 1; oases: Record<string, OasisRecord> };

type OasisKind = 'unoccupied-oasis' | 'occupied-oasis';

export type AnimalKey = (typeof ANIMAL_TYPES)[number];

/** A kind that is absent counts 0. */
export type AnimalCounts = Partial<Record<AnimalKey, number>>;

export type OasisRecord = {
  mapId: number;
  x: number;
  y: number;
  kind: OasisKind;
  typeClass: string | null;
  bonus: { resource: 'lumber' | 'clay' | 'iron' | 'crop'; percent: number }[] | null;
  farmListed: boolean | null;
  farmListedSource: string | null;
  farmListedAt: string | null;
  /** From the named village, as reckoned and as the tile's dialog printed it. */
  distance: { villageId: string; fields: number; dialogFields: number | null };
  /** Empty for an oasis proven to have none; null while that is unknown, and for an occupied one. */
  animals: AnimalCounts | null;
  animalsAt: string | null;
  lastRaid: { reportIcon: string; text: string; observedAt: string } | null;
  lastBounty: { bountyIcon: string; bounty: number; capacity: number; observedAt: string } | null;
  firstSeenAt: string;
  lastCheckedAt: string;
  hoverAttemptedAt?: string;
  sourceCode: string;
};

export const ANIMAL_TYPES = ['u31', 'u32', 'u33', 'u34', 'u35', 'u36', 'u37', 'u38', 'u39', 'u40'] as const;
