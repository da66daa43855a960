import type { PerResource } from '../../utils/resources.ts';
import type { Usage } from './usageCounterStore.ts';
import type { VillageTroopEntry } from './villageTroops.ts';

/** What a report says of the game: ids, numbers and times, and no name. What is not known is absent. */
export type GamePart = {
  schema: typeof GAME_SCHEMA_VERSION;
  builtAt?: string;
  account?: GameAccount;
  /** By ascending id. */
  villages?: GameVillage[];
  usage?: { days: (Omit<UsageDay, 'villages'> & Partial<Pick<UsageDay, 'villages'>>)[] };
};

export type GameAccount = {
  tribeId?: number;
  gold?: number;
  silver?: number;
  plus?: true;
  villageCount?: number;
  observedAt?: string;
};

export type GameVillage = VillageTroopEntry & {
  did: string;
  x?: number;
  y?: number;
  capital?: boolean;
  underAttack?: boolean;
  resources?: GameResources;
};

export type GameResources = {
  observedAt: string;
  stock?: Partial<PerResource<number>>;
  capacity?: { warehouse?: number; granary?: number };
  /** Per hour; its crop is the net crop. */
  production?: Partial<PerResource<number>>;
  freeCrop?: number;
};

export type GameOutcome = { game: GamePart } | { droppedCode: typeof GAME_OVER_CAP_CODE };

type UsageDay = Usage['days'][number];

export const GAME_SCHEMA_VERSION = 1;
export const GAME_MAX_BYTES = 32_768;
export const GAME_OVER_CAP_CODE = 'GAME_OVER_CAP';
export const GAME_SECRET_DROPPED_CODE = 'GAME_SECRET_DROPPED';

/** What a village loses, in this order. */
const DISPENSABLE = [['trainingQueue', 'trainingQueueObservedAt'], ['troops'], ['resources'], ['underAttack']] as const;

export function jsonBytes(value: object): number {
  return Buffer.byteLength(JSON.stringify(value));
}

/** Trims the part in place, no further than it must; null when it can't be made to fit. */
export function fitGameToCap(game: GamePart, maxBytes: number = GAME_MAX_BYTES): GamePart | null {
  const steps = trim(game);
  while (jsonBytes(game) > maxBytes) if (steps.next().done) return null;
  return game;
}

/** Pauses after each thing that it has taken away. The villages with the highest ids lose first. */
function* trim({ usage, villages = [] }: GamePart): Generator<void> {
  for (const day of usage?.days ?? []) delete day.villages;
  yield;
  for (const members of DISPENSABLE) {
    for (const village of villages.toReversed().filter((one) => members[0] in one)) {
      for (const member of members) delete village[member];
      yield;
    }
  }
  while (villages.pop()) yield;
}
