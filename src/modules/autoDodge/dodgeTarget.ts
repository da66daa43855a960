import type { Config } from '../../config/config.ts';
import type { VillageRecord } from '../../config/village.ts';
import type { Coordinates } from './jobs/dodgeJob.ts';

type VillagePlace = Pick<VillageRecord, 'x' | 'y' | 'availableInSidebar'>;

/** What the owner has set for the dodge, and the account's villages. */
export type DodgeConfig = Pick<Config, 'autoDodge'> & { readonly villages: readonly VillagePlace[] };

/** Where the troops of a village go; null as well once the owner has settled or conquered that place. */
export function getDodgeTarget({ autoDodge, villages }: DodgeConfig, villageId: string): Coordinates | null {
  const target = autoDodge.targetsByVillageId[villageId];
  return target && !isOwnVillage(target, villages) ? target : null;
}

/** A dodge is a raid, and the game lets nobody raid his own villages; one that he has lost is his no more. */
export function isOwnVillage({ x, y }: Coordinates, villages: readonly VillagePlace[]): boolean {
  return villages.some((village) => village.x === x && village.y === y && village.availableInSidebar !== false);
}
