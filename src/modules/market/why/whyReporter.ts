/*
 * Logs the receiver reports that differ from what was last told about the same village, then a
 * line for each village that has dropped out of need, then a summary of the cycle. The memory of
 * what was told lives in the closure of one reporter, so the same reporter has to serve successive
 * cycles; a new one tells everything again.
 */
import { listStarving } from '../decide/starvingVillages.ts';
import { villageLabel } from '../marketLog.ts';
import { formatDuration } from './format.ts';
import { buildReceiverReports, describeCropEnd, type ExplainedDecision, nameIn } from './receiverReports.ts';

/** Tells why each village in need gets something or not, whenever that changes, and sums up every cycle. */
export type MarketWhyReporter = { report(cycle: ExplainedCycle): void };

type ExplainedCycle = ExplainedDecision & {
  /** Null in a dry run. */
  sent: number | null;
  pageReadCount: number;
  nextDelayMs: number | undefined;
};

export function createMarketWhyReporter(log: (line: string) => void): MarketWhyReporter {
  // Receiver id to the signature last logged for it.
  const told = new Map<string, string>();

  return {
    report(cycle) {
      const reports = buildReceiverReports(cycle);
      for (const { receiverId, signature, text } of reports) {
        if (told.get(receiverId) !== signature) log(text);
        told.set(receiverId, signature);
      }
      // Deleting the current key while iterating over a Map is well defined in JavaScript.
      // Forgetting the village also means that a later need is told again, even with the same
      // signature as before.
      for (const id of told.keys()) {
        if (reports.some(({ receiverId }) => receiverId === id)) continue;
        told.delete(id);
        log(`${nameIn(cycle.villages, id)} no longer needs resources.`);
      }
      log(buildCycleSummary(cycle, reports.length));
    },
  };
}

function buildCycleSummary(cycle: ExplainedCycle, needing: number): string {
  const { decision, villages, sent, pageReadCount, readLimit, nextDelayMs } = cycle;
  // The first entry of the list is presented as the most urgent. An empty list leaves this
  // undefined, and the summary then names no village.
  const [worst] = listStarving(decision, villages);
  const urgent = worst ? ` (most urgent: ${villageLabel(worst.village)}, ${describeCropEnd(worst.hoursLeft)})` : '';
  const parts = [
    needing === 0 ? 'no village needs resources' : `${needing} village(s) need resources${urgent}`,
    `${decision.plans.length} send(s) planned${sent === null ? '' : `, ${sent} sent`}`,
    `${pageReadCount} Marketplace page read(s)${decision.reads.length > 0 ? ` (limit of ${readLimit} reached)` : ''}`,
    nextDelayMs === undefined ? 'next check at the regular interval' : `next check in ${formatDuration(nextDelayMs)}`,
  ];
  return `Cycle summary: ${parts.join('; ')}.`;
}
