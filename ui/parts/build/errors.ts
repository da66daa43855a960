/*
 * Turns the error codes and loosely typed details of building requests into sentences, tooltips
 * and row numbers. Codes are looked up in the table of this module first and then among the shared
 * build reasons. An error about one row of a draft wraps another error in its details, so its text
 * is made by going through the same lookup again for the inner one. Details are of unknown shape
 * and are read through helpers, with a dash or a fallback text where a fact is missing.
 */
import type { ProposalError, TemplateApprovalAnswer } from '../../../src/control/build/proposalAnswers.ts';
import type { TextKey } from '../../i18n/dictionaries.ts';
import { translate } from '../../i18n/translate.ts';
import { fieldsOf, filledText } from '../fields.ts';
import { NOT_AVAILABLE } from '../format.ts';
import { type Facts, finiteNumber, wholeNumber } from './facts.ts';
import { getWorkLabel } from './labels.ts';
import { findMainReasonText, getBuildReasonTooltip, getDirectReasonText } from './reasons.ts';
import { DIRECT_UNCLEAR_QUEUE_REASON_CODE, type TextOptions } from './unclearQueue.ts';

/**
 * When `recognized` is false, the text contains the raw code in place of a reason.
 */
export type DirectQueueFailureDescriptor = { code: string; recognized: boolean; text: string };

/**
 * Used in the error text only when the answer doesn't state its own maximum.
 */
export const DIRECT_DRAFT_MAX_ITEMS = 30;
/** These two carry the refusal of one row of a draft: the back end's, and the page's for a row that it took back. */
export const DIRECT_DRAFT_ITEM_INVALID_CODE = 'direct-request-draft-item-invalid';
export const DIRECT_DRAFT_ITEM_REFUSED_CODE = 'direct-draft-item-refused';

const SLOT_RESERVED_CODE = 'bot-build-task-store-slot-already-reserved';

/**
 * Only for these codes is an itemIndex in the details taken as the number of a row.
 */
const DIRECT_DRAFT_ITEM_ERROR_CODES: readonly string[] = [
  DIRECT_DRAFT_ITEM_INVALID_CODE,
  'direct-request-draft-item-nested-draft',
  'direct-request-draft-item-upgrade-all',
];

const DIRECT_ERROR_I18N_KEYS: ReadonlyMap<string, TextKey> = new Map<string, TextKey>([
  ['world-not-selected', 'buildDirect.error.worldNotSelected'],
  ['build-queue-unreadable', 'buildDirect.error.buildQueueUnreadable'],
  ['direct-request-draft-items-invalid', 'buildDirect.error.draftItemsInvalid'],
  ['direct-request-draft-empty', 'buildDirect.error.draftEmpty'],
  ['direct-request-draft-too-many-items', 'buildDirect.error.draftTooManyItems'],
  ['direct-request-draft-item-nested-draft', 'buildDirect.error.draftItemNestedDraft'],
  ['direct-request-draft-item-upgrade-all', 'buildDirect.error.draftItemUpgradeAll'],
  ['direct-request-slot-not-occupied', 'buildDirect.error.slotNotOccupied'],
  ['direct-draft-busy', 'buildDirect.draft.busy'],
]);

/**
 * Keyed by unknown because the reason comes unchecked from the details; a value of any type can be
 * looked up and simply finds nothing.
 */
const DIRECT_SLOT_CONFLICT_I18N_KEYS: ReadonlyMap<unknown, TextKey> = new Map<unknown, TextKey>([
  ['construct-on-reserved-slot', 'buildDirect.queueFailed.conflictConstruct'],
  ['different-building', 'buildDirect.queueFailed.conflictDifferentBuilding'],
  ['target-not-higher', 'buildDirect.queueFailed.conflictTargetNotHigher'],
]);

/** Of an answer that may be missing, or a phone's: that plans nothing, and its refusal holds no such record. */
export function errorOf(error: ProposalError | null | undefined, fallbackCode: string): ProposalError {
  // An empty code is replaced by the fallback too, which ?? would not do.
  return { code: error?.code || fallbackCode, details: error?.details };
}

/** Why an approval was refused; null stands for a call that was not answered. */
export function approvalErrorOf(refusal: Exclude<TemplateApprovalAnswer, { ok: true }> | null) {
  // The first blocker takes precedence over the general error, and further blockers are not
  // reported. A null refusal has neither and ends as "approve-failed".
  const error = errorOf(refusal?.blockers?.[0] ?? refusal?.error, 'approve-failed');
  return { ...error, proposalChanged: refusal?.proposalChanged === true };
}

export function getDirectBuildErrorText(
  code: string,
  details: unknown,
  { proposalChanged = false, ...options }: TextOptions = {},
): string {
  const isOfRow = code === DIRECT_DRAFT_ITEM_INVALID_CODE || code === DIRECT_DRAFT_ITEM_REFUSED_CODE;
  // The options passed on no longer hold proposalChanged. The text of a row calls this function
  // again for its inner error, and would otherwise repeat the notice about the changed proposal
  // inside the sentence.
  const refusal = (isOfRow ? describeRowError : describeError)(code, details, options);
  return proposalChanged ? `${translate('buildDirect.unclearQueue.proposalChanged')} ${refusal}` : refusal;
}

