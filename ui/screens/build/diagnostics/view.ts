/*
 * Fills the advanced block of the build page with the overview, operations, village snapshot,
 * reconciliation, unmatched queue entries and planner preview. Setting up finds the elements once
 * and returns a draw function, which the caller runs again for each redraw. Every draw reads the
 * current status and village from the frame, so no copy of either is kept between draws.
 */
import { getUnmatchedQueueEntryLines } from '../../../parts/build/unclearQueue.ts';
import { setText } from '../../../parts/draw.ts';
import { byId } from '../../../parts/elements.ts';
import type { BuildFrame } from '../frame.ts';
import { createLines } from '../lines.ts';
import { startOperations } from './operations.ts';
import { formatBuildPlannerPreviewLines } from './plannerLines.ts';
import {
  getBuildOverviewLines,
  getReconciliationDiagnosticsLines,
  getVillageBuildingSnapshotLines,
} from './snapshotLines.ts';

/** Drawn only while the owner has it open. */
export function startDiagnostics(frame: BuildFrame): () => void {
  const block = byId('buildPageAdvanced', HTMLDetailsElement);
  const overview = byId('buildPageOverview');
  const drawOperations = startOperations(frame);
  const drawSnapshot = createLines('buildPageVillageSnapshot');
  const drawReconciliation = createLines('buildPageReconciliation');
  const drawUnmatched = createLines('buildPageUnmatchedQueue');
  const drawPlanner = createLines('buildPagePlannerPreview');
  // The block's own event comes only after it has been shown, still empty.
  new MutationObserver(() => frame.redraw()).observe(block, { attributeFilter: ['open'] });

  return () => {
    const status = frame.page.status.current();
    // Opening the block changes its `open` attribute, which the observer answers with a redraw;
    // skipping work while it is closed therefore leaves nothing stale on view.
    if (!status || !block.open) return;
    const { build } = status;
    const villageId = frame.villageId() ?? '';
    setText(overview, getBuildOverviewLines(build).join(' | '));
    drawOperations(status);
    // A village without a stored snapshot is passed on as null, which gives the "not scanned"
    // line.
    drawSnapshot(getVillageBuildingSnapshotLines(build.snapshotsByVillageId[villageId] ?? null, Date.now()));
    drawReconciliation(getReconciliationDiagnosticsLines(frame.reconciledState()));
    drawUnmatched(getUnmatchedQueueEntryLines(frame.reconciledState()));
    drawPlanner(formatBuildPlannerPreviewLines(build.plannerPreviewsByVillageId[villageId] ?? null));
  };
}
