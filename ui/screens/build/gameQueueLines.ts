/*
 * Draws the queue pill, the busy line and the next visit for the village shown. At each call the
 * returned function takes the last status, derives the village detail from it and feeds that to
 * the pill and the queue line; the visit comes from the status itself. Without a status it leaves
 * the elements as they are.
 */
import { translate } from '../../i18n/translate.ts';
import { formatDirectAge, formatDirectClock } from '../../parts/build/formats.ts';
import { getBuildNextVisitDescriptor } from '../../parts/build/nextVisit.ts';
import { getBuildQueuePillDescriptor } from '../../parts/build/queuePill.ts';
import {
  type BuildOpsTravianQueueDescriptor,
  getBuildOpsTravianQueueDescriptor,
} from '../../parts/build/travianQueue.ts';
import { getBuildOpsVillageDetailDescriptor } from '../../parts/build/villageDetail.ts';
import { createConstructionTimingTracker } from '../../parts/constructionTiming.ts';
import { setClassName, setText, setTitle, showText } from '../../parts/draw.ts';
import { byId } from '../../parts/elements.ts';
import type { BuildFrame } from './frame.ts';

/** How busy the game's own queue is, and when the bot comes to the village next. */
export function startGameQueueLines(frame: BuildFrame): () => void {
  const pill = byId('buildPageQueuePill');
  const busyLine = byId('buildPageQueueBusyLine');
  const visitLine = byId('buildPageNextVisitLine');
  // Made once, outside the draw, so that the pill gets the same tracker each time and not a fresh
  // one.
  const tracker = createConstructionTimingTracker();

  return () => {
    const status = frame.page.status.current();
    if (!status) return;
    const { build, villages } = status;
    // One reading of the clock serves all three lines, so their times can't disagree within a
    // draw.
    const nowMs = Date.now();
    const detail = getBuildOpsVillageDetailDescriptor(build, villages, frame.villageId());
    const { text, tone } = getBuildQueuePillDescriptor(detail, { nowMs, tracker });
    setText(pill, text);
    setClassName(pill, tone === 'active' ? 'tl-status tl-status--accent' : 'tl-status');

    const queue = getBuildOpsTravianQueueDescriptor(detail, nowMs);
    showText(busyLine, getDirectTravianQueueLineText(queue, nowMs));
    // Only "blocked" gets the busy look; an "occupied" queue has a line as well, but without it.
    busyLine.classList.toggle('tl-build-ready-line--busy', queue.state === 'blocked');

    const visit = getBuildNextVisitDescriptor(status, frame.villageId(), nowMs);
    showText(visitLine, visit?.text ?? null);
    setTitle(visitLine, visit?.reasonCode ?? '');
  };
}

function getDirectTravianQueueLineText(
  { state, count, finishAtMs, observedAtMs }: BuildOpsTravianQueueDescriptor,
  nowMs: number,
): string | null {
  if (state !== 'blocked' && state !== 'occupied') return null;
  // An unknown finish leaves the time empty, and that picks the wording without a time: a blocked
  // queue then uses "queueBusy" and not "queueBusyUntil".
  const time = finishAtMs === null ? '' : formatDirectClock(finishAtMs, nowMs);
  const text =
    state === 'blocked'
      ? translate(time ? 'build.page.ready.queueBusyUntil' : 'build.page.ready.queueBusy', { time })
      : translate(time ? 'build.page.ready.queueOccupiedFirst' : 'build.page.ready.queueOccupied', {
          time,
          count: count ?? '',
        });
  // The age tells how old the observation is, so it is added only when the moment of observing is
  // known.
  return observedAtMs === null
    ? text
    : translate('build.page.ready.withAge', { text, age: formatDirectAge(observedAtMs, nowMs) });
}
