/*
 * Remembers on disk, by workspace id, whether a workspace was solo or shared. Each call reads the
 * file afresh into a map, so nothing is cached between calls; a change writes the whole map back.
 * Entries that don't pass the readers are left out of the map, and so are gone from the file after
 * the next write.
 */
import { nowIso } from '../../utils/isoTime.ts';
import { asRecord, asText, fieldsOf, oneOf, recordOf } from '../../utils/readers.ts';
import { asIdentifier } from '../controlPlane/answers/values.ts';
import { createRecordFile, type WorkspaceFolder } from './recordFile.ts';

export type SharedModeClassificationStore = ReturnType<typeof createSharedModeClassificationStore>;
export type SharedModeClassification = keyof typeof SHARED_MODE_CLASSIFICATION;

type Entry = { classification: SharedModeClassification; observedAt: string | null };

const SHARED_MODE_CLASSIFICATION = { SOLO: 'SOLO', SHARED: 'SHARED' } as const;
const SHARED_MODE_CLASSIFICATION_FILE_NAME = 'shared-mode-classification.json';
const HEADER = { kind: 'taloven-shared-mode-classification', recordVersion: 1 } as const;
const MAX_ENTRIES = 20;

const asClassification = oneOf(Object.values(SHARED_MODE_CLASSIFICATION));
const asEntriesRecord = recordOf({
  kind: oneOf([HEADER.kind]),
  recordVersion: oneOf([HEADER.recordVersion]),
  entries: asRecord,
});

/** Whether a workspace had a second member when it was last seen: for a start without a network. Nothing throws. */
export function createSharedModeClassificationStore({ folder, isPersistenceBlocked }: WorkspaceFolder) {
  const file = createRecordFile(folder, SHARED_MODE_CLASSIFICATION_FILE_NAME);

  return {
    load: (workspaceId: string) => readEntries().get(workspaceId)?.classification ?? null,
    save(workspaceId: string, classification: SharedModeClassification): boolean {
      if (!asIdentifier(workspaceId)) return false;
      const entries = readEntries();
      // An unchanged classification keeps its first `observedAt` and needs no write, so this is
      // true even while persistence is blocked.
      if (entries.get(workspaceId)?.classification === classification) return true;
      entries.set(workspaceId, { classification, observedAt: nowIso() });
      // Sorted with the newest first, so the cut takes the oldest: of 21 entries, the one with the
      // earliest time goes.
      return write([...entries].sort(([, a], [, b]) => newestFirst(a, b)).slice(0, MAX_ENTRIES));
    },
    clear(workspaceId: string): boolean {
      const entries = readEntries();
      // An id without an entry counts as cleared, and the file isn't touched.
      return !entries.delete(workspaceId) || write(entries);
    },
  };

  function readEntries(): Map<string, Entry> {
    // For an absent or unreadable file `record` is a string, which gives an empty map; the next
    // save that succeeds then replaces a damaged file.
    const record = file.read(asEntriesRecord);
    const entries = new Map<string, Entry>();
    for (const [id, raw] of Object.entries(typeof record === 'object' ? record.entries : {})) {
      const source = fieldsOf(raw);
      const classification = asClassification(source.classification);
      if (classification && asIdentifier(id))
        entries.set(id, { classification, observedAt: asText(source.observedAt) });
    }
    return entries;
  }

  function write(entries: Iterable<[string, Entry]>): boolean {
    return !isPersistenceBlocked() && file.write({ ...HEADER, entries: Object.fromEntries(entries) });
  }
}

/**
 * Compares the times as text and puts the larger first; equal times give 0 and keep their order,
 * as the sort is stable.
 */
function newestFirst(a: Entry, b: Entry): number {
  const left = String(a.observedAt);
  const right = String(b.observedAt);
  return Number(left < right) - Number(left > right);
}
