/*
 * Turns a journey from the point the map is centred on to a target tile into the start and end of
 * one mouse drag. legsOf measures the journey per axis in fields, and isFarJump, dragsNeeded and
 * planDrag all work from its legs. planDrag picks a shift for each axis, turns it into pixels and
 * then looks for a start that keeps both ends inside the clickable part of the map.
 */
import { clamp } from '../../../../utils/numbers.ts';
import { type Coordinates, wrapDelta } from '../../../../utils/worldMap.ts';
import { jitter } from '../geometry/jitter.ts';
import { type MapView, middleOf, type ViewFocus } from '../geometry/mapView.ts';
import { MAP_POSITION_CORE, windowContains } from '../geometry/tilePlans.ts';
import { clickableArea } from '../geometry/tilePoint.ts';
import { DRAG_MARGIN_FIELDS, type Drag } from '../page/mapDrag.ts';

/** `capped`: the target is further than one drag goes. */
export type DragPlan = Drag & { capped: boolean };

/** Where the map stands, and where it is to go. */
export type Journey = { focus: ViewFocus; target: Coordinates; view: MapView; fieldPx: number };

/** One axis of a journey, in fields. A drag that cannot cover the need goes `reach` or `shortest` whole fields. */
type Leg = { offset: number; need: number; screen: number; cap: number; reach: number; shortest: number };

const DRAG_MAX_MAP_FRACTION = 0.5;
const FAR_JUMP_SCREENS = 2;
const DRAG_START_JITTER_FRACTION = 0.1;
const DRAG_PIXEL_JITTER_PX = 3;
const DRAG_ALIGN_TOLERANCE_FIELDS = 0.15;
const DRAG_POINT_MARGIN_PX = 2;

/** Whether the middle of the map is the middle of a tile. */
export function isAligned({ x, y, tile }: ViewFocus): boolean {
  return Math.max(Math.abs(x - tile.x), Math.abs(y - tile.y)) <= DRAG_ALIGN_TOLERANCE_FIELDS;
}

export function isInReach(focus: ViewFocus, target: Coordinates): boolean {
  return isAligned(focus) && windowContains(focus.tile, target, MAP_POSITION_CORE);
}

export function isFarJump(journey: Journey): boolean {
  return legsOf(journey).some(({ need, screen }) => Math.abs(need) > FAR_JUMP_SCREENS * screen);
}

/** At most. */
export function dragsNeeded(journey: Journey): number {
  const along = (leg: Leg) => {
    if (!isCapped(leg)) return 1;
    // Counts with the shortest step a capped drag may take. With 10 fields on the screen, cap is
    // 5, reach 4 and shortest 3, so a need of 12 gives ceil((12 - 5) / 3) + 1 = 4 drags.
    return leg.shortest < 1 ? Number.POSITIVE_INFINITY : Math.ceil((Math.abs(leg.need) - leg.cap) / leg.shortest) + 1;
  };
  return Math.max(...legsOf(journey).map(along));
}

/** One drag that ends on a whole tile; null when the map is too small for it. */
export function planDrag({ random, ...journey }: Journey & { random: () => number }): DragPlan | null {
  const { view, fieldPx } = journey;
  const { width, height } = view.area;
  const [across, up] = legsOf(journey);
  const shiftX = shiftOf(across, random);
  const shiftY = shiftOf(up, random);
  if (shiftX === null || shiftY === null) return null;

  const wayOf = (px: number, sizePx: number) =>
    clamp(px + jitter(DRAG_PIXEL_JITTER_PX, random), -sizePx * DRAG_MAX_MAP_FRACTION, sizePx * DRAG_MAX_MAP_FRACTION);
  // The map follows the pointer, so a target to the right needs a pull to the left. World y grows
  // upwards but screen y downwards, which is why only x is negated.
  const way = { x: wayOf(-shiftX * fieldPx, width), y: wayOf(shiftY * fieldPx, height) };

  const middle = middleOf(view.area);
  const startOf = (axis: 'x' | 'y', sizePx: number, low: number, high: number) => {
    // Start and end must both lie between low and high. With 100 to 500 and a way of -150, the
    // start may be 250 to 500 and the end stays at 100 or more.
    const min = Math.ceil(low - Math.min(0, way[axis]));
    const max = Math.floor(high - Math.max(0, way[axis]));
    const wanted = middle[axis] - way[axis] / 2 + jitter(DRAG_START_JITTER_FRACTION * sizePx, random);
    return min > max ? null : Math.round(clamp(wanted, min, max));
  };
  // Two pixels more than the margin dragMap asks for leave room for rounding the points.
  const bounds = clickableArea(view.area, view.viewport, fieldPx * DRAG_MARGIN_FIELDS + DRAG_POINT_MARGIN_PX);
  const x = startOf('x', width, bounds.left, bounds.right);
  const y = startOf('y', height, bounds.top, bounds.bottom);
  if (x === null || y === null) return null;
  return {
    from: { x, y },
    to: { x: Math.round(x + way.x), y: Math.round(y + way.y) },
    capped: [across, up].some(isCapped),
  };
}

function legsOf({ focus, target, view, fieldPx }: Journey): [across: Leg, up: Leg] {
  const legOf = (axis: keyof Coordinates, sizePx: number): Leg => {
    const offset = focus[axis] - focus.tile[axis];
    const screen = sizePx / fieldPx;
    const cap = screen * DRAG_MAX_MAP_FRACTION;
    // The tolerance is taken off so that a map standing up to 0.15 fields beside its tile can make
    // up that offset without going over the cap.
    const reach = Math.floor(cap - DRAG_ALIGN_TOLERANCE_FIELDS);
    const need = wrapDelta(focus.tile[axis], target[axis]) - offset;
    return { offset, need, screen, cap, reach, shortest: reach > 2 ? reach - 1 : reach };
  };
  return [legOf('x', view.area.width), legOf('y', view.area.height)];
}

function isCapped({ need, cap }: Leg): boolean {
  return Math.abs(need) > cap;
}

function shiftOf(leg: Leg, random: () => number): number | null {
  const { need, offset, reach, shortest } = leg;
  if (!isCapped(leg)) return need;
  if (reach < 1) return null;
  // Taking the offset away makes the whole fields count from the tile, not from the slightly
  // shifted middle.
  return Math.sign(need) * (shortest < reach && random() < 0.5 ? shortest : reach) - offset;
}
