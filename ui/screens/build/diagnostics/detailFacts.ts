import type { TextKey } from '../../../i18n/dictionaries.ts';
import { translate } from '../../../i18n/translate.ts';
import { type BuildOpsCapacityDescriptor, findCapacityReasonText } from '../../../parts/build/capacity.ts';
import { formatDurationHms, parseTime } from '../../../parts/build/formats.ts';
import type { BuildOpsQueueRowDescriptor } from '../../../parts/build/queueRows.ts';
import type { BuildOpsVillageDetailDescriptor } from '../../../parts/build/villageDetail.ts';
import { formatTimeOfDay } from '../../../parts/format.ts';
import { buildOpsTaskSummaryText } from './overview.ts';
import { formatBuildOpsTimestamp } from './snapshotLines.ts';

export type OpsTone = 'success' | 'warning' | 'muted';

export type OpsFact = readonly [label: TextKey, value: string, tone?: OpsTone];

/** Only a proven wait is a warning: with an unclear verdict the bot may still try. */
export const BUILD_OPS_CAPACITY_STATE_TONE = {
  available: 'success',
  blocked: 'warning',
  ambiguous: 'muted',
  unknown: 'muted',
} as const;

export function getPrimaryFacts({
  buildEnabled,
  durableWorkState,
  snapshotComplete,
  plusCapability,
}: BuildOpsVillageDetailDescriptor): OpsFact[] {
  const snapshot = snapshotComplete === null ? 'unavailable' : snapshotComplete ? 'complete' : 'incomplete';
  const facts: OpsFact[] = [
    [
      'nav.build',
      translate(`build.ops.village.${buildEnabled ? 'enabled' : 'disabled'}`),
      buildEnabled ? 'success' : 'muted',
    ],
    ['build.ops.durable.label', translate(`build.ops.durable.${durableWorkState}`)],
    ['build.ops.snapshot.label', translate(`build.ops.snapshot.${snapshot}`)],
    [
      'build.ops.plus.label',
      translate(`build.ops.plus.${plusCapability === 'available' ? 'available' : 'notConfirmed'}`),
    ],
  ];
  return buildEnabled
    ? facts
    : [...facts, ['build.ops.attention.badge', translate('build.ops.detail.villageDisabled')]];
}

export function getNextTaskFacts({ nextTask, capacity }: BuildOpsVillageDetailDescriptor): OpsFact[] {
  if (!nextTask) return [['build.ops.task.title', translate('build.ops.task.none')]];
  const { action, lifecycle, hasUnresolvedAttempt } = nextTask;
  const facts: OpsFact[] = [
    [`build.ops.action.${action.type}`, buildOpsTaskSummaryText(action)],
    ['build.ops.task.statusLabel', `${lifecycle.status} · ${translate('build.ops.task.approvalImported')}`],
    [
      'build.ops.capacity.canAttemptLabel',
      describeNextAttempt(capacity),
      BUILD_OPS_CAPACITY_STATE_TONE[capacity.state],
    ],
  ];
  return hasUnresolvedAttempt
    ? [...facts, ['build.ops.attention.badge', translate('build.ops.task.unresolvedAttempt'), 'warning']]
    : facts;
}

export function getCapacityFacts(capacity: BuildOpsCapacityDescriptor): OpsFact[] {
  const { state, canAttemptNow, nextUsefulBuildCheckAt: checkAt } = capacity;
  const unexplained = translate(capacity.observed ? 'build.ops.reason.unknown' : 'build.ops.reason.notObserved');
  const canAttempt = canAttemptNow === null ? 'notProven' : canAttemptNow ? 'yes' : 'no';
  const deadline: OpsFact[] = checkAt ? [['build.ops.capacity.deadlineLabel', checkAt]] : [];
  return [
    ['build.ops.capacity.stateLabel', translate(`build.ops.capacity.${state}`), BUILD_OPS_CAPACITY_STATE_TONE[state]],
    ['build.ops.capacity.reasonLabel', findCapacityReasonText(capacity.reasonCode) ?? unexplained],
    ['build.ops.capacity.canAttemptLabel', translate(`build.ops.canAttempt.${canAttempt}`)],
    ['build.ops.capacity.queueCountLabel', String(capacity.queueCount ?? '-')],
    [
      'build.ops.nextCheck.label',
      translate(`build.ops.nextCheck.${checkAt ? 'at' : 'normalInterval'}`, { time: formatBuildOpsTime(checkAt) }),
    ],
    ...deadline,
    ['build.ops.capacity.observedAtLabel', formatBuildOpsTimestamp(capacity.observedAt)],
  ];
}

/** The times are those that were read: they don't count down. */
export function getQueueCells(row: BuildOpsQueueRowDescriptor): OpsFact[] {
  const { remainingSeconds: seconds, finishesAt, blocksNextAttempt: blocks } = row;
  const noTimer = translate('build.ops.queue.timerUnavailable');
  return [
    ['build.ops.queue.columnPosition', String(row.queuePosition ?? '-')],
    ['build.ops.queue.columnBuilding', row.buildingName ?? translate('common.unknownValue')],
    ['build.ops.queue.columnTarget', String(row.targetLevel ?? '-')],
    [
      'build.ops.queue.columnRemaining',
      seconds === null ? noTimer : translate('build.ops.queue.remaining', { time: formatDurationHms(seconds) }),
    ],
    ['build.ops.queue.columnFinishes', finishesAt ? formatBuildOpsTime(finishesAt) : noTimer],
    ['build.ops.queue.columnSlot', String(row.slotId ?? translate('build.ops.queue.slotUnknown'))],
    ['build.ops.queue.columnReconciliation', translate(`build.ops.queue.${row.matched ? 'matched' : 'unmatched'}`)],
    [
      'build.ops.queue.columnBlocks',
      translate(`build.ops.queue.blocks${blocks === null ? 'Unknown' : blocks ? 'Yes' : 'No'}`),
    ],
  ];
}

export function formatBuildOpsTime(time: string | null): string {
  const atMs = parseTime(time);
  return atMs === null ? '-' : formatTimeOfDay(atMs);
}

function describeNextAttempt({ state, nextUsefulBuildCheckAt: checkAt }: BuildOpsCapacityDescriptor): string {
  const statements = {
    available: 'available',
    blocked: checkAt ? 'blockedUntil' : 'blockedNoTimer',
    ambiguous: 'queueOccupied',
    unknown: 'unknown',
  } as const;
  return translate(`build.ops.attempt.${statements[state]}`, { time: formatBuildOpsTime(checkAt) });
}
