/*
 * Keeps the last known values of an account in memory and answers questions about them. Readings
 * come in through recordObservation and recordNetCrop, which weigh a value against the known one
 * by its time; they live in the shared `seen`, which resetObservations replaces as a whole. Age is
 * worked out when a getter is called, from the injected clock, so a value grows stale without a
 * further write. Selection and refresh bookkeeping are held apart from the readings and survive a
 * reset.
 */
import { toIso } from '../../utils/isoTime.ts';
import { jsonCopy } from '../../utils/jsonCopy.ts';
import { asInteger } from '../../utils/readers.ts';
import type { PerResource } from '../../utils/resources.ts';
import type {
  LiveStatusAccount,
  LiveStatusObservation,
  LiveStatusSidebarVillage,
  LiveStatusVillage,
} from './observation.ts';

/**
 * The latest values of the account and of every village, each with the time it was seen. A failed or partial read
 * never takes away what is known, and an older one never replaces it. Everything answered is the caller's own copy.
 */
export type LiveStatusStore = {
  recordObservation(observation: LiveStatusObservation): void;
  /** For another game world, where nothing of what was seen holds. */
  resetObservations(): void;
  beginRefresh(trigger: string): void;
  /** Answers how many refreshes have failed in a row. */
  endRefresh(outcome: { ok: true } | { ok: false; reason: string }): number;
  /** The village that the control page shows; each change raises the generation. */
  selectVillage(villageId: string | null): VillageSelection & { changed: boolean };
  getVillageSnapshot(villageId: string): VillageResourceSnapshot | null;
  /** False when it says nothing or is older than the one known. */
  recordNetCrop(reading: { villageId: string; netCrop: number | null; observedAt: string }): boolean;
  getNetCrop(villageId: string): NetCrop;
  getActiveVillageId(): string | null;
  getProjection(): LiveStatusProjection;
};

export type VillageSelection = { selectedVillageId: string | null; generation: number };

/** Crop an hour that is left after everybody has eaten; null once the reading is too old. */
export type NetCrop = { netCrop: number | null; netCropObservedAt: string | null };

/**
 * Here production is an object even if the scripts told nothing, because the net crop is kept
 * apart and merged into it.
 */
export type VillageResourceSnapshot = Omit<LiveStatusVillage, 'production'> & {
  production: Partial<PerResource<number | null>> & NetCrop;
};

type ObservedValue<T> = { value: T | null; observedAt: string | null; stale: boolean };

export type LiveStatusProjection = {
  refreshIntervalMs: number;
  staleAfterMs: number;
  selectedVillageId: string | null;
  selectionGeneration: number;
  activeVillageId: string | null;
  sidebarObservedAt: string | null;
  sidebarVillages: LiveStatusSidebarVillage[];
  account: { [K in keyof LiveStatusAccount]: ObservedValue<NonNullable<LiveStatusAccount[K]>> } & {
    /** No page that is read tells it. */
    goldClub: ObservedValue<never>;
  };
  villages: Record<string, VillageResourceSnapshot & { stale: boolean }>;
  refreshing: boolean;
  lastRefresh: LastRefresh;
  consecutiveFailures: number;
};

/**
 * Between beginRefresh and endRefresh this mixes two refreshes: the trigger and start of the
 * running one, the end and outcome of the one before.
 */
type LastRefresh = {
  trigger: string | null;
  startedAt: string | null;
  finishedAt: string | null;
  ok: boolean | null;
  reason: string | null;
};

type Seen<T> = { value: T; observedAt: string };

/**
 * Each account value carries its own time, since one page may tell the gold and not the tribe. Net
 * crop has its own map because it comes in by a separate call.
 */
type SeenValues = { [K in keyof LiveStatusAccount]: Seen<NonNullable<LiveStatusAccount[K]>> | null } & {
  sidebar: Seen<{ villages: LiveStatusSidebarVillage[]; activeVillageId: string | null }> | null;
  villages: Map<string, Seen<LiveStatusVillage>>;
  netCrop: Map<string, Seen<number>>;
};

export const LIVE_STATUS_REFRESH_INTERVAL_MS = 60_000;
/**
 * 150 seconds against an interval of 60: while refreshes keep to the interval, a value outlasts
 * one that brings nothing, but not two in a row.
 */
const LIVE_STATUS_STALE_AFTER_MS = 150_000;
const NET_CROP_MAX_AGE_MS = 120 * 60_000;

