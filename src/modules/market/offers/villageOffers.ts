/*
 * Creates a village's planned offers one after another until no row is left to serve, an attempt
 * ends as anything but `offered`, the stock can't be read, or the bot has to stop or give way.
 * Each round picks a row, attempts it, books what it cost and decides again from the newest list
 * and stock. `counts` is changed in place, and the returned `read` is the latest list the loop
 * holds.
 */
import { humanPause } from '../../../utils/pace.ts';
import { eachResource } from '../../../utils/resources.ts';
import { log, villageLabel, warn } from '../marketLog.ts';
import { noResources } from '../resourceSet.ts';
import { formatWhyDetail } from '../why/format.ts';
import { describeOfferVillageReason } from '../why/reasonTexts.ts';
import { createLiveOffer } from './liveOffer.ts';
import { decideVillageOffers } from './offerDecision.ts';
import { offersHead } from './offerNotes.ts';
import { OFFER_STOCK_KEY } from './offerRows.ts';
import type { OfferAttemptResult } from './tab/offerAttempt.ts';
import type { OfferList } from './tab/offerTabRead.ts';
import { type DecidedVillage, OFFER_STOCK_BAR_MISMATCH, type OfferVisit, offerVillageStock } from './villageRead.ts';

export type OfferCounts = Record<OfferAttemptResult['status'], number>;

/** A visit that gave way or was stopped leaves the village due. */
export type VisitEnd = 'done' | 'yielded' | 'stopped';

const OFFER_PAUSE_BETWEEN_MS = [3_000, 8_000] as const;
const OFFER_STOP_CODES = ['bot-stopped', 'market-not-allowed', 'offers-mode-not-live'];

/** One offer at a time, each decided anew by the read that proved the one before; adds its attempts to the counts. */
export async function createVillageOffers(
  visit: OfferVisit,
  first: DecidedVillage,
  counts: OfferCounts,
): Promise<{ end: VisitEnd; read: OfferList }> {
  const { context } = visit;
  const { input, pausedRows } = first;
  // Offers that are taken as fast as they are made must not keep the visit going.
  const allowance = new Map(first.decision.rows.map(({ rowKey, missing }) => [rowKey, missing]));
  // A copy, because the loop subtracts from it and `input.stock` has to stay as it was.
  const unspent = { ...(input.stock ?? noResources()) };
  let { read, decision } = first;

  for (let created = 0; ; created += 1) {
    // A row with 2 missing offers starts with an allowance of 2. After two offers it stands at 0
    // and the row is passed over, even if the new decision still plans more for it.
    const row = decision.rows.find(({ rowKey, planned }) => planned > 0 && allowance.get(rowKey));
    if (!row) return { end: 'done', read };
    if (created > 0) {
      // The bot's state is asked after the pause, since it can change during those seconds.
      await humanPause(...OFFER_PAUSE_BETWEEN_MS);
      if (!context.isBotRunning()) return { end: 'stopped', read };
      if (context.hasHigherPriorityWaiter()) return { end: 'yielded', read };
    }

    const attempt = await createLiveOffer(visit, row, read);
    // A refused attempt leaves the list as it was; otherwise the attempt's own read takes over if
    // it has one.
    if (attempt.status !== 'refused') read = attempt.read ?? read;
    if (attempt.status !== 'refused' || !attempt.yielded) counts[attempt.status] += 1;
    if (attempt.status !== 'offered') return { end: endAfter(attempt, visit), read };
    allowance.set(row.rowKey, (allowance.get(row.rowKey) ?? 0) - 1);
    // With 5000 in stock and 1000 given, 4000 is left here. If the bar still shows 5000, the
    // minimum below takes 4000; if it shows 3500, it takes 3500.
    unspent[OFFER_STOCK_KEY[row.template.giveResource]] -= row.template.giveAmount;

    const stockBar = await offerVillageStock(visit);
    // `created` goes up only at the end of a round, so the offer just made is added for the log.
    if (!stockBar) {
      logStockLost(visit, created + 1);
      return { end: 'done', read };
    }
    // The bar may not have followed yet.
    const stock = eachResource((key) => Math.min(stockBar[key] ?? 0, unspent[key]));
    decision = decideVillageOffers({ village: { ...input, stock }, read, settings: context.getSettings(), pausedRows });
  }
}

/**
 * The dialog is checked first, so one left open ends the visit as `yielded` even when the code is
 * a stop code.
 */
function endAfter(attempt: Exclude<OfferAttemptResult, { status: 'offered' }>, { village }: OfferVisit): VisitEnd {
  if (attempt.dialogClosed === false) {
    warn(
      `The Create offer dialog in ${villageLabel(village)} did not close; the page state is unknown, the offers pass stops for this cycle.`,
    );
    return 'yielded';
  }
  if (attempt.status === 'refused' && attempt.yielded) return 'yielded';
  return OFFER_STOP_CODES.includes(attempt.code) ? 'stopped' : 'done';
}

function logStockLost({ village }: OfferVisit, created: number): void {
  const why = describeOfferVillageReason(OFFER_STOCK_BAR_MISMATCH);
  log(`${offersHead(village)}: stopped after ${created} offer(s) created — ${why}.${formatWhyDetail({ created })}`);
}
