/*
 * Defines what a send reports: an outcome, a reason code, the travel details and the evidence
 * gathered on the way. A send starts from an empty evidence object, fills it page by page and
 * passes it to the builder, which derives the clicked flag from the outcome so that the two cannot
 * disagree. The outcome and reason types are drawn from the constant tables, so a new entry in a
 * table widens its type at once.
 */
import type { ConfirmPageRead } from '../../rallyPoint/confirmPage.page.ts';
import type { Departure, PostConfirmRead } from '../../rallyPoint/departure.ts';
import type { SendFormRead } from '../../rallyPoint/sendForm.page.ts';

export type HeroSendOutcome = (typeof HERO_SEND_OUTCOME)[keyof typeof HERO_SEND_OUTCOME];
export type HeroSendReason = (typeof HERO_SEND_REASON)[keyof typeof HERO_SEND_REASON];

/**
 * The map id identifies the tile in the raid link, whereas the form and the confirmation page are
 * checked by x and y.
 */
export type SendTarget = { x: number; y: number; mapId: number };

/** The way there, as the confirmation page tells it. */
export type Travel = { outboundSeconds: number | null; arrivalClock: string | null };

/** What stood there instead of the send form. */
export type MissingFormRead = {
  /**
   * Null when the address has no form that may be logged.
   */
  path: string | null;
  /**
   * Zero means that the page was searched and held none; null means that the count failed or ran
   * out of time. The same goes for the two counts below.
   */
  tileDialogCount: number | null;
  sendRootCount: number | null;
  troopsTableCount: number | null;
};

/** All that a send saw. It holds the form's one-time action: none of it is stored. */
export type SendEvidence = {
  /**
   * Null as a whole until a form was read; the inner null means that the send ended before the
   * form was read again with the hero in it.
   */
  form: { arrival: SendFormRead; entered: SendFormRead | null } | null;
  /**
   * Filled only when the wait for the form fails, which ends the send, so it does not occur
   * together with a form read.
   */
  formMissing: MissingFormRead | null;
  confirm: ConfirmPageRead | null;
  /**
   * Null both when Confirm was not reached and when the read after it failed; the outcome tells
   * the two apart.
   */
  postConfirm: (PostConfirmRead & { departure: Departure }) | null;
};

/**
 * Travel details are null for a send that ended before the press, even if the confirmation page
 * had already shown them.
 */
export type HeroSendResult = Travel & {
  outcome: HeroSendOutcome;
  /** Null only for a send that is proven. */
  reasonCode: string | null;
  /**
   * True for an unverified send as well, so it means that the button may have been pressed, not
   * that it surely was.
   */
  confirmClicked: boolean;
  evidence: SendEvidence;
};

export const HERO_SEND_OUTCOME = {
  SENT: 'sent',
  /** The hero may be on his way: it counts as a send, and is never repeated. */
  SENT_UNVERIFIED: 'sent-unverified',
  ABORTED_BEFORE_CONFIRM: 'aborted-before-confirm',
  REFUSED: 'refused',
} as const;

/**
 * The values are what ends up in results and log lines. A result's reason can also be a code from
 * outside this table, such as a stop or a failed intent record. One value lacks the common
 * HERO_SEND_ prefix, so a match on the prefix would miss it.
 */
