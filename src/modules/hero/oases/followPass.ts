import { safeErrorMessage } from '../../../utils/errors.ts';
import { heroLog } from '../heroLog.ts';
import type { SpendUnit, StopDetails, TileEvent, TileRequest, TileSource } from '../map/tileSource.ts';

/** Each answers the code that breaks the pass off, or null to go on. */
export type PassListener = {
  onSpent(unit: SpendUnit): string | null;
  onTile(event: TileEvent): string | null;
  /** For a source that throws. */
  failureCode: string;
};

/** Without a code the source ended without a stop. */
export type PassEnd = { code: string | null; details?: StopDetails };

/** The source goes on only after the listener has dealt with its last event. */
export async function followPass(source: TileSource, request: TileRequest, listener: PassListener): Promise<PassEnd> {
  try {
    for await (const event of source.describeTiles(request)) {
      if (event.type === 'stop') return { code: event.code, details: event.details };
      const code = event.type === 'spent' ? listener.onSpent(event.unit) : listener.onTile(event);
      if (code) return { code };
    }
    return { code: null };
  } catch (error) {
    heroLog.warn(`map read failed: ${safeErrorMessage(error)}`);
    return { code: listener.failureCode };
  }
}
