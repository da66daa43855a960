/*
 * Turns a review into the texts of the Build screen: its state, the pending request, the summary
 * of the preview, the queue result and the draft's message. The functions only read what they are
 * given and return lines or a Message. Messages are built by plain or refusal, so the error flag
 * and the tooltip are set in one place. Null in place of a Message means that there is nothing to
 * tell.
 */
import type { ProposalError } from '../../../../src/control/build/proposalAnswers.ts';
import type { DirectBuildRequest } from '../../../../src/modules/economy/direct/directBuildRequest.ts';
import type { ReconciledBuildState } from '../../../../src/modules/economy/village/reconciledBuildState.ts';
import { translate } from '../../../i18n/translate.ts';
import {
  getDirectBuildErrorText,
  getDirectBuildErrorTooltip,
  getDirectQueueFailureDescriptor,
  getDirectReadableErrorText,
} from '../../../parts/build/errors.ts';
import { joinFacts } from '../../../parts/format.ts';
import { INSPECTION_MODE_REFUSAL_CODE } from '../../../shell/refusals.ts';
import type { DirectBuildState } from './directBuild.ts';
import type { DirectBuildReview } from './review.ts';

export type Message = { text: string; tooltip: string; isError: boolean };

export function describeReviewState(
  { state, error }: DirectBuildReview,
  reconciledState: ReconciledBuildState | null,
): Message {
  // This state needs its own line because its translation key is spelled differently from the
  // state, and the template below would not find it.
  if (state === 'nothing-to-add') return plain(translate('buildDirect.state.nothingToAdd'));
  // An error state without an error object also ends here and shows "-" for its code.
  if (state !== 'error' || !error) return plain(translate(`buildDirect.state.${state}`, { code: '-' }));
  const readable = getDirectReadableErrorText(error.code, error.details, { ...error, reconciledState });
  return refusal(error, translate('buildDirect.state.error', { code: readable ?? error.code }));
}

/** Which request the buttons act on. */
export function getDirectPendingRequestLine(request: DirectBuildRequest): string {
  if (request.kind === 'draft') return translate('buildDirect.pendingDraft', { count: request.items.length });
  // Whatever is not a draft is described as an upgrade of everything, so a further kind of request
  // would need its own case here.
  return translate('buildDirect.pendingRequest', { kind: translate('build.page.upgradeAll') });
}

export function getDirectPreviewSummaryLines(
  { preview, villageId }: DirectBuildReview,
  villages: readonly { id: string; name: string }[],
): string[] {
  if (!preview) return [];
  const { upgradeAll, items = [], physicalUpgradeCount } = preview.resolved;
  const { entries, totals } = preview.proposal.content.work;
  // If the village is not in the list, the whole chain gives undefined, trim included, and the
  // line has to do with the id.
  const name = villages.find(({ id }) => id === villageId)?.name.trim();
  const head = [
    joinFacts(translate('buildDirect.summary.village', { id: villageId ?? '-' }), name),
    translate('buildDirect.summary.source'),
  ];
  // An upgrade of everything is summed up by counts of buildings and upgrades and returns before
  // the resource totals, which are told for a draft.
  if (upgradeAll) {
    return [
      ...head,
      translate('buildDirect.summary.upgradeAll'),
      translate(
        upgradeAll.includeResourceFields ? 'buildDirect.summary.fieldsIncluded' : 'buildDirect.summary.fieldsExcluded',
      ),
      translate('buildDirect.summary.includedBuildings', { count: upgradeAll.includedCount }),
      translate('buildDirect.summary.excludedBuildings', { count: upgradeAll.excludedCount }),
      translate('buildDirect.summary.upgrades', { count: physicalUpgradeCount }),
    ];
  }
  const { wood, clay, iron, crop } = totals.combinedTotals;
  return [
    ...head,
    translate('buildDirect.summary.draftItems', { count: items.length }),
    translate('buildDirect.summary.planEntries', { count: entries.length }),
    translate('buildDirect.summary.totals', { wood, clay, iron, crop }),
    translate('buildDirect.summary.afterQueue'),
  ];
}

export function describeQueueOutcome({ queueOutcome }: DirectBuildReview): Message | null {
  if (!queueOutcome) return null;
  if (queueOutcome.failed) return refusal(queueOutcome, getDirectQueueFailureDescriptor(queueOutcome).text);
  return plain(translate('buildDirect.queueResult', { added: queueOutcome.addedTasks }));
}

export function getBuildDirectDraftMessage(
  { review, items, isReviewOfDraft, isCommitting }: DirectBuildState,
  reconciledState: ReconciledBuildState | null,
  isReadOnly: boolean,
): Message | null {
  const { notice, error, state } = review;
  const explain = (told: ProposalError) =>
    refusal(told, getDirectBuildErrorText(told.code, told.details, { ...told, reconciledState }));
  // The order decides which message wins. A notice comes first, even for an empty draft, so that a
  // refused change is explained. The read-only hint comes last and shows only when no earlier case
  // applies.
  if (notice) return explain(notice);
  if (items.length === 0) return null;
  if (!isReviewOfDraft && isCommitting) return plain(translate('buildDirect.draft.busy'));
  // A failed queue call leaves its failure both in error and in queueOutcome. The outcome is
  // preferred here, so the draft shows the same text as the queue result line.
  if (isReviewOfDraft && error) return review.queueOutcome?.failed ? describeQueueOutcome(review) : explain(error);
  if (isReviewOfDraft && state === 'nothing-to-add') return plain(translate('buildDirect.draft.nothingToAdd'));
  return isReadOnly ? plain(translate('inspection.blocked.build')) : null;
}

function plain(text: string): Message {
  return { text, tooltip: '', isError: false };
}

/**
 * The inspection refusal replaces whatever text the caller prepared, so it reads the same wherever
 * it turns up. The tooltip is still made from the code and its details.
 */
function refusal({ code, details }: ProposalError, text: string): Message {
  const tooltip = getDirectBuildErrorTooltip(code, details);
  return {
    text: code === INSPECTION_MODE_REFUSAL_CODE ? translate('inspection.blocked.build') : text,
    tooltip,
    isError: true,
  };
}
