import { createLogger } from '../../logging/logger.ts';
import { MINUTE_MS } from '../../utils/durations.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import { wait } from '../../utils/wait.ts';
import type { StatisticsAutoVisitSchedule } from './autoVisitSchedule.ts';

/** Refreshes the village statistics from time to time while the bot runs. */
export type StatisticsAutoVisit = {
  /** Resolves when the signal has aborted and no visit is under way any more; never rejects. */
  run(options: { signal: AbortSignal }): Promise<void>;
  noteVisit(): number | null;
  getNextDueAtMs(): number | null;
};

export type StatisticsAutoVisitDeps = {
  schedule: StatisticsAutoVisitSchedule;
  canVisit: () => VisitAnswer;
  getPage: () => GamePage | null;
  visit: (page: GamePage) => Promise<VisitAnswer>;
};

export type VisitAnswer = { ok: boolean; reason?: string | null };

const log = createLogger('VILLAGE OVERVIEW', '🗺️');

export function createStatisticsAutoVisit({
  schedule,
  canVisit,
  getPage,
  visit,
}: StatisticsAutoVisitDeps): StatisticsAutoVisit {
  return {
    noteVisit: () => schedule.noteVisit(),
    getNextDueAtMs: schedule.getNextDueAtMs,
    async run({ signal }) {
      if (signal.aborted) return;
      signal.addEventListener('abort', () => schedule.stop(), { once: true });
      schedule.start();
      while (!signal.aborted) {
        // A visit somebody else made meanwhile moves the due time, so it is asked again after every wait.
        const leftMs = schedule.msUntilDue() ?? 0;
        if (leftMs > 0) {
          await wait(leftMs, leftMs, { signal });
          continue;
        }
        const refusal = await attempt();
        if (!signal.aborted) report(refusal, schedule.planNext());
      }
    },
  };

  /** Answers why nothing was updated, or null. */
  async function attempt(): Promise<string | null> {
    try {
      const permission = canVisit();
      if (!permission.ok) return permission.reason ?? 'visit-not-allowed';
    } catch {
      return 'visit-not-allowed';
    }
    const page = getPage();
    if (!page) return 'no-active-page';
    try {
      const { ok, reason } = await visit(page);
      return ok ? null : (reason ?? 'refresh-failed');
    } catch {
      return 'visit-failed';
    }
  }
}

function report(refusal: string | null, nextDueAtMs: number): void {
  const result = refusal ? `not updated (${refusal})` : 'updated';
  const minutes = Math.round((nextDueAtMs - Date.now()) / MINUTE_MS);
  const clock = new Date(nextDueAtMs).toTimeString().slice(0, 5);
  log.info(`automatic statistics visit: ${result}; next visit in ~${minutes} min (${clock}).`);
}
