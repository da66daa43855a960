import type { OperationalState } from '../../../modules/controlPlane/answers/operationalState.ts';
import type { OperationalModule } from '../../../modules/controlPlane/answers/workspaceModel.ts';
import type { Disarm, QueuedDisarmStore } from '../../../modules/workspace/queuedDisarmStore.ts';
import { disarmed, disarmingPartOf } from './disarm.ts';
import type { SwitchWrite } from './stateCalls.ts';

const NOTHING: Disarm = { modules: [], stopAll: false, mode: null };

/** What this device has switched off and its workspace has not heard of yet, also before a restart. */
export function createDisarmQueue(
  store: QueuedDisarmStore,
  getWorkspaceId: () => string | null,
  readLocalState: () => OperationalState,
) {
  /** Null until it is first asked for. */
  let queued: Disarm | null = null;

  return {
    isEmpty: () => isNothing(get()),
    layOver: (state: OperationalState) => disarmed(state, get()),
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
      set({ ...others, modules: modules.filter((module) => known.includes(module)) });
    },
    pendingBodies(): SwitchWrite[] {
      const { modules: offs, stopAll, mode } = get();
      const modules = Object.fromEntries(offs.map((module) => [module, false]));
      const changes = { ...(!stopAll && offs.length > 0 && { modules }), ...(mode && { autoDodgeMode: mode }) };
      const bodies: SwitchWrite[] = stopAll ? [{ action: 'stop-all' }] : [];
      return Object.keys(changes).length > 0 ? [...bodies, { changes }] : bodies;
    },
    forgetPendingFor({ action, changes }: SwitchWrite): void {
      const { modules, stopAll, mode } = get();
      set({
        modules: modules.filter((module) => !action && changes.modules?.[module] === undefined),
        stopAll: stopAll && !action,
        mode: changes?.autoDodgeMode ? null : mode,
      });
    },
    drop(): void {
      if (queued !== NOTHING) set(NOTHING);
    },
  };

  function get(): Disarm {
    queued ??= load();
    return queued;
  }

  /** When the file can't be read, whatever is off here may have been in it. */
  function load(): Disarm {
    const stored = store.load(getWorkspaceId());
    if (stored === 'absent') return NOTHING;
    return stored === 'unreadable' ? disarmingPartOf(readLocalState()) : stored;
  }

  function set(next: Disarm): void {
    queued = next;
    if (isNothing(next)) store.clear();
    else store.save(getWorkspaceId(), next);
  }
}

function isNothing({ modules, stopAll, mode }: Disarm): boolean {
  return !stopAll && modules.length === 0 && mode === null;
}
