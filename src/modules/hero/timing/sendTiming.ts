/*
 * Checks the timing values that a send needs and adds them up to the longest time it may hold the
 * page. The sum is made only from values that passed the check.
 */
import { clickDeadlineHoldMs } from './clickModel.ts';
import { checkTiming, type HeroTimingTable, type TimingCheck } from './timingValues.ts';

export type SendTiming = Readonly<
  Pick<HeroTimingTable, (typeof SEND_RANGE_KEYS)[number] | (typeof SEND_DURATION_KEYS)[number]>
>;

const SEND_RANGE_KEYS = ['typeDelayMs'] as const;

const SEND_DURATION_KEYS = [
  'sendFormTimeoutMs',
  'confirmPageTimeoutMs',
  'postConfirmTimeoutMs',
  'adapterReadTimeoutMs',
  'adapterClickDeadlineMs',
] as const;

/**
 * How often each step counts in the worst case; sendNoScrollLockMs multiplies the limits by these.
 */
const SEND_LONGEST_PATH = { reads: 4, clicks: 4, postConfirmWaits: 2, typedKeys: 1 } as const;

export function normalizeSendTiming(table: HeroTimingTable): TimingCheck<SendTiming> {
  return checkTiming(table, { ranges: SEND_RANGE_KEYS, durations: SEND_DURATION_KEYS });
}

/** The longest that one send holds the page, also with scrolling: each click's deadline covers that. */
export function sendNoScrollLockMs(table: HeroTimingTable): number | null {
  const { timing } = normalizeSendTiming(table);
  // One invalid value leaves no bound at all, so callers must handle null.
  if (!timing) return null;
  const { reads, clicks, postConfirmWaits, typedKeys } = SEND_LONGEST_PATH;
  // Each of the 4 clicks counts its deadline plus the longest press, and the typed key counts the
  // upper end of its range.
  return (
    timing.sendFormTimeoutMs +
    timing.confirmPageTimeoutMs +
    postConfirmWaits * timing.postConfirmTimeoutMs +
    reads * timing.adapterReadTimeoutMs +
    clicks * clickDeadlineHoldMs(timing.adapterClickDeadlineMs) +
    typedKeys * timing.typeDelayMs[1]
  );
}
