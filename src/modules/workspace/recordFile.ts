import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { errorCode } from '../../utils/errors.ts';
import type { Reader } from '../../utils/readers.ts';
import { readOr } from '../../utils/readOr.ts';
import { readTextFile } from '../../utils/textFile.ts';
import { writeFileWhole } from '../storage/jsonFile.ts';

export type WorkspaceFolder = { folder: () => string; isPersistenceBlocked: () => boolean };

/** A file's whole text, null without a file; not `ok` when even that can't be told. */
export type FileSnapshot = Readonly<{ ok: boolean; raw: string | null }>;

/** One of the files that make this device a member. Only one that is certainly not there is absent; nothing throws. */
export function createRecordFile(folder: () => string, name: string, mode?: number) {
  const path = () => join(folder(), name);

  return {
    snapshot,
    put,
    write: (record: object) => put(`${JSON.stringify(record, null, 2)}\n`),
    read<T extends object>(readRecord: Reader<T>): T | 'absent' | 'unreadable' {
      const { ok, raw } = snapshot();
      if (raw === null) return ok ? 'absent' : 'unreadable';
      return readOr(() => readRecord(JSON.parse(raw)), null) ?? 'unreadable';
    },
  };

  function snapshot(): FileSnapshot {
    try {
      return { ok: true, raw: readTextFile(path()) };
    } catch (error) {
      return { ok: ['ENOENT', 'ENOTDIR'].includes(errorCode(error) ?? ''), raw: null };
    }
  }

  /** Null deletes the file. Answers whether it was done. */
  function put(raw: string | null): boolean {
    try {
      if (raw === null) rmSync(path(), { force: true });
      else writeFileWhole(path(), raw, { mode });
      return true;
    } catch {
      return false;
    }
  }
}
