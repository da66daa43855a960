/*
 * Turns the state of the page lock into the section that tells who holds the game page and who
 * waits for it. Village names and the current time come from the same snapshot, so they agree with
 * its other sections. Failures are caught at two levels: an unreadable break schedule costs only
 * longBreak, while an error in reading the lock or in the projection gives the unavailable
 * section.
 */
import type { LongBreaks } from '../../core/longBreaks.ts';
import type { PageLock, PageLockRequestView, PageLockSnapshot } from '../../core/pageLock.ts';
import type { PageReservationGate } from '../../core/reservationGate.ts';
import type { TaskPriority } from '../../core/tasks.ts';
import { readOr } from '../../utils/readOr.ts';
import type { StatusSection } from './createStatusSnapshot.ts';
import { describeLockLabel, type ExecutionWork } from './executionLabels.ts';

/** What happens on the one game page, and who waits for it. */
export type ExecutionStatus = {
  /** False when the page lock can't be read. */
  available: boolean;
  holder: ExecutionHolder | null;
  /** In the order in which they will be served. */
  waiters: ExecutionRequest[];
  longBreak: { active: true; until: number } | null;
};

export type ExecutionRequest = ExecutionWork & {
  label: string | null;
  priority: TaskPriority;
  villageId: string | null;
  villageName: string | null;
};

export type ExecutionHolder = ExecutionRequest & {
  startedAt: number;
  /** How long such work usually takes; null for work without a name. */
  expectedMs: number | null;
};

export type ExecutionMoment = {
  lockSnapshot: PageLockSnapshot;
  villages: readonly { id: string; name: string }[];
  expectedHoldMs: (label: string) => number;
  breakEndsAt: number | null;
  now: number;
};

export type ExecutionStatusDeps = {
  pageLock: Pick<PageLock, 'getPageLockSnapshot'>;
  reservationGate: Pick<PageReservationGate, 'expectedHoldMs'>;
  longBreaks: Pick<LongBreaks, 'getLongBreakScheduleState'>;
};

const UNAVAILABLE_EXECUTION: ExecutionStatus = { available: false, holder: null, waiters: [], longBreak: null };

export function createExecutionStatus({
  pageLock,
  reservationGate,
  longBreaks,
}: ExecutionStatusDeps): StatusSection<'execution'> {
  // Both sections are looked up while the parameter is taken apart, before readOr starts, so an
  // error in building villages isn't caught here and fails the whole snapshot.
  return ({ villages, generatedAt }) =>
    readOr(
      () =>
        projectExecutionSnapshot({
          lockSnapshot: pageLock.getPageLockSnapshot(),
          villages,
          expectedHoldMs: reservationGate.expectedHoldMs,
          breakEndsAt: readOr(() => longBreaks.getLongBreakScheduleState().breakEndsAt, null),
          now: generatedAt,
        }),
      UNAVAILABLE_EXECUTION,
    );
}

export function projectExecutionSnapshot({
  lockSnapshot: { holder, waiters },
  villages,
  expectedHoldMs,
  breakEndsAt,
  now,
}: ExecutionMoment): ExecutionStatus {
  // A break is shown only while its end lies after now: an end at now + 1 is active, an end
  // exactly at now gives null.
  return {
    available: true,
    holder: holder && { ...requestOf(holder), startedAt: holder.startedAt, expectedMs: expectedMsOf(holder) },
    waiters: waiters.map(requestOf),
    longBreak: breakEndsAt !== null && breakEndsAt > now ? { active: true, until: breakEndsAt } : null,
  };

  function requestOf({ label, priority, context }: PageLockRequestView): ExecutionRequest {
    const villageId = context?.villageId ?? null;
    // An id that isn't in the list and a name of nothing but spaces both end as null; ' Hill '
    // becomes 'Hill'.
    const villageName = villages.find(({ id }) => id === villageId)?.name.trim() || null;
    return { ...describeLockLabel(label), label, priority, villageId, villageName };
  }

  // The gate is asked only about labels that describeLockLabel knows; for a null or unlisted label
  // the answer is null without a call.
  function expectedMsOf({ label }: PageLockRequestView): number | null {
    return label !== null && describeLockLabel(label).module ? expectedHoldMs(label) : null;
  }
}
