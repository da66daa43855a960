/*
 * Brings two village lists into step with a sidebar observation: the stored list of the observed
 * world and the one in config. Both observe and reconcileLatest run the same pass, which first has
 * the observation checked, then drops the data of villages that are gone, saves the stored list
 * and only then replaces the one in config. An error thrown in the pass becomes a refused outcome.
 * The memory kept between passes holds the signature of the last settled read, so that an equal
 * read costs no work, and what was already logged, so that a lasting refusal or save failure is
 * not repeated in the log.
 */
import type { Config } from '../../config/config.ts';
import type { VillageRecord } from '../../config/village.ts';
import { createLogger } from '../../logging/logger.ts';
import { errorCode, safeErrorMessage } from '../../utils/errors.ts';
import { readCompleteSidebarSet, type SidebarSetReason, type VillageListObservation } from './sidebarSet.ts';
import type { VillageDataRemoval } from './villageDataRemoval.ts';
import { type KeptVillage, logListChanges, logRefusedSidebar } from './villageListLog.ts';
import { reconcileVillageList, type VillageListChanges, type VillageName } from './villageListMerge.ts';
import type { VillageStore } from './villageStore.ts';

export type ReconcileOutcome = {
  /** Whether the read was trusted and the lists are in step with it. */
  applied: boolean;
  /**
   * True when the stored list or the one in config was replaced; a read equal to the last settled
   * one gives false.
   */
  changed: boolean;
  /** Null when applied. */
  reason: ReconcileReason | null;
  /** Only of a pass that compared the lists. */
  changes?: VillageListChanges;
  /**
   * Looks at the entries in changes, whereas changed compares the two lists as JSON, so the two
   * flags can differ.
   */
  hasChanges?: boolean;
};

type ReconcileReason = SidebarSetReason | 'villages-not-ready' | 'persist-failed' | 'reconcile-failed';

/** Keeps the account's village list in step with the sidebar while the bot runs. It never touches the page. */
export type VillageReconciler = {
  observe(observation: VillageListObservation | null): ReconcileOutcome;
  /** Looks at the latest observation once more. */
  reconcileLatest(): ReconcileOutcome;
  getLastOutcome(): ReconcileOutcome | null;
  /** Starts afresh, after the list was written anew. */
  reset(): void;
};

export type VillageReconcilerDeps = {
  config: Pick<Config, 'villages'>;
  store: Pick<VillageStore, 'getSelectedGameWorldUrl' | 'loadPersistedVillages' | 'savePersistedVillages'>;
  /** Whether the run has its first village list. */
  isReady: () => boolean;
  forgetVillageData: VillageDataRemoval['forgetVillageData'];
  /**
   * While this gives false, every village that is gone is kept with the reason
   * 'removal-not-allowed'.
   */
  canForgetVillages: () => boolean;
  onListChanged: (changes: VillageListChanges, isNewRound: boolean) => void;
};

type Memory = {
  /** The read that both lists are in step with. */
  signature: string | null;
  /**
   * Kept even when a pass refuses it, so that reconcileLatest can try it again, for instance once
   * isReady gives true.
   */
  latest: VillageListObservation | null;
  lastOutcome: ReconcileOutcome | null;
  /**
   * Back to null after an accepted read, so that the same reason is logged again if it returns
   * later.
   */
  loggedRefusal: SidebarSetReason | null;
  loggedSaveFailure: string | null;
  /** Why a village could not be deleted, by its id. */
  loggedKeepReasons: Map<string, string>;
};

const log = createLogger('VILLAGES', '🏘️');

