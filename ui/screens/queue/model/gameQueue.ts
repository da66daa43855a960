/*
 * Turns the last reading of a village's in-game construction queue into page text: one state line
 * for the reading as a whole, and one row per entry. Rows are built even from an incomplete
 * reading, so the state line is what tells how far they can be relied on. Remaining times are
 * projected from the moment of the reading to the time passed in, so a later call with the same
 * reading moves the countdowns on.
 */
import type { ShownActualQueue } from '../../../../src/control/build/buildStatusTypes.ts';
import { translate } from '../../../i18n/translate.ts';
import { parseTime } from '../../../parts/build/formats.ts';
import { resolveBuildingLabel } from '../../../parts/build/labels.ts';
import { findCodeText } from '../../../parts/codeText.ts';
import { NOT_AVAILABLE } from '../../../parts/format.ts';
import { formatQueueHoldTimestamp, orUnknown, resolveRemainingTimeLabel, type StateLine } from './words.ts';

export type GameQueueRow = { buildingLabel: string; detailLabel: string; remainingTimeLabel: string };

export function getActualQueueStateDescriptor(queue: ShownActualQueue | undefined): StateLine {
  if (!queue) return { label: translate('queue.actual.state.notLoaded'), tone: 'muted' };
  // This check comes before the count, so an incomplete reading without entries is never reported
  // as a confirmed empty queue.
  if (!queue.complete) return { label: explainIncomplete(queue), tone: 'warning' };
  const count = queue.entries.length;
  return count === 0
    ? { label: translate('queue.actual.state.confirmedEmpty'), tone: 'muted' }
    : { label: translate('queue.actual.state.entries', { count }), tone: 'secondary' };
}

export function getActualQueueRowDescriptors(queue: ShownActualQueue | undefined, nowMs: number): GameQueueRow[] {
  // A reading without a usable time, or one stamped later than nowMs, counts as zero seconds old,
  // so a countdown never grows. A reading 90,500 ms old takes 90 seconds off.
  const elapsedSeconds = Math.max(0, Math.floor((nowMs - (parseTime(queue?.observedAt) ?? nowMs)) / 1000));
  return (queue?.entries ?? []).map((entry) => {
    const { currentLevel: from, targetLevel: to, remainingSeconds } = entry;
    // Equal marks on several slots don't tell which entry is whose.
    const slotId = entry.matched && entry.slotSource !== 'under-construction-marker-set' ? entry.slotId : null;
    const place = { slot: slotId ?? translate('queue.actual.slotUnknown'), position: orUnknown(entry.queuePosition) };
    const key = entry.buildingKey ?? entry.observedBuildingKey;
    // 900 seconds read 360 seconds ago become 540, and 45 become 0. The label also gets the
    // seconds as read, to tell a timer that ran out here from one that was read as zero.
    const projected = remainingSeconds === null ? null : Math.max(0, remainingSeconds - elapsedSeconds);
    return {
      buildingLabel: key ? resolveBuildingLabel(key) : orUnknown(entry.buildingName),
      detailLabel:
        slotId !== null && from !== null && to !== null
          ? translate('queue.actual.rowDetailCorrelated', { from, to, ...place })
          : translate('queue.actual.rowDetail', { level: orUnknown(to), ...place }),
      remainingTimeLabel: resolveRemainingTimeLabel(projected, remainingSeconds),
    };
  });
}

function explainIncomplete({ reason, visitFailure }: ShownActualQueue): string {
  // The failed visit is described only when the reason names it and its details are present;
  // otherwise the bare reason code is shown.
  if (reason !== 'last-visit-failed' || !visitFailure) {
    const code = reason ?? translate('queue.actual.state.unknownReasonFallback');
    return translate('queue.actual.state.unknown', { reason: code });
  }
  return translate('queue.actual.state.lastVisitFailed', {
    reason: findCodeText('queue.actual.visitFailure.', visitFailure.warning) ?? visitFailure.warning,
    time: formatQueueHoldTimestamp(visitFailure.at) ?? NOT_AVAILABLE,
  });
}
