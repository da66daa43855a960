import type { Config } from '../../config/config.ts';
import type { VillageRecord } from '../../config/village.ts';
import { type PageLockOptions, pageLock, type WithPageLock } from '../../core/pageLock.ts';
import { createLogger } from '../../logging/logger.ts';
import { safeErrorMessage } from '../../utils/errors.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import { pollUntil } from '../../utils/pollUntil.ts';
import { type DiscoverCapital, markCapital } from './provenCapital.ts';
import {
  readCompleteSidebarSet,
  readOwnSidebarSet,
  type SidebarSetReason,
  type SidebarVillage,
  type VillageListObservation,
} from './sidebarSet.ts';
import { hideVillage, type MergedVillages, reconcileVillageList } from './villageListMerge.ts';
import type { VillageReconciler } from './villageReconciler.ts';
import type { VillageStore } from './villageStore.ts';

type VillageSyncResult = { synced: true } | { synced: false; reason: NotSyncedReason };

type NotSyncedReason = SidebarSetReason | 'world-changed';

export type VillageSync = {
  /** Gives a run its village list. A read that doesn't prove whose villages it shows changes nothing. */
  syncVillagesFromSidebar(page: GamePage, options?: { signal?: AbortSignal }): Promise<VillageSyncResult>;
};

export type VillageSyncDeps = {
  config: Pick<Config, 'villages'>;
  store: Pick<VillageStore, 'getSelectedGameWorldUrl' | 'loadPersistedVillages' | 'savePersistedVillages'>;
  /** Looks at the page on screen; null when it can't be read. */
  readSidebar: (page: GamePage) => Promise<VillageListObservation | null>;
  discoverCapital: DiscoverCapital;
  reconciler: Pick<VillageReconciler, 'reset'>;
  onNewRound: () => void;
  withPageLock?: WithPageLock;
  /** How long the page may take to fill its sidebar. */
  sidebarTimeoutMs?: number;
};

const log = createLogger('VILLAGES', '🏘️');

export function createVillageSync({
  config,
  store,
  readSidebar,
  discoverCapital,
  reconciler,
  onNewRound,
  withPageLock = pageLock.withPageLock,
  sidebarTimeoutMs = 10_000,
}: VillageSyncDeps): VillageSync {
  /** The world whose villages the list holds. */
  let listedWorldUrl: string | null = null;

  return {
    async syncVillagesFromSidebar(page, { signal } = {}) {
      const selectedWorldUrl = store.getSelectedGameWorldUrl();
      forgetOtherWorld(selectedWorldUrl);
      try {
        return await sync(page, selectedWorldUrl, signal);
      } finally {
        reconciler.reset();
      }
    },
  };

  /** Villages of another world must neither be played nor be saved as this one's. */
  function forgetOtherWorld(worldUrl: string | null): void {
    if (listedWorldUrl !== null && listedWorldUrl !== worldUrl) config.villages = [];
    listedWorldUrl = worldUrl;
  }

  async function sync(
    page: GamePage,
    selectedWorldUrl: string | null,
    signal?: AbortSignal,
  ): Promise<VillageSyncResult> {
    const observation = await holdPage('Sidebar not read', () => readFilledSidebar(page, selectedWorldUrl), {
      priority: 'HIGH',
      label: 'VILLAGE_SYNC',
      signal,
    });
    const set = readOwnSidebarSet(observation, { selectedWorldUrl });
    if (!set.ok) return notSynced(set.reason);

    const { villages, worldUrl } = set;
    const { runtimeVillages: knownVillages } = merge(villages, worldUrl);
    const discovery = await holdPage('Capital not looked up', () => discoverCapital(page, { knownVillages }), {
      priority: 'BACKGROUND',
      label: 'VILLAGE_CAPITAL',
      signal,
    });
    if (store.getSelectedGameWorldUrl() !== worldUrl) return notSynced('world-changed');

    // Every account has a capital, so its only village is it, whatever the profile page shows.
    const isOnlyVillage = villages.length === 1 && readCompleteSidebarSet(observation, { selectedWorldUrl }).ok;
    const proven = discovery?.success ? villages.find(({ id }) => id === discovery.capitalId) : undefined;
    const capital = proven ?? (isOnlyVillage ? villages[0] : undefined);
    if (!capital) log.warn(`Capital not proven (${discovery?.reason ?? 'unknown'}); keeping existing isCapital flags.`);
    const withCapital = (list: VillageRecord[]) => (capital ? markCapital(list, capital.id) : list);

    // Merged anew: the owner may have changed a village while the page was busy.
    const lists = merge(villages, worldUrl);
    config.villages = withCapital(lists.runtimeVillages);
    save(withCapital(lists.persistedVillages), worldUrl);
    if (lists.isNewRound) onNewRound();
    log.info(`In the sidebar: ${villages.map(({ id, name }) => name ?? id).join(', ')}.`);
    return { synced: true };
  }

  /** The list as it will be; stored villages that the sidebar lacks are in it, hidden. */
  function merge(observedVillages: SidebarVillage[], worldUrl: string): MergedVillages {
    const persisted = store.loadPersistedVillages({ serverUrl: worldUrl });
    const merged = reconcileVillageList({
      runtimeVillages: config.villages,
      persistedVillages: persisted,
      observedVillages,
    });
    const listed = new Set(merged.runtimeVillages.map(({ id }) => id));
    const unseen = merged.persistedVillages.filter(({ id }) => !listed.has(id)).map(hideVillage);
    return { ...merged, runtimeVillages: [...merged.runtimeVillages, ...unseen] };
  }

  /** A sidebar can fill late. What is still missing when the time is over is added during the run. */
  function readFilledSidebar(page: GamePage, selectedWorldUrl: string | null): Promise<VillageListObservation | null> {
    return pollUntil(
      () => readSidebar(page),
      (observation) => observation?.accountIsSitter || readCompleteSidebarSet(observation, { selectedWorldUrl }).ok,
      { timeoutMs: sidebarTimeoutMs, pauseMs: [200, 400] },
    );
  }

  /** Null, with a log line, when the page was refused or the work on it failed; a stop of the run passes through. */
  async function holdPage<T>(failure: string, work: () => Promise<T>, options: PageLockOptions): Promise<T | null> {
    try {
      return await withPageLock(work, options);
    } catch (error) {
      options.signal?.throwIfAborted();
      log.warn(`${failure} (${safeErrorMessage(error)}).`);
      return null;
    }
  }

  /** The run has its list even when the file can't be written; the next look at the sidebar tries again. */
  function save(villages: VillageRecord[], worldUrl: string): void {
    try {
      store.savePersistedVillages(villages, { serverUrl: worldUrl });
    } catch (error) {
      log.warn(`Village list not saved (${safeErrorMessage(error)}).`);
    }
  }
}

function notSynced(reason: NotSyncedReason): VillageSyncResult {
  log.warn(`Sidebar not used for the village list (${reason}); the list stays as it was.`);
  return { synced: false, reason };
}