export function createLiveStatusStore({
  now = Date.now,
  staleAfterMs = LIVE_STATUS_STALE_AFTER_MS,
  netCropMaxAgeMs = NET_CROP_MAX_AGE_MS,
}: {
  now?: () => number;
  staleAfterMs?: number;
  netCropMaxAgeMs?: number;
} = {}): LiveStatusStore {
  let seen = nothingSeen();
  let selection: VillageSelection = { selectedVillageId: null, generation: 0 };
  let refreshing = false;
  let consecutiveFailures = 0;
  let lastRefresh: LastRefresh = { trigger: null, startedAt: null, finishedAt: null, ok: null, reason: null };

  return {
    recordObservation(observation) {
      const { account, sidebarVillages, activeVillageId, village, observedAt } = jsonCopy(observation);
      const { gold, silver, tribe, plusActive } = account;
      seen.gold = newest(seen.gold, gold, observedAt);
      seen.silver = newest(seen.silver, silver, observedAt);
      seen.tribe = newest(seen.tribe, tribe, observedAt);
      seen.plusActive = newest(seen.plusActive, plusActive, observedAt);
      // An empty list counts as a sidebar that was not read. The list and the active village are
      // stored as one value, so both come from the same page.
      const sidebar = sidebarVillages.length > 0 ? { villages: sidebarVillages, activeVillageId } : null;
      seen.sidebar = newest(seen.sidebar, sidebar, observedAt);
      // When the known village is the newer, newest gives it back and the same entry is written
      // again; without a village there is nothing to write.
      const known = village && newest(seen.villages.get(village.villageId) ?? null, village, observedAt);
      if (known) seen.villages.set(known.value.villageId, known);
    },
    resetObservations() {
      seen = nothingSeen();
    },
    beginRefresh(trigger) {
      refreshing = true;
      lastRefresh = { ...lastRefresh, trigger, startedAt: isoNow() };
    },
    endRefresh(outcome) {
      refreshing = false;
      // Failure, failure, success gives 1, 2, 0.
      consecutiveFailures = outcome.ok ? 0 : consecutiveFailures + 1;
      const reason = outcome.ok ? null : outcome.reason;
      lastRefresh = { ...lastRefresh, finishedAt: isoNow(), ok: outcome.ok, reason };
      return consecutiveFailures;
    },
    selectVillage(villageId) {
      // Blank text means no selection, and the trim makes ' 1 ' and '1' the same village, so the
      // generation does not rise for it.
      const selectedVillageId = villageId?.trim() || null;
      const changed = selectedVillageId !== selection.selectedVillageId;
      if (changed) selection = { selectedVillageId, generation: selection.generation + 1 };
      return { ...selection, changed };
    },
    getVillageSnapshot(villageId) {
      const village = seen.villages.get(villageId);
      return village ? jsonCopy(snapshotOf(village.value)) : null;
    },
    recordNetCrop({ villageId, netCrop, observedAt }) {
      const value = asInteger(netCrop);
      const known = seen.netCrop.get(villageId);
      if (value === null || (known && supersedes(known, observedAt))) return false;
      seen.netCrop.set(villageId, { value, observedAt });
      return true;
    },
    getNetCrop,
    getActiveVillageId: () => seen.sidebar?.value.activeVillageId ?? null,
    getProjection() {
      // The staleness here is that of the village's page reading; the net crop inside runs out by
      // its own age.
      const villages = [...seen.villages].map(([id, { value, observedAt }]) => {
        return [id, { ...snapshotOf(value), stale: isStale(observedAt) }] as const;
      });
      // One copy of the whole answer also covers the sidebar list and lastRefresh, which would
      // otherwise be the store's own objects.
      return jsonCopy({
        refreshIntervalMs: LIVE_STATUS_REFRESH_INTERVAL_MS,
        staleAfterMs,
        selectedVillageId: selection.selectedVillageId,
        selectionGeneration: selection.generation,
        activeVillageId: seen.sidebar?.value.activeVillageId ?? null,
        sidebarObservedAt: seen.sidebar?.observedAt ?? null,
        sidebarVillages: seen.sidebar?.value.villages ?? [],
        account: {
          gold: project(seen.gold),
          silver: project(seen.silver),
          tribe: project(seen.tribe),
          plusActive: project(seen.plusActive),
          goldClub: project(null),
        },
        villages: Object.fromEntries(villages),
        refreshing,
        lastRefresh,
        consecutiveFailures,
      });
    },
  };

  /** A value that was not read leaves the one known; so does an older reading. */
  function newest<T>(known: Seen<T> | null, value: T | null, observedAt: string): Seen<T> | null {
    return value === null || (known && supersedes(known, observedAt)) ? known : { value, observedAt };
  }

  /** A known time that has not come yet stems from a clock that was set back since: it holds nothing up. */
  function supersedes(known: Seen<unknown>, observedAt: string): boolean {
    const knownMs = Date.parse(known.observedAt);
    // With the clock at 10, a known time of 3,600 blocks nothing, while a known 10 turns away a
    // reading of 9. Equal times give false, so the later call wins.
    return knownMs > Date.parse(observedAt) && knownMs <= now();
  }

  function snapshotOf(village: LiveStatusVillage): VillageResourceSnapshot {
    // Net crop is spread last, so its two fields win over the same names in production. A
    // production of null spreads to nothing and leaves just these two.
    return { ...village, production: { ...village.production, ...getNetCrop(village.villageId) } };
  }

  function getNetCrop(villageId: string): NetCrop {
    const known = seen.netCrop.get(villageId);
    if (!known) return { netCrop: null, netCropObservedAt: null };
    const isFresh = ageOf(known.observedAt) <= netCropMaxAgeMs;
    // The time stays when the number is withheld, so a caller can tell an outdated reading from
    // none at all.
    return { netCrop: isFresh ? known.value : null, netCropObservedAt: known.observedAt };
  }

  function project<T>(known: Seen<T> | null): ObservedValue<T> {
    // Never seen is not stale: there is no value that could have aged.
    if (!known) return { value: null, observedAt: null, stale: false };
    return { ...known, stale: isStale(known.observedAt) };
  }

  function isStale(observedAt: string): boolean {
    return ageOf(observedAt) > staleAfterMs;
  }

  function ageOf(observedAt: string): number {
    // Negative for a time ahead of the clock, which then counts as fresh.
    return now() - Date.parse(observedAt);
  }

  function isoNow(): string {
    return toIso(now());
  }
}

function nothingSeen(): SeenValues {
  const account = { gold: null, silver: null, tribe: null, plusActive: null };
  // New maps at each call keep the readings of one game world out of the next.
  return { ...account, sidebar: null, villages: new Map(), netCrop: new Map() };
}
