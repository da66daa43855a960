import type { Range } from '../../../config/timing.ts';
import type { Coordinates } from '../../../utils/worldMap.ts';
import { TASK_STOP } from '../timing/taskStop.ts';
import type { MapTile, TileObservation } from './tileObservation.ts';

/**
 * Reads tiles of the map. A pass tells of each move or click as it is dispatched and does nothing more until the next
 * event is asked for, so its caller can store the count first. Its last event is always a stop.
 */
export type TileSource = { describeTiles(request: TileRequest): AsyncIterable<TileSourceEvent> };

/** Presses each tile and reads its dialog. */
export type ClickTileSource = TileSource & {
  readonly kind: 'click';
  closeHeldDialog(): Promise<StepResult>;
  pause(range: Range): Promise<void>;
};

/** Rests the pointer on tiles and reads what the game then fetches. */
export type HoverTileSource = TileSource & { readonly kind: 'hover'; readonly canHover: boolean };

export type TileRequest = {
  /** Where the click source takes the map first. */
  center: Coordinates;
  tiles: readonly MapTile[];
  budget: MapBudget;
  signal?: AbortSignal | null | undefined;
  shouldStop: StopCheck;
  /** The click source leaves the dialog of such a tile open; it is then the caller's to close. */
  keepDialogOpen?: ((observation: TileObservation) => boolean) | undefined;
  /** The hover source tells of each tile that it tries. */
  onAttempt?(mapId: number): void;
};

export type MapBudget = { moves: number; clicks: number };

/** Why the page is to be given up now; null to go on. */
export type StopCheck = () => string | null;

export type StepResult = { ok: true; reason: null } | { ok: false; reason: string };

export type SpendUnit = (typeof SPEND_UNIT)[keyof typeof SPEND_UNIT];
export type SpendTally = Record<SpendUnit, number>;

export type SpentEvent = { type: 'spent'; unit: SpendUnit };
/** Without a target the tile came with the map's own data. */
export type TileEvent = { type: 'tile'; target: MapTile | null; observation: TileObservation; dialogHeld?: true };
export type StopEvent = { type: 'stop'; code: string; details: StopDetails };
export type TileSourceEvent = SpentEvent | TileEvent | StopEvent;

export type StopDetails = {
  reason?: string;
  errorPhase?: string | null;
  expected?: Coordinates | number;
  observed?: Coordinates | number;
  hovers?: number;
  unresolved?: number;
  attempted?: number[];
};

/** A part of a pass: what it tells on its way, and what it comes to. */
export type Steps<Result, Event = SpentEvent | TileEvent> = AsyncGenerator<Event, Result, undefined>;

export const SPEND_UNIT = { MOVE: 'move', CLICK: 'click' } as const;

export const TILE_SOURCE_STOP = {
  ...TASK_STOP,
  DONE: 'OASIS_TILES_DONE',
  BUDGET: 'OASIS_BUDGET_SESSION',
  MAP_NOT_OPENED: 'OASIS_MAP_NOT_OPENED',
  RECENTRE_UNPROVEN: 'OASIS_RECENTRE_UNPROVEN',
  RESPONSE_MISSING: 'OASIS_RESPONSE_MISSING',
  RESPONSE_UNUSABLE: 'OASIS_RESPONSE_UNUSABLE',
  RESPONSE_UNCORRELATED: 'OASIS_RESPONSE_UNCORRELATED',
  GEOMETRY_UNPROVEN: 'OASIS_GEOMETRY_UNPROVEN',
  TILE_NOT_CLICKABLE: 'OASIS_TILE_NOT_CLICKABLE',
  CLICK_FAILED: 'OASIS_CLICK_FAILED',
  DIALOG_STATE_UNPROVEN: 'OASIS_DIALOG_STATE_UNPROVEN',
  DIALOG_NOT_OPENED: 'OASIS_DIALOG_NOT_OPENED',
  DIALOG_UNREADABLE: 'OASIS_DIALOG_UNREADABLE',
  DIALOG_NOT_CLOSED: 'OASIS_DIALOG_NOT_CLOSED',
  HOVER_DIALOG_OPENED: 'OASIS_HOVER_DIALOG_OPENED',
  STALE_NO_HOVER: 'OASIS_STALE_NO_HOVER',
  GEOMETRY_MISMATCH: 'OASIS_GEOMETRY_MISMATCH',
  MAPID_MISMATCH: 'OASIS_MAPID_MISMATCH',
} as const;

/** The page was given up; nothing failed. */
export const YIELD_CODES: readonly string[] = Object.values(TASK_STOP);

export function spentEvent(unit: SpendUnit): SpentEvent {
  return { type: 'spent', unit };
}

export function tileEvent(target: MapTile | null, observation: TileObservation): TileEvent {
  return { type: 'tile', target: target && { x: target.x, y: target.y, mapId: target.mapId }, observation };
}

export function stopEvent(code: string, details: StopDetails = {}): StopEvent {
  return { type: 'stop', code, details };
}

/** Passes on all that the steps tell, and counts what they spend. */
export async function* forwardSteps<Result>(steps: Steps<Result>, spent: SpendTally): Steps<Result> {
  for (;;) {
    const step = await steps.next();
    if (step.done) return step.value;
    if (step.value.type === 'spent') spent[step.value.unit] += 1;
    yield step.value;
  }
}
