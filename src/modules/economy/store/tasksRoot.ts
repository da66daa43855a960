/*
 * Settles where durable BUILD tasks live on disk and turns a scope into the folder of one village.
 * The root comes from a boundary fed with an environment variable and the production folder, and
 * its refusals surface as store errors with their own codes. A village path is the root, then the
 * server's key, then the village's key, and the scope is checked before the root is resolved.
 */
import { join } from 'node:path';
import { folderKey, resolveServerKey } from '../../../game/serverKey.ts';
import { isNonEmptyText } from '../../../utils/readers.ts';
import { createDataRootBoundary } from '../../storage/dataRootBoundary.ts';
import { BUILD_TASKS_DIR } from '../../storage/dataRoots.ts';
import type { BuildScope } from '../tasks/taskEnvelope.ts';
import { BotBuildTaskStoreError, BOT_BUILD_TASK_STORE_ERROR_CODE as CODE } from './storeError.ts';

const TASKS_ROOT_DIR_ENV_VAR = 'QUELMAR_BUILD_TASKS_ROOT';

export const BUILD_TASKS_ROOT = createDataRootBoundary({
  envVar: TASKS_ROOT_DIR_ENV_VAR,
  productionDir: BUILD_TASKS_DIR,
  label: 'Durable BUILD task',
  isConfiguredValue: isNonEmptyText,
  errors: {
    invalid: ({ label, source, reason }) =>
      new BotBuildTaskStoreError(CODE.TASKS_ROOT_INVALID, `${label} root from ${source} is unusable: ${reason}.`, {
        source,
        reason,
      }),
    required: ({ label, envVar, productionRoot, kind, entry }) =>
      new BotBuildTaskStoreError(
        CODE.TASKS_ROOT_REQUIRED,
        `${label} storage is available without configuration only to the application itself. This process ` +
          `(${kind}, entry ${entry}) must set ${envVar} to an isolated absolute directory outside ${productionRoot}.`,
        { envVar },
      ),
  },
});

/**
 * Throws on the first part that is not non-empty text, host before village, so a scope with both
 * missing reports only the host.
 */
export function requireScope({ serverHost, villageId }: BuildScope): void {
  if (!isNonEmptyText(serverHost))
    throw new BotBuildTaskStoreError(CODE.SERVER_HOST_REQUIRED, 'serverHost is required.');
  if (!isNonEmptyText(villageId)) throw new BotBuildTaskStoreError(CODE.VILLAGE_ID_REQUIRED, 'villageId is required.');
}

/** Two scopes can come to the same folder; the files in it say whose they are. */
export function villageFolderIn(resolveRoot: () => string, scope: BuildScope): string {
  requireScope(scope);
  // The root is asked for on each call and not kept, so a refusal of the root comes up in the
  // operation that needed the folder.
  return join(resolveRoot(), resolveServerKey(scope.serverHost), folderKey(scope.villageId, 'unknown-village'));
}
