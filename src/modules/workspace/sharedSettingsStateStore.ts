import { asText, fieldsOf, oneOf, recordOf } from '../../utils/readers.ts';
import { asCount, asIdentifier } from '../controlPlane/answers/values.ts';
import { createRecordFile, type WorkspaceFolder } from './recordFile.ts';

export type SharedSettingsStateStore = ReturnType<typeof createSharedSettingsStateStore>;
export type SharedSettingsState = NonNullable<ReturnType<typeof normalizeState>>;

/** A state without this stamp is from the time when a device's own settings could still differ on purpose. */
export const SHARED_SETTINGS_SYNC_MODEL = 'dual-v1.1';

const SHARED_SETTINGS_STATE_FILE_NAME = 'shared-settings-state.json';
const HEADER = { kind: 'taloven-shared-settings-state', recordVersion: 1 } as const;
const DIGEST_PATTERN = /^[0-9a-f]{64}$/;

const asStateRecord = recordOf({
  kind: oneOf([HEADER.kind]),
  recordVersion: oneOf([HEADER.recordVersion]),
  state: normalizeState,
});

/** Which revision of its workspace's settings this device last had. What can't be read is no state; nothing throws. */
export function createSharedSettingsStateStore({ folder, isPersistenceBlocked }: WorkspaceFolder) {
  const file = createRecordFile(folder, SHARED_SETTINGS_STATE_FILE_NAME);

  return {
    loadSharedSettingsState,
    /** In place of any other workspace's. */
    saveSharedSettingsState(candidate: SharedSettingsState): boolean {
      const state = normalizeState(candidate);
      return !isPersistenceBlocked() && state !== null && file.write({ ...HEADER, state });
    },
    clearSharedSettingsState: (workspaceId: string): boolean =>
      !isPersistenceBlocked() && (loadSharedSettingsState(workspaceId) === null || file.put(null)),
  };

  function loadSharedSettingsState(workspaceId: string): SharedSettingsState | null {
    const record = file.read(asStateRecord);
    return typeof record === 'object' && record.state.workspaceId === workspaceId ? record.state : null;
  }
}

function normalizeState(raw: unknown) {
  const source = fieldsOf(raw);
  const workspaceId = asIdentifier(source.workspaceId);
  if (!workspaceId) return null;
  return Object.freeze({
    workspaceId,
    lastSyncedRevision: asCount(source.lastSyncedRevision),
    lastSyncedDigest: DIGEST_PATTERN.exec(asText(source.lastSyncedDigest) ?? '')?.[0] ?? null,
    syncModel: oneOf([SHARED_SETTINGS_SYNC_MODEL])(source.syncModel),
  });
}
