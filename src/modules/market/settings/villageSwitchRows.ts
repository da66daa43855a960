/*
 * Joins the account's villages with their effective MARKET switches into rows, and lists the ids
 * that have settings but no row.
 */
import type { VillageRecord } from '../../../config/village.ts';
import { isHidden } from '../../villages/villageListMerge.ts';
import { type MarketSettings, villageSwitches } from './marketFields.ts';

export type MarketVillageSwitchRows = {
  rows: MarketVillageSwitchRow[];
  /** Villages that the settings name, and the account's list does not. */
  unlistedVillageIds: string[];
};

export type MarketVillageSwitchRow = Pick<VillageRecord, 'id' | 'x' | 'y'> & {
  name: string | null;
  available: boolean;
  give: boolean;
  receive: boolean;
  offers: boolean;
};

export function projectMarketVillageSwitches(
  settings: MarketSettings,
  villages: readonly VillageRecord[],
): MarketVillageSwitchRows {
  const rows = villages.map((village) => {
    const { id, name, x, y } = village;
    // An empty name becomes null. Hidden villages keep their row and are marked as not available,
    // so their settings are not reported as unlisted.
    return { id, name: name || null, x, y, available: !isHidden(village), ...villageSwitches(settings, id) };
  });
  const unlistedVillageIds = Object.keys(settings.villages).filter((id) => !rows.some((row) => row.id === id));
  return { rows, unlistedVillageIds };
}
