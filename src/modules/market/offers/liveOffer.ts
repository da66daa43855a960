/*
 * Makes one live offer in a village and tells the outcome wherever it matters. A pending journal
 * entry is written before the button is pressed, and the outcome then turns it into a proven, a
 * refused or a still unverified offer. If the program stops in between, the entry is left as
 * unverified, so the journal doesn't lose a press that may have worked. The settings are asked
 * again through the order's gate while the attempt runs.
 */
import { beginAnewIfChanged, FORM_CHANGED } from '../../../game/forms.ts';
import { buildUnverifiedOfferAlert } from '../alertTexts.ts';
import { MARKET_JOURNAL_STATUS } from '../journal/journalEntry.ts';
import { log, villageLabel, warn } from '../marketLog.ts';
import { villageSwitches } from '../settings/marketFields.ts';
import { countMatchingOffers, describeOfferRow, findOfferRow } from './offerRows.ts';
import type { OfferDecisionRow } from './offersTypes.ts';
import { createOneOffer, type OfferOrder } from './tab/createOneOffer.ts';
import type { GateRefusal, OfferAttemptResult, PressedOffer, RefusedOffer } from './tab/offerAttempt.ts';
import type { OfferList } from './tab/offerTabRead.ts';
import { readSettledOfferTab } from './tab/settledRead.ts';
import type { OfferVisit } from './villageRead.ts';

/** One attempt with all that is told of it: journal, log, activity and alert. */
export async function createLiveOffer(
  visit: OfferVisit,
  { rowKey, rowIndex, template, merchantsPerOffer }: OfferDecisionRow,
  lastRead: OfferList,
): Promise<OfferAttemptResult> {
  const { context, tab, village, journal } = visit;
  const { OFFERED, OFFER_SKIPPED, OFFER_UNVERIFIED } = MARKET_JOURNAL_STATUS;
  const createdAt = context.now();
  // Made before the attempt, so that the pending entry and its later update share one id.
  const id = `market-offer-${createdAt}-${village.id}-${rowIndex}`;
  const label = `${describeOfferRow(template)} in ${villageLabel(village)}`;
  const beforeCount = countMatchingOffers(lastRead.offers, template);
  const place = { villageId: village.id, villageName: village.name || null };
  const row = { rowKey, rowIndex, ...template, merchantsPerOffer, beforeCount };
  const fields = { mode: 'live', requestedMode: 'live', createdAt, ...place, ...row } as const;

  const order: OfferOrder = {
    template,
    beforeCount,
    stillAllowed: () => findPressRefusal(visit, rowKey, beforeCount),
    beforePress: recordAttempt,
    // Once the button is pressed, only the troops' safety is worth an offer left unproven.
    readSettledOffers: () =>
      readSettledOfferTab(tab, village.id, { interrupt: context.hasCriticalWaiter, now: context.now }),
  };
  let isAnnounced = false;
  // Tries anew when the form changed under the attempt; the callbacks in the order are shared by
  // the tries.
  const attempt = await beginAnewIfChanged(
    () => createOneOffer(tab, order),
    (ended) => ended.status === 'refused' && ended.code === FORM_CHANGED,
  );
  if (attempt.status === 'refused') tellRefused(attempt);
  else if (attempt.status === 'offered') tellProven(attempt);
  else tellUnverified(attempt);
  return attempt;

  function recordAttempt(): { ok: boolean } {
    // A second try finds its entry already written and must not add another.
    if (isAnnounced) return { ok: true };
    // With two matching offers open before, three are expected after. An answer that is not ok
    // keeps the button from being pressed.
    const pending = { status: OFFER_UNVERIFIED, verification: 'pending', expectedCount: beforeCount + 1 };
    const answer = journal.record([{ id, ...fields, ...pending }]);
    isAnnounced = answer.ok;
    return answer;
  }

  function tellRefused({ status: _, yielded, ...refusal }: RefusedOffer): void {
    // An entry already written has to be taken back, or it would stand as an unverified offer.
    // Giving way to other work before that leaves no entry at all.
    if (isAnnounced) journal.update(id, { ...refusal, status: OFFER_SKIPPED, verification: null });
    else if (!yielded) journal.record([{ ...fields, ...refusal, status: OFFER_SKIPPED }]);
    if (yielded) {
      log(`LIVE offer ${label} not pressed: higher-priority work is waiting.`);
      return;
    }
    const { code, mismatch, dialogClosed } = refusal;
    warn(
      `LIVE offer ${label} not pressed: ${code}${mismatch ? ` (${mismatch})` : ''}; dialog closed: ${dialogClosed}.`,
    );
  }

  function tellProven({ afterCount, pressError }: PressedOffer): void {
    const { giveResource: give, giveAmount, wantResource: want, wantAmount, positions } = template;
    const verifiedAt = context.now();
    journal.update(id, { status: OFFERED, verification: 'new-offer-row', verifiedAt, afterCount, pressError });
    log(`LIVE offered ${label} (open ${afterCount}/${positions}).`);
    const params = { give, giveAmount, want, wantAmount, merchants: merchantsPerOffer };
    context.recordActivity({ kind: 'offerCreated', ...place, params });
  }

  function tellUnverified({ status: _, read: __, code, ...seen }: PressedOffer & { status: 'unverified' }): void {
    // The status is left out of the patch, because the pending entry is already offer-unverified;
    // only the reason and what was seen are added.
    journal.update(id, { verification: code, checkedAt: context.now(), ...seen });
    warn(`LIVE offer ${label} UNVERIFIED (${code}); never retried, row paused until a later Offer-tab read.`);
    context.sendAlert(buildUnverifiedOfferAlert({ ...place, ...template, code }));
  }
}

/**
 * Reads the settings afresh, since the owner may change them while the dialog is filled. Waiting
 * work is asked about last, so a lasting reason wins over mere giving way.
 */
function findPressRefusal({ context, village }: OfferVisit, rowKey: string, openCount: number): GateRefusal | null {
  const settings = context.getSettings();
  if (!context.isBotRunning()) return { code: 'bot-stopped' };
  if (!context.isMarketEnabled()) return { code: 'market-not-allowed' };
  if (settings.offersMode !== 'live') return { code: 'offers-mode-not-live' };
  if (!villageSwitches(settings, village.id).offers) return { code: 'village-offers-off' };
  const row = findOfferRow(settings, village.id, rowKey);
  if (!row) return { code: 'offer-row-removed' };
  // With one offer open and the positions lowered from three to one, the row is full and nothing
  // more is pressed.
  if (row.positions <= openCount) return { code: 'offer-row-full' };
  return context.hasHigherPriorityWaiter() ? { code: 'higher-priority-waiter', yielded: true } : null;
}
