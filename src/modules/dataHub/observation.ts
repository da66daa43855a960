import { toIsoTime } from '../../utils/isoTime.ts';
import { jsonCopy } from '../../utils/jsonCopy.ts';
import { asFilledText, asFiniteNumber } from '../../utils/readers.ts';
import { readOr } from '../../utils/readOr.ts';
import type { Datum, DatumValues } from './datums.ts';

export type VillageIdInput = string | number | null | undefined;

/** Which module read a datum, on which page. */
export type ObservationSource = { module: string; page: string; documentTimeOrigin?: number | null };

export type DataHubObservation<D extends Datum = Datum> = {
  serverKey: string;
  /** None for what belongs to the whole account. */
  villageId?: VillageIdInput;
  datum: D;
  value: DatumValues[D];
  /** When it held on the page; without it, at this moment. */
  observedAt?: string | null;
  source: ObservationSource;
};

/** An observation as the hub keeps it: its own copy, which nobody can change. */
export type HubEntry<D extends Datum = Datum> = Readonly<{
  serverKey: string;
  villageId: string | null;
  datum: D;
  value: DatumValues[D];
  observedMs: number;
  observedAt: string;
  source: ObservationSource;
}>;

/** No village has a blank id. */
export const ACCOUNT_SCOPE = '';

/** Null for an observation that is not valid. */
export function toEntry<D extends Datum>(observation: DataHubObservation<D>, nowMs: number): HubEntry<D> | null {
  const { serverKey, datum } = observation;
  const scope = scopeOf(observation.villageId);
  const source = normalizeSource(observation.source);
  const value = readOr(() => jsonCopy(observation.value), null);
  const observedAt = toIsoTime(observation.observedAt ?? nowMs);
  if (!asFilledText(serverKey) || scope === null || !source || value === null || !observedAt) return null;
  const observedMs = Date.parse(observedAt);
  return deepFreeze({ serverKey, villageId: scope || null, datum, value, observedMs, observedAt, source });
}

/** Null for what names neither a village nor the account. */
export function scopeOf(villageId: VillageIdInput): string | null {
  return villageId === null || villageId === undefined ? ACCOUNT_SCOPE : villageIdOf(villageId);
}

export function villageIdOf(villageId: VillageIdInput): string | null {
  if (typeof villageId !== 'number') return asFilledText(villageId);
  return Number.isSafeInteger(villageId) && villageId >= 0 ? String(villageId) : null;
}

function normalizeSource({ module, page, documentTimeOrigin }: ObservationSource): ObservationSource | null {
  if (!asFilledText(module) || !asFilledText(page)) return null;
  return asFiniteNumber(documentTimeOrigin) === null ? { module, page } : { module, page, documentTimeOrigin };
}

function deepFreeze<T>(value: T): T {
  if (typeof value === 'object' && value !== null) Object.values(Object.freeze(value)).forEach(deepFreeze);
  return value;
}
