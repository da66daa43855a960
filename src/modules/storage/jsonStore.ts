import { join } from 'node:path';
import { createLogger } from '../../logging/logger.ts';
import { isRecord, type JsonRecord } from '../../utils/readers.ts';
import { readJsonFile, type StoredJson, writeJsonFile } from './jsonFile.ts';

export type JsonStoreOptions = {
  /** The folder, asked for on every use: it may not be known yet when the store is made. */
  folder: () => string;
  /** Such as "farm.json". */
  fileName: string;
  /** The label of its log lines, such as "FARM SETTINGS". */
  label: string;
  /** What its log lines call the content, such as "FARM settings". */
  content: string;
};

/** One JSON object in one file. */
export type JsonStore = {
  path(): string;
  /** The stored object; an empty one, with a log line, when there is none to use. */
  load(): JsonRecord;
  /** What is in the file, for owners that must tell a missing file from a broken one. */
  inspect(): StoredJson;
  /** Answers whether it wrote; throws when it could not. */
  save(content: object): boolean;
};

export function createJsonStore({ folder, fileName, label, content }: JsonStoreOptions): JsonStore {
  const log = createLogger(label, '💾');
  const path = () => join(folder(), fileName);

  return {
    path,
    inspect: () => readJsonFile(path()),
    save: (record) => writeJsonFile(path(), record),
    load() {
      const stored = readJsonFile(path());
      if (stored.state === 'missing') return {};
      if (stored.state === 'unreadable') {
        log.warn(`Persisted file could not be read (${stored.message}); continuing with no persisted ${content}.`);
        return {};
      }
      if (!isRecord(stored.value)) {
        log.warn(`Persisted file root is not an object; ignoring persisted ${content}.`);
        return {};
      }
      return stored.value;
    },
  };
}
