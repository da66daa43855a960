import type { SharedSectionKey } from '../../modules/settingsTransfer/shared/format.ts';
import { singleFlight } from '../../utils/singleFlight.ts';
import { createPoll } from './poll.ts';
import { createSyncPass } from './settings/passes.ts';
import { createSyncRequests } from './settings/requests.ts';
import { createSectionPublish } from './settings/sectionPublish.ts';
import { createSyncCore, type SharedSettingsSyncDeps } from './settings/syncCore.ts';

export type SharedSettingsSyncService = ReturnType<typeof createSharedSettingsSyncService>;

const DEFAULT_POLL_INTERVAL_MS = 60_000;
const SHARED_MODE_POLL_INTERVAL_MS = 30_000;

/** Keeps this device in step with the one document of settings that its workspace shares. */
export function createSharedSettingsSyncService(deps: SharedSettingsSyncDeps) {
  const { isSharedModeActive, stateStore } = deps;
  const core = createSyncCore(deps);
  const runPass = createSyncPass(core);
  const { run: syncNow } = singleFlight(() => runPass().catch(() => null));
  const poll = createPoll(syncNow, () =>
    isSharedModeActive() ? SHARED_MODE_POLL_INTERVAL_MS : DEFAULT_POLL_INTERVAL_MS,
  );

  return Object.freeze({
    ...createSyncRequests(core),
    publishSection: createSectionPublish(core, syncNow),
    isSharedModeActive,
    mayEdit: () => core.remote.getLatest()?.mayEdit ?? null,
    getPublicState: core.getPublicState,
    subscribe: core.subscribe,
    /** Never rejects. */
    syncNow,
    start: poll.start,
    stop: poll.stop,
    /**
     * For when this device has learnt its world, or its villages: what an apply had to pass over without them is taken
     * now. Else it would play by old settings, and its next save would write those over the workspace's.
     */
    syncAnew(sectionKeys: readonly SharedSectionKey[]): Promise<unknown> {
      if (!isSharedModeActive()) return Promise.resolve();
      for (const key of sectionKeys) core.doubtedSections.add(key);
      return syncNow();
    },
    reset({ forgetWorkspaceId }: { forgetWorkspaceId: string }): void {
      core.remote.forget();
      core.remarks.notice = null;
      core.remarks.conflict = null;
      core.remarks.lastError = null;
      stateStore.clearSharedSettingsState(forgetWorkspaceId);
    },
  });
}
