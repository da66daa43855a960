import { existsSync, rmdirSync, rmSync } from 'node:fs';
import { readOr } from '../../../utils/readOr.ts';
import { createOwnerOperations } from './ownerOperations.ts';
import { importApprovedPlan } from './planImport.ts';
import { createQueueSettings } from './queueSettings.ts';
import type { BotBuildTaskStore } from './storeTypes.ts';
import { createTaskOperations } from './taskOperations.ts';
import { BUILD_TASKS_ROOT } from './tasksRoot.ts';
import { createVillageFiles } from './villageFiles.ts';

/** The store of the running application. Its root is looked for on every use, never when it is made. */
export function createActiveBotBuildTaskStore(): BotBuildTaskStore {
  return createStore(BUILD_TASKS_ROOT.resolveActiveRoot);
}

/** A store in a folder of its own, which can never be the owner's. */
export function createBotBuildTaskStore({ tasksRootDir }: { tasksRootDir: string }): BotBuildTaskStore {
  const root = BUILD_TASKS_ROOT.validateRoot(tasksRootDir, 'tasksRootDir');
  return createStore(() => root);
}

function createStore(resolveRoot: () => string): BotBuildTaskStore {
  const files = createVillageFiles(resolveRoot);
  const settings = createQueueSettings(files);

  return {
    ...createTaskOperations(files),
    ...createOwnerOperations(files),
    ...settings,
    resolveScopedQueueFilePath: files.queuePathOf,
    loadScopedQueue: files.load,
    importApprovedPlan: (request) => importApprovedPlan(files, request),
    initializeScopedQueue: (scope) =>
      files.change(scope, (stored) => ({ ok: true, created: !stored, ...(stored ?? files.createQueue(scope)) })),

    inspectScopedVillage(scope) {
      const { envelope } = files.load(scope);
      settings.loadScopedQueueOrderMode(scope);
      return { ok: true, taskCount: envelope?.tasks.length ?? 0 };
    },

    forgetScopedVillage(scope) {
      const folder = files.folderOf(scope);
      if (!existsSync(folder)) return { ok: true, removed: false };
      const removed = files.change(scope, (stored) => {
        // Both files are read before either goes: a village that can't be read keeps all its data.
        const hasSettings = settings.loadScopedQueueOrderMode(scope).state === 'loaded';
        files.removeQueue(scope);
        rmSync(settings.resolveScopedQueueSettingsFilePath(scope), { force: true });
        return stored !== null || hasSettings;
      });
      readOr(() => rmdirSync(folder), null);
      return { ok: true, removed };
    },
  };
}
