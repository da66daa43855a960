import type { AutoDodgeMode } from '../../config/protection.ts';
import { isTimestamp, nowIso } from '../../utils/isoTime.ts';
import { asText, fieldsOf, listOf, oneOf, recordOf } from '../../utils/readers.ts';
import {
  AUTODODGE_MODE_VALUES,
  OPERATIONAL_MODULE_VALUES,
  type OperationalModule,
} from '../controlPlane/answers/workspaceModel.ts';
import { createRecordFile, type WorkspaceFolder } from './recordFile.ts';

export type QueuedDisarmStore = ReturnType<typeof createQueuedDisarmStore>;

/** A change that only switches off and lowers, and is therefore safe whatever the workspace holds. */
export type Disarm = { modules: readonly OperationalModule[]; stopAll: boolean; mode: AutoDodgeMode | null };

const QUEUED_DISARM_FILE_NAME = 'queued-disarm.json';
const HEADER = { kind: 'taloven-queued-disarm', recordVersion: 1 } as const;
/** After that the others may long have gone on, and rightly so. */
const LASTS_MS = 24 * 3_600_000;

const asDisarmRecord = recordOf({
  kind: oneOf([HEADER.kind]),
  recordVersion: oneOf([HEADER.recordVersion]),
  workspaceId: asText,
  queuedAt: (raw) => (isTimestamp(raw) ? Date.parse(raw) : null),
  disarm: asDisarm,
});

/** What this device has switched off and its workspace has not heard of yet, for the next start. Nothing throws. */
export function createQueuedDisarmStore({ folder, isPersistenceBlocked }: WorkspaceFolder) {
  const file = createRecordFile(folder, QUEUED_DISARM_FILE_NAME);

  return {
    /** Null also for another workspace's and for an old one. */
    load(workspaceId: string | null): { disarm: Disarm; queuedAt: number } | null {
      const record = file.read(asDisarmRecord);
      if (typeof record === 'string' || record.workspaceId !== workspaceId) return null;
      return Date.now() - record.queuedAt < LASTS_MS ? record : null;
    },
    save: (workspaceId: string | null, disarm: Disarm): boolean =>
      !isPersistenceBlocked() && file.write({ ...HEADER, workspaceId, queuedAt: nowIso(), disarm }),
    clear: (): boolean => !isPersistenceBlocked() && file.put(null),
  };
}

function asDisarm(raw: unknown): Disarm | null {
  const source = fieldsOf(raw);
  const modules = listOf(oneOf(OPERATIONAL_MODULE_VALUES))(source.modules);
  return modules && { modules, stopAll: source.stopAll === true, mode: oneOf(AUTODODGE_MODE_VALUES)(source.mode) };
}
