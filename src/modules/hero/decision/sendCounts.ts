/*
 * Counts the raids that use up the daily cap: real sends in either case, and outside live mode
 * also the day's dry runs that ended in a verdict to send.
 */
import { isSameLocalDay } from '../../../utils/localDay.ts';
import { HERO_MODE, type HeroMode } from '../settings/heroSettingsTypes.ts';
import { VERDICT } from '../state/decisionState.ts';
import { countRealSendsToday, RUN_OUTCOME, type RunRecord } from '../state/runRecords.ts';
import { timeOf } from '../timing/isoTime.ts';

/** A dry run also counts the raids that it would have sent. */
export function countSendsTodayForMode(runs: readonly RunRecord[], nowMs: number, mode: HeroMode): number {
  const realSends = countRealSendsToday(runs, nowMs);
  // Returning here keeps earlier dry runs from using up the live cap.
  if (mode === HERO_MODE.LIVE) return realSends;
  const wouldHaveSent = (run: RunRecord) =>
    run.outcome === RUN_OUTCOME.DRY_RUN &&
    run.verdict === VERDICT.WOULD_SEND &&
    isSameLocalDay(timeOf(run.decidedAt), nowMs);
  return realSends + runs.filter(wouldHaveSent).length;
}
