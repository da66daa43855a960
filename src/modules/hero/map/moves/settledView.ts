/*
 * Reads where the map stands and proves that a drag has really moved it. lookAt pairs a raw read
 * with the focus worked out from it, lookUntilSettled repeats such looks and hands each one with
 * its predecessor to a judging function, and proveDraggedView supplies the judgement for a drag.
 */
import { pauseBeforeLook, pollUntil } from '../../../../utils/pollUntil.ts';
import type { Coordinates } from '../../../../utils/worldMap.ts';
import type { HeroTiming } from '../../timing/heroTiming.ts';
import { type ViewFocus, viewFocus } from '../geometry/mapView.ts';
import type { MapViewRead } from '../page/mapLooks.ts';
import type { MapPageAdapter } from '../page/mapPageAdapter.ts';

export type MapLook = { read: MapViewRead; focus: ViewFocus | null };

export type DragProof = { ok: true; look: MapLook } | { ok: false; reason: string };

const DRAG_MOVED_MIN_FIELDS = 0.5;
const DRAG_SETTLED_FIELDS = 0.05;

export async function lookAt(map: MapPageAdapter): Promise<MapLook> {
  const read = await map.readView();
  return { read, focus: viewFocus(read.view) };
}

/** Looks at the map until two looks in a row will do together, or the time is over; twice at least. */
export async function lookUntilSettled(
  map: MapPageAdapter,
  { recentreTimeoutMs, recentrePollMs }: HeroTiming,
  willDo: (look: MapLook, before: MapLook) => boolean,
): Promise<MapLook & { isSettled: boolean }> {
  let before = await lookAt(map);
  const lookAgain = async () => {
    const look = await lookAt(map);
    const isSettled = willDo(look, before);
    // Replaced only after the judgement, so each look is compared with the one just before it and
    // not with the first.
    before = look;
    return { ...look, isSettled };
  };
  await pauseBeforeLook(recentrePollMs);
  return pollUntil(lookAgain, ({ isSettled }) => isSettled, { timeoutMs: recentreTimeoutMs, pauseMs: recentrePollMs });
}

/** A drag is proven by a map that has left its place and come to rest. */
export async function proveDraggedView(map: MapPageAdapter, timings: HeroTiming, start: ViewFocus): Promise<DragProof> {
  // Distance from the start alone is not enough, as a gliding map has left too. Looks at 12.00 and
  // 12.40 are still moving, 12.00 and 12.03 are at rest.
  const hasLeft = (focus: ViewFocus) => gapBetween(focus, start) >= DRAG_MOVED_MIN_FIELDS;
  await pauseBeforeLook(timings.recentrePollMs);
  const look = await lookUntilSettled(
    map,
    timings,
    ({ focus }, before) =>
      !!focus && !!before.focus && hasLeft(focus) && gapBetween(focus, before.focus) <= DRAG_SETTLED_FIELDS,
  );
  if (look.isSettled) return { ok: true, look };
  // When the time is over, the last look decides which reason is given.
  if (!look.focus) return { ok: false, reason: 'drag-view-unreadable' };
  return { ok: false, reason: hasLeft(look.focus) ? 'drag-view-unsettled' : 'drag-view-unmoved' };
}

function gapBetween(one: Coordinates, other: Coordinates): number {
  return Math.hypot(one.x - other.x, one.y - other.y);
}
