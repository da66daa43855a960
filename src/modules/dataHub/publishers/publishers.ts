/*
 * Binds every publisher to one hub access and wraps it in quietly, so that a module gets functions
 * that take nothing but its read.
 */
import { quietly } from '../../../utils/quietly.ts';
import type { HubAccess } from '../selectedWorld.ts';
import { publishFarmListTargets, publishLiveStatusObservation } from './account.ts';
import { publishAttackScan } from './attackScan.ts';
import { publishBuildProduction, publishBuildSnapshot, publishPassiveVillage } from './building.ts';
import { publishStatisticsOverview } from './statistics.ts';
import { publishMarketplace, publishTrainingPage } from './villagePages.ts';

/**
 * Taken from the factory itself, so a publisher added to the returned object is part of the type
 * at once.
 */
export type DataHubPublishers = ReturnType<typeof createDataHubPublishers>;

/** The hub's only writers. A module calls its own right after a read; none answers anything, and none throws. */
export function createDataHubPublishers(access: HubAccess) {
  // The wrapper encloses the whole publisher: an error anywhere inside ends the work on that read
  // and does not reach the module that called.
  const safely = <Read>(publish: (access: HubAccess, read: Read) => void) =>
    quietly((read: Read) => publish(access, read));

  return {
    publishPassiveVillage: safely(publishPassiveVillage),
    publishLiveStatusObservation: safely(publishLiveStatusObservation),
    publishFarmListTargets: safely(publishFarmListTargets),
    publishBuildSnapshot: safely(publishBuildSnapshot),
    publishBuildProduction: safely(publishBuildProduction),
    publishTrainingPage: safely(publishTrainingPage),
    publishMarketplace: safely(publishMarketplace),
    publishStatisticsOverview: safely(publishStatisticsOverview),
    publishAttackScan: safely(publishAttackScan),
  };
}
