import { NEVER_RESERVED } from '../../core/collaborators.fixture.ts';
import { createLiveStatusRuntime, type LiveStatusRuntimeDeps } from './liveStatusRuntime.ts';
import { createLiveStatusStore } from './liveStatusStore.ts';

/** Live status with nothing in its way. */
export function createLoneLiveStatus(given: Pick<LiveStatusRuntimeDeps, 'getPage'> & Partial<LiveStatusRuntimeDeps>) {
  return createLiveStatusRuntime({
    store: createLiveStatusStore(),
    canRead: () => ({ ok: true }),
    isOnBreak: () => false,
    // A test that expects a switch to succeed must pass its own function.
    switchVillage: async () => ({ success: false }),
    observePassiveVillagePage: async () => null,
    getSelectedGameWorldUrl: () => null,
    canStartPageHold: NEVER_RESERVED,
    ...given,
  });
}
