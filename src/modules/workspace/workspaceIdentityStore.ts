/*
 * Stores in one JSON record which workspace, member and device this installation is. The same
 * normalising function reads an identity from the file and checks one before it is saved, so both
 * meet the same rules. Each operation answers with a flag and a code. Saving and clearing ask
 * first whether persistence is blocked; loading doesn't, so a stored identity can be read even
 * then.
 */
import { fieldsOf, oneOf, recordOf } from '../../utils/readers.ts';
import { asIdentifier, asName, asTimestamp } from '../controlPlane/answers/values.ts';
import { asControlMode, asRole } from '../controlPlane/answers/workspaceModel.ts';
import { createRecordFile, type WorkspaceFolder } from './recordFile.ts';

export type StoredIdentity = NonNullable<ReturnType<typeof normalizeWorkspaceIdentity>>;

type Outcome = Readonly<{ ok: boolean; code: (typeof CODE)[keyof typeof CODE] }>;

const WORKSPACE_IDENTITY_STORE_CODE = {
  LOADED: 'workspace-identity-loaded',
  ABSENT: 'workspace-identity-absent',
  UNREADABLE: 'workspace-identity-unreadable',
  SAVED: 'workspace-identity-saved',
  CLEARED: 'workspace-identity-cleared',
  INVALID: 'workspace-identity-invalid',
  PERSISTENCE_BLOCKED: 'workspace-identity-persistence-blocked',
  PERSIST_FAILED: 'workspace-identity-persist-failed',
} as const;

const CODE = WORKSPACE_IDENTITY_STORE_CODE;
const WORKSPACE_IDENTITY_FILE_NAME = 'workspace-identity.json';
const HEADER = { kind: 'taloven-workspace-identity', recordVersion: 1 } as const;

const asIdentityRecord = recordOf({
  kind: oneOf([HEADER.kind]),
  recordVersion: oneOf([HEADER.recordVersion]),
  identity: normalizeWorkspaceIdentity,
});

/** Who this device is in its workspace. It holds no secret; a damaged file is left as it is. */
export function createWorkspaceIdentityStore({ folder, isPersistenceBlocked }: WorkspaceFolder) {
  const file = createRecordFile(folder, WORKSPACE_IDENTITY_FILE_NAME);

  return {
    loadWorkspaceIdentity(): Outcome & { identity: StoredIdentity | null } {
      const record = file.read(asIdentityRecord);
      // Having no file is a normal state, so `ok` is true with a null identity: a caller must look
      // at `identity` or `code` as well.
      if (record === 'absent') return { ok: true, code: CODE.ABSENT, identity: null };
      // Kept apart from absence, so that a caller needn't mistake a damaged file for a device
      // without a workspace. A record of another kind or version ends here too.
      if (record === 'unreadable') return { ok: false, code: CODE.UNREADABLE, identity: null };
      return { ok: true, code: CODE.LOADED, identity: record.identity };
    },
    saveWorkspaceIdentity(candidate: object): Outcome {
      if (isPersistenceBlocked()) return { ok: false, code: CODE.PERSISTENCE_BLOCKED };
      // What gets written is the normalised copy, not the candidate, so fields that the function
      // below doesn't name never reach the file.
      const identity = normalizeWorkspaceIdentity(candidate);
      if (!identity) return { ok: false, code: CODE.INVALID };
      const ok = file.write({ ...HEADER, identity });
      return { ok, code: ok ? CODE.SAVED : CODE.PERSIST_FAILED };
    },
    clearWorkspaceIdentity(): Outcome {
      if (isPersistenceBlocked()) return { ok: false, code: CODE.PERSISTENCE_BLOCKED };
      // Deleting a file that is already gone succeeds, so clearing twice answers CLEARED both
      // times.
      const ok = file.put(null);
      return { ok, code: ok ? CODE.CLEARED : CODE.PERSIST_FAILED };
    },
  };
}

/**
 * The three ids are required together: if one is missing or malformed, there is no identity. The
 * other fields are read one by one afterwards, so a bad name or time doesn't cost the device its
 * identity.
 */
function normalizeWorkspaceIdentity(raw: unknown) {
  const source = fieldsOf(raw);
  const ids = recordOf({ workspaceId: asIdentifier, memberId: asIdentifier, deviceId: asIdentifier })(source);
  if (!ids) return null;
  return Object.freeze({
    ...ids,
    role: asRole(source.role),
    workspaceName: asName(source.workspaceName),
    deviceName: asName(source.deviceName),
    lastObservedControlMode: asControlMode(source.lastObservedControlMode),
    lastObservedAt: asTimestamp(source.lastObservedAt),
    updatedAt: asTimestamp(source.updatedAt),
  });
}
