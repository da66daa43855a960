/*
 * Gives callers neutral answers where no workspace, building or military is at hand, so they need
 * no null checks around the calls. Reads answer null, and actions do nothing but still report
 * success.
 */
import { INACTIVE_SHARED_CONTROL } from '../application/sharedOperationalState.ts';
import { NO_SHARED_SETTINGS } from '../control/settings/sharedSettings.ts';
import type { Workspace } from './workspace.ts';

/** Every stand-in for a collaborator that doesn't exist yet. Whoever builds the real one removes its entry. */

export const NO_WORKSPACE: Workspace = {
  executor: {
    // No authority is claimed, yet prepareGameplayStart answers ok with the same code, so a
    // missing workspace doesn't block a start.
    getExecutorAuthority: () => ({ status: 'not-configured', hasAuthority: false }),
    prepareGameplayStart: async () => ({ ok: true, code: 'not-configured' }),
    release: async () => {},
  },
  sharedSettings: NO_SHARED_SETTINGS,
  sharedOperationalState: INACTIVE_SHARED_CONTROL,
  syncSharedSettings: async () => {},
  getWorkspaceId: () => null,
  getWorkspaceName: () => null,
  getWorkspaceBinding: () => null,
};

export const NO_BUILDING = {
  observePassiveVillagePage: async (_page: unknown, _options: { source: string }) => null,
};

export const NO_MILITARY = {
  trainingBuildingStates: {
    // The village call answers with a list and the single-schedule call with a boolean; both mean
    // that nothing was cleared.
    clearVillageBuildingStates: () => ({ ok: true, cleared: [] }),
    clearBuildingSchedule: () => ({ ok: true, cleared: false }),
  },
};
