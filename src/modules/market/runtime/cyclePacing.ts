/*
 * Works out how soon the next market cycle should run after a yield or a decision. An answer
 * without `nextDelayMs` leaves the timing to the regular interval. Two counters shared by the
 * methods limit quick retries in a row, one for yields and one for starvation. They are cleared in
 * `noteResult`, so it has to hear of each cycle's result; otherwise old retries would count
 * against later ones.
 */
import { drawShortRetryDelayMs, MAX_SHORT_YIELD_RETRIES } from '../../../core/shortRetry.ts';
import { MINUTE_MS } from '../../../utils/durations.ts';
import type { MarketDecision } from '../decide/decisionTypes.ts';
import { hasUrgentStarvation } from '../decide/starvingVillages.ts';
import type { MarketVillageInput } from '../decide/villageInput.ts';
import type { MarketContext } from '../marketContext.ts';
import { log } from '../marketLog.ts';
import type { MarketCycleResult, NextCycle } from '../marketStatusTypes.ts';

/** When the next cycle comes. Quick retries are counted, so that they can't go on for ever. */
export type CyclePacing = {
  afterYield(where: string): NextCycle & { status: 'yielded' };
  afterDecision(decision: MarketDecision, villages: readonly MarketVillageInput[], cycleAtMs: number): NextCycle;
  noteResult(result: MarketCycleResult): void;
};

/**
 * Lower bound for a planned wake-up, which also covers times that have already passed.
 */
const MIN_NEXT_DELAY_MS = 30_000;
const STARVATION_RETRY_DELAY_MS = { min: 60_000, max: 120_000 };
const MAX_STARVATION_RETRIES = 4;
/**
 * Doubles as a marker: `noteResult` recognises a starvation retry by this label, so the text must
 * be the same in both places.
 */
const STARVATION_RETRY_LABEL = 'market check (starvation)';

export function createCyclePacing({ random, getSettings }: Pick<MarketContext, 'random' | 'getSettings'>): CyclePacing {
  let consecutiveYields = 0;
  let consecutiveStarvationRetries = 0;

  return {
    afterYield(where) {
      consecutiveYields += 1;
      const yielding = `Yielding the page to higher-priority work ${where}`;
      // The count isn't cleared here, so further yields also wait for the normal interval until a
      // cycle ends in some other way.
      if (consecutiveYields > MAX_SHORT_YIELD_RETRIES) {
        log(`${yielding}; ${consecutiveYields} yields in a row, next cycle at the normal interval.`);
        return { status: 'yielded' };
      }
      const nextDelayMs = drawShortRetryDelayMs(random);
      log(`${yielding}; retry in ${Math.round(nextDelayMs / 1_000)}s.`);
      return { status: 'yielded', nextDelayMs, nextLabel: 'yield retry' };
    },
    afterDecision(decision, villages, cycleAtMs) {
      // Reads still outstanding mean that the decision isn't complete, so its wake time is
      // ignored. The choice is between a quick retry for urgent starvation and the regular
      // interval.
      if (decision.reads.length > 0) return hasUrgentStarvation(decision, villages, cycleAtMs) ? retryStarvation() : {};
      const { mode, checkIntervalMinutes } = getSettings();
      // Nothing was sent, so the same villages would be in need again at once.
      if (mode === 'dry-run' && decision.plans.length > 0) return {};
      // The second value of the interval setting is the longest regular wait.
      const [, regularMinutes] = checkIntervalMinutes;
      // Without a wake time this is Infinity, which exceeds the limit below and so gives the
      // regular interval.
      const delayMs = (decision.nextWakeMs ?? Infinity) - cycleAtMs;
      // One village's pause must not keep the others waiting.
      if (delayMs > regularMinutes * MINUTE_MS) return {};
      // With a limit of 10 minutes, a wake-up in 5 gives 300,000 ms, one in 10 seconds is raised
      // to 30,000 ms, and one in 20 minutes has already been left to the regular interval.
      return { nextDelayMs: Math.max(MIN_NEXT_DELAY_MS, delayMs), nextLabel: 'market check' };
    },
    noteResult(result) {
      if (result.status !== 'yielded') consecutiveYields = 0;
      // A yield in between doesn't end a row of starvation retries, because nothing was decided in
      // it. A decision without the retry label does.
      if (hasDecided(result) && result.nextLabel !== STARVATION_RETRY_LABEL) consecutiveStarvationRetries = 0;
    },
  };

  function retryStarvation(): NextCycle {
    // Four retries are granted; the fifth request in a row gets the regular interval. Its answer
    // carries no label, which lets `noteResult` start the count anew.
    if (consecutiveStarvationRetries >= MAX_STARVATION_RETRIES) {
      log(`Starvation retries used up (${MAX_STARVATION_RETRIES} in a row); next check at the regular interval.`);
      return {};
    }
    consecutiveStarvationRetries += 1;
    const { min, max } = STARVATION_RETRY_DELAY_MS;
    // Spread evenly between one and two minutes: a draw of 0.5 gives 90,000 ms.
    const nextDelayMs = Math.round(min + random() * (max - min));
    log(
      `Starvation retry ${consecutiveStarvationRetries}/${MAX_STARVATION_RETRIES}: a village runs out of crop within the hour and the page-read limit stopped this cycle; next check in ${Math.round(nextDelayMs / 1_000)}s.`,
    );
    return { nextDelayMs, nextLabel: STARVATION_RETRY_LABEL };
  }
}

/**
 * A cycle that ran out of page reads counts as decided too, since it reached a decision with what
 * it had.
 */
export function hasDecided({ status }: MarketCycleResult): boolean {
  return status === 'decided' || status === 'read-budget-exhausted';
}
