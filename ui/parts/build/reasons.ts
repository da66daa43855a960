/*
 * Turns a reason code and its loosely typed facts into a sentence, and into a tooltip of raw
 * codes. A code is first looked up for its general sentence; the facts may then replace that with
 * a more exact one. A failed navigation is unwrapped on the way, so that the step that failed
 * speaks for it. An unknown code yields a null text in the descriptor, and the direct variant
 * turns that into a sentence that shows the code.
 */
import type { TextKey } from '../../i18n/dictionaries.ts';
import { translate } from '../../i18n/translate.ts';
import { findCodeText } from '../codeText.ts';
import { fieldsOf, filledText } from '../fields.ts';
import { joinFacts } from '../format.ts';
import { findExactReasonText } from './exactReasons.ts';
import { DIRECT_UNCLEAR_QUEUE_REASON_CODE, getDirectUnclearQueueText, type TextOptions } from './unclearQueue.ts';

export type BuildReasonDescriptor = { code: string; recognized: boolean; text: string | null; tooltip: string };

/** Every other code has its sentence under "buildReason." and its own name. */
const BORROWED_SENTENCES: ReadonlyMap<string, TextKey> = new Map<string, TextKey>([
  ['direct-request-observation-incomplete', 'buildDirect.reasonText.observationIncomplete'],
  ['reconciled-state-incomplete', 'buildDirect.reasonText.observationIncomplete'],
  ['intermediate-level-observed-completed-awaiting-next-level', 'buildReason.awaitingNextLevel'],
  ['intermediate-level-satisfied-awaiting-next-level', 'buildReason.awaitingNextLevel'],
  ['resource-balance-unavailable', 'buildReason.resourceBalanceUnknown'],
  ['construction-queue-capacity-unavailable', 'buildReason.constructionQueueBusy'],
  ['navigation-village-identity-mismatch', 'buildReason.villageMismatch'],
  ['village-identity-mismatch', 'buildReason.villageMismatch'],
  ['navigation-host-changed', 'buildReason.serverMismatch'],
  ['server-identity-mismatch', 'buildReason.serverMismatch'],
  ['slot-empty-for-upgrade', 'buildReason.slotNotOccupied'],
  ['building-key-catalog-unknown', 'buildReason.buildingKeyUnknown'],
  ['cancellation-unconfirmed', 'queue.attempt.goneAwaitingCheck'],
  ['externally-cancelled', 'queue.held.reason.externallyCancelled'],
]);

/**
 * A refinement applies when both the code and the one named field match exactly. Its value also
 * joins the tooltip, so it has to remain the raw code found in the facts.
 */
const BUILD_REASON_NAVIGATION_REFINEMENTS = [
  {
    code: 'navigation-wall-click-target-unproven',
    field: 'reason',
    value: 'wall-construct-unsupported',
    key: 'buildReason.wallConstructUnsupported',
  },
  {
    code: 'navigation-host-changed',
    field: 'phase',
    value: 'pre-click-origin-unreadable',
    key: 'buildReason.pageOriginUnreadable',
  },
] as const;

/** Why building waits or was refused, as exactly as the facts allow. */
export function getBuildReasonDescriptor(code: string, details: unknown): BuildReasonDescriptor {
  const { nestedCode, refinement } = readNavigationStep(code, details);
  const own = findMainReasonText(code);
  const nested = nestedCode === null ? null : findMainReasonText(nestedCode);
  const exact = refinement ? translate(refinement.key) : findExactReasonText(nestedCode ?? code, fieldsOf(details));
  // The outer code decides whether the reason counts as recognized: without a sentence of its own,
  // even a known nested code leaves the text null. Otherwise the most exact sentence wins. For
  // 'navigation-failed' with a nested 'navigation-slot-page-not-loaded', the page's sentence
  // replaces the general one.
  const text = own === null ? null : (exact ?? nested ?? own);
  return { code, recognized: text !== null, text, tooltip: getBuildReasonTooltip(code, details) };
}

/** The raw codes, which are always at hand. */
export function getBuildReasonTooltip(code: string, details: unknown): string {
  const { nestedCode, refinement } = readNavigationStep(code, details);
  return joinFacts(code, nestedCode, refinement?.value);
}

/** A code without a sentence is shown, never hidden. */
export function getDirectReasonText(code: string, facts: unknown = null, options: TextOptions = {}): string {
  // Has to come before the descriptor, because this sentence is put together from the listed
  // entries and is the one that uses the options.
  if (code === DIRECT_UNCLEAR_QUEUE_REASON_CODE) return getDirectUnclearQueueText(facts, options);
  return getBuildReasonDescriptor(code, facts).text ?? translate('buildDirect.reason', { code });
}

export function findMainReasonText(code: string): string | null {
  const borrowed = BORROWED_SENTENCES.get(code);
  // The borrowed table is searched with the full code, so its keys keep the prefix. Here the
  // prefix is cut off, and 'direct-request-slot-not-occupied' shares its sentence with
  // 'slot-not-occupied'.
  return borrowed ? translate(borrowed) : findCodeText('buildReason.', code.replace(/^direct-request-/, ''));
}

/** A failed navigation carries the code and the facts of the step that failed. */
function readNavigationStep(code: string, details: unknown) {
  const facts = fieldsOf(details);
  // Just this code wraps another one. Its facts then lie one level deeper, under details; for
  // other codes the facts given are already those of the step.
  const nestedCode = code === 'navigation-failed' ? filledText(facts.reason) : null;
  const stepFacts = nestedCode === null ? facts : fieldsOf(facts.details);
  const refinement = BUILD_REASON_NAVIGATION_REFINEMENTS.find(
    (row) => row.code === (nestedCode ?? code) && stepFacts[row.field] === row.value,
  );
  return { nestedCode, refinement };
}
