/*
 * Turns the raw evidence of the create-offer dialog into a typed form and judges it against a row.
 * Parsing needs exactly two pickers, the first for giving and the second for wanting.
 * `formMismatch` then returns the first difference it finds, or null if the form may be submitted.
 * A failed read carries its reason in the same code set, so callers handle it like any other
 * mismatch.
 */
import type { MarketOfferTemplate, MarketResource } from '../../../../config/market.ts';
import { parseAmount } from '../../../../game/texts.ts';
import type { JsonRecord } from '../../../../utils/readers.ts';
import { hasClass } from '../../../../utils/text.ts';
import { MARKET_OFFER_RESOURCES } from '../../settings/marketFields.ts';
import type { CreateOfferEvidence, PickerEvidence } from './offerTab.page.ts';

export type OfferFormRead = OfferForm | { ok: false; reason: FormMismatch };

export type OfferForm = Omit<CreateOfferEvidence, 'pickers'> & Record<Side, FormSide> & { ok: true };

export type Side = 'give' | 'want';

export type FormSide = {
  /** The selected options; null for one that names no resource. */
  active: (MarketResource | null)[];
  /**
   * Parsed from the full text, whereas `rawValue` is shortened for display.
   */
  amount: number | null;
  rawValue: string | null;
  /** Null without an input. */
  inputDisabled: boolean | null;
};

export type FormMismatch = (typeof FORM_MISMATCH)[keyof typeof FORM_MISMATCH];

export const FORM_MISMATCH = {
  FORM_MISSING: 'create-offer-form-missing',
  FORM_UNREADABLE: 'create-offer-form-unreadable',
  GIVE_RESOURCE: 'give-resource-not-active',
  GIVE_AMOUNT: 'give-amount-mismatch',
  WANT_RESOURCE: 'want-resource-not-active',
  WANT_INPUT_DISABLED: 'want-input-disabled',
  WANT_AMOUNT: 'want-amount-mismatch',
  MAX_TIME: 'max-time-not-off',
  OWN_ALLIANCE: 'own-alliance-not-off',
  CREATE_MISSING: 'create-button-missing',
  CREATE_DISABLED: 'create-button-disabled',
  INPUT_MISSING: 'amount-input-missing',
  CLICK_FAILED: 'form-click-failed',
} as const;

const SHOWN_CHARACTERS = 16;

export function parseCreateOfferEvidence(evidence: CreateOfferEvidence | null): OfferFormRead {
  if (!evidence) return { ok: false, reason: FORM_MISMATCH.FORM_MISSING };
  const { pickers, ...rest } = evidence;
  // Position decides the side. One picker leaves `want` undefined and three fill `third`; both
  // make the form unreadable rather than risk swapped sides.
  const [give, want, third] = pickers.map(parsePicker);
  return give && want && !third
    ? { ok: true, give, want, ...rest }
    : { ok: false, reason: FORM_MISMATCH.FORM_UNREADABLE };
}

/** Null when the form shows exactly the row, with both options off: those are never pressed. */
export function formMismatch(form: OfferFormRead, row: MarketOfferTemplate): FormMismatch | null {
  if (!form.ok) return form.reason;
  // The checks run from the give side to the want side and end with the options and the button, so
  // a form with several faults reports the earliest.
  if (!showsResource(form.give, row.giveResource)) return FORM_MISMATCH.GIVE_RESOURCE;
  if (form.give.amount !== row.giveAmount) return FORM_MISMATCH.GIVE_AMOUNT;
  if (!showsResource(form.want, row.wantResource)) return FORM_MISMATCH.WANT_RESOURCE;
  if (form.want.inputDisabled) return FORM_MISMATCH.WANT_INPUT_DISABLED;
  if (form.want.amount !== row.wantAmount) return FORM_MISMATCH.WANT_AMOUNT;
  // Anything but a plain false fails, so an option whose state could not be read blocks the offer
  // just like one that is on.
  if (form.maxTimeChecked !== false) return FORM_MISMATCH.MAX_TIME;
  if (form.ownAllianceChecked !== false) return FORM_MISMATCH.OWN_ALLIANCE;
  // Null has to be caught before the next line, where it would pass for an enabled button.
  if (form.createDisabled === null) return FORM_MISMATCH.CREATE_MISSING;
  return form.createDisabled ? FORM_MISMATCH.CREATE_DISABLED : null;
}

export function showsResource({ active }: FormSide, resource: MarketResource): boolean {
  // Exactly one active option is required: `[lumber, null]` fails for lumber, because a second,
  // unknown option is selected too.
  return active.length === 1 && active[0] === resource;
}

/** What the journal keeps of a form that was not right. */
export function formDetail(form: OfferFormRead): JsonRecord {
  const { ok: formReadable, ...shown } = form;
  // Spreading false adds nothing, so an unreadable form leaves just `formReadable: false` without
  // its reason.
  return { formReadable, ...(formReadable && shown) };
}

/**
 * A class list that names no known resource becomes null instead of being dropped, which keeps the
 * number of active options true for `showsResource`.
 */
function parsePicker({ activeClasses, value, disabled }: PickerEvidence): FormSide {
  return {
    active: activeClasses.map((classes) => MARKET_OFFER_RESOURCES.find((name) => hasClass(classes, name)) ?? null),
    amount: parseAmount(value),
    rawValue: value?.slice(0, SHOWN_CHARACTERS) ?? null,
    inputDisabled: disabled,
  };
}
