import type { BuildStatus } from '../../../../src/control/build/buildStatusTypes.ts';
import type { ConcreteBuildAction } from '../../../../src/game/catalog/concreteBuildAction.ts';
import { translate } from '../../../i18n/translate.ts';
import type { BuildOpsQueueStateDescriptor } from '../../../parts/build/queueRows.ts';
import {
  type BuildOpsVillageDetailDescriptor,
  getBuildOpsVillageDetailDescriptor,
  type ListedVillage,
} from '../../../parts/build/villageDetail.ts';
import { switchWord } from '../../../parts/moduleSwitch.ts';
import { formatBuildOpsTimestamp } from './snapshotLines.ts';

export type BuildOpsVillageOverviewRow = BuildOpsVillageDetailDescriptor & { attentionTexts: readonly string[] };

const QUEUE_STATE_KEYS = {
  entries: 'build.ops.queue.stateEntries',
  'confirmed-empty': 'build.ops.queue.stateConfirmedEmpty',
  incomplete: 'build.ops.queue.stateIncomplete',
  'not-observed': 'build.ops.queue.stateNotObserved',
} as const;

export function getBuildOpsVillageOverviewRows(
  build: BuildStatus,
  villages: readonly ListedVillage[],
): BuildOpsVillageOverviewRow[] {
  return villages.flatMap(({ id }) => {
    const detail = getBuildOpsVillageDetailDescriptor(build, villages, id);
    return detail ? { ...detail, attentionTexts: collectAttentionTexts(build, detail) } : [];
  });
}

export function getBuildOpsHeaderLines(build: BuildStatus, rows: readonly BuildOpsVillageOverviewRow[]): string[] {
  const count = (holds: (row: BuildOpsVillageOverviewRow) => boolean) => ({ count: rows.filter(holds).length });
  return [
    `${translate('nav.build')}: ${switchWord(build.enabled)}`,
    translate('build.ops.header.villages', { count: rows.length }),
    translate(
      'build.ops.header.enabledVillages',
      count((row) => row.buildEnabled),
    ),
    translate(
      'build.ops.header.pendingWork',
      count((row) => row.durableWorkState === 'pending'),
    ),
    translate(
      'build.ops.header.attention',
      count((row) => row.attentionTexts.length > 0),
    ),
    translate('build.ops.header.lastSnapshot', { value: formatBuildOpsTimestamp(build.lastSnapshotAt) }),
    translate('build.ops.header.nextCheckUnavailable'),
  ];
}

export function buildOpsQueueStateText({ state, count }: BuildOpsQueueStateDescriptor): string {
  return translate(QUEUE_STATE_KEYS[state], { count: count ?? '' });
}

export function buildOpsTaskSummaryText(action: ConcreteBuildAction): string {
  const slotIds = 'affectedSlotIds' in action ? action.affectedSlotIds : [action.slotId];
  return [
    translate(`build.ops.action.${action.type}`),
    translate('build.ops.task.targetLevel', { value: action.targetLevel }),
    ...(slotIds.length > 0 ? [translate('build.ops.task.slots', { value: slotIds.join(', ') })] : []),
  ].join(' · ');
}

/** What nobody has read raises nothing. */
function collectAttentionTexts(build: BuildStatus, detail: BuildOpsVillageDetailDescriptor): string[] {
  const { id, capacity } = detail;
  const reconciled = build.reconciledStateByVillageId[id];
  const checks = [
    ['durableStoreError', detail.durableWorkState === 'error'],
    ['snapshotIncomplete', detail.snapshotComplete === false],
    ['queueObservationIncomplete', build.actualQueueByVillageId[id]?.complete === false],
    ['reconciliationIncomplete', reconciled?.complete === false],
    ['unmatchedQueueEntries', Boolean(reconciled?.unmatchedQueueEntries.length)],
    ['unresolvedAttempt', detail.nextTask?.hasUnresolvedAttempt === true],
    ['capacityUnknown', capacity.observed && capacity.state === 'unknown'],
  ] as const;
  return checks.flatMap(([reason, holds]) => (holds ? translate(`build.ops.attention.${reason}`) : []));
}
