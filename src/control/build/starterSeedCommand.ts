import type { StarterSeedRecord } from '../../modules/economy/templates/starterSeedRecord.ts';
import {
  planStarterTemplateSeed,
  STARTER_SEED_OUTCOME,
  type StarterSeedDecision,
} from '../../modules/economy/templates/starterTemplates.ts';
import { storagePersistencePolicy } from '../../modules/storage/persistencePolicy.ts';
import type { TemplateAnswer } from './templateAnswers.ts';
import {
  type BuildTemplateCommandDeps,
  failure,
  loadBuildTemplateLibraryForCommand,
  saveLibrary,
  templateLog,
} from './templateCommands.ts';

export type StarterSeedDeps = Pick<BuildTemplateCommandDeps, 'library' | 'persistencePolicy'> & {
  seedRecord: StarterSeedRecord;
  /** Also while that is still open. */
  isWorkspaceShared: () => boolean;
};

export type StarterSeedAnswer = TemplateAnswer<{
  seeded: readonly StarterSeedDecision[];
  deferred?: 'shared-workspace';
}>;

/** Puts the starter templates into the library, once in a device's life; safe to call at any time. */
export function createSeedStarterBuildTemplatesCommand({
  library,
  seedRecord,
  isWorkspaceShared,
  persistencePolicy = storagePersistencePolicy,
}: StarterSeedDeps) {
  return (): StarterSeedAnswer => {
    if (persistencePolicy.isPersistenceBlocked()) return persistencePolicy.refuseTemplateMutation();
    // There the library is the workspace's, which nobody changes unasked.
    if (isWorkspaceShared()) return { success: true, seeded: [], deferred: 'shared-workspace' };
    const answer = seed();
    if (!answer.success) {
      templateLog.info(`Starter template not seeded: ${answer.reason}${answer.code ? ` (${answer.code})` : ''}.`);
    }
    return answer;
  };

  function seed(): StarterSeedAnswer {
    const loaded = loadBuildTemplateLibraryForCommand(library);
    if (!loaded.success) return loaded;
    const seededIds = readSeededIds();
    if (!Array.isArray(seededIds)) return seededIds;
    const { templates, changed, newlySeeded } = planStarterTemplateSeed(loaded.templates, seededIds);
    if (newlySeeded.length === 0) return { success: true, seeded: [] };

    const unsaved = changed && saveLibrary(library, templates, 'Added the TALOVEN starter template.');
    if (unsaved) return unsaved;
    for (const { id } of newlySeeded.filter(({ outcome }) => outcome !== STARTER_SEED_OUTCOME.ADDED)) {
      templateLog.info(`Starter template not added: the id ${id} is already in use.`);
    }
    try {
      seedRecord.recordStarterTemplatesSeeded(newlySeeded);
      return { success: true, seeded: newlySeeded };
    } catch (error) {
      return failure('save-failed', error);
    }
  }

  function readSeededIds() {
    try {
      return Object.keys(seedRecord.loadStarterTemplateSeedState().seeded);
    } catch (error) {
      return failure('seed-record-unreadable', error);
    }
  }
}
