import { createLogger } from '../../../logging/logger.ts';
import type { WorkspaceSettingsAnswer } from '../../../modules/controlPlane/answers/settings.ts';
import type { CollaborationRole } from '../../../modules/controlPlane/answers/workspaceModel.ts';
import type { AppliedPayload } from '../../../modules/settingsTransfer/shared/applyDocument.ts';
import type { SharedSettingsDocumentService } from '../../../modules/settingsTransfer/shared/documentService.ts';
import type { DeviceAuthService } from '../../../modules/workspace/deviceAuthService.ts';
import {
  SHARED_SETTINGS_SYNC_MODEL,
  type SharedSettingsStateStore,
} from '../../../modules/workspace/sharedSettingsStateStore.ts';
import { createListeners } from '../../../utils/listeners.ts';
import { createRemoteDocument, isEmpty, type RemoteDocumentDeps } from './remoteDocument.ts';
import type {
  LocalWriteRefusal,
  SharedSettingsChange,
  SharedSettingsEvent,
  SharedSettingsPublicState,
  SharedSettingsStatus,
  Skipped,
} from './terms.ts';

export type SyncCore = ReturnType<typeof createSyncCore>;

export type SharedSettingsSyncDeps = RemoteDocumentDeps & {
  deviceAuth: Pick<DeviceAuthService, 'getWorkspaceIdentity'>;
  getDocumentService: () => SharedSettingsDocumentService;
  stateStore: SharedSettingsStateStore;
  isSharedModeActive: () => boolean;
  /** Whether nobody knows yet if this owner shares his account at all. */
  isSharingOpen: () => boolean;
  /** Outside shared mode only that device takes a newer revision by itself. */
  isThisDeviceTheExecutor: () => boolean;
  getRole: () => CollaborationRole | null;
  refuseLocalWrite: () => LocalWriteRefusal | null;
};

type Remarks = { -readonly [Key in 'notice' | 'conflict' | 'lastError']: SharedSettingsPublicState[Key] };

export const sharedSettingsLog = createLogger('SHARED SETTINGS', '🔁');

/** What the passes, the owner's requests and the saves of a section have in common. */
export function createSyncCore(deps: SharedSettingsSyncDeps) {
  const { deviceAuth, getDocumentService, stateStore, isSharedModeActive } = deps;
  const remote = createRemoteDocument(deps);
  const remarks: Remarks = { notice: null, conflict: null, lastError: null };
  const listeners = createListeners<[SharedSettingsChange]>();

  return {
    ...deps,
    remote,
    remarks,
    getPublicState,
    positionIn,
    recordSynced,
    unmark,
    /** Those that may differ from the revision which this device has synced. */
    doubtedSections: new Set<string>(),
    subscribe: listeners.add,
    emit: (event: SharedSettingsEvent) => listeners.notify({ ...event, settings: getPublicState() }),
    getWorkspaceId: () => deviceAuth.getWorkspaceIdentity()?.workspaceId ?? null,

    classify(workspaceId: string, shared: WorkspaceSettingsAnswer, localDigest: string): SharedSettingsStatus {
      if (isEmpty(shared)) return 'EMPTY';
      if (localDigest === getDocumentService().comparableDigest(shared.payload)) return 'IN_SYNC';
      const { revision, digest } = positionIn(workspaceId);
      const localMoved = digest !== localDigest;
      const remoteMoved = revision !== shared.revision;
      if (localMoved === remoteMoved) return 'DIVERGED';
      return remoteMoved ? 'REMOTE_NEWER' : 'LOCAL_CHANGED';
    },
    /** A failure records nothing, so the next pass tries again. */
    apply(workspaceId: string, { revision, payload }: WorkspaceSettingsAnswer) {
      const documents = getDocumentService();
      const applied = documents.applyPayload(payload);
      if (applied.success) recordSynced(workspaceId, revision, documents.localDigest());
      return applied;
    },
  };

  /** Where this device last stood. One that is not marked may hold settings that its owner never meant to share. */
  function positionIn(workspaceId: string) {
    const stored = stateStore.loadSharedSettingsState(workspaceId);
    return {
      revision: stored?.lastSyncedRevision ?? null,
      digest: stored?.lastSyncedDigest ?? null,
      isMarked: stored?.syncModel === SHARED_SETTINGS_SYNC_MODEL,
    };
  }

  function recordSynced(
    workspaceId: string,
    lastSyncedRevision: number,
    lastSyncedDigest: string | null,
    { markModel = true } = {},
  ): void {
    const syncModel = markModel || positionIn(workspaceId).isMarked ? SHARED_SETTINGS_SYNC_MODEL : null;
    stateStore.saveSharedSettingsState({ workspaceId, lastSyncedRevision, lastSyncedDigest, syncModel });
    // Nothing is left to choose.
    if (remarks.notice?.kind === 'decision-required') remarks.notice = null;
  }

  /** For settings that differ while nobody shares them: if others join, the owner chooses anew. */
  function unmark(workspaceId: string): boolean {
    const stored = stateStore.loadSharedSettingsState(workspaceId);
    return !stored?.syncModel || stateStore.saveSharedSettingsState({ ...stored, syncModel: null });
  }

  function getPublicState(): SharedSettingsPublicState {
    const { revision = null, mayEdit = null, updatedAt = null, updatedByMemberId = null } = remote.getLatest() ?? {};
    return Object.freeze({
      active: isSharedModeActive(),
      revision,
      mayEdit,
      updatedAt,
      updatedByMemberId,
      ...remarks,
      lastCheckedAt: remote.getLastCheckedAt(),
    });
  }
}

export function skippedBy({ skippedWorldBound, skippedMilitaryVillages, worldProvenance }: AppliedPayload): Skipped {
  return { skippedWorldBound, skippedMilitaryVillages, worldProvenance };
}
