/*
 * Answers the template editor's requests to list, change, import, export and reorder build
 * templates. Every change to the stored library takes one path: mutate asks the persistence
 * policy, loads the whole list, lets the command compute a new list from it, and commits that list
 * locally or through the shared workspace. Nothing here keeps templates between calls, so each
 * change asks the library again. A failing load or save becomes an answer with success false and a
 * reason, not an exception.
 */
import { getBuildingCatalog } from '../../game/catalog/buildingCatalog.ts';
import { createLogger } from '../../logging/logger.ts';
import {
  createBuildTemplateInLibrary,
  deleteBuildTemplateFromLibrary,
  duplicateBuildTemplateInLibrary,
  type LibraryChange,
  replaceBuildTemplateInLibrary,
  type TemplateList,
} from '../../modules/economy/templates/libraryOperations.ts';
import { prepareRestoredStarterTemplate } from '../../modules/economy/templates/starterTemplates.ts';
import { reorderBuildTemplateSteps } from '../../modules/economy/templates/stepOrder.ts';
import type { BuildTemplateLibrary } from '../../modules/economy/templates/templateLibrary.ts';
import {
  prepareImportedBuildTemplate,
  serializeBuildTemplateExport,
} from '../../modules/economy/templates/templateTransfer.ts';
import { type StoragePersistencePolicy, storagePersistencePolicy } from '../../modules/storage/persistencePolicy.ts';
import { errorCode, safeErrorMessage } from '../../utils/errors.ts';
import { asRecord } from '../../utils/readers.ts';
import type { SharedSettings } from '../settings/sharedSettings.ts';
import type {
  StepOrderAnswer,
  TemplateAnswer,
  TemplateCatalogAnswer,
  TemplateChangeAnswer,
  TemplateListAnswer,
  TemplateRefusal,
} from './templateAnswers.ts';

export type BuildTemplateCommandDeps = {
  library: Pick<BuildTemplateLibrary, 'loadBuildTemplates' | 'saveBuildTemplates'>;
  shared: Pick<SharedSettings, 'isSharedModeActive' | 'publishSection'>;
  /**
   * Left out, this falls back to the storagePersistencePolicy shared by the whole program; passing
   * one in replaces that for a single set of commands.
   */
  persistencePolicy?: Pick<StoragePersistencePolicy, 'isPersistenceBlocked' | 'refuseTemplateMutation'>;
};

export type BuildTemplateCommands = ReturnType<typeof createBuildTemplateCommands>;

type Library = BuildTemplateCommandDeps['library'];

/**
 * Names the section under which the whole template list is published to a shared workspace.
 */
const SECTION_KEY = 'buildTemplates';

export const templateLog = createLogger('BUILD TEMPLATES', '🏗️');

