/*
 * Alternates between deciding and reading marketplaces until the decision needs no further page.
 * Each read goes into a map that the next decide call receives, so a decision can build on what
 * was just seen. The loop ends with a decision, with a stop of the bot, or by yielding the page to
 * a waiter with higher priority.
 */
import type { GamePage } from '../../../utils/gamePage.ts';
import type { MarketDecision, MarketReadRequest } from '../decide/decisionTypes.ts';
import type { WorkingJournal } from '../journal/workingJournal.ts';
import type { CycleInputs } from '../marketContext.ts';
import { log, villageLabel, warn } from '../marketLog.ts';
import type { FailedMarketplaceRead, MarketplaceRead, PageReads } from '../page/marketplaceRead.ts';
import { formatWhyDetail } from '../why/format.ts';
import { describeReadFailure } from '../why/reasonTexts.ts';
import { readVillageMarketplace } from './marketplaceVisit.ts';
import type { Workbench } from './runtimeDeps.ts';

export type ReadLoop = {
  page: GamePage;
  inputs: CycleInputs;
  journal: WorkingJournal;
  decide(pageReads: PageReads): MarketDecision;
};

export type ReadLoopEnd =
  | { ended: 'decided'; decision: MarketDecision; pageReads: PageReads }
  | { ended: 'stopped' }
  | { ended: 'yielded'; where: string };

/**
 * Counts villages with a stored read, failed ones included, so failures use up the allowance too.
 */
export const MAX_PAGE_READS_PER_CYCLE = 4;

/** Decides, reads the one page that the decision asks for, and decides again. */
export async function runReadLoop(bench: Workbench, { page, inputs, journal, decide }: ReadLoop): Promise<ReadLoopEnd> {
  const pageReads = new Map<string, MarketplaceRead>();
  for (;;) {
    const decision = decide(pageReads);
    // Only the first request is followed; the others wait, since the next decision may no longer
    // need them.
    const [request] = decision.reads;
    const village = inputs.rawVillages.find(({ id }) => id === request?.villageId);
    // At the limit the decision is returned as it stands, even if it still asks for reads.
    if (!request || !village || pageReads.size >= MAX_PAGE_READS_PER_CYCLE)
      return { ended: 'decided', decision, pageReads };
    // Skipped before the first read, so this check cannot end a cycle that has read nothing yet.
    if (pageReads.size > 0 && bench.context.hasHigherPriorityWaiter()) {
      return { ended: 'yielded', where: 'between page reads' };
    }

    const name = villageLabel(village);
    const read = await readVillageMarketplace(bench, page, village, journal);
    // An interrupted read is not put in the map, so no decision rests on a half-loaded page.
    if (read.status === 'interrupted') {
      const why = read.stopped ? 'because the bot is stopping' : 'before the page finished loading';
      log(
        `Marketplace read of ${name} stopped ${why} (after ${read.renderReads} read(s)); nothing is recorded for it.`,
      );
      return read.stopped ? { ended: 'stopped' } : { ended: 'yielded', where: 'during a Marketplace page read' };
    }
    if (read.status === 'failed') logReadFailure(name, request, read);
    // Failures are stored as well, which lets the next decision see that this village could not be
    // read.
    pageReads.set(village.id, read);
    // Comes before the next decide call, because the visit may have changed what is known of the
    // village.
    inputs.retake(village);
  }
}

function logReadFailure(name: string, { role }: MarketReadRequest, read: FailedMarketplaceRead): void {
  const { reason, merchants, renderReads, detail } = read;
  // Each part appears only if the read got that far, for example "merchants 3/10, after 20 page
  // read(s)"; false, zero and undefined are filtered out.
  const extras = [
    typeof merchants?.total === 'number' && `merchants ${merchants.available}/${merchants.total}`,
    renderReads && `after ${renderReads} page read(s)`,
  ].filter(Boolean);
  const why = `${describeReadFailure(reason)}${extras.length > 0 ? `; ${extras.join(', ')}` : ''}`;
  warn(`Marketplace read of ${name} (${role}) failed: ${why}. It is not used this cycle.${formatWhyDetail(detail)}`);
}
