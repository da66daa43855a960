import type { BuildStatus } from '../../../src/control/build/buildStatusTypes.ts';

/** The village of the Build and the Queue screen: the chosen one, also while nothing is known of it. */
export function resolveBuildPageVillageId(
  build: Pick<BuildStatus, 'lastUpdatedVillageId'> | null | undefined,
  selectedVillageId: string | null,
): string | null {
  return selectedVillageId || build?.lastUpdatedVillageId || null;
}
