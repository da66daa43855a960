/*
 * Gathers disarms into one merged record, kept in memory and mirrored to the store on every
 * change. The record is loaded on first use, can be laid over a state for reading, and is turned
 * into request bodies when it is to be published. After each body that succeeds, its part is taken
 * out, so a failure halfway leaves the rest queued.
 */
import type { OperationalState } from '../../../modules/controlPlane/answers/operationalState.ts';
import type { OperationalModule } from '../../../modules/controlPlane/answers/workspaceModel.ts';
import type { Disarm, QueuedDisarmStore } from '../../../modules/workspace/queuedDisarmStore.ts';
import { disarmed } from './disarm.ts';
import type { SwitchWrite } from './stateCalls.ts';

const NOTHING: Disarm = { modules: [], stopAll: false, mode: null };

/** What this device has switched off and its workspace has not heard of yet, also before a restart. */
export function createDisarmQueue(store: QueuedDisarmStore, getWorkspaceId: () => string | null) {
  /** Null until it is first asked for. */
  let queued: Disarm | null = null;
  /** Of what an earlier run has left. */
  let leftAt: number | null = null;

  return {
    isEmpty: () => isNothing(get()),
    layOver: (state: OperationalState) => disarmed(state, get()),
    // Modules add up without duplicates and a stop-all sticks, but of two modes the later one
    // wins; a null mode keeps the earlier.
    add(disarm: Disarm): void {
      const { modules, stopAll, mode } = get();
      set({
        modules: [...new Set([...modules, ...disarm.modules])],
        stopAll: stopAll || disarm.stopAll,
        mode: disarm.mode ?? mode,
      });
    },
    /** The others could never be published. */
    keepOnly(known: readonly OperationalModule[]): void {
      const { modules, ...others } = get();
      const kept = modules.filter((module) => known.includes(module));
      if (kept.length < modules.length) set({ ...others, modules: kept });
    },
    // A stop-all goes first and makes the single modules redundant, but a queued mode still
    // follows in a body of its own. With stopAll and a mode there are two bodies; with one module
    // alone, a single one naming it false.
    pendingBodies(): SwitchWrite[] {
      const { modules: offs, stopAll, mode } = get();
      const modules = Object.fromEntries(offs.map((module) => [module, false]));
      const changes = { ...(!stopAll && offs.length > 0 && { modules }), ...(mode && { autoDodgeMode: mode }) };
      const bodies: SwitchWrite[] = stopAll ? [{ action: 'stop-all' }] : [];
      return Object.keys(changes).length > 0 ? [...bodies, { changes }] : bodies;
    },
    // A stop-all settles the modules and itself but leaves the mode, which has its own body. A
    // change settles just what it names.
    forgetPendingFor({ action, changes }: SwitchWrite): void {
      const { modules, stopAll, mode } = get();
      set({
        modules: modules.filter((module) => !action && changes.modules?.[module] === undefined),
        stopAll: stopAll && !action,
        mode: changes?.autoDodgeMode ? null : mode,
      });
    },
    /** What an earlier run has left no longer counts once somebody has switched anew. */
    yieldTo(updatedAt: string | null): void {
      // Left at 5000, it is dropped for a change at 6000 and kept for one at 5000. Whatever was
      // queued or altered in this run has no leftAt and stays.
      if (leftAt !== null && updatedAt !== null && Date.parse(updatedAt) > leftAt) set(NOTHING);
    },
    drop(): void {
      if (queued !== NOTHING) set(NOTHING);
    },
  };

  function get(): Disarm {
    if (!queued) {
      const left = store.load(getWorkspaceId());
      queued = left?.disarm ?? NOTHING;
      leftAt = left?.queuedAt ?? null;
    }
    return queued;
  }

  // Any change makes the record this run's own, so yieldTo no longer discards it. An empty record
  // clears the store instead of being saved.
  function set(next: Disarm): void {
    queued = next;
    leftAt = null;
    if (isNothing(next)) store.clear();
    else store.save(getWorkspaceId(), next);
  }
}

function isNothing({ modules, stopAll, mode }: Disarm): boolean {
  return !stopAll && modules.length === 0 && mode === null;
}
