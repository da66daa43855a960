/*
 * Turns judgements already made on a village's build tasks into a record of what each deciding
 * task was waiting for, stamped with the capture time of the observation. The strict and the
 * flexible queue order each have an entry point, and both hand their revalidations to one
 * classifier that sorts them into ready, resource, storage, construction or other. No task is
 * judged again here: verdicts, prices and reasons come from the revalidation, while stock,
 * capacity and production come from the economy argument that both paths share.
 */
import type { BuildingCosts } from '../../../game/catalog/buildingLevelData.ts';
import { estimateResourceReadyEta, type ResourceReadyEta } from '../../resourcePlanning/resourceReadyEta.ts';
import { isStorageShortage } from '../planning/buildPlan.ts';
import type { BotBuildTask } from '../tasks/botBuildTask.ts';
import type { BuildQueueOrderMode } from '../tasks/queueOrderMode.ts';
import type { EconomySnapshot, ProductionPerHour } from '../village/stock.ts';
import { collectRevalidationBlockedSlotIds, isQueuedNextLevelShortOfResources } from './buildStrictLookAhead.ts';
import {
  describeRevalidationSkip,
  isResourceShortfallRevalidation,
  type RevalidationResult,
  readFirstReason,
} from './revalidation/revalidationResult.ts';
import type { StrictLookAheadEvaluation } from './strictOrder.ts';
import type { BuildTaskWalkEntry } from './taskWalk.ts';
import type { FreshBuildObservation } from './villageRead.ts';

/** What the tasks that decide a village's next visit were waiting for, before any press of this one. */
export type ResourceTiming = {
  orderMode: BuildQueueOrderMode;
  /** False when a task could not be judged on this read. */
  complete: boolean;
  deciders: readonly TimingDecider[];
  observedAt: string;
};

export type TimingDecider = { taskId: string } & (
  | { kind: 'ready'; cost: BuildingCosts }
  | { kind: 'resource'; etaState: ResourceReadyEta['state']; readyAt: string | null; cost: BuildingCosts | null }
  /** With the storages as they are now. */
  | ({ kind: 'storage'; code: string } & EconomySnapshot['maxCapacity'])
  | { kind: 'construction' | 'other'; code: string | null }
);

type Economy = { production: ProductionPerHour | null; observation: FreshBuildObservation };

export function describeStrictResourceTiming({
  head,
  headRevalidation,
  lookAhead,
  ...economy
}: Economy & {
  head: BotBuildTask;
  headRevalidation: RevalidationResult;
  lookAhead: StrictLookAheadEvaluation | null;
}): ResourceTiming {
  // A strict timing holds one or two deciders: the head comes first, and a second is added only
  // when the look-ahead names a next task.
  const deciders = [describeDecider(head, headRevalidation, economy)];
  if (lookAhead?.next) {
    const { next, revalidation, mayBecomeDoable, reason } = lookAhead;
    // Without a revalidation there is no evidence to classify, so a next task that may become
    // doable is recorded under the look-ahead's own reason. One that may not is left out.
    if (revalidation) deciders.push(describeDecider(next, revalidation, economy));
    else if (mayBecomeDoable) deciders.push({ taskId: next.id, kind: 'other', code: reason });
  }
  return { orderMode: 'strict', complete: true, deciders, observedAt: economy.observation.capturedAt };
}

export function describeFlexibleResourceTiming({
  walkEntries,
  ...economy
}: Economy & { walkEntries: readonly BuildTaskWalkEntry[] }): ResourceTiming {
  // Entries without a revalidation and satisfied ones add no decider, so the list can be empty
  // even when the timing is complete.
  return {
    orderMode: 'flexible',
    complete: !walkEntries.some(({ state }) => state === 'awaiting-read' || state === 'view-not-read'),
    deciders: walkEntries.flatMap(({ task, revalidation, satisfied }) =>
      revalidation && !satisfied ? describeDecider(task, revalidation, economy) : [],
    ),
    observedAt: economy.observation.capturedAt,
  };
}

function describeDecider(
  { id: taskId }: BotBuildTask,
  revalidation: RevalidationResult,
  { production, observation }: Economy,
): TimingDecider {
  if (revalidation.decision === 'safe-candidate') {
    return { taskId, kind: 'ready', cost: revalidation.evidence.nextAttempt.cost };
  }
  const reason = readFirstReason(revalidation);
  // This test must precede the construction test below: a busy slot whose next level lacks
  // resources also carries a pending construction, and would lose its ready time there.
  if (isResourceShortfallRevalidation(revalidation) || isQueuedNextLevelShortOfResources(reason)) {
    // A plain shortfall has its price in `cost`, a busy slot in `queuedNextLevelCost`. With
    // neither, the estimate gets null.
    const cost = revalidation.evidence.cost ?? revalidation.evidence.queuedNextLevelCost ?? null;
    const { state, readyAt } = estimateResourceReadyEta({
      cost,
      stock: observation.resources,
      productionPerHour: production,
      capacity: observation.storageCapacity,
      observedAt: observation.capturedAt,
    });
    return { taskId, kind: 'resource', etaState: state, readyAt, cost };
  }
  const code = describeRevalidationSkip(revalidation);
  if (isStorageShortage({ code })) return { taskId, kind: 'storage', code, ...observation.storageCapacity };
  return { taskId, kind: collectRevalidationBlockedSlotIds(revalidation).length > 0 ? 'construction' : 'other', code };
}
