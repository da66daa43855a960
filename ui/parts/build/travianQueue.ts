/*
 * Judges from two sources whether the game's queue has room: the capacity verdict and the plain
 * read. The verdict counts while it is at least as recent as the read; after that the rows of the
 * read alone decide. A wait that has run out is not reported as such: the code falls back to the
 * rows, and to 'unknown' when those should have finished too.
 */
import { parseTime } from './formats.ts';
import type { BuildOpsQueueRowDescriptor } from './queueRows.ts';
import type { BuildOpsVillageDetailDescriptor } from './villageDetail.ts';

/** Whether the game's queue has room. Only the back end's verdict says "blocked": Plus may allow one more entry. */
export type BuildOpsTravianQueueDescriptor = {
  state: 'free' | 'blocked' | 'occupied' | 'unknown';
  count: number | null;
  /** Blocked: the end of the wait. Occupied: the first construction's. Never past. */
  finishAtMs: number | null;
  observedAtMs: number | null;
};

type Detail = Pick<
  BuildOpsVillageDetailDescriptor,
  'queueRows' | 'queueState' | 'capacity' | 'actualQueueObservedAt' | 'actualQueueProjection'
>;

const UNKNOWN: BuildOpsTravianQueueDescriptor = { state: 'unknown', count: null, finishAtMs: null, observedAtMs: null };

export function getBuildOpsTravianQueueDescriptor(
  detail: Detail | null,
  nowMs: number = Date.now(),
): BuildOpsTravianQueueDescriptor {
  if (!detail) return UNKNOWN;
  const { capacity } = detail;
  const verdictAtMs = capacity.observed ? parseTime(capacity.observedAt) : null;
  const readAtMs = parseTime(detail.actualQueueObservedAt);
  // A verdict of 12:00 is outdated by a read of 12:01, but holds against one of the same moment or
  // when there is no readable read time.
  const isVerdictCurrent = verdictAtMs !== null && (readAtMs ?? verdictAtMs) <= verdictAtMs;
  const { queueRows, queueState } = isVerdictCurrent ? detail : detail.actualQueueProjection;
  // With no rows to date the reading, the time of the chosen source stands in.
  const observedAtMs = parseTime(queueRows[0]?.observedAt) ?? (isVerdictCurrent ? verdictAtMs : readAtMs);
  const count = queueRows.length;

  if (isVerdictCurrent && capacity.state === 'blocked') {
    const finishAtMs = parseTime(capacity.nextUsefulBuildCheckAt);
    // A missing end keeps the block, with no countdown. A past end proves the verdict outdated, so
    // the rows below decide.
    if (finishAtMs === null || finishAtMs > nowMs) return { state: 'blocked', count, finishAtMs, observedAtMs };
  }
  // Comes before the rows are looked at, so an entry under construction doesn't turn an available
  // queue into an occupied one.
  if (isVerdictCurrent && capacity.state === 'available') return free(verdictAtMs);
  if (queueState.state === 'confirmed-empty') return free(observedAtMs);
  if (queueState.state !== 'entries') return UNKNOWN;

  const ends = queueRows.flatMap((row) => buildOpsQueueRowFinishAtMs(row) ?? []);
  const areAllTimed = ends.length === count;
  // If the last end has passed as well, the rows tell nothing about the queue now. A single row
  // without an end prevents this conclusion.
  if (areAllTimed && Math.max(...ends) <= nowMs) return UNKNOWN;
  const firstEnd = Math.min(...ends);
  // With ends at 12:10 and 12:30 and a clock at 12:20 the queue is still occupied, but the first
  // end is past, so no end is given.
  return { state: 'occupied', count, finishAtMs: areAllTimed && firstEnd > nowMs ? firstEnd : null, observedAtMs };
}

function buildOpsQueueRowFinishAtMs({ finishesAt, observedAt, remainingSeconds }: BuildOpsQueueRowDescriptor) {
  const observedAtMs = parseTime(observedAt);
  const projected = observedAtMs === null || remainingSeconds === null ? null : observedAtMs + remainingSeconds * 1000;
  // A stated end wins over the projection, in which a row read at 12:00:00 with 90 seconds left
  // ends at 12:01:30.
  return parseTime(finishesAt) ?? projected;
}

function free(observedAtMs: number | null): BuildOpsTravianQueueDescriptor {
  return { state: 'free', count: 0, finishAtMs: null, observedAtMs };
}
