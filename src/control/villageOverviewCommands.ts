/*
 * Answers the control page's questions about the account-wide statistics and starts a new look at
 * them. Both commands end in the same projection, so the page gets one shape of answer whether it
 * only read or also refreshed. A refresh first runs the statistics cycle, then judges the snapshot
 * it brought, and the answer is read from the store after that. Only a successful refresh by
 * command is noted in the visit schedule; refreshVillageOverview called directly leaves the
 * schedule alone.
 */
import {
  type AccountOverviewSnapshot,
  isUsableAccountOverviewState,
} from '../modules/villageStatistics/accountOverview.ts';
import type { AccountOverviewProjection } from '../modules/villageStatistics/accountOverviewStore.ts';
import type { StatisticsAutoVisitSchedule } from '../modules/villageStatistics/autoVisitSchedule.ts';
import type { VillageStatisticsRuntime } from '../modules/villageStatistics/statisticsRuntime.ts';
import type { GamePage } from '../utils/gamePage.ts';

/** The account-wide village statistics: what is known of them, and a new look. */
export type VillageOverviewCommands = {
  getVillageOverviewCommand(): VillageOverviewAnswer;
  refreshVillageOverviewCommand(page: GamePage | null): Promise<VillageOverviewAnswer>;
  /** The same look without an answer for the page; an automatic one keeps only what is usable. */
  refreshVillageOverview(page: GamePage | null, options?: { automatic?: boolean }): Promise<OverviewRefresh>;
};

type OverviewRefresh = { ok: true } | { ok: false; reason: string; retryAtMs?: number };

export type VillageOverviewAnswer = {
  ok: boolean;
  reason: string | null;
  /**
   * Present only when a failed refresh brought one along.
   */
  retryAtMs?: number;
  state: AccountOverviewProjection['state'];
  loading: boolean;
  lastError: string | null;
  observedAt: string | null;
  snapshot: AccountOverviewSnapshot | null;
};

export type VillageOverviewCommandsDeps = {
  statistics: Pick<VillageStatisticsRuntime, 'runVillageStatisticsRefreshQueueCycle' | 'getAccountOverviewProjection'>;
  autoVisitSchedule: Pick<StatisticsAutoVisitSchedule, 'noteVisit'>;
};

export function createVillageOverviewCommands({
  statistics,
  autoVisitSchedule,
}: VillageOverviewCommandsDeps): VillageOverviewCommands {
  return {
    // Here ok says only that the question was answered; whether there is anything usable is told
    // by state and snapshot.
    getVillageOverviewCommand: () => projectVillageOverviewCommandResult({ ok: true }),
    async refreshVillageOverviewCommand(page) {
      const outcome = await refreshVillageOverview(page);
      // The owner's look spares the bot its next one.
      if (outcome.ok) autoVisitSchedule.noteVisit();
      return projectVillageOverviewCommandResult(outcome);
    },
    refreshVillageOverview,
  };

  async function refreshVillageOverview(
    page: GamePage | null,
    options?: { automatic?: boolean },
  ): Promise<OverviewRefresh> {
    const cycle = await statistics.runVillageStatisticsRefreshQueueCycle(page, options);
    // A cycle that failed is handed on as it is, with its own reason.
    if (!cycle.ok) return cycle;
    const { state, reason } = cycle.snapshot;
    // A cycle can succeed and still bring a snapshot in an unusable state; that counts as a
    // failure, with a general reason if the snapshot names none.
    return isUsableAccountOverviewState(state) ? { ok: true } : { ok: false, reason: reason ?? 'snapshot-unavailable' };
  }

  function projectVillageOverviewCommandResult(outcome: OverviewRefresh): VillageOverviewAnswer {
    const { reason, state, loading, lastError, snapshot } = statistics.getAccountOverviewProjection();
    const observedAt = snapshot?.observedAt ?? null;
    // The order matters: a failed outcome's reason replaces the stored one, while { ok: true } has
    // no reason and leaves the stored one in place.
    return { reason, ...outcome, state, loading, lastError, observedAt, snapshot };
  }
}
