import type { DodgeJob } from './dodgeJob.ts';
import { EXPECTED_DODGE_DURATION_FACTOR, RESERVATION_MARGIN_MS } from './reservations.ts';
import { AUTO_DODGE_MIN_LEAD_SECONDS } from './timing.ts';

/** A dodge that needs the page once more. */
export type Turn = Pick<DodgeJob, 'jobKey' | 'dispatchAt' | 'attackArrivalAt'> & {
  /** Others make room for it. Without a claim it only takes the time that nobody else needs. */
  hasClaim: boolean;
  /** The dodge of another attack takes the same troops, or has taken them. */
  isSpare: boolean;
  /** Troops that leave earlier are home too early. */
  earliestDispatchAt: number;
};

export type PlannedTurn = Turn & {
  /** From then on it should have the page. */
  startAt: number;
  /** Whoever takes the page for longer makes somebody late, unless all are quicker than usual. */
  lastStartAt: number;
  /** The drawn second, or an earlier one that leaves time for everybody behind. */
  leaveAt: number;
};

const LAST_CALL_MS = AUTO_DODGE_MIN_LEAD_SECONDS * 1000;

/** What a dodge takes, while `dodgeMs` is what it is given. */
const usualMs = (dodgeMs: number): number => dodgeMs / EXPECTED_DODGE_DURATION_FACTOR;
/** What the quickest takes: a village is given up only when not even that is left. */
const leastMs = (dodgeMs: number): number => dodgeMs / 3;

/** Whether a village keeps its claim, once so much time was spent on it in vain. */
export const hasTimeForAnotherTry = (spentMs: number, dodgeMs: number): boolean =>
  spentMs + usualMs(dodgeMs) <= dodgeMs;

/** Back from the last landing, every village gets the time of one dodge; in the order of their landings. */
export function planTurns<T extends Turn>(turns: readonly T[], now: number, dodgeMs: number): (T & PlannedTurn)[] {
  let nextStartAt = Number.POSITIVE_INFINITY;
  let nextLastStartAt = Number.POSITIVE_INFINITY;
  return turns
    .toSorted((a, b) => a.attackArrivalAt - b.attackArrivalAt || a.dispatchAt - b.dispatchAt)
    .reverse()
    .map((turn) => {
      const lastCallAt = turn.attackArrivalAt - LAST_CALL_MS;
      const hasClaim = turn.hasClaim && now + leastMs(dodgeMs) <= lastCallAt;
      const isFollowed = !turn.isSpare && nextStartAt < lastCallAt;
      const latestStartAt = (isFollowed ? nextStartAt : lastCallAt) - dodgeMs;
      const lastStartAt = Math.min(lastCallAt, nextLastStartAt) - usualMs(dodgeMs);
      if (hasClaim) {
        nextStartAt = latestStartAt;
        nextLastStartAt = lastStartAt;
      }
      const leaveBy = isFollowed ? latestStartAt : lastCallAt - usualMs(dodgeMs);
      const leaveAt = Math.max(Math.min(turn.dispatchAt, leaveBy), turn.earliestDispatchAt);
      const preparationMs = turn.isSpare ? usualMs(dodgeMs) : dodgeMs + RESERVATION_MARGIN_MS;
      const startAt = Math.max(
        Math.min(turn.dispatchAt - preparationMs, latestStartAt),
        turn.earliestDispatchAt - preparationMs,
      );
      return { ...turn, hasClaim, startAt, lastStartAt, leaveAt };
    })
    .reverse();
}

/**
 * Whether the dodge that holds the page, and only waits, lets the first of the others have it: one that leaves before it
 * does, or can't wait until it has left.
 */
export function givesWay<T extends PlannedTurn>(
  holderKey: string,
  planned: readonly T[],
  now: number,
  dodgeMs: number,
): boolean {
  const [first] = listDue(planned, now, dodgeMs);
  const holder = planned.find(({ jobKey }) => jobKey === holderKey);
  if (!first || first === holder) return false;
  if (!holder || holder.isSpare || first.leaveAt < holder.leaveAt) return true;
  return Math.max(now, holder.leaveAt) + usualMs(dodgeMs) > first.lastStartAt;
}

/**
 * Who may have the page now, the first one first. The earliest landing goes before the others; whoever would only wait
 * for his second lets them go. Without a claim, a dodge must be over before anybody else has to begin; where that leaves
 * time enough to fail once more, its last chance comes before a second that was only drawn.
 */
export function listDue<T extends PlannedTurn>(planned: readonly T[], now: number, dodgeMs: number): T[] {
  const doneAt = now + usualMs(dodgeMs);
  const isFreeUntil = (at: number) => planned.every(({ hasClaim, lastStartAt }) => !hasClaim || at <= lastStartAt);
  const isGap = isFreeUntil(doneAt);
  const isWideGap = isFreeUntil(now + dodgeMs);
  const isLastChance = ({ attackArrivalAt }: Turn) => {
    const leftMs = attackArrivalAt - LAST_CALL_MS - doneAt;
    return leftMs >= 0 && leftMs < usualMs(dodgeMs);
  };
  const rankOf = (turn: PlannedTurn) => {
    if (turn.hasClaim) return turn.leaveAt <= doneAt ? 1 : 3;
    if (turn.isSpare) return 4;
    return isWideGap && isLastChance(turn) ? 0 : 2;
  };
  return planned
    .filter(({ startAt, hasClaim }) => startAt <= now && (hasClaim || isGap))
    .sort((a, b) => rankOf(a) - rankOf(b));
}
