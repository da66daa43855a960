/*
 * Turns a village's queue rows and queue state into the short text and tone of a pill. The state
 * is settled first, so a timer is looked for just when the queue is known to hold entries. The
 * timed rows then become timings, and the latest finish goes through the caller's tracker before
 * it is projected to the caller's moment. The tracker is shared between drawings and keyed by
 * village id, so a redraw has to bring the same one.
 */
import { translate } from '../../i18n/translate.ts';
import {
  type ConstructionTiming,
  type ConstructionTimingTracker,
  createConstructionTiming,
  projectConstructionTiming,
} from '../constructionTiming.ts';
import { parseTime } from './formats.ts';
import type { BuildOpsVillageDetailDescriptor } from './villageDetail.ts';

export type BuildQueuePillDescriptor = { text: string; tone: 'active' | 'idle' };

/** The moment of a drawing, and what keeps a countdown from jumping back to an older reading. */
export type CountdownContext = { nowMs: number; tracker: ConstructionTimingTracker<ConstructionTiming> };

type Detail = Pick<BuildOpsVillageDetailDescriptor, 'id' | 'queueRows' | 'queueState'>;

/** Counts down to the end of the game's whole queue. One that nobody has read whole is never called empty. */
export function getBuildQueuePillDescriptor(
  detail: Detail | null,
  countdown: CountdownContext,
): BuildQueuePillDescriptor {
  const state = detail?.queueState.state;
  if (state === 'confirmed-empty') return { text: translate('build.page.queuePillEmpty'), tone: 'idle' };
  if (!detail || state !== 'entries') return { text: translate('build.page.queuePillUnknown'), tone: 'idle' };
  const count = detail.queueRows.length;
  // Without a usable timer the pill still tells the number of rows.
  const time = buildOpsProjectLongestQueueTimer(detail, countdown)?.text;
  return {
    text: time
      ? translate('build.page.queuePillTimer', { count, time })
      : translate('build.page.queuePillCount', { count }),
    tone: 'active',
  };
}

function buildOpsProjectLongestQueueTimer({ id, queueRows }: Detail, { nowMs, tracker }: CountdownContext) {
  const timedRows = queueRows.filter(({ remainingSeconds }) => remainingSeconds !== null);
  if (timedRows.length === 0) return null;
  const timings = timedRows.flatMap((row) => createConstructionTiming(row) ?? []);
  // A single timed row that gives no timing voids the result, because that row might be the one
  // that ends last.
  const [longest = null] =
    timings.length === timedRows.length ? timings.sort((a, b) => b.finishAtMs - a.finishAtMs) : [];
  const [observedAtMs = null] = timedRows.flatMap(({ observedAt }) => parseTime(observedAt) ?? []);
  return projectConstructionTiming(tracker.track(`queue-pill:${id}`, longest, observedAtMs), nowMs);
}
