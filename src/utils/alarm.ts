import { letGo } from './letGo.ts';
import { systemTimers } from './timeSource.ts';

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
