/*
 * Gathers the page work of a visit into one object: pressing, changing the view, and reading
 * buildings and stock. All of it uses the one navigation passed in, and callers need no knowledge
 * of the modules behind it.
 */
import type { GamePage } from '../../../utils/gamePage.ts';
import { type BuildExactExecutor, createBuildExactExecutor } from '../executor/buildExactExecutor.ts';
import type { ExecutorNavigation } from '../executor/executorInput.ts';
import { getVillageBuildingSnapshot, type SnapshotVillageConfig } from '../reading/buildingSnapshotReader.ts';
import { getEconomySnapshot } from '../reading/stockReader.ts';
import type { BuildingSnapshot, VillageView } from '../village/buildingSnapshot.ts';
import type { EconomySnapshot } from '../village/stock.ts';

/** Everything a visit does on the game's page. */
export type BuildPageSide = BuildExactExecutor &
  Pick<ExecutorNavigation, 'navigateToVillageView'> & {
    getVillageBuildingSnapshot(
      page: GamePage,
      options: SnapshotViews & { villageConfig: SnapshotVillageConfig },
    ): Promise<BuildingSnapshot>;
    getEconomySnapshot(page: GamePage): Promise<EconomySnapshot>;
  };

/** The one view to read, or the view to end on after reading both. */
export type SnapshotViews = { onlyView?: VillageView; finalView?: VillageView };

/**
 * The permission check goes to the executor alone. Reading and changing the view do not ask it
 * here.
 */
export function createBuildPageSide(
  navigation: ExecutorNavigation,
  isStillAllowed: (villageId: string) => boolean,
): BuildPageSide {
  // The function is taken off its object and later called without it, so it must not depend on
  // `this`.
  const { navigateToVillageView } = navigation;
  return {
    ...createBuildExactExecutor(navigation, isStillAllowed),
    navigateToVillageView,
    getEconomySnapshot,
    // The navigation is put in after the caller's options and so wins over them. It is the
    // function captured above: replacing the method on the returned object does not change how
    // snapshots navigate.
    getVillageBuildingSnapshot: (page, options) =>
      getVillageBuildingSnapshot(page, { ...options, navigateToVillageView }),
  };
}
