import type { FarmListIdentity } from './farmListIdentity.ts';
import type { MapPlace } from './storedFarmList.ts';

/** Why a target whose last raid went badly is not raided again. */
type UnsafeLastRaidReason = 'lost_last_attack' | 'won_with_losses';

export type RaidStatusFlag = 'safe' | 'red_swords' | 'full_loss' | 'orange_swords' | 'partial_loss';

/** One target row of a farm list, as the page shows it. */
export type FarmTargetRowRecord = {
  targetId: string;
  /** The place among all rows of the list, those without a checkbox included. */
  rowIndex: number;
  /** The troops' kind, as "t1". */
  requiredUnitClass: string | null;
  requiredUnitType: string | null;
  /** Their tribe, as "tribe3". */
  requiredTribeClass: string | null;
  isActive: boolean;
  distance: number | null;
  lastLoot: number | null;
  averageRaidLoot: number | null;
  lootParseValid: boolean;
  /** The last loot is more than the row's troops can carry: they were perhaps reduced since. */
  lootExceedsCapacity: boolean;
  lootParseSource: 'lastRaidBounty';
  loot: number | null;
  rawFields: FarmTargetRowTexts;
  requiredTroops: number | null;
  statusFlag: RaidStatusFlag;
  icons: RaidStatusFlag[];
  hasLostAttack: boolean;
  hasWonWithLosses: boolean;
  isUnsafeLastRaid: boolean;
  unsafeLastRaidReason: UnsafeLastRaidReason | null;
};

export type FarmTargetRowTexts = {
  distance: string;
  lastRaidTime: string;
  lootCapacity: string | null;
  coordinates: { text: string; x: string | null; y: string | null } | null;
  troopsCell: { text: string; html: string; inputValue: string | null } | null;
};

/** How many troops a row sends; none where that is not known. */
export function troopsOf({ requiredTroops }: Pick<FarmTargetRowRecord, 'requiredTroops'>): number {
  return Math.max(0, Math.floor(requiredTroops ?? 0));
}

/** A row together with the list it was read from, by which it is found again. */
export type FarmListCandidate = FarmTargetRowRecord &
  FarmListIdentity & {
    listId: string;
    listIndex: number;
    listLabel: string;
    /** In its list, targets won with losses may be raided again. */
    yellowAllowed: boolean;
    /** Null for a row that does not tell it. */
    place: MapPlace | null;
    /** The village whose troops the list sends, if that can be told. */
    homeVillageId: string | null;
  };
