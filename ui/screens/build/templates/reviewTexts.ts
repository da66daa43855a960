/*
 * Puts a template review into words: the state banner, the outcome of queueing and what a preview
 * still lacks. A refusal because of inspection mode gets the same text in the banner and the
 * result line, ahead of any other wording.
 */
import type { ReconciledBuildState } from '../../../../src/modules/economy/village/reconciledBuildState.ts';
import { translate } from '../../../i18n/translate.ts';
import { getDirectQueueFailureDescriptor, getDirectReadableErrorText } from '../../../parts/build/errors.ts';
import { INSPECTION_MODE_REFUSAL_CODE } from '../../../shell/refusals.ts';
import { getBuildSnapshotUnobservedViewPartLabels } from '../diagnostics/snapshotLines.ts';
import type { RefreshedSnapshot } from '../refreshMessage.ts';
import type { TemplateReview } from './review.ts';

type Preconditions = { village: boolean; template: boolean; snapshot: RefreshedSnapshot | undefined };

export function getBuildProposalBannerText(
  { state, error }: TemplateReview,
  reconciledState: ReconciledBuildState | null,
): string {
  if (error?.code === INSPECTION_MODE_REFUSAL_CODE) return translate('inspection.blocked.build');
  const text = error && getDirectReadableErrorText(error.code, error.details, { ...error, reconciledState });
  // A readable text wins over the bare code: an error with the code first and no such text ends as
  // "Error: first". Without an error the placeholder is a dash.
  return translate(`buildProposal.state.${state}`, { code: text ?? error?.code ?? '-' });
}

export function getBuildProposalQueueResultText({ queueOutcome }: TemplateReview): string {
  if (!queueOutcome) return '';
  // Only a success has addedTasks, even when it is 0, so the presence of the field is tested and
  // not its value.
  if ('addedTasks' in queueOutcome) {
    const already = queueOutcome.alreadyImported ? translate('buildProposal.queueResultAlready') : '';
    return translate('buildProposal.queueResultSuccess', { count: queueOutcome.addedTasks, already });
  }
  if (queueOutcome.code === INSPECTION_MODE_REFUSAL_CODE) return translate('inspection.blocked.build');
  const { recognized, text, code } = getDirectQueueFailureDescriptor(queueOutcome);
  return recognized ? text : translate('buildProposal.queueResultFailed', { code });
}

/** What a preview still lacks. */
export function getBuildProposalMetaText(has: Preconditions): string {
  if (!has.village) return translate('buildProposal.noVillageSelected');
  if (!has.template) return translate('buildProposal.noTemplateSelected');
  if (!has.snapshot) return translate('buildProposal.snapshotMissing');
  const parts = getBuildSnapshotUnobservedViewPartLabels(has.snapshot).join(', ');
  // If every part has been read, the joined list is the empty string and is returned as it is,
  // leaving no line to show.
  return parts && translate('buildProposal.snapshotPartsNotReadYet', { parts });
}
