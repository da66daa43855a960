import { clickDeadlineHoldMs } from '../timing/clickModel.ts';
import { ADVENTURE_RENDER_SETTLE, type HeroTiming, type HeroTimingTable } from '../timing/heroTiming.ts';
import { sendNoScrollLockMs } from '../timing/sendTiming.ts';

const ADVENTURE_PRESS_PATH = { clicks: 2, pageWaits: 3 } as const;

/** Null when the timing is missing or invalid. */
export function sendLockBudgetMs(timings: HeroTimingTable | null): number | null {
  return timings && sendNoScrollLockMs(timings);
}

/** The longest way from a chosen adventure to the resource view after its press. */
export function adventureLockBudgetMs({ heroClickDeadlineMs, heroPageTimeoutMs }: HeroTiming): number {
  const { clicks, pageWaits } = ADVENTURE_PRESS_PATH;
  const clicksMs = clicks * clickDeadlineHoldMs(heroClickDeadlineMs);
  return clicksMs + pageWaits * heroPageTimeoutMs + ADVENTURE_RENDER_SETTLE.timeoutMs;
}

/** A row far down needs a long scroll: its click gets whatever time the hold has to spare, up to the ceiling. */
export function adventureExploreDeadlineMs(timing: HeroTiming, remainingMs: number): number | null {
  const { heroClickDeadlineMs, adventureExploreClickDeadlineMs: ceilingMs } = timing;
  if (ceilingMs < heroClickDeadlineMs) return null;
  const spareMs = Number.isFinite(remainingMs) ? Math.floor(remainingMs - adventureLockBudgetMs(timing)) : 0;
  return Math.min(ceilingMs, heroClickDeadlineMs + Math.max(0, spareMs));
}
