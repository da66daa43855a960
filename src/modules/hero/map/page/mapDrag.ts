/*
 * Carries out one planned drag on the map and reports what the game may have noticed of it.
 * refusalOf makes the checks that need no press, then the mouse drags, and afterwards the dialogs
 * are counted because a drag taken for a click opens one. The flags of the result tell the caller
 * whether to try other points, go on or end the move.
 */
import type { GamePage, Point } from '../../../../utils/gamePage.ts';
import { humanMouseDrag } from '../../../../utils/hand/drag.ts';
import { drawInteger } from '../../../../utils/numbers.ts';
import { pauseBeforeLook } from '../../../../utils/pollUntil.ts';
import type { HeroTiming } from '../../timing/heroTiming.ts';
import { fullZoomFieldPx } from '../geometry/mapView.ts';
import { isInsideMapArea } from '../geometry/tilePoint.ts';
import { probePoint, readView } from './mapLooks.ts';
import { pageCapabilitiesOf } from './pageCapabilities.ts';
import { closeDialog, dialogCount } from './tileDialogSteps.ts';

export type Drag = { from: Point; to: Point };

export type DragResult = {
  /** The game may have received the press. */
  dispatched: boolean;
  /** Other points may do. */
  retryable: boolean;
  /** The move must end here. */
  stop: boolean;
} & ({ ok: true; reason: null } | { ok: false; reason: string });

export const DRAG_MARGIN_FIELDS = 1;

/**
 * Stands in for a drag that threw: the button is taken to be down and not released, so the result
 * ends the move.
 */
const UNEXPECTED = { downAttempted: true, upDispatched: false, errorPhase: 'unexpected' };

/** Only at full zoom, and between two free points of the map. */
export async function dragMap(page: GamePage, timings: HeroTiming, drag: Drag): Promise<DragResult> {
  const refusal = await refusalOf(page, drag);
  if (refusal) return refusal;

  const { downAttempted, upDispatched, errorPhase } = await humanMouseDrag(page, drag.from, drag.to, {
    durationMs: drawInteger(...timings.dragDurationMs),
    holdBeforeMoveMs: timings.dragHoldMs,
    releaseDelay: timings.dragHoldMs,
  }).catch(() => UNEXPECTED);
  // Nothing was pressed, so the caller may go on as if the drag had not been tried.
  if (!downAttempted) return failed(`drag-${errorPhase ?? 'not-dispatched'}`);

  const stopped = (reason: string) => failed(reason, { dispatched: true, stop: true });
  await pauseBeforeLook(timings.recentrePollMs);
  const dialogs = await dialogCount(page);
  if (dialogs === null) return stopped('dialog-state-unproven');
  // Comes before the release is judged, so that an opened dialog gets closed even after a broken
  // drag.
  if (dialogs > 0) return stopped((await closeDialog(page, timings)).ok ? 'drag-opened-dialog' : 'dialog-not-closed');
  if (!upDispatched) return stopped('drag-release-unproven');
  // The release went through, so the move need not stop although the drag itself failed.
  if (errorPhase) return failed(`drag-${errorPhase}`, { dispatched: true });
  return { ok: true, reason: null, dispatched: true, retryable: false, stop: false };
}

async function refusalOf(page: GamePage, { from, to }: Drag): Promise<DragResult | null> {
  if (!pageCapabilitiesOf(page).mouseDrag) return failed('drag-unsupported');
  const read = await readView(page);
  if (!read.ok) return failed(read.reason);
  const fieldPx = fullZoomFieldPx(read.view);
  if (fieldPx === null) return failed('zoom-not-full');
  if (![from, to].every((point) => isInsideMapArea(point, read.view, fieldPx * DRAG_MARGIN_FIELDS))) {
    return failed('drag-point-off-map', { retryable: true });
  }
  const dialogs = await dialogCount(page);
  // Asked before the points are probed: an open dialog covers the map, and the probe would call
  // that retryable though other points might not help.
  if (dialogs !== 0)
    return failed(dialogs === null ? 'dialog-state-unproven' : 'dialog-open-before-drag', { stop: true });
  for (const point of [from, to]) {
    const probe = await probePoint(page, point);
    if (!probe.ok) return failed(probe.reason, { retryable: true });
  }
  return null;
}

function failed(reason: string, { dispatched = false, retryable = false, stop = false } = {}): DragResult {
  return { ok: false, reason, dispatched, retryable, stop };
}
