/*
 * Keeps the newest observation of each datum, by world and then by village or account, in nested
 * maps that live inside the closure of `createDataHub`. `record` validates, compares times,
 * stores, evicts what exceeds the limits and then tells the listeners. `get` answers one value or
 * the reason why not, and `snapshot` copies a whole world. The order of the `worlds` map is itself
 * state: it decides which world is evicted next, so only a stored observation may change it.
 */
import { toIso } from '../../utils/isoTime.ts';
import { jsonCopy } from '../../utils/jsonCopy.ts';
import { asFilledText } from '../../utils/readers.ts';
import { type Datum, type DatumValues, KNOWN_DATUMS } from './datums.ts';
import {
  ACCOUNT_SCOPE,
  type DataHubObservation,
  type HubEntry,
  type ObservationSource,
  scopeOf,
  toEntry,
  type VillageIdInput,
} from './observation.ts';

/** The newest of what the modules have read on pages that they opened anyway; in memory only. It never throws. */
export type DataHub = {
  record<D extends Datum>(observation: DataHubObservation<D>): RecordResult;
  /** The value answered is the hub's own, and frozen. */
  get<D extends Datum>(query: HubQuery<D>): HubAnswer<D>;
  /** Copies of all that is known of one world: the account first, then the villages. */
  snapshot(world: { serverKey: string | null }): HubSnapshot;
  /** Hears every observation that is stored. Answers the function that ends the subscription. */
  subscribe(listener: HubListener): () => void;
  getStats(): HubCounters & { servers: number; entries: number };
};

type RecordResult = { recorded: true; reason: null } | { recorded: false; reason: 'invalid' | 'older' };

type HubQuery<D extends Datum> = {
  serverKey: string;
  villageId?: VillageIdInput;
  datum: D;
  maxAgeMs?: number | null;
};

export type Provenance = { observedAt: string; ageMs: number; source: ObservationSource };

export type HubReading<D extends Datum> = { ok: true; value: DatumValues[D] } & Provenance;

/**
 * A stale answer tells when and where the value was read, but not the value itself.
 */
type HubAnswer<D extends Datum> =
  HubReading<D> | { ok: false; reason: 'missing' | 'other-server' } | ({ ok: false; reason: 'stale' } & Provenance);

export type SnapshotEntry<D extends Datum = Datum> = Pick<HubEntry<D>, 'villageId' | 'datum' | 'value'> & Provenance;

type HubSnapshot = { serverKey: string | null; takenAt: string; entries: SnapshotEntry[] };

type HubListener = (event: Omit<HubEntry, 'observedMs'>) => void;

type HubCounters = Record<'recorded' | 'ignoredInvalid' | 'ignoredOlder' | 'evicted' | 'listenerErrors', number>;
/**
 * What is known of one village, or of the account: at most one entry for each datum.
 */
type Scope<Held extends Datum = Datum> = { [D in Held]?: HubEntry<D> };
/**
 * Keyed by village id, with `ACCOUNT_SCOPE` as the key for what belongs to no village.
 */
type World = Map<string, Scope>;

const DATA_HUB_READ_REASON = { MISSING: 'missing', STALE: 'stale', OTHER_SERVER: 'other-server' } as const;
const DATA_HUB_LIMITS = { maxServers: 4, maxVillagesPerServer: 300 } as const;

