/*
 * Centres the map on a tile through the coordinate form and reports success only once the page
 * proves it. The steps run in a fixed order: look, type both axes, arm the response capture,
 * submit, then poll the view. A dispatched click is yielded as a spent move before the final
 * result is returned, so the caller can count it even when the move fails.
 */
import { pauseBeforeLook, pollUntil } from '../../../../utils/pollUntil.ts';
import type { Coordinates } from '../../../../utils/worldMap.ts';
import type { HeroTiming } from '../../timing/heroTiming.ts';
import { isViewCentredOn } from '../geometry/mapView.ts';
import { resolveTilePoint } from '../geometry/tilePoint.ts';
import type { MapViewRead } from '../page/mapLooks.ts';
import type { MapPageAdapter } from '../page/mapPageAdapter.ts';
import type { CapturedResponse } from '../page/positionCapture.ts';
import { SPEND_UNIT, type SpentEvent, type Steps, spentEvent } from '../tileSource.ts';

/** `moved`: a move was dispatched, whatever came of it. */
export type MoveResult = { moved: boolean } & (
  | { ok: true; centre: Coordinates; response: CapturedResponse | null }
  | { ok: false; reason: string }
);

export type CentreOptions = { timings: HeroTiming; armResponse: boolean; canMove(): boolean };

export const MOVE_BUDGET_REASON = 'move-budget';

/** Moves the map by typing the target into its form. */
export async function* centreMapSteps(
  map: MapPageAdapter,
  { x, y }: Coordinates,
  { timings, armResponse, canMove }: CentreOptions,
): Steps<MoveResult, SpentEvent> {
  const centre = { x, y };
  // Both halves are needed: the form shows the target as soon as it is typed, before the map has
  // moved.
  const showsTarget = (read: MapViewRead) =>
    read.ok && read.inputs.x === String(x) && read.inputs.y === String(y) && isViewCentredOn(read.view, centre);
  const isProven = async () => showsTarget(await map.readView());

  const start = await map.readView();
  // Comes before the budget check, so a target already in place succeeds with no moves left. An
  // askew map is submitted again although its centre tile is right.
  if (showsTarget(start) && !isAskew(start, centre)) return { ok: true, moved: false, centre, response: null };
  if (!canMove()) return { ok: false, moved: false, reason: MOVE_BUDGET_REASON };
  for (const axis of ['x', 'y'] as const) {
    const entry = await map.enterCoordinate(axis, centre[axis]);
    if (!entry.ok) return { ok: false, moved: false, reason: entry.reason };
  }

  // Armed before the submit, or an answer that comes quickly could be missed.
  const capture = armResponse && map.capabilities.networkResponses ? map.armMapPositionResponse() : null;
  const submit = await map.submitCoordinates();
  // Goes by `clicked` and not by `ok`, because a submit can fail after its click went out.
  if (submit.clicked) yield spentEvent(SPEND_UNIT.MOVE);
  if (!submit.ok) return { ok: false, moved: submit.clicked, reason: submit.reason };

  await pauseBeforeLook(timings.recentrePollMs);
  if (
    !(await pollUntil(isProven, Boolean, { timeoutMs: timings.recentreTimeoutMs, pauseMs: timings.recentrePollMs }))
  ) {
    return { ok: false, moved: true, reason: 'centre-not-proven' };
  }
  if (capture) await map.hoverMap({ stopWhen: capture.isSettled });
  return { ok: true, moved: true, centre, response: (await capture?.take()) ?? null };
}

/** So far beside its tile that no point on the map would be trusted. */
function isAskew({ view }: MapViewRead, centre: Coordinates): boolean {
  // With target and centre the same, the expected point is the middle of the map, so the gap is
  // the tile's own offset: over 15 px at 60 px a field.
  const found = view && resolveTilePoint({ target: centre, centre, view });
  return found?.ok === false && found.reason === 'geometry-disagrees';
}
