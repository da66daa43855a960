/*
 * Tells the activity feed what building work does: an order that was queued, or a task that waits
 * or is blocked. Queued orders are recorded unconditionally, while task decisions pass through a
 * change check under a key for each task. That key is cleared once the task gets on, so a later
 * standstill can be told again.
 */
import { clearActivityChange, isActivityChange } from '../../../core/activityChange.ts';
import { recordActivity } from '../../../core/activityFeed.ts';
import { BUILD_ACTION_TYPE } from '../../../game/catalog/buildAction.ts';
import { INTERMEDIATE_LEVEL_COMPLETED_REASON_CODE } from '../decide/attemptSettlement.ts';
import { ATTEMPT_OBSERVED_PENDING_REASON_CODE } from '../decide/buildStrictLookAhead.ts';
import type { BotBuildTask } from '../tasks/botBuildTask.ts';
import type { NextBuildAttempt } from '../tasks/buildAttempt.ts';
import type { BuildScope } from '../tasks/taskEnvelope.ts';

export const INTERMEDIATE_LEVEL_SATISFIED_REASON_CODE = 'intermediate-level-satisfied-awaiting-next-level';

/** The waits that the owner hears of, in the owner's terms. */
const BUILD_WAIT_REASON_BY_CODE: Readonly<Record<string, string>> = {
  'resource-insufficient': 'resources',
  'storage-capacity-insufficient': 'resources',
  'warehouse-capacity-insufficient': 'resources',
  'granary-capacity-insufficient': 'resources',
  'market-delivery-in-transit': 'resources',
  'queue-full': 'queueBusy',
  'construction-queue-full': 'queueBusy',
  'construction-queue-capacity-unavailable': 'queueBusy',
  'pending-construction-at-slot': 'queueBusy',
  'waiting-for-troops': 'troops',
};

/** A task that waits for one of these is getting on. */
const BUILD_PROGRESS_WAIT_CODES = [
  ATTEMPT_OBSERVED_PENDING_REASON_CODE,
  INTERMEDIATE_LEVEL_COMPLETED_REASON_CODE,
  INTERMEDIATE_LEVEL_SATISFIED_REASON_CODE,
];

export function recordBuildQueuedActivity(villageId: string, attempt: NextBuildAttempt): void {
  recordActivity({
    module: 'build',
    kind: attempt.type === BUILD_ACTION_TYPE.CONSTRUCT_BUILDING ? 'constructQueued' : 'upgradeQueued',
    villageId,
    params: { building: attempt.buildingKey, level: attempt.attemptedTargetLevel, slot: attempt.slotId },
  });
}

/** A task that stands still for the same reason visit after visit is told once. */
export function publishBuildTaskDecisionActivity({ serverHost, villageId }: BuildScope, task: BotBuildTask): void {
  const { action, lifecycle } = task;
  const { status } = lifecycle;
  const code = lifecycle.reason?.code ?? '';
  const changeKey = `build:${serverHost}:${villageId}:${task.id}`;
  // Progress codes clear the key as well, though their status may be waiting: the task is between
  // two levels or its order is running, which is no standstill.
  if ((status !== 'waiting' && status !== 'blocked') || BUILD_PROGRESS_WAIT_CODES.includes(code)) {
    clearActivityChange(changeKey);
    return;
  }
  // A block is told as such whatever its code. A wait whose code is not in the table has no reason
  // and stays silent, without touching the key.
  const reason = status === 'blocked' ? status : BUILD_WAIT_REASON_BY_CODE[code];
  // The owner's word is compared and not the code: a change from queue-full to
  // construction-queue-full stays waiting:queueBusy and is no news, while one to
  // waiting-for-troops is.
  if (!reason || !isActivityChange(changeKey, `${status}:${reason}`)) return;

  // A group task covers several fields, so it has no single building key or slot to report and
  // names its group instead.
  const target =
    action.type === BUILD_ACTION_TYPE.UPGRADE_RESOURCE_GROUP_TO_LEVEL
      ? { building: action.group }
      : { building: action.buildingKey, slot: action.slotId };
  recordActivity({
    module: 'build',
    kind: status === 'blocked' ? 'taskBlocked' : 'taskWaiting',
    villageId,
    params: { reason, code, ...target, level: action.targetLevel },
  });
}
