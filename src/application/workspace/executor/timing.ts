import { systemTimers } from '../../../core/wakeableSleep.ts';
import { letGo } from '../../../utils/letGo.ts';

/** How long the control plane holds a successor back, at least, when it displaces a live holder. */
const HANDOVER_SAFETY_WINDOW_MS = 40_000;
const CONTROLLER_LEASE_TTL_MS = 120_000;

export const DEFAULT_REQUEST_TIMEOUT_MS = 10_000;
/** A displaced device has its next heartbeat refused, or timed out, before that window ends. */
export const DEFAULT_HEARTBEAT_INTERVAL_MS = HANDOVER_SAFETY_WINDOW_MS - DEFAULT_REQUEST_TIMEOUT_MS;
/** No genuine fence lies further ahead. */
export const HANDOVER_FENCE_CAP_MS = CONTROLLER_LEASE_TTL_MS + HANDOVER_SAFETY_WINDOW_MS;
/** Authority ends so long before its lease, for an action under way to finish. */
export const LAPSE_SAFETY_MARGIN_MS = 15_000;

/** One timer that is set anew again and again, and keeps no process alive. */
export function createAlarm() {
  let timer: NodeJS.Timeout | null = null;

  function cancel(): void {
    if (timer) systemTimers.clearTimer(timer);
    timer = null;
  }

  return {
    cancel,
    set(delayMs: number, ring: () => Promise<unknown>): void {
      cancel();
      timer = systemTimers.setTimer(() => letGo(ring()), Math.max(0, delayMs)).unref();
    },
  };
}
