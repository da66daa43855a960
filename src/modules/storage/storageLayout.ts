import { existsSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { safeErrorMessage } from '../../utils/errors.ts';
import { asInteger, asRecord } from '../../utils/readers.ts';
import { ensureStorageCategories, STORAGE_CATEGORY, type StorageCategory } from './categories.ts';
import { keepCopy, readJsonFile, writeJsonFile } from './jsonFile.ts';
import { replaceFile } from './replaceFile.ts';

/** What setting up a data root came to. */
export type LayoutOutcome = {
  status: 'ready' | 'migration-required' | 'migration-failed' | 'storage-conflict';
  layoutVersion: number | null;
  legacyDetected: boolean;
  /** Whether an older version left its browser profile: a browser may still run on it, so it is not moved. */
  profileMigrationRequired: boolean;
  migratedCategories: readonly StorageCategory[];
  /** Why it is not ready, for the log. */
  cause: string | null;
};

type Move = { category: StorageCategory; file: string };

const STORAGE_LAYOUT_FILE = 'storage-layout.json';
const STORAGE_LAYOUT_VERSION = 1;

/** What lay at the top of an older data root, and the category it belongs to now. */
const MOVES: Readonly<Record<string, Move>> = {
  autoDodgeJobs: { category: STORAGE_CATEGORY.STATE, file: 'auto-dodge-jobs.json' },
};

const OLD_BROWSER_PROFILE = 'travian_session';

/** Makes a data root ready for this version; throws when its folder can't be used at all. */
export function settleStorageLayout(root: string): LayoutOutcome {
  const markerPath = join(root, STORAGE_LAYOUT_FILE);
  const stored = readJsonFile(markerPath);
  const marker = stored.state === 'loaded' ? asRecord(stored.value) : null;
  const layoutVersion = asInteger(marker?.layoutVersion);
  const pending = Object.values(MOVES).filter(({ file }) => existsSync(join(root, file)));
  const found = {
    layoutVersion,
    legacyDetected: pending.length > 0,
    migratedCategories: [],
    profileMigrationRequired: existsSync(join(root, OLD_BROWSER_PROFILE)),
  };

  if (layoutVersion !== null && layoutVersion > STORAGE_LAYOUT_VERSION) {
    return { ...found, status: 'migration-required', cause: `layout ${layoutVersion} belongs to a newer version` };
  }
  ensureStorageCategories(root);
  const disputed = pending.find((move) => holdsTwoVersions(root, move));
  if (disputed) {
    const cause = `${disputed.file} lies at the top of the data root and, with other content, in ${disputed.category}`;
    return { ...found, status: 'storage-conflict', cause };
  }
  try {
    for (const move of pending) carryOut(root, move);
  } catch (error) {
    return { ...found, status: 'migration-failed', cause: safeErrorMessage(error) };
  }
  if (layoutVersion !== STORAGE_LAYOUT_VERSION) {
    if (marker && layoutVersion === null) keepCopy(markerPath);
    writeJsonFile(markerPath, { layoutVersion: STORAGE_LAYOUT_VERSION });
  }
  return {
    ...found,
    status: 'ready',
    layoutVersion: STORAGE_LAYOUT_VERSION,
    migratedCategories: [...new Set(pending.map(({ category }) => category))],
    cause: null,
  };
}

function holdsTwoVersions(root: string, { category, file }: Move): boolean {
  const target = join(root, category, file);
  return existsSync(target) && !readFileSync(target).equals(readFileSync(join(root, file)));
}

function carryOut(root: string, { category, file }: Move): void {
  const target = join(root, category, file);
  if (existsSync(target)) rmSync(join(root, file));
  else replaceFile(join(root, file), target);
}
