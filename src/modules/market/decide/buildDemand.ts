import { asRecord, type JsonRecord } from '../../../utils/readers.ts';
import { RESOURCE_INSUFFICIENT_REASON_CODE } from '../../economy/decide/marketDeliveryWait.ts';
import type { BotBuildTask } from '../../economy/tasks/botBuildTask.ts';
import { isBotBuildTaskActive } from '../../economy/tasks/botBuildTaskBuckets.ts';
import type { QueueStep } from '../../economy/tasks/queuePresentationTypes.ts';
import { priceOfOneUnit } from '../../economy/tasks/queueSteps.ts';
import type { ResourceSet } from '../resourceSet.ts';

export type MarketBuildDemand = {
  /** Whether anybody works through the queue. */
  isBuildOn: boolean;
  hasActiveTask: boolean;
  headTaskId: string | null;
  /** By short resource, `required` and `available`, as the waiting task has stored them. */
  blockedShortfall: JsonRecord | null;
  nextTaskCost: ResourceSet | null;
};

/** What the market reads of building's status. */
export type BuildQueues = {
  enabled: boolean;
  botTaskQueue: { tasksByVillageId: ByVillage<readonly BotBuildTask[]>; errorsByVillageId: ByVillage<unknown> };
  queuePresentationByVillageId: ByVillage<{ groups: readonly { taskId: string; steps: readonly PricedStep[] }[] }>;
};

type ByVillage<Value> = Readonly<Record<string, Value>>;
type PricedStep = Pick<QueueStep, 'isActive' | 'toLevel' | 'unitCost' | 'cost'>;

/** Null when the village's queue is unknown, which is not the same as empty. */
export function projectMarketBuildDemand(build: BuildQueues | null, villageId: string): MarketBuildDemand | null {
  if (!build || build.botTaskQueue.errorsByVillageId[villageId]) return null;
  const isBuildOn = build.enabled;
  const head = build.botTaskQueue.tasksByVillageId[villageId]?.find(isBotBuildTaskActive);
  if (!head) return { isBuildOn, hasActiveTask: false, headTaskId: null, blockedShortfall: null, nextTaskCost: null };

  const { status, reason } = head.lifecycle;
  const isWaiting = status === 'blocked' || status === 'waiting';
  const isShort = isWaiting && reason?.code === RESOURCE_INSUFFICIENT_REASON_CODE;
  const group = build.queuePresentationByVillageId[villageId]?.groups.find(({ taskId }) => taskId === head.id);
  const step = group?.steps.find(({ isActive }) => isActive);
  return {
    isBuildOn,
    hasActiveTask: true,
    headTaskId: head.id,
    blockedShortfall: isShort ? structuredClone(asRecord(reason.details.shortfall)) : null,
    nextTaskCost: step ? priceOfOneUnit(step) : null,
  };
}