/** What the owner does in the template editor. Nothing here touches the game. */
export function createBuildTemplateCommands({
  library,
  shared,
  persistencePolicy = storagePersistencePolicy,
}: BuildTemplateCommandDeps) {
  return {
    getBuildTemplatesCommand: () => loadBuildTemplateLibraryForCommand(library),

    getBuildTemplateBuildingCatalogCommand: (): TemplateCatalogAnswer => ({
      success: true,
      catalog: getBuildingCatalog().map(({ key, gid }) => ({ key, gid })),
    }),

    createBuildTemplateCommand: (template: unknown): Promise<TemplateChangeAnswer> =>
      mutate('Created template.', (templates) => createBuildTemplateInLibrary(templates, template)),

    duplicateBuildTemplateCommand: (sourceTemplateId: unknown, options: unknown): Promise<TemplateChangeAnswer> =>
      mutate('Duplicated template.', (templates) =>
        duplicateBuildTemplateInLibrary(templates, sourceTemplateId, options),
      ),

    // The deleted template comes back from mutate as part of the change, but this answer carries
    // only the remaining list.
    async deleteBuildTemplateCommand(templateId: unknown): Promise<TemplateListAnswer> {
      const answer = await mutate('Deleted template.', (templates) =>
        deleteBuildTemplateFromLibrary(templates, templateId),
      );
      if (!answer.success) return answer;
      // Takes template out by destructuring and keeps the rest, so success and templates survive
      // without being named here.
      const { template: _, ...deleted } = answer;
      return deleted;
    },

    saveBuildTemplateCommand: (templateId: unknown, template: unknown): Promise<TemplateChangeAnswer> =>
      mutate('Saved template.', (templates) => replaceBuildTemplateInLibrary(templates, templateId, template)),

    importBuildTemplateCommand: (text: unknown, options?: unknown): Promise<TemplateChangeAnswer> =>
      mutate('Imported template.', (templates) => {
        // Import happens in two stages: the text is first turned into a template with the current
        // list at hand, then added through the same call as a newly created one. Both see the same
        // loaded list, so nothing can slip in between.
        const prepared = prepareImportedBuildTemplate(templates, text, { nameLabel: asRecord(options)?.nameLabel });
        if (prepared.ok) return createBuildTemplateInLibrary(templates, prepared.template);
        // This refusal has a success field and so passes through mutate unchanged, keeping its own
        // code and validation. A missing validation becomes null, so the field is present either
        // way.
        return {
          success: false,
          reason: 'import-rejected',
          code: prepared.code,
          validation: prepared.validation ?? null,
        };
      }),

    restoreDefaultBuildTemplateCommand: (options?: unknown): Promise<TemplateChangeAnswer> =>
      mutate('Restored the TALOVEN starter template.', (templates) => {
        // The restored starter goes in as a further template through the create call; a refusal to
        // prepare it ends the command before anything is saved.
        const prepared = prepareRestoredStarterTemplate(templates, { nameLabel: asRecord(options)?.nameLabel });
        if (prepared.ok) return createBuildTemplateInLibrary(templates, prepared.template);
        return { success: false, reason: 'restore-rejected', code: prepared.code };
      }),

    // Reads the library without asking the persistence policy, because an export changes nothing.
    // It returns only a file name and text; writing the file is left to the caller.
    exportBuildTemplateCommand(templateId: unknown): TemplateAnswer<{ fileName: string; text: string }> {
      const loaded = loadBuildTemplateLibraryForCommand(library);
      if (!loaded.success) return loaded;
      // The id is compared strictly and without conversion, so a number never matches an id stored
      // as a string; it ends as not found.
      const template = loaded.templates.find(({ id }) => id === templateId);
      if (!template) return { success: false, reason: 'export-rejected', code: 'build-template-export-not-found' };
      const exported = serializeBuildTemplateExport(template);
      if (!exported.ok) return { success: false, reason: 'export-rejected', code: exported.code };
      return { success: true, fileName: exported.fileName, text: exported.text };
    },

    // Works only on the steps handed in and neither loads nor saves the library. The new order is
    // stored only once the editor saves the template with it.
    reorderBuildTemplateStepsCommand(steps: unknown, stepId: unknown, operation: unknown): StepOrderAnswer {
      const result = reorderBuildTemplateSteps(steps, stepId, operation);
      if (!result.ok) return { success: false, reason: 'blocked', blocker: result.blocker };
      return { success: true, steps: result.steps, changed: result.changed };
    },
  };

  // Runs one change from load to commit. The callback gets the loaded list and returns either a
  // library change, with ok true or false, or a finished refusal; it must not save anything
  // itself, since the commit below does that. The label is logged after a successful save.
  async function mutate<Stored>(
    label: string,
    change: (templates: TemplateList) => LibraryChange<Stored> | TemplateRefusal,
  ): Promise<TemplateAnswer<{ templates: TemplateList; template: Stored }>> {
    // Asked before loading, so a blocked store is neither read nor changed.
    if (persistencePolicy.isPersistenceBlocked()) return persistencePolicy.refuseTemplateMutation();
    const loaded = loadBuildTemplateLibraryForCommand(library);
    if (!loaded.success) return loaded;
    const changed = change(loaded.templates);
    // Only a ready-made refusal has a success field, while a library change has ok. Testing for
    // the field separates the two, so a LibraryChange must never gain a field named success.
    if ('success' in changed) return changed;
    // A change the library operation turned down keeps its blocker, and the commit is never
    // reached.
    if (!changed.ok) return { success: false, reason: 'blocked', blocker: changed.blocker };
    return commitBuildTemplates({ templates: changed.templates, template: changed.template }, label);
  }

  /** In a shared workspace this device saves only what the workspace has taken. */
  function commitBuildTemplates<Success extends { templates: TemplateList }>(success: Success, label: string) {
    const { templates } = success;
    // saveLibrary gives null on success, so the right side of ?? becomes the answer; a failed save
    // gives a refusal object, which is returned as it is.
    const commitLocal = () => saveLibrary(library, templates, label) ?? { success: true as const, ...success };
    if (!shared.isSharedModeActive()) return commitLocal();
    // Publishes the complete list, not just the changed template. The local save is handed over as
    // a function, so it does not run here first: the publishing side decides when to call it.
    return shared.publishSection<Success>({ sectionKey: SECTION_KEY, nextValue: { templates }, commitLocal });
  }
}

/** A library that can't be read is never taken for an empty one: the next save would replace it. */
export function loadBuildTemplateLibraryForCommand(library: Pick<Library, 'loadBuildTemplates'>): TemplateListAnswer {
  try {
    // Reading the templates field is inside the try as well, so a library that returns nothing
    // usable also ends as load-failed.
    return { success: true, templates: library.loadBuildTemplates().templates };
  } catch (error) {
    return failure('load-failed', error);
  }
}

/** Null when it is saved. */
export function saveLibrary(library: Library, templates: TemplateList, label: string) {
  try {
    library.saveBuildTemplates(templates);
  } catch (error) {
    // The same word stands in both reason and error, and message falls back to an empty string, so
    // it is a string in either case.
    return {
      success: false,
      reason: 'save-failed',
      error: 'save-failed',
      message: safeErrorMessage(error) ?? '',
    } as const;
  }
  // Reached only when the save did not throw, so the log never reports a change that was not
  // stored.
  templateLog.info(label);
  return null;
}

/**
 * Turns a caught value of any kind into a refusal: without a readable code it says unknown, and
 * without a message it carries an empty one.
 */
export function failure(reason: string, error: unknown): TemplateRefusal {
  return { success: false, reason, code: errorCode(error) ?? 'unknown', message: safeErrorMessage(error) ?? '' };
}
