import type { Box, Point, Size } from '../gamePage.ts';
import { clamp } from '../numbers.ts';
import { HAND_LIMITS } from './limits.ts';
import type { ScrollView } from './scroll.page.ts';

export type Margins = { marginTop: number; marginBottom: number; marginLeft: number; marginRight: number };

/** Why the wheel cannot bring the target into view. */
export type WheelStop =
  | 'no-vertical-distance'
  | 'no-scroll-room'
  | 'scroll-container-not-visible'
  | 'no-safe-wheel-point'
  | 'scroll-container-unreadable'
  | 'wheel-input-failed'
  | 'wheel-no-progress';

/** The next turn of the wheel: by how much at least and at most, and how far the scroller can go at all. */
export type WheelTurn = {
  /** Which scroller turns, counted from the innermost. */
  scroller: number;
  at: Point;
  direction: 1 | -1;
  least: number;
  most: number;
  room: number;
};

export type ScrollStep = { kind: 'in-place' } | { kind: 'stuck'; reason: WheelStop } | ({ kind: 'turn' } & WheelTurn);

export type ScrollLimits = { maxStepPx: number; notchPx: number };

/** Nothing at the window's edges: bars may lie over them. */
export const SAFE_MARGINS: Margins = { marginTop: 120, marginBottom: 120, marginLeft: 24, marginRight: 24 };

const TOLERANCE_PX = 1.5;

export function isInSafeZone(box: Box, viewport: Size, margins: Margins): boolean {
  return (
    fits(box.y, box.height, margins.marginTop, viewport.height - margins.marginBottom) &&
    fits(box.x, box.width, margins.marginLeft, viewport.width - margins.marginRight)
  );
}

/**
 * What brings the target nearer to the safe zone. Where the page ends before the target gets there, full view is as safe
 * as it can be.
 */
export function nextScrollStep(
  { box, viewport, scrollers }: Omit<ScrollView, 'bars'> & { box: Box },
  margins: Margins,
): ScrollStep {
  const page = scrollers.at(-1);
  let wanted = box;
  let hidden: WheelStop | null = null;

  for (const [index, scroller] of scrollers.entries()) {
    const zone =
      scroller === page
        ? { from: margins.marginTop, to: viewport.height - margins.marginBottom }
        : { from: scroller.box.y, to: scroller.box.y + scroller.box.height };
    const { least, most } = scrollRange(wanted.y, wanted.height, zone.from, zone.to);
    if (least <= TOLERANCE_PX && most >= -TOLERANCE_PX) continue;

    const down = least > 0;
    const room = down ? scroller.below : scroller.above;
    if (room < 1) continue;
    const at = down ? scroller.wheelDown : scroller.wheelUp;
    if (at) {
      return down
        ? { kind: 'turn', scroller: index, at, direction: 1, least, most, room }
        : { kind: 'turn', scroller: index, at, direction: -1, least: -most, most: -least, room };
    }
    // A scroller that the wheel cannot reach is itself brought into view first.
    hidden = isInView(scroller.box, viewport) ? 'no-safe-wheel-point' : 'scroll-container-not-visible';
    wanted = scroller.box;
  }

  if (hidden) return { kind: 'stuck', reason: hidden };
  if (!fits(box.y, box.height, 0, viewport.height)) return { kind: 'stuck', reason: 'no-scroll-room' };
  return fits(box.x, box.width, 0, viewport.width)
    ? { kind: 'in-place' }
    : { kind: 'stuck', reason: 'no-vertical-distance' };
}

/** How far one gesture goes: whole notches as long as they end in the zone, and somewhere in it rather than at its edge. */
export function gesturePx(turn: WheelTurn, { maxStepPx, notchPx }: ScrollLimits, random: () => number): number {
  const least = Math.min(turn.least, turn.room);
  const most = Math.min(turn.most, turn.room);
  const wanted = least + (most - least) * (0.1 + 0.5 * random());
  // Where the page ends first, the last notch may go past its end.
  const lastNotch = turn.room <= turn.most ? Math.ceil(most / notchPx) : Math.floor(most / notchPx);
  const whole = clamp(Math.round(wanted / notchPx), Math.ceil(least / notchPx), lastNotch) * notchPx;
  const longest = maxStepPx < notchPx ? maxStepPx : Math.floor(maxStepPx / notchPx) * notchPx;
  return Math.min(whole >= least ? whole : wanted, longest);
}

/** One gesture as the wheel's events: a quick turn reports several notches at once. */
export function wheelEvents(distancePx: number, notchPx: number): number[] {
  const events: number[] = [];
  let left = distancePx;
  for (let free: number = HAND_LIMITS.wheelNotchesPerGesture; left > 0 && free > 0; free -= 1) {
    const next = Math.min(left, Math.ceil(left / notchPx / free) * notchPx);
    events.push(next);
    left -= next;
  }
  return events;
}

/** The scroll distances that bring a stretch into the zone, or over all of it when it is the longer one. */
function scrollRange(start: number, size: number, from: number, to: number): { least: number; most: number } {
  const atEnd = start + size - to;
  const atStart = start - from;
  return { least: Math.min(atEnd, atStart), most: Math.max(atEnd, atStart) };
}

function fits(start: number, size: number, from: number, to: number): boolean {
  const { least, most } = scrollRange(start, size, from, to);
  return least <= TOLERANCE_PX && most >= -TOLERANCE_PX;
}

function isInView(box: Box, viewport: Size): boolean {
  return box.y < viewport.height && box.y + box.height > 0 && box.x < viewport.width && box.x + box.width > 0;
}
