import { getTimeSource } from './timeSource.ts';

/** What the network's time corrects now and then moves no plan. */
const LEAST_STEP_MS = 5_000;

/**
 * Answers by how much the computer's clock was set since the last question: 0 if time only passed, awake or asleep. The
 * first question tells nothing: a computer may start up with a wrong clock, by which nothing was planned yet. A virtual
 * machine that was paused looks the same although time has passed: what was planned must be read again in the game.
 */
export function createClockSteps(): () => number {
  const startedUpAt = () => Date.now() - getTimeSource().uptimeMs();
  let known: number | null = null;

  return () => {
    const before = known;
    known = startedUpAt();
    const step = known - (before ?? known);
    return Math.abs(step) < LEAST_STEP_MS ? 0 : Math.round(step);
  };
}
