/*
 * Gathers what is known of the selected village into one model. The overview picks the row and
 * supplies its columns; the live status adds the stock and its analysis, and the build status adds
 * the queue, troops and movements. These sources are read separately, so one can be missing while
 * the others are filled.
 */
import type { StoredBuildingSnapshot } from '../../../../src/modules/economy/store/storedBuildingSnapshot.ts';
import { getLiveVillageSnapshot, type LiveVillage } from '../../../parts/liveVillage.ts';
import { type ConstructionQueue, readConstructionQueue } from './construction.ts';
import { getVillagesOverviewModel, type VillagesOverviewRow } from './overviewModel.ts';
import type { VillagesSources } from './sources.ts';
import { type ResourceAnalysis, resourceAnalysis } from './stores.ts';

export type VillageDetailModel = VillagesOverviewRow & {
  /** Null until its stock was read. */
  live: LiveVillage | null;
  /**
   * Present even when live is null, so readers must expect null values inside it.
   */
  analysis: ResourceAnalysis;
  constructionQueue: ConstructionQueue;
  troopsAtHome: StoredBuildingSnapshot['troopsAtHome'];
  movements: StoredBuildingSnapshot['movements'];
};

/** Null while no village of the account is selected. */
export function getVillageDetailModel(sources: VillagesSources, nowMs: number): VillageDetailModel | null {
  // The selection is taken from the overview rows, so an id that has no row there gives null.
  const row = getVillagesOverviewModel(sources, nowMs).rows.find(({ selected }) => selected);
  if (!row) return null;
  const { villageId } = row;
  const live = getLiveVillageSnapshot(sources.liveStatus, villageId);
  const reading = sources.build?.snapshotsByVillageId[villageId];
  return {
    ...row,
    live,
    analysis: resourceAnalysis(live),
    constructionQueue: readConstructionQueue(sources.build, villageId, nowMs),
    troopsAtHome: reading?.troopsAtHome ?? null,
    movements: reading?.movements ?? null,
  };
}
