import type { ByVillage } from '../../../../src/control/build/buildStatusTypes.ts';
import type { LiveStatus } from '../../../../src/control/status/liveStatus.ts';
import type { StatusSnapshot } from '../../../../src/control/status/statusSnapshot.ts';
import type {
  AttackGroupsSnapshot,
  VillageAttackGroup,
} from '../../../../src/modules/attackDetection/attacks/attackGroups.ts';
import type { StoredBuildingSnapshot } from '../../../../src/modules/economy/store/storedBuildingSnapshot.ts';
import type {
  ActualBuildQueue,
  ActualBuildQueueEntry,
} from '../../../../src/modules/economy/village/actualBuildQueue.ts';
import type {
  TroopMovementRow,
  TroopMovementsRead,
  TroopsAtHomeRead,
  UnitAtHome,
} from '../../../../src/modules/economy/village/troopReads.ts';
import type { AccountOverviewSnapshot } from '../../../../src/modules/villageStatistics/accountOverview.ts';

/** Everything that is known of the villages; null where nothing was read or the module has no section yet. */
export type VillagesSources = {
  villages: StatusSnapshot['villages'];
  liveStatus: LiveStatus | null;
  overview: AccountOverviewSnapshot | null;
  build: BuildReadings | null;
  attackGroups: AttackGroups | null;
  selectedVillageId: string | null;
};

/** What this screen reads of the build section, by the village's id. */
export type BuildReadings = {
  actualQueueByVillageId?: ByVillage<BuildQueue>;
  snapshotsByVillageId?: ByVillage<BuildingReading>;
};

export type BuildQueue = Pick<ActualBuildQueue, 'complete'> & { entries: readonly BuildQueueEntry[] };

export type BuildQueueEntry = Pick<
  ActualBuildQueueEntry,
  'queuePosition' | 'buildingName' | 'targetLevel' | 'remainingSeconds'
>;

export type BuildingReading = {
  snapshotAt: StoredBuildingSnapshot['snapshotAt'] | null;
  partsObservedAt: Pick<StoredBuildingSnapshot['partsObservedAt'], 'travianBuildQueue'>;
  partsSource: Pick<StoredBuildingSnapshot['partsSource'], 'travianBuildQueue'> | null;
  troopsAtHome: TroopsAtHome | null;
  movements: TroopMovements | null;
};

export type TroopsAtHome = Omit<TroopsAtHomeRead, 'units'> & { units: readonly TroopUnit[] };

export type TroopUnit = Omit<UnitAtHome, 'tribe'>;

export type TroopMovements = TroopMovementsRead & { observedAt: string | null };

export type TroopMovement = TroopMovementRow;

export type AttackGroups = Pick<AttackGroupsSnapshot, 'scanMeta'> & {
  villages: readonly Pick<VillageAttackGroup, 'villageId' | 'attackCount' | 'reportedIncomingCount'>[];
};
