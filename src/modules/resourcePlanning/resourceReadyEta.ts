/*
 * Estimates when a village can pay a cost, counting forward from the moment its stock was read.
 * The checks run in a fixed order: unreadable amounts, nothing missing, storage too small,
 * unreadable time, then the rates, and the first that applies decides the answer. A shortfall
 * reported by a task is turned into a cost and a stock and goes through the same steps. Nothing is
 * kept between calls, and bad input gives the state `unknown` instead of an error.
 */
import { HOUR_MS } from '../../utils/durations.ts';
import { toIso } from '../../utils/isoTime.ts';
import { eachResource, type PerResource, RESOURCE_KEYS, type ResourceKey } from '../../utils/resources.ts';

/** When a stock will cover a cost, or why nobody can say. */
export type ResourceReadyEta = Readonly<
  | { state: 'ready' | 'unknown'; readyAt: null }
  | { state: 'eta'; readyAt: string; limitingResource: ResourceKey }
  | { state: 'never-rate' | 'storage-too-small'; readyAt: null; resources: readonly ResourceKey[] }
>;

/** The resources that are short, with what there is and what is needed. */
export type Shortfall = { readonly [resource: string]: { available: number; required: number } };

type StorageCapacity = { warehouse: number | null; granary: number | null };

export type ReadyEtaInput = {
  cost: PerResource<number> | null;
  stock: PerResource<number | null> | null;
  /** Crop is what the village keeps after everybody has eaten. */
  productionPerHour: PerResource<number | null> | null;
  /**
   * Left out or null, the storage check is skipped; a single null or zero room skips it for the
   * resources kept there.
   */
  capacity?: StorageCapacity | null;
  /** When the stock was read: the estimate counts from there, so it may lie in the past. */
  observedAt: string | null;
};

const UNKNOWN: ResourceReadyEta = { state: 'unknown', readyAt: null };

export function estimateResourceReadyEta({
  cost,
  stock,
  productionPerHour,
  capacity = null,
  observedAt,
}: ReadyEtaInput): ResourceReadyEta {
  if (!cost || !stock) return UNKNOWN;
  const missing: { resource: ResourceKey; amount: number }[] = [];
  for (const resource of RESOURCE_KEYS) {
    const needed = cost[resource];
    const available = stock[resource];
    if (!isAmount(needed) || !isAmount(available)) return UNKNOWN;
    // Having exactly the needed amount counts as covered.
    if (available < needed) missing.push({ resource, amount: needed - available });
  }
  if (missing.length === 0) return { state: 'ready', readyAt: null };

  const isTooMuch = (resource: ResourceKey) => {
    const room = resource === 'crop' ? capacity?.granary : capacity?.warehouse;
    // The whole cost has to fit, not just the missing part: a cost of 400 fits a room of 400 but
    // not one of 399.
    return isAmount(room) && room > 0 && cost[resource] > room;
  };
  // This comes before time and rates are looked at, so it is answered even when production is
  // unknown.
  const tooMuch = missing.map(({ resource }) => resource).filter(isTooMuch);
  if (tooMuch.length > 0) return { state: 'storage-too-small', readyAt: null, resources: tooMuch };

  const readAtMs = Date.parse(observedAt ?? '');
  if (Number.isNaN(readAtMs)) return UNKNOWN;
  const never: ResourceKey[] = [];
  let last: { resource: ResourceKey; atMs: number } | null = null;
  for (const { resource, amount } of missing) {
    const rate = productionPerHour?.[resource];
    // Returning at once lets an unread rate outweigh stalled resources already collected in
    // `never`.
    if (!Number.isFinite(rate)) return UNKNOWN;
    if (!rate || rate <= 0) {
      never.push(resource);
      continue;
    }
    // Rounded up, since a moment rounded down would come before the stock is complete.
    const atMs = readAtMs + Math.ceil((amount * HOUR_MS) / rate);
    // On a tie the resource that comes first in `RESOURCE_KEYS` stays the limiting one.
    if (!last || atMs > last.atMs) last = { resource, atMs };
  }
  // One resource that does not grow outweighs the times found for the others.
  if (never.length > 0 || !last) return { state: 'never-rate', readyAt: null, resources: never };
  return { state: 'eta', readyAt: toIso(last.atMs), limitingResource: last.resource };
}

/** The same from what a task was short of; resources it does not name are there. */
export function estimateShortfallReadyEta({
  shortfall,
  ...rest
}: { shortfall: Shortfall | null } & Omit<ReadyEtaInput, 'cost' | 'stock'>): ResourceReadyEta {
  const named = Object.keys(shortfall ?? {});
  const isResource = (name: string) => RESOURCE_KEYS.some((key) => key === name);
  // A name that is no resource, such as gold, makes the whole answer unknown; skipping it could
  // report `ready` too early.
  if (!shortfall || named.length === 0 || !named.every(isResource)) return UNKNOWN;
  // Unnamed resources get a cost and a stock of 0, which counts as covered. A negative `required`
  // is passed on and ends as `unknown`.
  return estimateResourceReadyEta({
    ...rest,
    cost: eachResource((key) => (shortfall[key] ? shortfall[key].required : 0)),
    stock: eachResource((key) => (shortfall[key] ? shortfall[key].available : 0)),
  });
}

/**
 * Zero is an amount; null, NaN, infinite and negative values are not.
 */
function isAmount(value: unknown): value is number {
  return typeof value === 'number' && Number.isFinite(value) && value >= 0;
}
