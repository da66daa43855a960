/*
 * Keeps the editor's state in one closure and turns what the owner does into new states, each
 * handed to the draw callback. Edits are synchronous: they replace the draft and redraw. Commands
 * are asynchronous, so code after an await reads the state afresh and compares object identity to
 * learn whether the draft was edited meanwhile. That works because edits make new objects and
 * never alter the old ones. Whatever would drop unsaved edits asks first.
 */
import type { CommandObject } from '../../../../src/control/commandObjectTypes.ts';
import type { BuildTemplate, BuildTemplateStep } from '../../../../src/modules/economy/templates/buildTemplate.ts';
import { translate } from '../../../i18n/translate.ts';
import type { Confirm } from '../../../parts/confirmDialog.ts';
import {
  createBuildingStep,
  createResourceGroupStep,
  generateStepId,
  isTemplateDraftDirty,
  type ReorderOperation,
  removeStepById,
  replaceStepById,
  toSavableTemplate,
} from './draft.ts';
import {
  CLOSED_EDITOR,
  type EditorState,
  isBuildTemplateEditorDraftDirty,
  type Selection,
  selectAfterReload,
  selectBuildTemplate,
} from './editorState.ts';
import { describeTemplateFailure } from './failures.ts';
import { createLibraryActions } from './libraryActions.ts';

export type TemplateEditor = ReturnType<typeof createTemplateEditor>;

export type TemplateEditorDeps = {
  commands: CommandObject;
  confirm: Confirm;
  draw(state: EditorState): void;
  onClosed(): Promise<void>;
  /** Takes a stored template to its review. */
  handOver(templateId: string): Promise<void>;
};

const SAVE_SUCCESS_MS = 3_000;