export const HERO_SEND_REASON = {
  TARGET_INVALID: 'HERO_SEND_TARGET_INVALID',
  HOME_VILLAGE_INVALID: 'HERO_SEND_HOME_VILLAGE_INVALID',
  TIMING_INVALID: 'HERO_SEND_TIMING_INVALID',
  DIALOG_NOT_UNIQUE: 'HERO_SEND_DIALOG_NOT_UNIQUE',
  RAID_LINK_MISSING: 'HERO_SEND_RAID_LINK_MISSING',
  RAID_LINK_NOT_UNIQUE: 'HERO_SEND_RAID_LINK_NOT_UNIQUE',
  RAID_LINK_TARGET_MISMATCH: 'HERO_SEND_RAID_LINK_TARGET_MISMATCH',
  RAID_LINK_CLICK_FAILED: 'HERO_SEND_RAID_LINK_CLICK_FAILED',
  CLICK_DEADLINE: 'HERO_SEND_CLICK_DEADLINE',
  CLICK_POINT_NOT_ON_TARGET: 'HERO_SEND_CLICK_POINT_NOT_ON_TARGET',
  FORM_NOT_REACHED: 'HERO_SEND_FORM_NOT_REACHED',
  FORM_SHAPE_UNEXPECTED: 'HERO_SEND_FORM_SHAPE_UNEXPECTED',
  FORM_TARGET_MISMATCH: 'HERO_SEND_FORM_TARGET_MISMATCH',
  FORM_EVENT_TYPE_NOT_RAID: 'HERO_SEND_FORM_EVENT_TYPE_NOT_RAID',
  HERO_NOT_IN_VILLAGE: 'HERO_NOT_IN_VILLAGE',
  HERO_INPUT_DISABLED: 'HERO_SEND_HERO_INPUT_DISABLED',
  HERO_NOT_AVAILABLE: 'HERO_SEND_HERO_NOT_AVAILABLE',
  FORM_PREFILLED: 'HERO_SEND_FORM_PREFILLED',
  ACTIVE_VILLAGE_UNPROVEN: 'HERO_SEND_ACTIVE_VILLAGE_UNPROVEN',
  ACTIVE_VILLAGE_MISMATCH: 'HERO_SEND_ACTIVE_VILLAGE_MISMATCH',
  HERO_ENTRY_FAILED: 'HERO_SEND_HERO_ENTRY_FAILED',
  HERO_ENTRY_UNPROVEN: 'HERO_SEND_HERO_ENTRY_UNPROVEN',
  OK_BUTTON_NOT_UNIQUE: 'HERO_SEND_OK_BUTTON_NOT_UNIQUE',
  OK_CLICK_FAILED: 'HERO_SEND_OK_CLICK_FAILED',
  CONFIRM_NOT_REACHED: 'HERO_SEND_CONFIRM_NOT_REACHED',
  CONFIRM_SHAPE_UNEXPECTED: 'HERO_SEND_CONFIRM_SHAPE_UNEXPECTED',
  CONFIRM_TARGET_MISMATCH: 'HERO_SEND_CONFIRM_TARGET_MISMATCH',
  CONFIRM_EVENT_TYPE_NOT_RAID: 'HERO_SEND_CONFIRM_EVENT_TYPE_NOT_RAID',
  CONFIRM_HERO_COUNT_NOT_ONE: 'HERO_SEND_CONFIRM_HERO_COUNT_NOT_ONE',
  CONFIRM_NOT_HERO_ONLY: 'HERO_SEND_CONFIRM_NOT_HERO_ONLY',
  CONFIRM_VILLAGE_MISMATCH: 'HERO_SEND_CONFIRM_VILLAGE_MISMATCH',
  CONFIRM_REDEPLOYS_HERO: 'HERO_SEND_CONFIRM_REDEPLOYS_HERO',
  CONFIRM_TARGET_NOT_NATURE: 'HERO_SEND_CONFIRM_TARGET_NOT_NATURE',
  CONFIRM_BUTTON_NOT_UNIQUE: 'HERO_SEND_CONFIRM_BUTTON_NOT_UNIQUE',
  CONFIRM_CLICK_FAILED: 'HERO_SEND_CONFIRM_CLICK_FAILED',
  CONFIRM_DEADLINE: 'HERO_SEND_CONFIRM_DEADLINE',
  CONFIRM_POINT_NOT_ON_TARGET: 'HERO_SEND_CONFIRM_POINT_NOT_ON_TARGET',
  CONFIRM_PAGE_COVERED: 'HERO_SEND_CONFIRM_PAGE_COVERED',
  POST_CONFIRM_UNVERIFIED: 'HERO_SEND_POST_CONFIRM_UNVERIFIED',
  PAGE_ERROR: 'HERO_SEND_PAGE_ERROR',
} as const;

/**
 * One shared object, which the builder spreads into each result and does not hand out itself.
 */
export const NO_TRAVEL: Travel = { outboundSeconds: null, arrivalClock: null };

/**
 * Returns a new object on each call, because a send writes into it; a shared one would mix the
 * evidence of two sends.
 */
export function emptyEvidence(): SendEvidence {
  return { form: null, formMissing: null, confirm: null, postConfirm: null };
}

export function buildSendResult(
  outcome: HeroSendOutcome,
  reasonCode: string | null,
  evidence: SendEvidence,
  travel: Travel = NO_TRAVEL,
): HeroSendResult {
  // The evidence is passed on by reference, so a later change to it would show in the result too.
  return { outcome, reasonCode, confirmClicked: isSent({ outcome }), ...travel, evidence };
}

/**
 * Unverified counts as sent, so that a raid which may be under way is not treated as one that
 * never left.
 */
export function isSent({ outcome }: { outcome: HeroSendOutcome }): boolean {
  return outcome === HERO_SEND_OUTCOME.SENT || outcome === HERO_SEND_OUTCOME.SENT_UNVERIFIED;
}
