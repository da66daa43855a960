import type { LiveStatus } from '../../../../src/control/status/liveStatus.ts';
import type { StatusSnapshot } from '../../../../src/control/status/statusSnapshot.ts';
import type {
  AttackGroupsSnapshot,
  VillageAttackGroup,
} from '../../../../src/modules/attackDetection/attacks/attackGroups.ts';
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

/** The sections that this screen reads beside the ones of every status. */
export type VillagesStatus = StatusSnapshot & { build?: BuildReadings };

/** What the build module read of each village, by its id. */
export type BuildReadings = {
  actualQueueByVillageId?: Readonly<Record<string, BuildQueue>>;
  snapshotsByVillageId?: Readonly<Record<string, BuildingReading>>;
};

export type BuildQueue = { complete: boolean; entries: readonly BuildQueueEntry[] };

export type BuildQueueEntry = {
  queuePosition: number | null;
  buildingName: string | null;
  targetLevel: number | null;
  remainingSeconds: number | null;
};

export type BuildingReading = {
  snapshotAt: string | null;
  partsObservedAt: { travianBuildQueue: string | null };
  partsSource: { travianBuildQueue: string | null } | null;
  troopsAtHome: TroopsAtHome | null;
  movements: TroopMovements | null;
};

/** Whether the page listed something, said that there is nothing, or had no such list. */
export type ListState = 'rows' | 'none' | 'absent';

export type TroopsAtHome = { state: ListState; units: readonly TroopUnit[]; troopTotal: number | null };

export type TroopUnit = {
  unitId: string | null;
  name: string | null;
  count: number | null;
  kind: 'troop' | 'animal' | 'hero' | 'unknown';
};

export type TroopMovements = { state: ListState; rows: readonly TroopMovement[]; observedAt: string | null };

export type TroopMovement = {
  section: 'incoming' | 'outgoing' | 'unknown';
  type: string | null;
  kind: 'reinforcement' | 'attack' | null;
  count: number | null;
  seconds: number | null;
  /** The page does not say which way it goes. */
  assumed: boolean;
};

export type AttackGroups = Pick<AttackGroupsSnapshot, 'scanMeta'> & {
  villages: readonly Pick<VillageAttackGroup, 'villageId' | 'attackCount' | 'reportedIncomingCount'>[];
};
