/*
 * Keeps the build order mode of one village in a JSON file inside the folder that `VillageFiles`
 * names for the scope. Loading checks the file member by member and throws on the first thing that
 * does not fit, while a file that does not exist yields the default mode. Setting a mode answers a
 * bad mode or timestamp as a refusal before any file is read, then loads the old mode and writes
 * the new one inside one `files.locked` callback. The error code that loading throws decides
 * whether setting may overwrite the file.
 */
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { errorCode, safeErrorMessage } from '../../../utils/errors.ts';
import { isTimestamp } from '../../../utils/isoTime.ts';
import { isRecord } from '../../../utils/readers.ts';
import { readTextFile } from '../../../utils/textFile.ts';
import { writeFileWhole } from '../../storage/jsonFile.ts';
import {
  type BuildQueueOrderMode,
  DEFAULT_BUILD_QUEUE_ORDER_MODE,
  isBuildQueueOrderMode,
} from '../tasks/queueOrderMode.ts';
import { unsupportedFields } from '../tasks/recordFields.ts';
import type { BuildScope } from '../tasks/taskEnvelope.ts';
import {
  BotBuildTaskStoreError,
  BOT_BUILD_TASK_STORE_ERROR_CODE as CODE,
  demandOfFile,
  type StoreErrorCode,
  scopeMismatch,
  storeBlocker,
} from './storeError.ts';
import type { BotBuildTaskStore, OrderModeChangeResult, OrderModeLoadResult } from './storeTypes.ts';
import { requireScope } from './tasksRoot.ts';
import type { VillageFiles } from './villageFiles.ts';

export type QueueSettings = Pick<
  BotBuildTaskStore,
  'resolveScopedQueueSettingsFilePath' | 'loadScopedQueueOrderMode' | 'setScopedQueueOrderMode'
>;

/** A file of its own, since a reader of the queue file refuses members that it does not know. */
const BOT_BUILD_QUEUE_SETTINGS_FILE_NAME = 'settings.json';
const SCHEMA_VERSION = 1;
const KIND = 'bot-build-queue-settings';
/**
 * Must name the same members that `setScopedQueueOrderMode` writes. A member written but not
 * listed here would make the next load refuse the file.
 */
const FIELDS = ['schemaVersion', 'kind', 'serverHost', 'villageId', 'orderMode', 'updatedAt'];

export function createQueueSettings(files: VillageFiles): QueueSettings {
  const pathOf = (scope: BuildScope) => join(files.folderOf(scope), BOT_BUILD_QUEUE_SETTINGS_FILE_NAME);

  return {
    resolveScopedQueueSettingsFilePath: pathOf,
    loadScopedQueueOrderMode: (scope) => loadOrderMode(pathOf(scope), scope),

    setScopedQueueOrderMode({ serverHost, villageId, orderMode, updatedAt }) {
      const scope = { serverHost, villageId };
      requireScope(scope);
      if (!isBuildQueueOrderMode(orderMode)) return refuse(CODE.ORDER_MODE_INVALID);
      if (!isTimestamp(updatedAt)) return refuse(CODE.UPDATED_AT_INVALID);
      return files.locked(scope, () => {
        // Read inside the lock, so that the comparison below and the write rest on the same state
        // of the file.
        const previousOrderMode = loadReplaceableOrderMode(pathOf(scope), scope);
        // A broken file gives null, which equals no valid mode, so it is rewritten even when the
        // default is asked for. A missing file gives the default, so asking for the default then
        // writes nothing and answers `changed: false`.
        const changed = previousOrderMode !== orderMode;
        const settings = { schemaVersion: SCHEMA_VERSION, kind: KIND, ...scope, orderMode, updatedAt };
        if (changed) writeFileWhole(pathOf(scope), JSON.stringify(settings, null, 2));
        const replacedInvalid = previousOrderMode === null;
        return { ok: true, changed, orderMode, previousOrderMode, replacedInvalid, blocker: null };
      });
    },
  };
}

function loadOrderMode(path: string, scope: BuildScope): OrderModeLoadResult {
  // The null `updatedAt` and the state tell this default apart from the same mode chosen and
  // saved.
  if (!existsSync(path)) return { state: 'missing', orderMode: DEFAULT_BUILD_QUEUE_ORDER_MODE, updatedAt: null };
  const parsed = parseSettings(path);
  demand(isRecord(parsed), 'Queue settings root must be a plain JSON object.');
  const { schemaVersion, kind, serverHost, villageId, orderMode, updatedAt } = parsed;
  // One of the two members is enough to count as naming a village. With only `serverHost` present,
  // the check below compares both and reports a mismatch.
  const namesScope = serverHost !== undefined || villageId !== undefined;
  // Comes before the checks of members, schema and kind. A foreign file with an unknown member
  // would otherwise fail as invalid settings, and `loadReplaceableOrderMode` would let it be
  // overwritten.
  if (namesScope && (serverHost !== scope.serverHost || villageId !== scope.villageId)) {
    throw scopeMismatch('Queue settings', scope, parsed);
  }
  const unsupported = unsupportedFields(parsed, FIELDS);
  demand(unsupported.length === 0, `Unsupported queue settings field(s): ${unsupported.join(', ')}`);
  demand(
    schemaVersion === SCHEMA_VERSION,
    `Unsupported queue settings schemaVersion: ${JSON.stringify(schemaVersion)}`,
  );
  demand(kind === KIND, `Unsupported queue settings kind: ${JSON.stringify(kind)}`);
  // Reached without a scope only when both members are absent. Such a file belongs to nobody, so
  // it counts as invalid and may be replaced.
  demand(namesScope, 'serverHost/villageId must be present on the queue settings.');
  demand(isBuildQueueOrderMode(orderMode), `Unsupported orderMode: ${JSON.stringify(orderMode)}`);
  demand(isTimestamp(updatedAt), 'updatedAt must be a valid timestamp.');
  return { state: 'loaded', orderMode, updatedAt };
}

/** Null for a broken file, which the owner's choice may replace. Another village's is never replaced. */
function loadReplaceableOrderMode(path: string, scope: BuildScope): BuildQueueOrderMode | null {
  try {
    return loadOrderMode(path, scope).orderMode;
  } catch (error) {
    const code = errorCode(error);
    // These two codes alone mean that the content is unusable. A scope mismatch and all other
    // errors go on to the caller, and the write never happens.
    if (code === CODE.MALFORMED_JSON || code === CODE.QUEUE_SETTINGS_INVALID) return null;
    throw error;
  }
}

function parseSettings(path: string): unknown {
  try {
    return JSON.parse(readTextFile(path));
  } catch (error) {
    const message = `Bot BUILD queue settings file contains malformed JSON: ${safeErrorMessage(error)}`;
    throw new BotBuildTaskStoreError(CODE.MALFORMED_JSON, message);
  }
}

/**
 * The `asserts` return type lets `loadOrderMode` use `parsed`, `orderMode` and `updatedAt` with
 * their narrowed types after each call, without casts.
 */
function demand(holds: boolean, message: string): asserts holds {
  demandOfFile(holds, CODE.QUEUE_SETTINGS_INVALID, message);
}

function refuse(code: StoreErrorCode): OrderModeChangeResult {
  return { ok: false, changed: false, orderMode: null, previousOrderMode: null, blocker: storeBlocker(code) };
}
