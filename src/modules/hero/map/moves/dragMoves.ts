/*
 * Brings a target within reach by repeated drags, each planned from the latest look at the map and
 * proven by a new look before the next. Where a drag cannot be planned, made or proven, the work
 * passes to `centreMapSteps`, which types the coordinates. Dispatched moves are yielded as they
 * happen, and the caller must count them before resuming, because `movesLeft` decides what may
 * follow. `moveStopCode` turns a failure reason into a stop code.
 */
import type { Coordinates } from '../../../../utils/worldMap.ts';
import { fullZoomFieldPx, type ViewFocus } from '../geometry/mapView.ts';
import type { MapPageAdapter } from '../page/mapPageAdapter.ts';
import {
  SPEND_UNIT,
  type SpentEvent,
  type Steps,
  type StopCheck,
  spentEvent,
  TILE_SOURCE_STOP,
  YIELD_CODES,
} from '../tileSource.ts';
import { type CentreOptions, centreMapSteps, MOVE_BUDGET_REASON, type MoveResult } from './centreMap.ts';
import { type DragPlan, dragsNeeded, isAligned, isFarJump, isInReach, planDrag } from './dragPlan.ts';
import { pauseUnlessHalted } from './haltablePause.ts';
import { lookAt, type MapLook, proveDraggedView } from './settledView.ts';

export type MoveOptions = Omit<CentreOptions, 'canMove'> & {
  /** Counts every move that was told already. */
  movesLeft(): number;
  shouldHalt: StopCheck;
  random?: () => number;
};

/** `fallback`: why coordinates were typed instead. */
export type DragMoveResult = MoveResult & { fallback?: string };

/**
 * Counts refusals in a row; a drag that was dispatched sets the count back to zero.
 */
const DRAG_PLAN_ATTEMPTS = 3;
const MAX_DRAGS_PER_MOVE = 8;

const STOP_BY_REASON = new Map<string, string>([
  [MOVE_BUDGET_REASON, TILE_SOURCE_STOP.BUDGET],
  ['dialog-not-closed', TILE_SOURCE_STOP.DIALOG_NOT_CLOSED],
  ['dialog-state-unproven', TILE_SOURCE_STOP.DIALOG_STATE_UNPROVEN],
  ['dialog-open-before-drag', TILE_SOURCE_STOP.DIALOG_STATE_UNPROVEN],
  ['drag-opened-dialog', TILE_SOURCE_STOP.HOVER_DIALOG_OPENED],
]);

/** Brings a tile within reach as a player does, a few fields a drag; where that fails, types its coordinates once. */
export async function* dragMapSteps(
  map: MapPageAdapter,
  target: Coordinates,
  { timings, armResponse, movesLeft, shouldHalt, random = Math.random }: MoveOptions,
): Steps<DragMoveResult, SpentEvent> {
  let drags = 0;
  let refusals = 0;
  const canMove = () => movesLeft() > 0;
  const failed = (reason: string): MoveResult => ({ ok: false, moved: drags > 0, reason });
  // Gives the tile under the middle, not the target: a target at 10 may be in reach with the
  // centre at 8.
  const centreInReach = ({ focus }: MapLook) => (focus && isInReach(focus, target) ? focus.tile : null);

  let look = await lookAt(map);
  const standing = centreInReach(look);
  if (standing) return { ok: true, moved: false, centre: standing, response: null };
  if (!map.capabilities.mouseDrag) return yield* typeInstead('drag-unsupported');
  if (!canMove()) return failed(MOVE_BUDGET_REASON);

  for (;;) {
    const next = planNext(look);
    if (typeof next === 'string') return yield* typeInstead(next);
    // Pauses only between drags that moved something. After a refusal the map has not changed, so
    // the next plan follows at once from the same look.
    if (drags > 0 && refusals === 0) {
      const halt = await pauseUnlessHalted(map, timings.movePauseMs, shouldHalt, random);
      if (halt) return failed(halt);
    }

    const capture = armResponse ? map.armMapPositionResponse() : null;
    const drag = await map.dragMap(next.plan);
    // Told before the outcome is judged, so a drag that went wrong still counts as spent.
    if (drag.dispatched) {
      drags += 1;
      yield spentEvent(SPEND_UNIT.MOVE);
    }
    // A stop ends the whole move; typing is not tried after it.
    if (!drag.ok && drag.stop) return failed(drag.reason);
    if (!drag.ok && !drag.dispatched) {
      refusals += 1;
      if (drag.retryable && refusals < DRAG_PLAN_ATTEMPTS) continue;
      return yield* typeInstead(drag.reason);
    }

    // A failed drag that was dispatched without a stop also gets here: the view, held against the
    // focus from before the drag, decides whether it counts.
    refusals = 0;
    const proof = await proveDraggedView(map, timings, next.focus);
    if (!proof.ok) return yield* typeInstead(proof.reason);
    look = proof.look;
    const centre = centreInReach(look);
    if (centre) return { ok: true, moved: true, centre, response: (await capture?.take()) ?? null };
  }

  /** The next drag, or why there is none. */
  function planNext({ read, focus }: MapLook): { plan: DragPlan; focus: ViewFocus } | string {
    if (!read.ok) return 'drag-view-unreadable';
    const fieldPx = fullZoomFieldPx(read.view);
    if (fieldPx === null) return 'zoom-not-full';
    if (!focus) return 'drag-view-unreadable';
    if (!isAligned(focus)) return 'drag-view-misaligned';
    const journey = { focus, target, view: read.view, fieldPx };
    if (isFarJump(journey)) return 'far-jump';
    // Checked before dragging, so that moves are not used up on a journey they cannot finish,
    // while typing costs one.
    if (dragsNeeded(journey) > movesLeft()) return 'drag-budget';
    if (drags >= MAX_DRAGS_PER_MOVE) return 'drag-limit';
    const plan = planDrag({ ...journey, random });
    return plan ? { plan, focus } : 'drag-unplannable';
  }

  async function* typeInstead(fallback: string): Steps<DragMoveResult, SpentEvent> {
    // Asked only after a drag, since time has passed by then; a halt here leaves the form
    // untouched.
    const halt = drags > 0 ? shouldHalt() : null;
    if (halt) return failed(halt);
    // `yield*` passes the spent events on and gives back the typed result, to which the reason for
    // typing is added.
    return { ...(yield* centreMapSteps(map, target, { timings, armResponse, canMove })), fallback };
  }
}

export function moveStopCode(reason: string): string {
  // Yield codes pass unchanged, known reasons are looked up, and whatever is left counts as a
  // recentre that was not proven.
  return YIELD_CODES.includes(reason) ? reason : (STOP_BY_REASON.get(reason) ?? TILE_SOURCE_STOP.RECENTRE_UNPROVEN);
}
