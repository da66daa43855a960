/*
 * Carries out the library's commands and writes their outcome into the editor state. Each action
 * checks its preconditions, asks the owner where something could be lost, and then waits for the
 * command, with a rejected promise counting as the answer null. A successful change goes through
 * takeLibrary, which replaces the library and settles the selection; a failure only sets
 * libraryMessage. Export, import and restore also share the isTransferBusy flag, so one transfer
 * runs at a time.
 */
import type { TemplateChangeAnswer } from '../../../../src/control/build/templateAnswers.ts';
import type { CommandObject } from '../../../../src/control/commandObjectTypes.ts';
import type { BuildTemplate } from '../../../../src/modules/economy/templates/buildTemplate.ts';
import type { TextKey } from '../../../i18n/dictionaries.ts';
import { type Line, translate } from '../../../i18n/translate.ts';
import {
  buildDuplicateName,
  createNewTemplateDraft,
  generateTemplateId,
  selectAdjacentTemplateIdAfterDelete,
} from './draft.ts';
import {
  type EditorState,
  isBuildTemplateEditorDraftDirty,
  type Selection,
  selectAfterReload,
  selectBuildTemplate,
} from './editorState.ts';
import { describeTemplateFailure, describeTemplateTransferFailure, isTemplateTransferCancelled } from './failures.ts';

export type LibraryActionDeps = {
  commands: CommandObject;
  /**
   * A function and not a value, because the state can change during every await here and has to be
   * read anew afterwards.
   */
  state(): EditorState;
  change(changes: Partial<EditorState>): void;
  ask(title: string, body: string): Promise<boolean>;
  /**
   * Resolving to false stops the action before any command is sent.
   */
  confirmDiscard(): Promise<boolean>;
};

/** What the buttons under the library do: each is one call, whose answer is the whole new library. */
export function createLibraryActions({ commands, state, change, ask, confirmDiscard }: LibraryActionDeps) {
  return {
    async create(): Promise<void> {
      if (!(await confirmDiscard())) return;
      const name = translate('buildTemplates.newTemplateName');
      const template = createNewTemplateDraft({ id: generateTemplateId(), name });
      await add(commands.createBuildTemplate(template), 'buildTemplates.createFailed');
    },

    async duplicate(): Promise<void> {
      const source = state().selection?.persisted;
      // The stored template is what gets copied, by its id; the draft is not sent along.
      if (!source || !(await confirmDiscard())) return;
      const name = buildDuplicateName(source.name, translate('buildTemplates.duplicateSuffix'));
      const copy = { id: generateTemplateId(), name };
      await add(commands.duplicateBuildTemplate(source.id, copy), 'buildTemplates.duplicateFailed');
    },

    async remove(): Promise<void> {
      // Read before the question is asked, so that takeLibrary can tell whether the draft was
      // edited while the dialog or the command was pending.
      const { selection } = state();
      if (!selection) return;
      const doomed = selection.persisted;
      const warning = translate('buildTemplates.deleteConfirmBody', { name: doomed.name });
      if (!(await ask(translate('buildTemplates.deleteConfirmTitle'), warning))) return;
      // The neighbour is worked out before the deletion, from a library that still holds the
      // doomed template and so its position.
      const nextId = selectAdjacentTemplateIdAfterDelete(state().library ?? [], doomed.id);
      const answer = await commands.deleteBuildTemplate(doomed.id).catch(() => null);
      if (answer?.success) takeLibrary(answer.templates, nextId, selection);
      else fail(describeTemplateFailure(answer, 'buildTemplates.deleteFailed'));
    },

    async exportTemplate(): Promise<void> {
      const stored = state().selection?.persisted;
      // The command gets only an id, so unsaved edits could not reach the exported file. A dirty
      // draft therefore stops the export.
      if (!stored || isBuildTemplateEditorDraftDirty(state())) return;
      await runBuildTemplateEditorTransfer(async () => {
        const answer = await commands.exportBuildTemplate(stored.id).catch(() => null);
        if (answer?.success) tell({ key: 'buildTemplates.exportSuccess', values: { fileName: answer.fileName } });
        else if (!isTemplateTransferCancelled(answer)) {
          fail(describeTemplateTransferFailure(answer, 'buildTemplates.exportFailed'));
        }
      });
    },

    importTemplate: () => bringIn('import', commands.importBuildTemplate),
    restoreDefault: () => bringIn('restoreDefault', commands.restoreDefaultBuildTemplate),
  };

  // The caller has already started the command. Nothing is awaited before the selection is read,
  // so it is still the one from the moment of asking.
  async function add(asked: Promise<TemplateChangeAnswer>, failureKey: TextKey): Promise<void> {
    const { selection } = state();
    const answer = await asked.catch(() => null);
    if (answer?.success) takeLibrary(answer.templates, answer.template.id, selection);
    else fail(describeTemplateFailure(answer, failureKey));
  }

  // The way completes the text keys: 'import' gives importNameLabel, importSuccess and
  // importFailed under buildTemplates.
  async function bringIn(
    way: 'import' | 'restoreDefault',
    fetchTemplate: (nameLabel: string) => Promise<TemplateChangeAnswer>,
  ): Promise<void> {
    if (!state().library || !(await confirmDiscard())) return;
    await runBuildTemplateEditorTransfer(async () => {
      // Read after the discard question, so that edits the owner agreed to drop do not count as
      // made since.
      const { selection } = state();
      const answer = await fetchTemplate(translate(`buildTemplates.${way}NameLabel`)).catch(() => null);
      if (answer?.success) {
        takeLibrary(answer.templates, answer.template.id, selection);
        // Has to follow takeLibrary, which sets libraryMessage to null and would wipe the success
        // line.
        tell({ key: `buildTemplates.${way}Success`, values: { name: answer.template.name } });
      } else if (!isTemplateTransferCancelled(answer)) {
        fail(describeTemplateTransferFailure(answer, `buildTemplates.${way}Failed`));
      }
    });
  }

  // Holds isTransferBusy for the whole transfer. A second call in that time returns without a
  // message, and finally clears the flag even when the transfer throws, since otherwise no further
  // transfer could start.
  async function runBuildTemplateEditorTransfer(transfer: () => Promise<void>): Promise<void> {
    if (state().isTransferBusy) return;
    change({ isTransferBusy: true, libraryMessage: null });
    await transfer().finally(() => change({ isTransferBusy: false }));
  }

  /**
   * Selects the template, unless the owner has gone on editing since he asked. An editor that was closed meanwhile opens
   * with nothing selected all the same.
   */
  function takeLibrary(library: readonly BuildTemplate[], selectedId: string | null, before: Selection | null): void {
    const { isOpen, selection } = state();
    // Both halves are needed: a draft that was already dirty when the command was sent is the same
    // object as before and does not count, and a new draft without changes has nothing to keep.
    const isEdited = selection?.draft !== before?.draft && isBuildTemplateEditorDraftDirty(state());
    const edited = isEdited ? selectAfterReload(state(), library) : null;
    // Library and selection change in one step, so no redraw sees the new library with the old
    // selection. If selectAfterReload yields nothing, the requested template is selected instead.
    change({
      library,
      selection: edited ?? selectBuildTemplate(library, isOpen ? selectedId : null),
      libraryMessage: null,
      saveMessage: null,
    });
  }

  function tell(line: Line): void {
    change({ libraryMessage: { ...line, isError: false } });
  }

  function fail(line: Line): void {
    change({ libraryMessage: { ...line, isError: true } });
  }
}
