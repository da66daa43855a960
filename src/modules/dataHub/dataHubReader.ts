/*
 * Answers a module from the hub for the game world that is selected now, or refuses with a reason.
 * The cheap checks of the query come first, then the world, then the hub, and at last the age is
 * worked out again with the reader's own clock.
 */
import { readOr } from '../../utils/readOr.ts';
import type { HubReading } from './dataHub.ts';
import { type Datum, DISPLAY_ONLY_DATUMS } from './datums.ts';
import type { VillageIdInput } from './observation.ts';
import { type HubAccess, selectedServerKey } from './selectedWorld.ts';

/** Spares a module a page. Every doubt reads as not ok, and the module then looks for itself. */
export type DataHubReader = { read<D extends Datum>(query: ReadQuery<D>): DataHubRead<D> };

type ReadQuery<D extends Datum> = { villageId?: VillageIdInput; datum: D; maxAgeMs: number };

type DataHubRead<D extends Datum> = HubReading<D> | { ok: false; reason: ReadRefusal };

type ReadRefusal =
  'missing' | 'other-server' | 'stale' | 'display-only' | 'invalid-max-age' | 'no-world' | 'read-failed';

export function createDataHubReader({ now = Date.now, ...access }: HubAccess & { now?: () => number }): DataHubReader {
  // The fallback covers whatever `read` throws, including while finding the selected world, so a
  // module always gets an answer.
  return { read: (query) => readOr(() => read(query), refuse('read-failed')) };

  function read<D extends Datum>({ villageId, datum, maxAgeMs }: ReadQuery<D>): DataHubRead<D> {
    if (DISPLAY_ONLY_DATUMS.includes(datum)) return refuse('display-only');
    // Here a limit is required, unlike in the hub; 0 is allowed and accepts only what was observed
    // at this very moment.
    if (!Number.isFinite(maxAgeMs) || maxAgeMs < 0) return refuse('invalid-max-age');
    const serverKey = selectedServerKey(access);
    if (!serverKey) return refuse('no-world');

    const answer = access.hub.get({ serverKey, villageId, datum, maxAgeMs });
    if (!answer.ok) return refuse(answer.reason);
    // To the hub, what is timed in the future is new.
    const ageMs = now() - Date.parse(answer.observedAt);
    // A value timed 1 ms ahead has age 0 in the hub but -1 here, and is refused as stale.
    return ageMs >= 0 && ageMs <= maxAgeMs ? { ...answer, ageMs } : refuse('stale');
  }
}

function refuse(reason: ReadRefusal): { ok: false; reason: ReadRefusal } {
  return { ok: false, reason };
}
