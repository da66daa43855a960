import { formatCountdownSeconds, isNumber } from './format.ts';

/** When a construction ends: fixed by one look at the game, so that its countdown never drifts. */
export type ConstructionTiming = {
  observedAtMs: number;
  finishAtMs: number;
  /** Null when nobody saw it start. */
  startAtMs: number | null;
};

export type ConstructionProjection = {
  remainingSeconds: number;
  text: string;
  /** From 0 to 1; null without a start. */
  progress: number | null;
  complete: boolean;
};

export type ObservedConstruction = {
  remainingSeconds: number | null | undefined;
  observedAt: Time;
  startedAt?: Time;
  finishesAt?: Time;
};

/** Keeps the best known timing of each construction while reads of different age arrive. */
export type ConstructionTimingTracker<Timing extends ConstructionTiming> = {
  track(key: string, next: Timing | null, sourceObservedAtMs?: number | null): Timing | null;
};

/** Epoch milliseconds or a date text. */
type Time = number | string | null | undefined;

export function createConstructionTiming({
  remainingSeconds,
  observedAt,
  startedAt,
  finishesAt,
}: ObservedConstruction): ConstructionTiming | null {
  const observedAtMs = timeOf(observedAt);
  if (!isNumber(remainingSeconds) || remainingSeconds < 0 || observedAtMs === null) return null;
  const finishAtMs = timeOf(finishesAt) ?? observedAtMs + remainingSeconds * 1000;
  const startAtMs = timeOf(startedAt);
  const isStartSound = startAtMs !== null && startAtMs <= observedAtMs && startAtMs < finishAtMs;
  return { observedAtMs, finishAtMs, startAtMs: isStartSound ? startAtMs : null };
}

export function projectConstructionTiming(
  timing: Pick<ConstructionTiming, 'finishAtMs' | 'startAtMs'> | null,
  nowMs: number,
): ConstructionProjection | null {
  if (!timing || !isNumber(timing.finishAtMs) || !isNumber(nowMs)) return null;
  const { finishAtMs, startAtMs } = timing;
  const remainingMs = Math.max(0, finishAtMs - nowMs);
  // Rounded up: it reads zero only when the work is done.
  const remainingSeconds = Math.ceil(remainingMs / 1000);
  const hasSpan = startAtMs !== null && finishAtMs > startAtMs;
  return {
    remainingSeconds,
    text: formatCountdownSeconds(remainingSeconds),
    progress: hasSpan ? Math.min(1, Math.max(0, (nowMs - startAtMs) / (finishAtMs - startAtMs))) : null,
    complete: remainingMs === 0,
  };
}

/** A late answer of an older read never replaces a newer timing; a read as new that shows no construction ends it. */
function reconcileConstructionTiming<Timing extends ConstructionTiming>(
  previous: Timing | null,
  next: Timing | null,
  sourceObservedAtMs: number | null = null,
): Timing | null {
  if (!previous) return next;
  if (next) return next.observedAtMs >= previous.observedAtMs ? next : previous;
  return isNumber(sourceObservedAtMs) && sourceObservedAtMs >= previous.observedAtMs ? null : previous;
}

export function createConstructionTimingTracker<
  Timing extends ConstructionTiming = ConstructionTiming,
>(): ConstructionTimingTracker<Timing> {
  const timings = new Map<string, Timing>();

  return {
    track(key, next, sourceObservedAtMs) {
      const kept = reconcileConstructionTiming(timings.get(key) ?? null, next, sourceObservedAtMs);
      if (kept) timings.set(key, kept);
      else timings.delete(key);
      return kept;
    },
  };
}

function timeOf(time: Time): number | null {
  const ms = typeof time === 'string' ? Date.parse(time) : time;
  return isNumber(ms) ? ms : null;
}
