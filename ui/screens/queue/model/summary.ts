/*
 * Collects the texts of the summary card for the moment's village. Without a summary the counts
 * read as unknown instead of zero, and the cost list is empty.
 */
import { translate } from '../../../i18n/translate.ts';
import { getQueueBuildCountdownLabel, type QueueMoment } from './countdowns.ts';
import { getResourceCostLines, orUnknown } from './words.ts';

export function getQueueSummaryDescriptor(moment: QueueMoment) {
  const summary = moment.build.queuePresentationByVillageId[moment.villageId]?.summary;
  // Undefined both without a summary and without active builds, so both cases read as no current
  // build. Only the first active build is counted down.
  const current = summary?.activeBuilds[0];
  return {
    activeBuildCount: orUnknown(summary?.activeBuildCount),
    queuedCount: orUnknown(summary?.queuedCount),
    futureStepsCount: orUnknown(summary?.futureStepsCount),
    blockedCount: orUnknown(summary?.blockedCount),
    uncertainCount: orUnknown(summary?.uncertainCount),
    heldCount: orUnknown(summary?.heldCount),
    currentBuildLabel: current
      ? getQueueBuildCountdownLabel(moment, current)
      : translate('queue.summary.currentBuildNone'),
    estimatedTotalLabel: translate('queue.summary.estimatedTotalUnavailable'),
    resourcesStillRequiredLines: getResourceCostLines(summary?.resourcesStillRequired ?? null),
  };
}
