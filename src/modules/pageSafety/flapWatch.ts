/*
 * Counts reports of a blocked page within a sliding ten-minute window and raises the alert it was
 * given at the third. A free report while the alert is raised starts a quiet wait of ten minutes,
 * which clears the alert unless a new block or a stop aborts it first.
 */
import { letGo } from '../../utils/letGo.ts';
import type { wait as waitFor } from '../../utils/wait.ts';
import type { OwnerAlert } from './ownerAlert.ts';

/** Notices a page that blocks presses again and again, however short each time. */
export type FlapWatch = {
  noteBlocked(): void;
  noteFree(): void;
  stop(): void;
};

const FLAPPING_TIMES = 3;
const QUIET_MS = 10 * 60_000;

export function createFlapWatch(deps: { alert: OwnerAlert; now: () => number; wait: typeof waitFor }): FlapWatch {
  const { alert, now, wait } = deps;
  let blockedAt: number[] = [];
  let quiet = new AbortController();

  return {
    noteBlocked() {
      quiet.abort();
      const at = now();
      // Blocks at minutes 0, 4 and 9 raise the alert; at 0, 4 and 10 the first is no longer under
      // ten minutes old and drops out, which leaves two.
      blockedAt = [...blockedAt.filter((earlier) => at - earlier < QUIET_MS), at];
      if (blockedAt.length >= FLAPPING_TIMES) alert.raise();
    },
    noteFree() {
      if (!alert.isRaised()) return;
      quiet = new AbortController();
      letGo(clearWhenQuiet(quiet.signal));
    },
    stop() {
      quiet.abort();
      blockedAt = [];
      alert.withdraw();
    },
  };

  async function clearWhenQuiet(signal: AbortSignal): Promise<void> {
    await wait(QUIET_MS, QUIET_MS, { signal });
    if (!signal.aborted) alert.clear();
  }
}