export function createVillageReconciler({
  config,
  store,
  isReady,
  forgetVillageData,
  canForgetVillages,
  onListChanged,
}: VillageReconcilerDeps): VillageReconciler {
  // reset replaces the whole object, so the functions below must reach it through this variable
  // and not hold on to an earlier one.
  let memory = emptyMemory();

  return {
    observe(observation) {
      memory.latest = observation;
      return reconcileLatest();
    },
    reconcileLatest,
    // Hands out a copy, so a caller can't alter the memory; before the first pass it gives null.
    getLastOutcome: () => memory.lastOutcome && { ...memory.lastOutcome },
    reset() {
      memory = emptyMemory();
    },
  };

  function reconcileLatest(): ReconcileOutcome {
    const outcome = attempt();
    const { applied, changed, reason } = outcome;
    // Leaves out changes and hasChanges, which go only to the caller of this pass.
    memory.lastOutcome = { applied, changed, reason };
    return outcome;
  }

  function attempt(): ReconcileOutcome {
    try {
      return isReady() ? reconcile(memory.latest) : notApplied('villages-not-ready');
    } catch (error) {
      log.warn(`Live village list not reconciled (${safeErrorMessage(error)}).`);
      return notApplied('reconcile-failed');
    }
  }

  function reconcile(observation: VillageListObservation | null): ReconcileOutcome {
    const set = readCompleteSidebarSet(observation, { selectedWorldUrl: store.getSelectedGameWorldUrl() });
    if (!set.ok) {
      // A refusal without evidence is not logged and leaves the last logged reason as it was.
      if (set.evidence && set.reason !== memory.loggedRefusal) {
        memory.loggedRefusal = set.reason;
        logRefusedSidebar(set.reason, set.evidence);
      }
      return notApplied(set.reason);
    }
    memory.loggedRefusal = null;

    const { villages: observedVillages, worldUrl, villageBoxesMatched } = set;
    // The flag is part of the signature because it decides whether data may be deleted: the same
    // villages read first with false and then with true must go through the comparison again.
    const signature = JSON.stringify([worldUrl, observedVillages, villageBoxesMatched]);
    if (signature === memory.signature) return { applied: true, changed: false, reason: null };

    const before = {
      runtimeVillages: config.villages,
      persistedVillages: store.loadPersistedVillages({ serverUrl: worldUrl }),
    };
    const observedIds = new Set(observedVillages.map(({ id }) => id));
    // A village counts as gone if either list still has it, so one id can appear twice here;
    // forget handles it once.
    const gone = [...before.runtimeVillages, ...before.persistedVillages].filter(({ id }) => !observedIds.has(id));
    // Only a read that the page's own data confirm may cost a village its data.
    const { removedIds, kept } = forget(villageBoxesMatched ? gone : [], worldUrl);
    const { changes, isNewRound, ...after } = reconcileVillageList({ ...before, observedVillages, removedIds });

    const isStoredChanged = !isSameJson(after.persistedVillages, before.persistedVillages);
    // Must come before config and the signature change: after a failed save both stay as they
    // were, and the same read is tried again in the next pass.
    if (isStoredChanged && !save(after.persistedVillages, worldUrl)) return notApplied('persist-failed');
    const isRuntimeChanged = !isSameJson(after.runtimeVillages, before.runtimeVillages);
    if (isRuntimeChanged) config.villages = after.runtimeVillages;
    // While a village waits for its deletion, every read tries again.
    memory.signature = kept.length > 0 ? null : signature;

    const hasChanges = Object.values(changes).some((list) => list.length > 0);
    // Called only when the stored list and config both hold the new villages, so a listener that
    // reads either finds the new state.
    if (hasChanges) onListChanged(changes, isNewRound);
    // A village kept for the same reason over three passes is news in the first one only; another
    // reason makes it news again.
    const news = kept.filter(({ id, reason }) => memory.loggedKeepReasons.get(id) !== reason);
    logListChanges(changes, kept, news);
    for (const { id, reason } of news) memory.loggedKeepReasons.set(id, reason);
    return { applied: true, changed: isRuntimeChanged || isStoredChanged, reason: null, changes, hasChanges };
  }

  // Puts each village that is gone into removedIds or kept, by the result of its deletion.
  // Permission is asked once per call, and not at all when nothing is gone.
  function forget(gone: readonly VillageRecord[], worldUrl: string): { removedIds: Set<string>; kept: KeptVillage[] } {
    const removedIds = new Set<string>();
    const kept: KeptVillage[] = [];
    if (gone.length === 0) return { removedIds, kept };

    const isAllowed = canForgetVillages();
    for (const village of firstOfEachId(gone)) {
      const result = isAllowed
        ? forgetVillageData({ villageId: village.id, name: village.name, worldUrl })
        : { ok: false as const, reason: 'removal-not-allowed' };
      if (result.ok) {
        removedIds.add(village.id);
        // With the old reason dropped, a later refusal for the same id counts as news.
        memory.loggedKeepReasons.delete(village.id);
      } else {
        kept.push({ ...village, reason: result.reason });
      }
    }
    return { removedIds, kept };
  }

  // Turns a thrown error into false, so that the caller can end the pass. A failure is logged only
  // when it differs from the last one, and a successful save clears that memory.
  function save(villages: VillageRecord[], worldUrl: string): boolean {
    try {
      store.savePersistedVillages(villages, { serverUrl: worldUrl });
      memory.loggedSaveFailure = null;
      return true;
    } catch (error) {
      const failure = errorCode(error) ?? safeErrorMessage(error) ?? 'unknown error';
      if (failure !== memory.loggedSaveFailure) {
        log.warn(`Live village list not saved (${failure}); the in-memory list is unchanged.`);
      }
      memory.loggedSaveFailure = failure;
      return false;
    }
  }
}

function emptyMemory(): Memory {
  return {
    signature: null,
    latest: null,
    lastOutcome: null,
    loggedRefusal: null,
    loggedSaveFailure: null,
    loggedKeepReasons: new Map(),
  };
}

function notApplied(reason: ReconcileReason): ReconcileOutcome {
  return { applied: false, changed: false, reason };
}

/**
 * The first entry of an id wins. As the villages from config come first, { id: '7', name: 'Oak' }
 * there and { id: '7', name: 'Old' } in the store give 'Oak'; an empty name is replaced by the id.
 */
function firstOfEachId(villages: readonly VillageRecord[]): VillageName[] {
  const names = new Map<string, VillageName>();
  for (const { id, name } of villages) if (!names.has(id)) names.set(id, { id, name: name || id });
  return [...names.values()];
}

/**
 * Compares the JSON text, so another order of keys or entries counts as a difference, while a
 * field set to undefined equals a missing one.
 */
function isSameJson(one: unknown, other: unknown): boolean {
  return JSON.stringify(one) === JSON.stringify(other);
}
