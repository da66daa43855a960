/*
 * Describes how an attempt to create one offer can end. `status` separates a refusal, where
 * nothing was pressed, from a press that was either proven or left unverified. Gate refusals widen
 * into refusals with form details, and the codes name the cause in both branches.
 */
import type { JsonRecord } from '../../../../utils/readers.ts';
import type { FormMismatch } from './offerForm.ts';
import type { OfferList } from './offerTabRead.ts';

export type OfferAttemptResult = RefusedOffer | PressedOffer;

/** Nothing was pressed. */
export type RefusedOffer = OfferRefusal & { status: 'refused'; dialogClosed: boolean };

export type OfferRefusal = GateRefusal & {
  mismatch?: FormMismatch;
  detail?: JsonRecord;
};

/** One that has yielded only gives way to other work. */
export type GateRefusal = { code: string; yielded?: true };

/**
 * An error here does not rule out `offered`: the press may reject and the list still show the new
 * offer.
 */
export type PressedOffer = OfferProof & { pressError: string | null };

/** Count and read are the last that could be had. */
export type OfferProof = { afterCount: number | null; read: OfferList | null } & (
  | { status: 'offered' }
  | { status: 'unverified'; code: string; dialogClosed?: boolean }
);

export const MARKET_OFFER_CODE = {
  DIALOG_ALREADY_OPEN: 'create-dialog-already-open',
  OPEN_BUTTON_MISSING: 'create-offer-button-missing',
  DIALOG_NOT_OPENED: 'create-dialog-not-opened',
  FORM_MISMATCH: 'form-mismatch',
  JOURNAL_WRITE_FAILED: 'journal-write-failed',
  NO_NEW_OFFER_ROW: 'no-new-offer-row',
  OFFER_COUNT_JUMPED: 'offer-count-jumped',
  DIALOG_STILL_OPEN: 'dialog-still-open',
  VERIFY_READ_FAILED: 'verify-read-failed',
  VERIFY_INTERRUPTED: 'verify-interrupted',
} as const;
