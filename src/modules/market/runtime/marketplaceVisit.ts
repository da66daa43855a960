/*
 * Visits one village's marketplace and answers present, absent, failed or interrupted. The village
 * is activated first, then the send tab is opened, read until it is drawn, and checked to belong
 * to that village. Only after that check do the journal, the offers and the data hub receive the
 * read, so a page of another village cannot spoil them. The waiting and checking steps are
 * exported and can be used on a send page that is already open.
 */
import type { VillageRecord } from '../../../config/village.ts';
import { safeErrorMessage } from '../../../utils/errors.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { pauseBeforeLook } from '../../../utils/pollUntil.ts';
import { buildMarketVillageInput, coordinatesOf, stockObservationOf } from '../decide/villageInput.ts';
import { MARKET_JOURNAL_STATUS } from '../journal/journalEntry.ts';
import type { WorkingJournal } from '../journal/workingJournal.ts';
import { log, villageLabel, warn } from '../marketLog.ts';
import { findMatchingTransports } from '../page/deliveryLists.ts';
import { MARKET_NAVIGATION_CODE } from '../page/marketNavigation.ts';
import type { InterruptedMarketplaceRead, MarketplaceRead } from '../page/marketplaceRead.ts';
import type { SendPage, SendResourcesRead } from '../page/sendPage.ts';
import { checkSendPageIdentity, type IdentityRefusal, isSendPageRendered } from '../page/sendPageIdentity.ts';
import { MARKET_MODULE, type Workbench } from './runtimeDeps.ts';

type RenderWait = { read: SendResourcesRead; renderReads: number; interrupted: boolean };

/**
 * Twenty reads have nineteen pauses between them, so with 200 to 350 ms each the wait lasts about
 * 3.8 to 6.7 seconds, plus the reading itself.
 */
const SEND_PAGE_RENDER_READS = 20;
const RENDER_PAUSE_MS = [200, 350] as const;
const LATER_READ_ARRIVAL_TOLERANCE_SEC = 180;

/** Goes to a village's send tab and reads it; the journal, the offers and the data hub learn what it shows. */
export async function readVillageMarketplace(
  bench: Workbench,
  page: GamePage,
  village: VillageRecord,
  journal: WorkingJournal,
): Promise<MarketplaceRead | InterruptedMarketplaceRead> {
  const { deps, context, offers } = bench;
  if (!(await context.activateVillage(page, village))) return { status: 'failed', reason: 'village-activation-failed' };
  // The snapshot is a by-product of being on the page; if recording it fails, a warning is enough
  // and the visit goes on.
  await deps
    .observeLoadedVillagePage(page, { source: MARKET_MODULE })
    .catch((error) => warn(`Village snapshot not recorded: ${safeErrorMessage(error)}`));

  const opened = await context.openSendResources(page, { expectedVillageId: village.id });
  if (!opened.ok) {
    // A missing building is a valid answer about the village, so it becomes 'absent'; other
    // navigation codes become failures.
    const isAbsent = opened.code === MARKET_NAVIGATION_CODE.NO_MARKETPLACE;
    return isAbsent ? noteAbsence(bench, village) : { status: 'failed', reason: opened.code };
  }
  const { read, renderReads, interrupted } = await readRenderedSendPage(bench, page, village.id);
  // Tested before read.ok, because an interrupted wait leaves a half-drawn page whose content
  // proves nothing. The stopped flag separates a stopping bot from a waiter with higher priority.
  if (interrupted) return { status: 'interrupted', stopped: !context.isBotRunning(), renderReads };
  if (!read.ok) return { status: 'failed', reason: read.reason, renderReads };
  const { merchants } = read;
  // Must come before the three calls below, which record the read under this village's id. A
  // doubtful page still returns its merchants, so the failure can be logged with them.
  const doubt = await verifySendPage(bench, page, village, read);
  if (doubt) return { status: 'failed', reason: doubt.code, detail: doubt.detail, renderReads, merchants };

  settleUnverifiedFromRead(village.id, read, journal, context.now());
  offers.noteOutgoingForOffers(village, read);
  context.publishMarketplaceRead(page, { villageId: village.id, page: 'sendResources', merchants });
  return { status: 'present', wayIn: opened.wayIn, page: read };
}

/** The game's script fills the tab after the page has come. Answers the last read, drawn or not. */
export async function readRenderedSendPage(
  { deps, context }: Workbench,
  page: GamePage,
  villageId: string,
): Promise<RenderWait> {
  const form = deps.sendFormOn(page);
  for (let renderReads = 1; ; renderReads += 1) {
    const read = await form.read();
    // The last allowed read ends the loop even if the tab is not drawn, so the caller must still
    // judge the read. A finished read also outranks an interruption: work already done is not
    // thrown away.
    const isOver = isSendPageRendered(read, villageId) || renderReads === SEND_PAGE_RENDER_READS;
    const interrupted = !isOver && (!context.isBotRunning() || context.hasHigherPriorityWaiter());
    if (isOver || interrupted) return { read, renderReads, interrupted };
    await pauseBeforeLook(RENDER_PAUSE_MS);
  }
}

/**
 * Compares the read with the village's id, its coordinates and the stock bar as observed now. Null
 * means no objection.
 */
export async function verifySendPage(
  { context }: Workbench,
  page: GamePage,
  village: VillageRecord,
  read: SendPage,
): Promise<IdentityRefusal | null> {
  const stockBar = await context.observeStockBar(page);
  return checkSendPageIdentity(read, {
    expectedVillageId: village.id,
    expectedCoordinates: coordinatesOf(village),
    stockBar,
  });
}

function noteAbsence({ deps, context }: Workbench, village: VillageRecord): MarketplaceRead {
  context.noteAbsentMarketplace(village.id);
  log(`No Marketplace in ${villageLabel(village)}; skipped as a donor.`);
  const input = buildMarketVillageInput(village, deps.getVillageSnapshot(village.id));
  return { status: 'absent', snapshot: stockObservationOf(input) };
}

/**
 * Looks for sends whose outcome was left open among the transports now shown as outgoing. A match
 * turns the entry into 'sent'; without one it stays unverified, as absence is not taken as proof
 * that nothing was sent.
 */
function settleUnverifiedFromRead(villageId: string, read: SendPage, journal: WorkingJournal, nowMs: number): void {
  for (const { id, status, donorId, arrivalAtMs, receiverCoordinates, resources } of journal.entries) {
    if (status !== MARKET_JOURNAL_STATUS.UNVERIFIED || donorId !== villageId) continue;
    // An entry without an arrival time gets zero seconds left and is skipped below, as is one that
    // should have arrived already.
    const secondsLeft = ((arrivalAtMs ?? nowMs) - nowMs) / 1_000;
    if (!id || !receiverCoordinates || !resources || secondsLeft <= 0) continue;
    // Coordinates and resources must match, and the arrival may differ by 180 seconds either way:
    // with 600 seconds left, a transport showing 420 to 780 fits. One without a shown arrival
    // counts as Infinity and never fits.
    const isShown = findMatchingTransports(read.outgoing, receiverCoordinates, resources).some(
      ({ arrivalInSeconds }) =>
        Math.abs((arrivalInSeconds ?? Infinity) - secondsLeft) <= LATER_READ_ARRIVAL_TOLERANCE_SEC,
    );
    if (!isShown) continue;
    journal.update(id, { status: MARKET_JOURNAL_STATUS.SENT, verifiedAt: nowMs, verifiedBy: 'later-read' });
    log(`Unverified send ${id} is now shown under Outgoing; marked sent.`);
  }
}
