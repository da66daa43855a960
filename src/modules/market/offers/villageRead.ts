/*
 * Takes one village from activation to a decision about its offers. The order matters: the village
 * is activated, its offer tab opened and read until the list has settled, then older unverified
 * journal entries are settled by that list, and only then is the stock read and the decision made.
 * A step that fails ends the visit with its reason, and an interrupt has a result of its own.
 * `offerVillageStock` also serves the creating loop, which asks it again after each offer.
 */
import type { VillageRecord } from '../../../config/village.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import type { MarketVillageInput } from '../decide/villageInput.ts';
import { MARKET_JOURNAL_STATUS } from '../journal/journalEntry.ts';
import type { WorkingJournal } from '../journal/workingJournal.ts';
import type { CycleInputs, MarketContext } from '../marketContext.ts';
import { log } from '../marketLog.ts';
import { MARKET_NAVIGATION_CODE } from '../page/marketNavigation.ts';
import type { StockBarReading } from '../page/sendPageIdentity.ts';
import { asResourceSet } from '../resourceSet.ts';
import { decideVillageOffers, type OfferDecision } from './offerDecision.ts';
import { pausedOfferRows, type RowPause, settleableAt, unsettledOffers } from './offerPauses.ts';
import { countMatchingOffers } from './offerRows.ts';
import type { OfferVillageReason } from './offersTypes.ts';
import type { OfferTab } from './tab/offerTab.ts';
import type { OfferList } from './tab/offerTabRead.ts';
import { readSettledOfferTab } from './tab/settledRead.ts';

/** What every step of one village's visit works with. */
export type OfferVisit = {
  context: MarketContext;
  page: GamePage;
  tab: OfferTab;
  village: VillageRecord;
  journal: WorkingJournal;
};

/**
 * `reason: null` is what tells this type from `UndecidedVillage`.
 */
export type DecidedVillage = {
  reason: null;
  read: OfferList;
  settled: number;
  input: MarketVillageInput;
  pausedRows: ReadonlyMap<string, RowPause>;
  decision: OfferDecision;
};

/**
 * `read` and `settled` are there only when the list was read and the stock then failed.
 */
export type UndecidedVillage = { reason: OfferVillageReason; read?: OfferList; settled?: number };

export const OFFER_STOCK_BAR_MISMATCH = 'offer-stock-bar-mismatch';

/** Goes to the village's offer tab, and decides by what it shows. */
export async function readVillageOffers(
  visit: OfferVisit,
  inputs: CycleInputs,
): Promise<DecidedVillage | UndecidedVillage | 'interrupted'> {
  const { context, page, tab, village, journal } = visit;
  if (!(await context.activateVillage(page, village))) return { reason: 'village-activation-failed' };
  const opened = await context.openOfferTab(page, { expectedVillageId: village.id });
  if (!opened.ok) {
    // Only a missing marketplace is noted with the context; other codes are just handed back.
    if (opened.code === MARKET_NAVIGATION_CODE.NO_MARKETPLACE) context.noteAbsentMarketplace(village.id);
    return { reason: opened.code };
  }
  // Passed on as a function, so the bot's state is asked afresh after a look that settled nothing.
  const interrupt = () => !context.isBotRunning() || context.hasHigherPriorityWaiter();
  const read = await readSettledOfferTab(tab, village.id, { interrupt, now: context.now });
  // An interrupted read carries no `reason`, so the key itself has to be looked for.
  if (!read.ok) return 'interrupted' in read ? 'interrupted' : { reason: read.reason };
  const { merchants, offers } = read;
  context.publishMarketplaceRead(page, { villageId: village.id, page: 'offer', merchants, offers });

  // Taken first: a row that this very read settles is free only at the next.
  const pausedRows = pausedOfferRows(journal.entries, village.id, context.now());
  const settled = settleUnverifiedOffers(visit, read);
  const stockBar = await offerVillageStock(visit);
  // No decision is possible without a stock, but the list was read and the journal already
  // updated, so both results go back.
  if (!stockBar) return { reason: OFFER_STOCK_BAR_MISMATCH, read, settled };
  // The stock from the bar replaces whatever stock the retaken input holds.
  const input = { ...inputs.retake(village), stock: asResourceSet(stockBar) };
  const decision = decideVillageOffers({ village: input, read, settings: context.getSettings(), pausedRows });
  return { reason: null, read, settled, input, pausedRows, decision };
}

/** Null unless the page shows a stock, and as this village's. */
export async function offerVillageStock({ context, page, village }: OfferVisit): Promise<StockBarReading | null> {
  const stockBar = await context.observeStockBar(page);
  // Without a bar the left side is undefined, which equals no village id, so the result is null as
  // well.
  return stockBar?.villageId === village.id ? stockBar : null;
}

function settleUnverifiedOffers({ context, village, journal }: OfferVisit, { offers }: OfferList): number {
  const settledAt = context.now();
  const proof = { status: MARKET_JOURNAL_STATUS.OFFERED, verifiedBy: 'later-read', verifiedAt: settledAt };
  let settled = 0;
  for (const entry of unsettledOffers(journal.entries, village.id)) {
    // An entry without an id can't be updated. One without a settling time counts as infinitely
    // far off and stays; one settleable at 1000 is skipped at 900 and taken at 1000.
    if (!entry.id || (settleableAt(entry) ?? Infinity) > settledAt) continue;
    const settledCount = countMatchingOffers(offers, entry);
    // With 3 expected, 3 or 4 matching offers prove that it was made, and 2 do not. An unknown
    // expectation becomes Infinity, which no count reaches.
    const wasMade = settledCount >= (entry.expectedCount ?? Infinity);
    // Spreading `false` adds nothing, so an unproven entry is marked as settled while its status
    // stays untouched.
    journal.update(entry.id, { settledAt, settledCount, ...(wasMade && proof) });
    log(
      `Unverified offer ${entry.id} settled by a later Offer-tab read (${settledCount} matching open); the row is no longer paused.`,
    );
    settled += 1;
  }
  return settled;
}
