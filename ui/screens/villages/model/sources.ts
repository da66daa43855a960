/*
 * Names the readings from which the models of the villages screen are built, gathered in one
 * object so that a model needs no other access to the program. The sources are independent of each
 * other: one can be null while the others are filled.
 */
import type { BuildStatus } from '../../../../src/control/build/buildStatusTypes.ts';
import type { LiveStatus } from '../../../../src/control/status/liveStatus.ts';
import type { StatusSnapshot } from '../../../../src/control/status/statusSnapshot.ts';
import type { AttackGroupsSnapshot } from '../../../../src/modules/attackDetection/attacks/attackGroups.ts';
import type { DataHubScreenSnapshot } from '../../../../src/modules/dataHub/screenSnapshot.ts';
import type { AccountOverviewSnapshot } from '../../../../src/modules/villageStatistics/accountOverview.ts';

/** Everything that is known of the villages; null where nothing was read. */
export type VillagesSources = {
  villages: StatusSnapshot['villages'];
  /**
   * Null leaves every village unobserved in the resources table, but its row remains.
   */
  liveStatus: LiveStatus | null;
  overview: AccountOverviewSnapshot | null;
  hub: DataHubScreenSnapshot | null;
  build: BuildStatus | null;
  attackGroups: AttackGroupsSnapshot | null;
  selectedVillageId: string | null;
};
