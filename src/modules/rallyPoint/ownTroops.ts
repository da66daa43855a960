import { parseAmount } from '../../game/texts.ts';
import { safeErrorMessage } from '../../utils/errors.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import { readTroopTablesInPage, type TroopTable } from './ownTroops.page.ts';
import { SOLDIER_KEYS, TROOP_KEYS, TROOP_TABLE, type TroopCounts, type TroopKey } from './selectors.ts';

/** A village's own troops at home, as its rally point counts them; `t11` is the hero and part of `total`. */
export type OwnVillageTroops = Record<TroopKey, number> & {
  did: string;
  ort: string;
  villageName: string | null;
  total: number;
  /** How many of the types the page showed at all. */
  unitCellCount: number;
  /** The types whose number can't be read: they count 0, and may well be at home. */
  unread: TroopKey[];
};

export type ReadTroops = TroopCounts & Partial<Pick<OwnVillageTroops, 'unread'>>;

export type OwnTroopsRead =
  { success: true; reason: null; troops: OwnVillageTroops } | { success: false; reason: string; troops: null };

type OwnTroopTable = TroopTable & { did: string; ort: string };
type NamedVillage = { villageName?: string | null };

/** Reads the overview as it stands; which village it shows is the caller's to prove. */
export async function scrapeOwnVillageTroops(page: GamePage, village: NamedVillage = {}): Promise<OwnTroopsRead> {
  try {
    const own = (await page.evaluate(readTroopTablesInPage, TROOP_TABLE)).find(isOwnTable);
    if (own) return { success: true, reason: null, troops: normalizeOwnTroopTable(own, village) };
    return { success: false, reason: 'No troop_details table with matching data-did/data-ort found', troops: null };
  } catch (error) {
    const reason = `Unable to read Rally Point troop tables: ${safeErrorMessage(error)}`;
    return { success: false, reason, troops: null };
  }
}

/** A count that can't be read is one of soldiers. */
export function isAnySoldierHome({ unread = [], ...counts }: ReadTroops): boolean {
  return SOLDIER_KEYS.some((key) => counts[key] || unread.includes(key));
}

function normalizeOwnTroopTable(
  { did, ort, unitCellTexts }: OwnTroopTable,
  { villageName = null }: NamedVillage,
): OwnVillageTroops {
  const entries = TROOP_KEYS.map((key, index) => [key, parseAmount(unitCellTexts[index]) ?? 0] as const);
  const counts = Object.fromEntries(entries) as Record<TroopKey, number>;
  const total = entries.reduce((sum, [, count]) => sum + count, 0);
  const unread = TROOP_KEYS.filter((_, index) => {
    const text = unitCellTexts[index] ?? '';
    return /\d/.test(text) && parseAmount(text) === null;
  });
  return { did, ort, villageName, ...counts, total, unitCellCount: unitCellTexts.length, unread };
}

function isOwnTable(table: TroopTable): table is OwnTroopTable {
  return Boolean(table.did) && table.did === table.ort;
}
