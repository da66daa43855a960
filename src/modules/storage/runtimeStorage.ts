import { createLogger } from '../../logging/logger.ts';
import { safeErrorMessage } from '../../utils/errors.ts';
import {
  APP_DATA_DIR_ENV_VAR,
  type AppDataRootDecision,
  type AppDataRootSource,
  getAppDataRootDecision,
} from './appDataRoot.ts';
import { STORAGE_CATEGORIES, type StorageCategory } from './categories.ts';
import { isAppEntrypoint } from './entrypoint.ts';
import { settleStorageLayout } from './storageLayout.ts';

const STORAGE_STATUS = {
  READY: 'ready',
  MIGRATION_REQUIRED: 'migration-required',
  MIGRATION_FAILED: 'migration-failed',
  STORAGE_INVALID: 'storage-invalid',
  STORAGE_CONFLICT: 'storage-conflict',
} as const;

type StorageStatus = (typeof STORAGE_STATUS)[keyof typeof STORAGE_STATUS];

/** What is known of this process's storage; it never holds a path. */
export type StorageFacts = {
  readonly evaluated: boolean;
  /** Whether this process keeps its data apart, so that there is nothing to evaluate. */
  readonly skipped: boolean;
  readonly status: StorageStatus | null;
  readonly gameplayStartAllowed: boolean;
  /** Why the status blocks, where more than one cause leads to it. */
  readonly code: string | null;
  readonly layoutVersion: number | null;
  readonly migrationPerformed: boolean;
  readonly migratedCategories: readonly StorageCategory[];
  readonly legacyDetected: boolean;
  readonly conflict: boolean;
  /** Whether a browser profile of an older version was left where it lay. */
  readonly profileMigrationRequired: boolean;
  readonly overrideDecision: string | null;
  readonly rootSource: AppDataRootSource | null;
  readonly packaged: boolean;
  readonly categories: readonly StorageCategory[];
};

export type RuntimeStorage = {
  /**
   * Finds and lays out the data root, until that has worked once: what is in its way, such as a full disk, may be over the
   * next time. A process with folders of its own, such as a test, skips that.
   */
  initialize(options?: { skip?: boolean }): StorageFacts;
  getFacts(): StorageFacts;
};

export type RuntimeStorageDeps = { isApplication: () => boolean; getDecision: () => AppDataRootDecision };

const STORAGE_CODE = {
  NOT_THE_APPLICATION: 'storage-process-not-application',
  OVERRIDE_REJECTED: 'storage-root-override-rejected',
  ROOT_UNUSABLE: 'storage-root-unusable',
} as const;

const log = createLogger('STORAGE', '💾');

const NOT_EVALUATED = factsOf({});
const SKIPPED = factsOf({ skipped: true, gameplayStartAllowed: true });
const NOT_THE_APPLICATION = factsOf({
  evaluated: true,
  status: STORAGE_STATUS.STORAGE_INVALID,
  code: STORAGE_CODE.NOT_THE_APPLICATION,
});

export function createRuntimeStorage({ isApplication, getDecision }: RuntimeStorageDeps): RuntimeStorage {
  let facts: StorageFacts | null = null;

  return {
    initialize({ skip = false } = {}) {
      if (!facts?.gameplayStartAllowed) {
        facts = isApplication() ? evaluate(getDecision()) : skip ? SKIPPED : NOT_THE_APPLICATION;
      }
      return facts;
    },
    getFacts: () => facts ?? (isApplication() ? NOT_EVALUATED : NOT_THE_APPLICATION),
  };
}

const runtimeStorage = createRuntimeStorage({ isApplication: isAppEntrypoint, getDecision: getAppDataRootDecision });

export const initializeRuntimeStorage = runtimeStorage.initialize;
export const getStorageFacts = runtimeStorage.getFacts;

function evaluate({ root, source, packaged, override }: AppDataRootDecision): StorageFacts {
  const known = { evaluated: true, rootSource: source, packaged, overrideDecision: override.decision };
  const invalid = (code: string, cause: string | null) => {
    report(root, cause);
    return factsOf({ ...known, status: STORAGE_STATUS.STORAGE_INVALID, code });
  };

  if (override.decision === 'rejected') {
    return invalid(STORAGE_CODE.OVERRIDE_REJECTED, `${APP_DATA_DIR_ENV_VAR} must name an absolute folder`);
  }
  try {
    const { cause, ...layout } = settleStorageLayout(root);
    if (cause !== null) report(root, cause);
    if (layout.migratedCategories.length > 0) log.info('Data of an older version was moved to its new place.');
    return factsOf({
      ...known,
      ...layout,
      gameplayStartAllowed: layout.status === STORAGE_STATUS.READY,
      migrationPerformed: layout.migratedCategories.length > 0,
      conflict: layout.status === STORAGE_STATUS.STORAGE_CONFLICT,
    });
  } catch (error) {
    return invalid(STORAGE_CODE.ROOT_UNUSABLE, safeErrorMessage(error));
  }
}

function report(root: string, cause: string | null): void {
  log.error(`The data folder ${root} is not ready, so nothing is saved or played: ${cause}.`);
}

function factsOf(known: Partial<StorageFacts>): StorageFacts {
  return Object.freeze({
    evaluated: false,
    skipped: false,
    status: null,
    gameplayStartAllowed: false,
    code: null,
    layoutVersion: null,
    migrationPerformed: false,
    migratedCategories: [],
    legacyDetected: false,
    conflict: false,
    profileMigrationRequired: false,
    overrideDecision: null,
    rootSource: null,
    packaged: false,
    categories: STORAGE_CATEGORIES,
    ...known,
  });
}
