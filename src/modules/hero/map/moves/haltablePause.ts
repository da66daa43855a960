import type { Range } from '../../../../config/timing.ts';
import { drawInteger } from '../../../../utils/numbers.ts';
import type { MapPageAdapter } from '../page/mapPageAdapter.ts';
import type { StopCheck } from '../tileSource.ts';

const MOVE_PAUSE_SLICE_MS = 500;

/** A person's pause that nobody more important has to sit out: answers the halt code that cut it short. */
export async function pauseUnlessHalted(
  map: Pick<MapPageAdapter, 'pause'>,
  range: Range,
  shouldHalt: StopCheck,
  random: () => number = Math.random,
): Promise<string | null> {
  let halt = shouldHalt();
  for (let leftMs = drawInteger(...range, random); leftMs > 0 && !halt; leftMs -= MOVE_PAUSE_SLICE_MS) {
    const sliceMs = Math.min(leftMs, MOVE_PAUSE_SLICE_MS);
    await map.pause([sliceMs, sliceMs]);
    halt = shouldHalt();
  }
  return halt;
}
