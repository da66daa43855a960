/*
 * Builds the table that compares the queues of all listed villages, with a message about how
 * complete it is. Each village is first sorted by what is known of its tasks: unreadable, unknown,
 * empty or with work. Rows are made for the unreadable ones and those with work, joining task
 * counts, the task at the head, the in-game queue and the order mode. The message is worked out
 * separately from the rows, so both a row list and a warning can come back together.
 */
import type { BuildStatus } from '../../../../src/control/build/buildStatusTypes.ts';
import type { BotBuildTaskCounts } from '../../../../src/modules/economy/tasks/botBuildTaskBuckets.ts';
import { translate } from '../../../i18n/translate.ts';
import { formatDirectAge, formatDirectClock } from '../../../parts/build/formats.ts';
import { getBuildOpsTravianQueueDescriptor } from '../../../parts/build/travianQueue.ts';
import { getBuildOpsVillageDetailDescriptor, type ListedVillage } from '../../../parts/build/villageDetail.ts';
import { NOT_AVAILABLE } from '../../../parts/format.ts';
import { resolveGroupLabel } from './cards.ts';
import { getQueueOrderModeDescriptor } from './orderMode.ts';
import { getStepBadge, getTaskBadge } from './statuses.ts';

export type OverviewRow = {
  villageId: string;
  name: string;
  selected: boolean;
  countsText: string;
  headText: string;
  travianQueueText: string;
  orderModeText: string;
};

/** The villages that have work, and those whose tasks can't be read: that never counts as none. */
export function getQueueVillageOverviewRows(
  build: BuildStatus,
  villages: readonly ListedVillage[],
  { selectedVillageId, nowMs }: { selectedVillageId: string | null; nowMs: number },
): { rows: OverviewRow[]; message: string | null } {
  const { countsByVillageId, errorsByVillageId } = build.botTaskQueue;
  const rows = villages.flatMap((village) => {
    const { id, name } = village;
    // Null stands for tasks that can't be read and undefined for counts that aren't there. The
    // next check drops the undefined ones but keeps the null ones, so the two must not be merged.
    const counts = errorsByVillageId[id] ? null : countsByVillageId[id];
    if (counts === undefined || (counts && counts.activeCount + counts.heldCount + counts.invalidCount === 0))
      return [];
    return {
      villageId: id,
      name: name || id,
      selected: id === selectedVillageId,
      countsText: counts ? getQueueOverviewCountsText(counts) : NOT_AVAILABLE,
      headText: counts ? getQueueOverviewHeadText(build, id) : NOT_AVAILABLE,
      travianQueueText: getQueueOverviewTravianQueueText(build, village, nowMs),
      orderModeText: getQueueOrderModeDescriptor(build, id).stateLabel,
    };
  });
  // Villages with an error are left out of both numbers, since their own rows already show it.
  // Three readable villages with counts for two give the partial message.
  const sound = villages.filter(({ id }) => !errorsByVillageId[id]);
  const knownCount = sound.filter(({ id }) => countsByVillageId[id]).length;
  // Zero has to be tested first: with no readable village at all, 0 < 0 is false and the result
  // would wrongly pass for an empty queue.
  if (knownCount === 0) return { rows, message: translate('queue.overview.unavailable') };
  if (knownCount < sound.length) return { rows, message: translate('queue.overview.partial') };
  return { rows, message: rows.length === 0 ? translate('queue.overview.empty') : null };
}

function getQueueOverviewCountsText({ activeCount, heldCount, blocked, invalidCount }: BotBuildTaskCounts): string {
  const counts = `${activeCount} / ${heldCount} / ${blocked}`;
  return invalidCount > 0 ? translate('queue.overview.invalidSuffix', { counts, count: invalidCount }) : counts;
}

function getQueueOverviewHeadText(build: BuildStatus, villageId: string): string {
  const presentation = build.queuePresentationByVillageId[villageId];
  // Without a summary no head is named, even if groups exist. A held group is taken only when
  // there is no other group.
  const group = presentation?.summary && (presentation.groups[0] ?? presentation.heldGroups[0]);
  if (!group) return NOT_AVAILABLE;
  const building = resolveGroupLabel(group);
  // The first step gives the more exact text, with its own levels and status. A group without
  // steps falls back to its target level and task status.
  const [step] = group.steps;
  if (!step) {
    const state = getTaskBadge(group.lifecycleStatus).label;
    return translate('queue.overview.headTarget', { building, level: group.targetLevel, state });
  }
  const state = getStepBadge(step.displayStatus).label;
  return translate('queue.overview.headStep', { building, from: step.fromLevel, to: step.toLevel, state });
}

function getQueueOverviewTravianQueueText(build: BuildStatus, village: ListedVillage, nowMs: number): string {
  const detail = getBuildOpsVillageDetailDescriptor(build, [village], village.id);
  const { state, count, finishAtMs, observedAtMs } = getBuildOpsTravianQueueDescriptor(detail, nowMs);
  if (state === 'unknown') return NOT_AVAILABLE;
  // An empty time is falsy, and so picks the wording without a time from the keys below.
  const time = finishAtMs === null ? '' : formatDirectClock(finishAtMs, nowMs);
  // The unknown state has returned above, so these keys need to cover just the other three.
  const keys = {
    free: 'queue.overview.queueFree',
    blocked: time ? 'queue.overview.queueBusyUntil' : 'queue.overview.queueBusy',
    occupied: time ? 'queue.overview.queueOccupiedFirst' : 'queue.overview.queueOccupied',
  } as const;
  const text = translate(keys[state], { time, count: count ?? NOT_AVAILABLE });
  // The age is added only when the moment of observation is known; otherwise the text stands
  // alone.
  if (observedAtMs === null) return text;
  return translate('queue.overview.withAge', { text, age: formatDirectAge(observedAtMs, nowMs) });
}
