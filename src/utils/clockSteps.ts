import { getTimeSource } from './timeSource.ts';

/** What the network's time corrects now and then moves no plan. */
const LEAST_STEP_MS = 5_000;

/** Answers by how much the computer's clock was set since the last question: 0 if time only passed, awake or asleep. */
export function createClockSteps(): () => number {
  const startedUpAt = () => Date.now() - getTimeSource().uptimeMs();
  let known = startedUpAt();

  return () => {
    const step = startedUpAt() - known;
    known += step;
    return Math.abs(step) < LEAST_STEP_MS ? 0 : Math.round(step);
  };
}
