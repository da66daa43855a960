import { join } from 'node:path';
import type { VillageRecord } from '../../config/village.ts';
import { folderKey, resolveServerKey } from '../../game/serverKey.ts';
import { createLogger } from '../../logging/logger.ts';
import { CodedError } from '../../utils/errors.ts';
import { isRecord, type JsonRecord } from '../../utils/readers.ts';
import { readJsonFile, writeJsonFile } from '../storage/jsonFile.ts';

type VillageScope = {
  /** The selected game world when none is named. */
  serverUrl?: string;
  accountKey?: string;
};

/** The account's villages with their settings, in one file for each game world. */
export type VillageStore = {
  getSelectedGameWorldUrl(): string | null;
  resolveVillagesFilePath(scope?: VillageScope): string;
  /** None, with a log line, when the file can't be used. */
  loadPersistedVillages(scope?: VillageScope): VillageRecord[];
  /** Answers whether it wrote; throws when it could not. */
  savePersistedVillages(villages: readonly VillageRecord[], scope?: VillageScope): boolean;
};

export type VillageStoreDeps = {
  /** The villages root. */
  folder: () => string;
  getSelectedGameWorldUrl: () => string | null;
};

const VILLAGES_FILE_NAME = 'villages.json';
export const WORLD_NOT_SELECTED_CODE = 'WORLD_NOT_SELECTED';

/** Stands for the whole account in the farm schedule; never a village. */
export const ACCOUNT_FARM_SCHEDULE_ID = '__account_farm_lists__';

/** What a record holds is kept as it is. */
const WHAT_OLDER_RECORDS_LACK = {
  id: '',
  name: '',
  x: null,
  y: null,
  enabled: true,
  strategy: 'auto',
  maxFieldLevel: null,
  isFarmEnabled: false,
  farmListCount: 0,
  isCapital: false,
} satisfies VillageRecord;

const log = createLogger('VILLAGES', '🏘️');

export function createVillageStore({ folder, getSelectedGameWorldUrl }: VillageStoreDeps): VillageStore {
  const worldOf = ({ serverUrl }: VillageScope) => serverUrl || getSelectedGameWorldUrl();

  function resolveVillagesFilePath(scope: VillageScope = {}): string {
    const account = scope.accountKey ? [folderKey(scope.accountKey, 'unknown-account')] : [];
    return join(folder(), resolveServerKey(worldOf(scope)), ...account, VILLAGES_FILE_NAME);
  }

  return {
    getSelectedGameWorldUrl,
    resolveVillagesFilePath,
    loadPersistedVillages(scope = {}) {
      if (!worldOf(scope)) return [];
      const stored = readJsonFile(resolveVillagesFilePath(scope));
      if (stored.state === 'missing') return [];
      if (stored.state === 'unreadable') {
        log.warn(
          `Persisted village file could not be read (${stored.message}); continuing with no persisted village settings.`,
        );
        return [];
      }
      if (!Array.isArray(stored.value)) {
        log.warn('Persisted file root is not an array; ignoring persisted village settings.');
        return [];
      }
      return oncePerId(stored.value).map(({ id, entry }) => ({ ...WHAT_OLDER_RECORDS_LACK, ...entry, id }));
    },
    savePersistedVillages(villages, scope = {}) {
      if (!worldOf(scope)) {
        throw new CodedError(WORLD_NOT_SELECTED_CODE, 'No game world selected; refusing to persist village settings.');
      }
      const entries = oncePerId(villages).map(({ id, entry }) => ({ ...entry, id }));
      return writeJsonFile(resolveVillagesFilePath(scope), entries);
    },
  };
}

/** As it is stored: whether the sidebar lists it is true of the moment only. */
export function toStoredVillage({ availableInSidebar: _, ...village }: VillageRecord): VillageRecord {
  return village;
}

/** The entries that name a village, the first of each id. */
function oncePerId(entries: readonly unknown[]): { id: string; entry: JsonRecord }[] {
  const byId = new Map<string, JsonRecord>();
  for (const entry of entries) {
    if (!isRecord(entry)) continue;
    const id = String(entry.id ?? '').trim();
    if (id !== '' && id !== ACCOUNT_FARM_SCHEDULE_ID && !byId.has(id)) byId.set(id, entry);
  }
  return [...byId].map(([id, entry]) => ({ id, entry }));
}
