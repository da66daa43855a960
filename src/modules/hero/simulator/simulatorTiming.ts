import { clickDeadlineHoldMs } from '../timing/clickModel.ts';
import { checkTiming, type HeroTimingTable, type TimingCheck } from '../timing/timingValues.ts';

export type SimulatorTiming = Readonly<
  Pick<HeroTimingTable, (typeof SIMULATOR_RANGE_KEYS)[number] | (typeof SIMULATOR_DURATION_KEYS)[number]>
>;

const SIMULATOR_RANGE_KEYS = ['typeDelayMs'] as const;

const SIMULATOR_DURATION_KEYS = [
  'simulatorPageTimeoutMs',
  'simulatorInputTimeoutMs',
  'simulatorResultTimeoutMs',
  'adapterReadTimeoutMs',
  'adapterClickDeadlineMs',
] as const;

export function normalizeSimulatorTiming(table: HeroTimingTable): TimingCheck<SimulatorTiming> {
  return checkTiming(table, { ranges: SIMULATOR_RANGE_KEYS, durations: SIMULATOR_DURATION_KEYS });
}

/** The longest that it takes to press Simulate, await the result, and read it and the hero. */
export function simulatorFinalSegmentMs(timing: SimulatorTiming): number {
  const { adapterClickDeadlineMs, simulatorResultTimeoutMs, adapterReadTimeoutMs } = timing;
  return clickDeadlineHoldMs(adapterClickDeadlineMs) + simulatorResultTimeoutMs + 2 * adapterReadTimeoutMs;
}

/** The same from the first of so many clears on, with the look at the prepared form. */
export function simulatorClearsSegmentMs(timing: SimulatorTiming, clears: number): number {
  return clears * simulatorAttackerClearMs(timing) + timing.adapterReadTimeoutMs + simulatorFinalSegmentMs(timing);
}

function simulatorAttackerClearMs(timing: SimulatorTiming): number {
  return clickDeadlineHoldMs(timing.adapterClickDeadlineMs) + timing.adapterReadTimeoutMs + timing.typeDelayMs[1];
}