/** Of a row's refusal that of the row. */
export function getDirectBuildErrorTooltip(code: string, details: unknown): string {
  // Unwraps one level, so the tooltip explains the cause rather than the fact that a row was
  // refused.
  const told = readItemError(details) ?? { code, details };
  return getBuildReasonTooltip(told.code, told.details);
}

/** Null for a code without words, which the caller shows in its own frame. */
export function getDirectReadableErrorText(code: string, details: unknown, options: TextOptions = {}): string | null {
  // The code of an invalid row has words of its own, but they say little without the reason. It is
  // therefore judged by its inner code, and counts as unreadable when there is none.
  const meant = code === DIRECT_DRAFT_ITEM_INVALID_CODE ? readItemError(details)?.code : code;
  const isReadable = meant === DIRECT_UNCLEAR_QUEUE_REASON_CODE || (meant && isDirectBuildErrorCodeReadable(meant));
  // Passes the outer code on, so the text still names the row around the inner reason.
  return isReadable ? getDirectBuildErrorText(code, details, options) : null;
}

/** The row of a draft that an error names, from 0. */
export function getDirectDraftErrorItemIndex(code: string, details: unknown): number | null {
  const index = wholeNumber(fieldsOf(details).itemIndex);
  // Row 0 is valid, so callers have to compare with null and not test for truth.
  return index !== null && index >= 0 && DIRECT_DRAFT_ITEM_ERROR_CODES.includes(code) ? index : null;
}

/** Why approved work did not get into the bot's queue. */
export function getDirectQueueFailureDescriptor({
  code,
  details,
}: {
  code: string;
  details?: unknown;
}): DirectQueueFailureDescriptor {
  // A taken slot gets a full sentence of its own instead of the general frame below. It counts as
  // recognized even if the kind of conflict is unknown, since a general text for reserved slots
  // exists.
  if (code === SLOT_RESERVED_CODE)
    return { code, recognized: true, text: getDirectSlotConflictText(code, fieldsOf(details)) };
  const recognized = isDirectBuildErrorCodeReadable(code);
  const reason = recognized ? getDirectBuildErrorText(code, details) : code;
  return { code, recognized, text: translate('buildDirect.queueFailed', { reason }) };
}

/**
 * The highest queued level wins over that of the existing task: with 7 queued and an existing
 * target of 5, the text says 7. Only when both are missing is the level shown as not available.
 */
function getDirectSlotConflictText(code: string, facts: Facts): string {
  const existing = fieldsOf(facts.existing);
  return translate(DIRECT_SLOT_CONFLICT_I18N_KEYS.get(facts.reason) ?? 'buildDirect.queueFailed.slotAlreadyReserved', {
    code,
    slot: finiteNumber(facts.slotId) ?? '-',
    building: getWorkLabel(filledText(existing.buildingKey), filledText(existing.resourceGroup)),
    level: wholeNumber(facts.highestQueuedTargetLevel) ?? wholeNumber(existing.targetLevel) ?? NOT_AVAILABLE,
  });
}

function isDirectBuildErrorCodeReadable(code: string): boolean {
  return DIRECT_ERROR_I18N_KEYS.has(code) || findMainReasonText(code) !== null;
}

/** The refusal of one row of a draft, with the reason inside it. */
function describeRowError(code: string, details: unknown, options: TextOptions): string {
  const inner = readItemError(details);
  // An inner error that is missing or repeats the outer code is passed on as "-", which keeps the
  // row's sentence from being nested in itself. For example, an invalid row with itemIndex 2 and
  // the inner code direct-request-slot-not-occupied reads as row 3 with the text for an unoccupied
  // slot.
  const reason = getDirectBuildErrorText(inner && inner.code !== code ? inner.code : '-', inner?.details, options);
  const isTakenBack = code === DIRECT_DRAFT_ITEM_REFUSED_CODE;
  return translate(isTakenBack ? 'buildDirect.draft.itemRefused' : 'buildDirect.error.draftItemInvalid', {
    row: rowOf(code, details),
    reason,
  });
}

function describeError(code: string, details: unknown, options: TextOptions): string {
  const facts = fieldsOf(details);
  const key = DIRECT_ERROR_I18N_KEYS.get(code);
  // Codes without an entry in the table are left to the shared reasons, which also receive the
  // options; the texts of the table don't depend on them.
  if (!key) return getDirectReasonText(code, facts, options);
  const max = wholeNumber(facts.maxItems) ?? DIRECT_DRAFT_MAX_ITEMS;
  // All keys get the same three values, and each text uses those it has placeholders for.
  return translate(key, { row: rowOf(code, details), max, slot: wholeNumber(facts.slotId) ?? '-' });
}

function rowOf(code: string, details: unknown): number | '-' {
  const index = getDirectDraftErrorItemIndex(code, details);
  // Details count rows from 0, the owner from 1. A plain truth test would lose the first row.
  return index === null ? '-' : index + 1;
}

function readItemError(details: unknown): { code: string; details: unknown } | null {
  const itemError = fieldsOf(fieldsOf(details).itemError);
  const code = filledText(itemError.code);
  // An inner error without a code is treated as none at all, even if it has details.
  return code === null ? null : { code, details: itemError.details };
}
