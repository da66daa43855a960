/*
 * Names the folders of the data root, gives their paths and creates them. Without an explicit
 * root, both functions use the one decided for this process, and asking for it settles that
 * decision.
 */
import { chmodSync, mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { readOr } from '../../utils/readOr.ts';
import { getAppDataRootDecision } from './appDataRoot.ts';

/** The folders of the data root. */
export const STORAGE_CATEGORY = {
  CONFIG: 'config',
  STATE: 'state',
  LOGS: 'logs',
  PROFILES: 'profiles',
  DIAGNOSTICS: 'diagnostics',
  TEMP: 'temp',
} as const;

export type StorageCategory = (typeof STORAGE_CATEGORY)[keyof typeof STORAGE_CATEGORY];

export const STORAGE_CATEGORIES: readonly StorageCategory[] = Object.values(STORAGE_CATEGORY);

export function resolveStorageCategoryDir(category: StorageCategory, appDataRoot?: string | null): string {
  // Guards against values that get past the type, so that no folder outside the list is used.
  if (!STORAGE_CATEGORIES.includes(category)) throw new TypeError(`Unknown storage category: ${category}`);
  return join(appDataRoot ?? getAppDataRootDecision().root, category);
}

export function ensureStorageCategories(appDataRoot?: string | null): void {
  const root = appDataRoot ?? getAppDataRootDecision().root;
  // Existing folders are no error, so this can run at each start.
  mkdirSync(root, { recursive: true });
  // It holds the game session and the tokens.
  readOr(() => chmodSync(root, 0o700), undefined);
  for (const category of STORAGE_CATEGORIES) {
    mkdirSync(resolveStorageCategoryDir(category, root), { recursive: true });
  }
}
