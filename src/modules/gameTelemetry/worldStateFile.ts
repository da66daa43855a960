import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { resolveServerKey } from '../../game/serverKey.ts';
import { createLogger } from '../../logging/logger.ts';
import { asFilledText, isRecord, type JsonRecord } from '../../utils/readers.ts';
import { readJsonFile, writeJsonFile } from '../storage/jsonFile.ts';

/** One file for each game world, read once in a process. A file that can't be used is never written. */
export type WorldStateFile<State> = {
  /** Null while no world is selected. */
  open(): WorldStateEntry<State> | null;
  /** Whether it was written; if not, the state lives on in memory. */
  save(entry: WorldStateEntry<State>): boolean;
};

/** Its store changes the state in place. */
type WorldStateEntry<State> = { readonly filePath: string; readonly state: State; readonly writable: boolean };

export type TelemetryFolder = { rootDir: () => string; getSelectedGameWorldUrl: () => string | null };

export type WorldStateFileOptions<State> = TelemetryFolder & {
  fileName: string;
  version: number;
  createEmpty: () => State;
  /** Null for a record that is not this store's. */
  readState: (stored: JsonRecord) => State | null;
  unreadableCode: string;
};

const log = createLogger('TELEMETRY', '📊');

export function createWorldStateFile<State extends object>(
  options: WorldStateFileOptions<State>,
): WorldStateFile<State> {
  const { rootDir, getSelectedGameWorldUrl, fileName, version, createEmpty, readState, unreadableCode } = options;
  const entries = new Map<string, WorldStateEntry<State>>();

  return {
    open() {
      const url = asFilledText(getSelectedGameWorldUrl());
      if (!url) return null;
      const filePath = join(rootDir(), resolveServerKey(url), fileName);
      const entry = entries.get(filePath) ?? load(filePath);
      entries.set(filePath, entry);
      return entry;
    },
    save({ filePath, state, writable }) {
      try {
        if (writable) writeJsonFile(filePath, { version, ...state });
        return writable;
      } catch {
        return false;
      }
    },
  };

  function load(filePath: string): WorldStateEntry<State> {
    const state = existsSync(filePath) ? read(filePath) : createEmpty();
    if (!state) log.info(`${unreadableCode} | local file kept untouched; counting in memory only`);
    return { filePath, state: state ?? createEmpty(), writable: state !== null };
  }

  function read(filePath: string): State | null {
    const stored = readJsonFile(filePath);
    const record = stored.state === 'loaded' ? stored.value : null;
    return isRecord(record) && record.version === version ? readState(record) : null;
  }
}