export function createDataHub({
  now = Date.now,
  limits,
}: {
  now?: () => number;
  limits?: { maxServers?: number; maxVillagesPerServer?: number };
} = {}): DataHub {
  const { maxServers, maxVillagesPerServer } = { ...DATA_HUB_LIMITS, ...limits };
  /** In the order of their last observation. */
  const worlds = new Map<string, World>();
  // A set, so a function that subscribes twice is called once, and one unsubscribing ends it.
  const listeners = new Set<HubListener>();
  const counters: HubCounters = { recorded: 0, ignoredInvalid: 0, ignoredOlder: 0, evicted: 0, listenerErrors: 0 };

  return {
    record(observation) {
      const entry = toEntry(observation, now());
      if (!entry) {
        counters.ignoredInvalid += 1;
        return { recorded: false, reason: 'invalid' };
      }
      // Looked up without creating anything, so a refused observation leaves no empty world
      // behind.
      const stored = worlds.get(entry.serverKey)?.get(entry.villageId ?? ACCOUNT_SCOPE)?.[entry.datum];
      // Strictly older: an observation of the same time replaces the one held, so the later
      // reading wins a tie.
      if (stored && entry.observedMs < stored.observedMs) {
        counters.ignoredOlder += 1;
        return { recorded: false, reason: 'older' };
      }
      store(entry);
      counters.recorded += 1;
      // Told only after storing, so a listener that asks the hub already gets the new value.
      tellListeners(entry);
      return { recorded: true, reason: null };
    },

    get<D extends Datum>({ serverKey, villageId, datum, maxAgeMs }: HubQuery<D>): HubAnswer<D> {
      const scopeKey = scopeOf(villageId);
      if (scopeKey === null || !asFilledText(serverKey)) return { ok: false, reason: DATA_HUB_READ_REASON.MISSING };
      const scope: Scope<D> | undefined = worlds.get(serverKey)?.get(scopeKey);
      const entry: HubEntry<D> | undefined = scope?.[datum];
      if (!entry) {
        // Tells a datum that nobody has read from one held for the same village id, or the
        // account, in another world. If ts1 holds `netCrop` of village 7, asking ts2 for it
        // answers `other-server`.
        const isElsewhere = [...worlds.values()].some((world) => world.get(scopeKey)?.[datum]);
        return { ok: false, reason: isElsewhere ? DATA_HUB_READ_REASON.OTHER_SERVER : DATA_HUB_READ_REASON.MISSING };
      }
      const provenance = provenanceOf(entry, now());
      // An age equal to `maxAgeMs` is still fresh. Without a limit, null or undefined, no age is
      // too old.
      return provenance.ageMs > (maxAgeMs ?? Number.POSITIVE_INFINITY)
        ? { ok: false, reason: DATA_HUB_READ_REASON.STALE, ...provenance }
        : { ok: true, value: entry.value, ...provenance };
    },

    snapshot({ serverKey }) {
      const nowMs = now();
      // A null or unknown world gives an empty list, not a failure.
      const world: World = worlds.get(serverKey ?? '') ?? new Map();
      const entries = [...world.keys()]
        .sort()
        .flatMap((scopeKey) => entriesOf(world.get(scopeKey)))
        .map((entry) => {
          const { villageId, datum, value, source } = entry;
          // `source` has to come after the spread, which would otherwise put the hub's own object
          // into the copy.
          return { villageId, datum, ...provenanceOf(entry, nowMs), source: { ...source }, value: jsonCopy(value) };
        });
      return { serverKey: asFilledText(serverKey) && serverKey, takenAt: toIso(nowMs), entries };
    },

    subscribe(listener) {
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
      };
    },
    getStats: () => ({
      ...counters,
      servers: worlds.size,
      entries: [...worlds.values()].reduce((sum, world) => sum + countEntries(world), 0),
    }),
  };

  function store<D extends Datum>(entry: HubEntry<D>): void {
    const world = touchServer(entry.serverKey);
    const scopeKey = entry.villageId ?? ACCOUNT_SCOPE;
    // Puts a new scope object in place of the old one; the other datums are carried over and only
    // this one is replaced.
    world.set(scopeKey, { ...world.get(scopeKey), [entry.datum]: entry });
    evictVillagesBeyondLimit(world, scopeKey);
  }

  function touchServer(serverKey: string): World {
    const touched: World = worlds.get(serverKey) ?? new Map();
    // A map keeps the place of a key that is set again, so the key is deleted first to move it to
    // the end. The loop then drops worlds from the front: with a limit of 2 and `a`, `b` held,
    // touching `c` removes `a`. The touched world comes last and stays for any limit of at least
    // 1.
    worlds.delete(serverKey);
    worlds.set(serverKey, touched);
    for (const [key, world] of worlds) {
      if (worlds.size <= maxServers) break;
      counters.evicted += countEntries(world);
      worlds.delete(key);
    }
    return touched;
  }

  /** One observation brings one village at most: the one that was not heard of for longest makes room. */
  function evictVillagesBeyondLimit(world: World, spared: string): void {
    // The account takes no place: 300 villages and the account make 301 scopes, and 301 - 1 is
    // within 300.
    if (world.size - Number(world.has(ACCOUNT_SCOPE)) <= maxVillagesPerServer) return;
    // A village counts as heard of at its newest entry, so one fresh datum protects all its older
    // ones. The `reduce` has no initial value and relies on a candidate besides the spared
    // village, which a limit of at least 1 ensures.
    const oldest = [...world]
      .filter(([key]) => key !== ACCOUNT_SCOPE && key !== spared)
      .map(([key, scope]) => ({ key, times: entriesOf(scope).map(({ observedMs }) => observedMs) }))
      .reduce((one, other) => (Math.max(...other.times) < Math.max(...one.times) ? other : one));
    counters.evicted += oldest.times.length;
    world.delete(oldest.key);
  }

  // All listeners share one event object, frozen so that none can swap a field for the next. The
  // catch keeps one failing listener from silencing the rest or breaking `record`.
  function tellListeners({ observedMs: _, ...event }: HubEntry): void {
    for (const listener of listeners) {
      try {
        listener(Object.freeze(event));
      } catch {
        counters.listenerErrors += 1;
      }
    }
  }
}

/**
 * An observation timed ahead of the clock gets age 0 instead of a negative one.
 */
function provenanceOf({ observedAt, observedMs, source }: HubEntry, nowMs: number): Provenance {
  return { observedAt, ageMs: Math.max(0, nowMs - observedMs), source };
}

/** In the order of their names. */
function entriesOf(scope: Scope | undefined): HubEntry[] {
  return KNOWN_DATUMS.flatMap((datum): HubEntry | [] => scope?.[datum] ?? []);
}

function countEntries(world: World): number {
  return [...world.values()].reduce((sum, scope) => sum + Object.keys(scope).length, 0);
}
