/*
 * Works out the time labels for constructions and for a task's latest order. A step's countdown
 * starts from the seconds read from the game and is projected to the present through the moment's
 * tracker. An order's label instead checks the stored outcome, then signs of cancellation, then
 * the game's queue, and finally the expected finish; the order of these checks decides which
 * message wins.
 */
import type { BuildStatus } from '../../../../src/control/build/buildStatusTypes.ts';
import { translate } from '../../../i18n/translate.ts';
import { parseTime } from '../../../parts/build/formats.ts';
import type { CountdownContext } from '../../../parts/build/queuePill.ts';
import { createConstructionTiming, projectConstructionTiming } from '../../../parts/constructionTiming.ts';
import { formatNearTime, joinFacts } from '../../../parts/format.ts';
import { resolveRemainingTimeLabel } from './words.ts';

/** One village's building at the moment of a drawing. */
export type QueueMoment = CountdownContext & { build: BuildStatus; villageId: string };

/**
 * The part of a step or building entry that a countdown needs; slot and level together identify it
 * within the village.
 */
type Construction = { slotId: number | null; toLevel: number; remainingSeconds: number | null };

export const QUEUE_ATTEMPT_IN_TRAVIAN_QUEUE_OUTCOME = 'observed-pending';

export function getQueueBuildCountdownLabel(moment: QueueMoment, construction: Construction): string {
  const { build, villageId, tracker, nowMs } = moment;
  // Nothing renews the reading then, and a countdown would look alive.
  if (!build.enabled) return translate('queue.step.buildOff');
  const { slotId, toLevel, remainingSeconds } = construction;
  // Without a reading there is nothing to track, so the label is made from two nulls.
  if (remainingSeconds === null) return resolveRemainingTimeLabel(null, null);
  const observedAt = build.actualQueueByVillageId[villageId]?.observedAt;
  const read = createConstructionTiming({ remainingSeconds, observedAt });
  // The key keeps constructions apart: slot 5 to level 8 in village v1 is queue:v1:5:8. The time
  // of the reading goes along with the seconds, because the remaining time is only true for that
  // time.
  const timing = tracker.track(`queue:${villageId}:${slotId}:${toLevel}`, read, parseTime(observedAt));
  return resolveRemainingTimeLabel(
    projectConstructionTiming(timing, nowMs)?.remainingSeconds ?? null,
    remainingSeconds,
  );
}

/** How the task's last order stands in the game's queue; null once that was read without it or after its end. */
export function getQueueAttemptFinishLabel(
  { build, villageId, nowMs }: QueueMoment,
  taskId: string,
  { areEntriesShown = false } = {},
): string | null {
  const { executionMetaByTaskId, tasksByVillageId } = build.botTaskQueue;
  const meta = executionMetaByTaskId[taskId];
  if (meta?.latestAttemptOutcomeCode !== QUEUE_ATTEMPT_IN_TRAVIAN_QUEUE_OUTCOME) return null;
  const evidence = meta.latestAttemptCancellationEvidence;
  // Signs of cancellation come before the check of the game's queue. Otherwise a vanished order
  // would return null further down and its notice would never show.
  if (evidence === 'destroyed') return translate('queue.attempt.goneFromQueue');
  const reasonCode = tasksByVillageId[villageId]?.find(({ id }) => id === taskId)?.lifecycle.reason?.code;
  if (evidence || reasonCode === 'cancellation-unconfirmed') return translate('queue.attempt.goneAwaitingCheck');
  // The badges already give the times then. The notices above are still shown, as the badges don't
  // tell them.
  if (areEntriesShown) return null;

  const gameQueue = build.actualQueueByVillageId[villageId];
  const entryId = meta.latestAttemptQueueEntryId;
  // Only a complete reading can prove an absence; in a partial one the entry may just not have
  // been read.
  const isGone = gameQueue?.complete && gameQueue.entries.every(({ queueEntryId }) => queueEntryId !== entryId);
  // Without a stored entry id each entry would differ from it and the order would look gone, so
  // the id is required.
  if (entryId && isGone) return null;
  const finishAtMs = parseTime(meta.latestAttemptFinishesAt);
  if (finishAtMs === null) return translate('queue.attempt.inTravianQueueUntilNa');
  // An order that should have ended before a complete reading is treated as done. If the time of
  // the reading can't be parsed, 0 stands in and no finish after 1970 counts as earlier.
  if (gameQueue?.complete && finishAtMs < (parseTime(gameQueue.observedAt) ?? 0)) return null;
  // Rounds up, so 90,400 ms left count as 91 seconds. A finish in the past counts as 0 and not as
  // a negative time.
  return joinFacts(
    translate('queue.attempt.inTravianQueueUntil', { time: formatNearTime(finishAtMs, nowMs) }),
    resolveRemainingTimeLabel(Math.ceil(Math.max(0, finishAtMs - nowMs) / 1000), Infinity),
  );
}
