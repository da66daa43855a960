/*
 * Keeps what this device last learnt of the workspace's switches and brings its own switches into
 * line with it. An answer passes through learn, which turns away an overtaken revision, then gets
 * the queued disarms laid over it, and reaches the device in applyLocally. The state object is
 * handed out and callers write to it directly, so it is changed in place and never replaced.
 * Adopting or forgetting tells no subscriber by itself: that takes a separate call to notify.
 */
import { createLogger } from '../../../logging/logger.ts';
import {
  createDefaultOperationalState,
  type OperationalState,
  type OperationalStateAnswer,
} from '../../../modules/controlPlane/answers/operationalState.ts';
import {
  OPERATIONAL_MODULE_VALUES,
  type OperationalModule,
} from '../../../modules/controlPlane/answers/workspaceModel.ts';
import type { QueuedDisarmStore } from '../../../modules/workspace/queuedDisarmStore.ts';
import { toIsoTime } from '../../../utils/isoTime.ts';
import { createListeners } from '../../../utils/listeners.ts';
import { disarmed, disarmingPartOf, sameState } from './disarm.ts';
import { createDisarmQueue } from './disarmQueue.ts';
import type { SharedMode } from './sharedMode.ts';
import { SHARED_OPERATIONAL_STATE_CODE as CODE, type OperationalPublicState, type SharedStateCode } from './terms.ts';

export type WorkspaceCopy = ReturnType<typeof createWorkspaceCopy>;

/** This device's own switches. */
export type LocalSwitches = {
  readLocalState: () => OperationalState;
  applyLocalState: (state: OperationalState, options: { persist: boolean }) => void;
  /** In inspection mode, and while nothing may be stored. */
  isLocalApplyRefused: () => boolean;
};

type Learnt = {
  known: OperationalStateAnswer | null;
  /**
   * Revisions are compared only while this matches the current workspace, so another workspace may
   * start from a lower number.
   */
  knownWorkspaceId: string | null;
  /** False for a control plane that keeps no switches. */
  supported: boolean | null;
  lastError: SharedStateCode | null;
  lastFetchedAt: string | null;
  /** Reads that have failed in a row. */
  failures: number;
  refreshRequested: boolean;
};

export const sharedStateLog = createLogger('SHARED STATE', '🔁');

/** This device's copy of the workspace's switches, and how that reaches its own. Nothing here asks the control plane. */
export function createWorkspaceCopy(mode: SharedMode, local: LocalSwitches, disarmStore: QueuedDisarmStore) {
  const state = knowingNothing();
  const queue = createDisarmQueue(disarmStore, mode.getWorkspaceId);
  const listeners = createListeners<[OperationalPublicState]>();
  /** Something was switched off in memory alone. */
  let persistPending = false;
  let lastTold: string | null = null;

  // Null means not yet known and counts as active. Only a plain false switches control off, until
  // learn or forget sets the field anew.
  const isControlActive = () => mode.isActive() && state.supported !== false;

  return {
    state,
    queue,
    isControlActive,
    getEffectiveState,
    getPublicState,
    learn,
    applyLocally,
    notify,
    readLocalState: local.readLocalState,
    subscribe: listeners.add,
    // While nothing is known, a module counts as reported.
    isReported: (module: OperationalModule) => state.known?.reportedModules.includes(module) ?? true,
    adopt(answer: OperationalStateAnswer): void {
      if (learn(answer)) applyLocally(effectiveStateOf(answer));
    },
    /** Whatever the workspace had armed goes off. */
    forget(): void {
      // Copied into the same object, because others hold a reference to it and would go on reading
      // the old knowledge if it were replaced.
      Object.assign(state, knowingNothing());
      queue.drop();
      applyLocally(createDefaultOperationalState());
    },
  };

  /** Answers false for a read that a later revision has overtaken. */
  function learn(answer: OperationalStateAnswer): boolean {
    const workspaceId = mode.getWorkspaceId();
    // With revision 7 known, an answer at 6 is turned away, while another at 7 is taken and renews
    // the fetch time.
    if (state.known && state.knownWorkspaceId === workspaceId && answer.revision < state.known.revision) return false;
    state.known = answer;
    state.knownWorkspaceId = workspaceId;
    state.supported = true;
    state.lastFetchedAt = toIsoTime(Date.now());
    return true;
  }

  function getEffectiveState(): OperationalState | null {
    return state.known && effectiveStateOf(state.known);
  }

  /** A state that nobody has written arms nothing. */
  function effectiveStateOf(answer: OperationalStateAnswer): OperationalState {
    // The queued disarms go on top in both cases, so a switch-off still waiting to be published is
    // not undone by an older answer.
    return queue.layOver(answer.initialized ? answer.state : createDefaultOperationalState());
  }

  function applyLocally(target: OperationalState): void {
    const own = local.readLocalState();
    try {
      if (local.isLocalApplyRefused()) {
        state.lastError = CODE.LOCAL_APPLY_REFUSED;
        // Only the part of the target that switches something off is taken while applying is
        // refused. Arming waits for a later call that is let through.
        const safe = disarmed(own, disarmingPartOf(target));
        if (sameState(safe, own)) return;
        local.applyLocalState(safe, { persist: false });
        // Makes the next permitted call write even when target and own state are equal by then.
        // Without it the switch-off would stay in memory and never be stored.
        persistPending = true;
      } else if (persistPending || !sameState(target, own)) {
        local.applyLocalState(target, { persist: true });
        // Cleared only after the call has returned: if it throws, the flag stands and the next
        // attempt stores again.
        persistPending = false;
        sharedStateLog.info(`applied revision ${state.known?.revision ?? 0}: ${describe(target)}`);
      }
    } catch {
      state.lastError = CODE.LOCAL_APPLY_REFUSED;
    }
  }

  function getPublicState(): OperationalPublicState {
    const { known, supported, lastError, lastFetchedAt } = state;
    return Object.freeze({
      active: mode.isActive(),
      pending: mode.isPending(),
      supported,
      controlActive: isControlActive(),
      initialized: known?.initialized ?? null,
      revision: known?.revision ?? null,
      mayEdit: known?.mayEdit ?? null,
      updatedAt: known?.updatedAt ?? null,
      updatedByMemberId: known?.updatedByMemberId ?? null,
      updatedByDeviceId: known?.updatedByDeviceId ?? null,
      state: getEffectiveState(),
      lastError,
      lastFetchedAt,
    });
  }

  /** That the same was read once more is no news. */
  function notify(): void {
    const shown = getPublicState();
    // The fetch time is blanked for the comparison alone; listeners still get the real one.
    const text = JSON.stringify({ ...shown, lastFetchedAt: null });
    if (text === lastTold) return;
    // Set before the listeners run, so one that calls notify again with nothing changed causes no
    // second round.
    lastTold = text;
    listeners.notify(shown);
  }
}

function describe({ modules, autoDodgeMode }: OperationalState): string {
  const switches = OPERATIONAL_MODULE_VALUES.map((module) => `${module}=${modules[module] ? 'ON' : 'OFF'}`);
  return `${switches.join(' ')} autoDodgeMode=${autoDodgeMode}`;
}

/**
 * Builds a fresh record each time, used both at the start and to wipe everything in forget.
 */
function knowingNothing(): Learnt {
  return {
    known: null,
    knownWorkspaceId: null,
    supported: null,
    lastError: null,
    lastFetchedAt: null,
    failures: 0,
    refreshRequested: false,
  };
}