/** One template at a time is edited in the page; only saving sends it. */
export function createTemplateEditor({ commands, confirm, draw, onClosed, handOver }: TemplateEditorDeps) {
  // Replaced as a whole, never altered. The library actions get a function that reads it, since a
  // copy of the value would go stale.
  let state = CLOSED_EDITOR;
  const isDirty = () => isBuildTemplateEditorDraftDirty(state);

  return {
    ...createLibraryActions({ commands, state: () => state, change, ask, confirmDiscard }),
    isDirty,
    reload: loadBuildTemplateEditorData,
    close: requestCloseBuildTemplateEditor,
    updateDraft,
    reorder,
    save,

    async open(): Promise<void> {
      await loadBuildTemplateEditorData();
      change({ isOpen: true, libraryMessage: null, saveMessage: null });
    },

    async select(templateId: string): Promise<void> {
      // Pressing the selected template again does nothing, so it neither asks nor resets the
      // draft.
      if (templateId === state.selection?.persisted.id || !(await confirmDiscard())) return;
      change({ selection: selectBuildTemplate(state.library, templateId), saveMessage: null });
    },

    async queueTemplate(): Promise<void> {
      const { selection } = state;
      // Only the id is handed over, so the stored record has to match the draft. Closing clears
      // the selection, which is why it was taken beforehand.
      if (!selection || isDirty()) return;
      await requestCloseBuildTemplateEditor();
      await handOver(selection.persisted.id);
    },

    addBuilding() {
      const [first] = state.catalog;
      // While the catalog is empty there is no building to begin with, and nothing is added.
      if (first) addStep(createBuildingStep(generateStepId(), first.key));
    },
    addResources: () => addStep(createResourceGroupStep(generateStepId())),
    selectStep: (stepId: string) => changeSelection(() => ({ stepId })),
    replaceStep: (step: BuildTemplateStep) => updateDraft(({ steps }) => ({ steps: replaceStepById(steps, step) })),
    deleteStep: (id: string) =>
      changeSelection(({ draft, stepId }) => ({
        draft: { ...draft, steps: removeStepById(draft.steps, id) },
        stepId: stepId === id ? null : stepId,
      })),
  };

  function change(changes: Partial<EditorState>): void {
    state = { ...state, ...changes };
    draw(state);
  }

  // The selection is read at the time of the call, so changes made after an await build on the
  // latest edits. Without a selection nothing happens.
  function changeSelection(changesOf: (selection: Selection) => Partial<Selection>): void {
    const { selection } = state;
    if (selection) change({ selection: { ...selection, ...changesOf(selection) } });
  }

  // Even a change to an equal value makes a new draft object; a steps array that isn't changed
  // keeps its identity, which the reorder check relies on.
  function updateDraft(changesOf: (draft: BuildTemplate) => Partial<BuildTemplate>): void {
    changeSelection(({ draft }) => ({ draft: { ...draft, ...changesOf(draft) } }));
  }

  function addStep(step: BuildTemplateStep): void {
    changeSelection(({ draft }) => ({ draft: { ...draft, steps: [...draft.steps, step] }, stepId: step.id }));
  }

  async function loadBuildTemplateEditorData(): Promise<void> {
    // The catalog is asked for until one with entries has come; a failed attempt is repeated at
    // the next load. It isn't drawn here because one of the changes below draws in either case.
    if (state.catalog.length === 0) {
      const answer = await commands.getBuildTemplateCatalog().catch(() => null);
      if (answer?.success) state = { ...state, catalog: answer.catalog };
    }
    const answer = await commands.getBuildTemplates().catch(() => null);
    // The selection is worked out from the state after the wait, so what was typed during the load
    // counts. A failed load clears the library but leaves the draft.
    if (answer?.success) change({ library: answer.templates, selection: selectAfterReload(state, answer.templates) });
    else change({ library: null });
  }

  async function requestCloseBuildTemplateEditor(): Promise<void> {
    if (!(await confirmDiscard())) return;
    change({ isOpen: false, selection: null });
    await onClosed();
  }

  function ask(title: string, body: string): Promise<boolean> {
    const labels = { cancelLabel: translate('common.cancel'), confirmLabel: translate('buildTemplates.confirm') };
    return confirm({ title, body, ...labels });
  }

  async function confirmDiscard(): Promise<boolean> {
    if (!isDirty()) return true;
    return ask(translate('buildTemplates.discardChangesTitle'), translate('buildTemplates.discardChangesBody'));
  }

  /** An answer about steps that have changed meanwhile would undo that change, so the move is asked for again. */
  async function reorder(operation: ReorderOperation, stepId = state.selection?.stepId): Promise<void> {
    const sent = state.selection?.draft;
    if (!sent || !stepId) return;
    const answer = await commands.reorderBuildTemplateSteps(sent.steps, stepId, operation).catch(() => null);
    // The answer is dropped when the command failed or another template has been selected since.
    if (!answer?.success || state.selection?.draft.id !== sent.id) return;
    // An array that isn't the one sent means that steps were edited. A rename keeps the array and
    // so costs no second request.
    if (state.selection.draft.steps !== sent.steps) return reorder(operation, stepId);
    const stepsById = new Map(sent.steps.map((step) => [step.id, step]));
    // Only the order is taken from the answer; the steps are the draft's own objects. An id that
    // isn't among those sent is skipped.
    updateDraft(() => ({ steps: answer.steps.flatMap(({ id }) => stepsById.get(id) ?? []) }));
  }

  /** Another browser or device may have saved the template since the draft began. */
  async function confirmReplacing(begunFrom: BuildTemplate): Promise<boolean> {
    const answer = await commands.getBuildTemplates().catch(() => null);
    const stored = answer?.success ? answer.templates.find(({ id }) => id === begunFrom.id) : undefined;
    // The stored record is compared with the one the draft began from, not with the draft, so the
    // owner's own edits raise no question. If the template is gone or can't be read, the save goes
    // ahead unasked.
    if (!stored || !isTemplateDraftDirty(stored, begunFrom)) return true;
    return ask(translate('buildTemplates.replaceNewerTitle'), translate('buildTemplates.replaceNewerBody'));
  }

  /** What the owner changes while the answer is out stays in the draft, unsaved. */
  async function save(): Promise<void> {
    if (!state.selection || state.isSaving) return;
    // Both are taken before the first wait: exactly this draft is sent, and by identity it later
    // shows whether typing went on.
    const { persisted: begunFrom, draft: sent } = state.selection;
    // Set before anything is awaited, so that a second press meanwhile returns at the top.
    change({ isSaving: true, saveMessage: null });
    if (!(await confirmReplacing(begunFrom))) return change({ isSaving: false });
    const answer = await commands.saveBuildTemplate(sent.id, toSavableTemplate(sent)).catch(() => null);
    if (!answer?.success) {
      const failure = describeTemplateFailure(answer, 'buildTemplates.saveFailed');
      return change({ isSaving: false, saveMessage: { ...failure, isError: true } });
    }
    const { templates: library, template: persisted } = answer;
    const saveMessage = { key: 'buildTemplates.saveSuccess', isError: false } as const;
    // The library is updated even if another template is selected by now. In the selection the
    // saved record becomes the new base: an untouched draft turns into that record, an edited one
    // stays and is compared with it from then on.
    change({ isSaving: false, library, saveMessage });
    changeSelection(({ draft }) =>
      draft.id === sent.id ? { persisted, draft: draft === sent ? persisted : draft } : {},
    );
    // The timer clears just its own message: a later save puts another object there, which this
    // comparison leaves alone.
    setTimeout(() => state.saveMessage === saveMessage && change({ saveMessage: null }), SAVE_SUCCESS_MS);
  }
}
