/*
 * Keeps a device's module switches in step with the workspace it belongs to. Each pass first
 * settles whether the workspace is shared and then lets the refresh read, seed or publish;
 * polling, explicit refreshes and changes all lead to that one pass. The mode and the copy of the
 * workspace's switches are shared by these parts, and a reset clears both and raises the
 * generation that guards calls under way.
 */
import {
  type Collaboration,
  normalizeCollaborationResponse,
} from '../../modules/controlPlane/answers/collaboration.ts';
import type { DeviceAuthService } from '../../modules/workspace/deviceAuthService.ts';
import type { QueuedDisarmStore } from '../../modules/workspace/queuedDisarmStore.ts';
import { singleFlight } from '../../utils/singleFlight.ts';
import { createGeneration } from './generation.ts';
import { createPoll } from './poll.ts';
import { createSwitchChanges } from './switches/changes.ts';
import { awaitsSeed, refreshState } from './switches/refresh.ts';
import { createSharedMode, type SharedModeDeps } from './switches/sharedMode.ts';
import { createStateCalls } from './switches/stateCalls.ts';
import type { OperationalPublicState } from './switches/terms.ts';
import { createWorkspaceCopy, type LocalSwitches } from './switches/workspaceCopy.ts';

export type SharedOperationalStateService = ReturnType<typeof createSharedOperationalStateService>;

export type SharedOperationalStateDeps = SharedModeDeps &
  LocalSwitches & { deviceAuth: Pick<DeviceAuthService, 'callAuthenticated'>; disarmStore: QueuedDisarmStore };

const DEFAULT_POLL_INTERVAL_MS = 15_000;
const UNAVAILABLE_RECHECK_MS = 600_000;
const BACKOFF_STEPS_MS = [15_000, 30_000, 60_000, 120_000];

/** The module switches of a shared workspace. They only say what is armed; who may play is the executor's matter. */
export function createSharedOperationalStateService(deps: SharedOperationalStateDeps) {
  const { deviceAuth } = deps;
  const generation = createGeneration();
  const mode = createSharedMode(deps);
  const copy = createWorkspaceCopy(mode, deps, deps.disarmStore);
  const switches = { mode, copy, calls: createStateCalls(deviceAuth, generation) };
  // The copy's own object and no snapshot: the functions below read it live and set its refresh
  // flag.
  const { state } = copy;

  // Success and failure both end in the public state, which is why a refresh cannot reject.
  const { run: refresh } = singleFlight(() => refreshOnce().then(copy.getPublicState, copy.getPublicState));
  const poll = createPoll(refresh, nextDelay);

  return Object.freeze({
    ...createSwitchChanges(switches, ensureKnown),
    isSharedModeActive: mode.isActive,
    isSharedControlActive: copy.isControlActive,
    isPending: mode.isPending,
    isModuleSupported: copy.isReported,
    getPublicState: copy.getPublicState,
    getEffectiveState: copy.getEffectiveState,
    subscribe: copy.subscribe,
    start: poll.start,
    stop: poll.stop,
    /** Never rejects. */
    refresh,
    /** Asks for the members too. */
    refreshSoon(): Promise<OperationalPublicState> {
      mode.forceProbe();
      return refresh().finally(poll.schedule);
    },
    observeCollaboration,
    /** After a change of membership: nothing that the workspace armed goes on running. */
    reset(): void {
      // Notifies last, so that subscribers see the forgotten state and not the former one.
      generation.raise();
      mode.forget();
      copy.forget();
      copy.notify();
    },
  });

  async function refreshOnce(): Promise<void> {
    if (mode.noteWorkspace()) {
      // Membership comes first, because the refresh depends on whether the switches are shared at
      // all.
      if (mode.beginProbe()) await probeMembership();
      await refreshState(switches);
    }
    copy.notify();
  }

  async function probeMembership(): Promise<void> {
    const answer = await generation.within(deviceAuth.callAuthenticated('getCollaboration', {}));
    // A failed or malformed answer changes nothing, and the former classification stands.
    const collaboration = answer.ok && normalizeCollaborationResponse(answer.body);
    if (collaboration) observeCollaboration(collaboration);
  }

  function observeCollaboration(collaboration: Collaboration): void {
    const { operationalRevision: revision } = collaboration;
    mode.observe(collaboration);
    // If the answer names revision 5 while 4 is known here, the next delay becomes 0. With nothing
    // known there is nothing to compare.
    if (revision !== null && state.known && revision !== state.known.revision) state.refreshRequested = true;
    copy.notify();
  }

  async function ensureKnown(): Promise<void> {
    // Switches that still wait for the owner's seed count as unknown, so a change tries the seed
    // before itself.
    const isKnown = state.known && state.supported === true && !awaitsSeed(switches, state.known);
    if (!isKnown) await generation.within(refresh());
  }

  function nextDelay(): number {
    if (state.refreshRequested) {
      // Consumed here, so one request shortens one delay only.
      state.refreshRequested = false;
      return 0;
    }
    if (state.supported === false) return UNAVAILABLE_RECHECK_MS;
    // No failures give index -1 and thus the default; one gives 15 s, and from the fourth on it
    // stays at 120 s.
    return BACKOFF_STEPS_MS[Math.min(state.failures, BACKOFF_STEPS_MS.length) - 1] ?? DEFAULT_POLL_INTERVAL_MS;
  }
}
