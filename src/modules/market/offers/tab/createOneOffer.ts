import type { MarketOfferTemplate } from '../../../../config/market.ts';
import { FORM_CHANGED, isFormChanged } from '../../../../game/forms.ts';
import { safeErrorMessage } from '../../../../utils/errors.ts';
import { pauseBeforeLook } from '../../../../utils/pollUntil.ts';
import { countMatchingOffers } from '../offerRows.ts';
import {
  type GateRefusal,
  MARKET_OFFER_CODE,
  type OfferAttemptResult,
  type OfferProof,
  type OfferRefusal,
} from './offerAttempt.ts';
import { cancelDialog, closesByItself, prepareOfferDialog } from './offerDialog.ts';
import type { OfferTab } from './offerTab.ts';
import type { SettledOfferRead } from './settledRead.ts';

export type OfferOrder = {
  template: MarketOfferTemplate;
  /** The open offers that match the row already. */
  beforeCount: number;
  /** Null while it is. */
  stillAllowed(): GateRefusal | null;
  /** Writes the attempt down; without that nothing is pressed. */
  beforePress(): { ok: boolean };
  readSettledOffers(): Promise<SettledOfferRead>;
};

const VERIFY_ATTEMPTS = 3;
const VERIFY_PAUSE_MS = [800, 1_500] as const;

/** The game asks for no confirmation: a second press would be a second offer, so there is never one. */
export async function createOneOffer(tab: OfferTab, order: OfferOrder): Promise<OfferAttemptResult> {
  const refusal = (await prepareOfferDialog(tab, order.template)) ?? order.stillAllowed();
  if (refusal) return refuse(tab, refusal);
  if (!order.beforePress().ok) return refuse(tab, { code: MARKET_OFFER_CODE.JOURNAL_WRITE_FAILED });

  const atPress: { refusal?: GateRefusal } = {};
  // With the pointer on the button, pressing frees the page no later than cancelling would.
  const isStillRight = () => {
    const late = order.stillAllowed();
    if (late && !late.yielded) atPress.refusal = late;
    return !atPress.refusal;
  };
  // A press that fails may have made the offer all the same.
  const pressError = await tab.pressCreate(isStillRight).then(
    () => null,
    (error) => {
      if (isFormChanged(error)) atPress.refusal = { code: FORM_CHANGED };
      return safeErrorMessage(error);
    },
  );
  if (atPress.refusal) return refuse(tab, atPress.refusal);
  return { pressError, ...(await proveOffer(tab, order)) };
}

async function refuse(tab: OfferTab, refusal: OfferRefusal): Promise<OfferAttemptResult> {
  return { status: 'refused', ...refusal, dialogClosed: await cancelDialog(tab) };
}

/** Exactly one more matching offer, no fewer and no more. */
async function proveOffer(
  tab: OfferTab,
  { template, beforeCount, readSettledOffers }: OfferOrder,
): Promise<OfferProof> {
  let seen: Pick<OfferProof, 'afterCount' | 'read'> = { afterCount: null, read: null };
  const unverified = (code: string) => ({ status: 'unverified', code, ...seen }) as const;
  if (!(await closesByItself(tab))) {
    return { ...unverified(MARKET_OFFER_CODE.DIALOG_STILL_OPEN), dialogClosed: await cancelDialog(tab) };
  }
  for (let attempt = 0; attempt < VERIFY_ATTEMPTS; attempt += 1) {
    if (attempt > 0) await pauseBeforeLook(VERIFY_PAUSE_MS);
    const read = await readSettledOffers();
    if ('interrupted' in read) return unverified(MARKET_OFFER_CODE.VERIFY_INTERRUPTED);
    if (!read.ok) continue;
    const afterCount = countMatchingOffers(read.offers, template);
    seen = { afterCount, read };
    if (afterCount === beforeCount + 1) return { status: 'offered', ...seen };
    if (afterCount > beforeCount) return unverified(MARKET_OFFER_CODE.OFFER_COUNT_JUMPED);
  }
  return unverified(seen.read ? MARKET_OFFER_CODE.NO_NEW_OFFER_ROW : MARKET_OFFER_CODE.VERIFY_READ_FAILED);
}
