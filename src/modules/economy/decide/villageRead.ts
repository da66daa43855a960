import type { BotBuildTask } from '../tasks/botBuildTask.ts';
import type { BuildQueueCorrelation } from '../tasks/buildQueueCorrelation.ts';
import type { BuildScope } from '../tasks/taskEnvelope.ts';
import { type ActualBuildQueue, createActualTravianBuildQueue } from '../village/actualBuildQueue.ts';
import { type BuildCapacityObservation, createBuildCapacityObservation } from '../village/buildCapacity.ts';
import type { BuildingSnapshot, VillageView } from '../village/buildingSnapshot.ts';
import { reconcileBuildState } from '../village/buildStateReconciliation.ts';
import type { BuildExecutionVillageContext } from '../village/buildVillageContext.ts';
import type { ReconciledBuildState } from '../village/reconciledBuildState.ts';
import type { EconomySnapshot, VillageStock } from '../village/stock.ts';
import { coversViews, resolveActionViews } from './observationViews.ts';

/** What the game showed of a village a moment ago: all that a decision about its tasks may rest on. */
export type FreshBuildObservation = Pick<
  BuildingSnapshot,
  'resourceFields' | 'mainBuildingSlots' | 'travianBuildQueue' | 'constructionQueueLimit'
> & {
  capturedAt: string;
  identity: { villageId: string | null; serverHost: string };
  /** Null when it is not known, which is never the same as too little. */
  resources: VillageStock | null;
  observedViews: readonly VillageView[];
  storageCapacity: EconomySnapshot['maxCapacity'];
  /** The other view was needed as well, and could not be read. */
  unreadViewFailure?: { view: VillageView; reason: string };
};

export type FreshnessPolicy = { maxAgeMs: number };

/** An observation with the game's queue bound to its slots. */
export type ReconciledRead = {
  scope: BuildScope;
  observation: FreshBuildObservation;
  knownCorrelations: readonly BuildQueueCorrelation[];
  reconciled: ReconciledBuildState;
  actualQueue: ActualBuildQueue;
};

/** One read, reconciled once, on which any number of tasks are judged alike. */
export type VillageRead = ReconciledRead &
  BuildExecutionVillageContext & {
    /** Taken after the observation. */
    evaluatedAt: string;
    freshnessPolicy: FreshnessPolicy;
    netCrop: number | null;
  };

export type CapacityQuestion = {
  observedAt: string;
  settlingMarginMs: number;
  blockedSlotIds?: readonly number[];
  unattributedQueueWait?: boolean;
};

export function reconcileObservation(
  scope: BuildScope,
  observation: FreshBuildObservation,
  knownCorrelations: readonly BuildQueueCorrelation[],
): ReconciledRead {
  const { resourceFields, mainBuildingSlots, travianBuildQueue, capturedAt } = observation;
  const reconciled = reconcileBuildState({
    resourceFields,
    mainBuildingSlots,
    travianBuildQueue,
    correlatedQueueEntries: knownCorrelations,
  });
  const actualQueue = createActualTravianBuildQueue({
    villageId: scope.villageId,
    travianBuildQueue,
    reconciledState: reconciled,
    observedAt: capturedAt,
  });
  return { scope, observation, knownCorrelations, reconciled, actualQueue };
}

/** The queue with no entry bound to a slot, for comparing it before and after a press. */
export function buildRawActualQueue(villageId: string, observation: FreshBuildObservation): ActualBuildQueue {
  const { travianBuildQueue, capturedAt } = observation;
  return createActualTravianBuildQueue({ villageId, travianBuildQueue, observedAt: capturedAt });
}

export function observeBuildCapacity(
  { scope, observation, actualQueue }: ReconciledRead,
  question: CapacityQuestion,
): BuildCapacityObservation {
  return createBuildCapacityObservation({
    ...scope,
    ...question,
    actualQueue,
    constructionQueueLimit: observation.constructionQueueLimit,
    // An entry that the failed read might have matched is no reason to stay away until a construction ends.
    unattributedQueueWait: question.unattributedQueueWait && !observation.unreadViewFailure,
  });
}

export function isProvenFullQueue({ constructionQueueLimit, actualQueue }: BuildCapacityObservation): boolean {
  const { limit } = constructionQueueLimit;
  return limit !== null && actualQueue.count !== null && actualQueue.count >= limit;
}

export function isTaskOnObservedViews(task: BotBuildTask, { observation }: ReconciledRead): boolean {
  return coversViews(observation.observedViews, resolveActionViews(task.action));
}
