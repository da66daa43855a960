/*
 * Rests the pointer on the map, either on a round of spread points or on a single tile. Both ways
 * end in restOn, which probes the point, moves there and waits, so the pointer is not sent to a
 * point that the probe refuses. hoverMap goes on past refused points and counts the ones it rested
 * on.
 */
import type { GamePage, Point } from '../../../../utils/gamePage.ts';
import { moveMouseToPoint } from '../../../../utils/hand/pointer.ts';
import { restHand } from '../../../../utils/pace.ts';
import type { HeroTiming } from '../../timing/heroTiming.ts';
import { jitter } from '../geometry/jitter.ts';
import type { StepResult } from '../tileSource.ts';
import { probePoint, readView } from './mapLooks.ts';
import { pageCapabilitiesOf } from './pageCapabilities.ts';

export type HoverResult = { ok: boolean; reason: string | null; points: number };

/** In fractions of the map's width and height. */
const HOVER_POINTS = [
  { x: 0.5, y: 0.5 },
  { x: 0.36, y: 0.44 },
  { x: 0.62, y: 0.6 },
  { x: 0.44, y: 0.34 },
];
/**
 * On a map 500 px wide, 0.04 makes 20 px.
 */
const HOVER_JITTER_FRACTION = 0.04;
const TILE_HOVER_JITTER_PX = 8;

const UNSUPPORTED = { ok: false, reason: 'hover-unsupported' } as const;
const MOVE_FAILED = 'hover-move-failed';

/** The game fetches its tiles only while the pointer rests on the map. */
export async function hoverMap(page: GamePage, timings: HeroTiming, stopWhen: () => boolean): Promise<HoverResult> {
  if (!pageCapabilitiesOf(page).hover) return { ...UNSUPPORTED, points: 0 };
  const read = await readView(page);
  if (!read.ok) return { ok: false, reason: read.reason, points: 0 };
  const { left, top, width, height } = read.view.area;
  const near = (fraction: number) => fraction + jitter(HOVER_JITTER_FRACTION, Math.random);

  let points = 0;
  for (const { x, y } of HOVER_POINTS) {
    // Asked only once a point has been reached, so the map gets at least one rest even if the
    // caller is satisfied from the start.
    if (points > 0 && stopWhen()) break;
    const { ok, reason } = await restOn(page, timings, { x: left + width * near(x), y: top + height * near(y) });
    // A mouse that cannot move will hardly do better at the next point, so the round ends. Earlier
    // points still make it ok, and the reason is kept beside it.
    if (reason === MOVE_FAILED) return { ok: points > 0, reason, points };
    if (ok) points += 1;
  }
  return { ok: points > 0, reason: points > 0 ? null : 'hover-points-covered', points };
}

export async function hoverTile(page: GamePage, timings: HeroTiming, { x, y }: Point): Promise<StepResult> {
  if (!pageCapabilitiesOf(page).hover) return UNSUPPORTED;
  const near = (px: number) => px + jitter(TILE_HOVER_JITTER_PX, Math.random);
  return restOn(page, timings, { x: near(x), y: near(y) });
}

async function restOn(page: GamePage, { mapHoverPauseMs }: HeroTiming, { x, y }: Point): Promise<StepResult> {
  // Rounded before the probe, so that the point tested is the very point the mouse goes to.
  const point = { x: Math.round(x), y: Math.round(y) };
  const probe = await probePoint(page, point);
  if (!probe.ok) return probe;
  try {
    await moveMouseToPoint(page, point);
  } catch {
    return { ok: false, reason: MOVE_FAILED };
  }
  await restHand(...mapHoverPauseMs);
  return probe;
}
