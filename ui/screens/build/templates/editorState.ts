import type { TemplateCatalogAnswer } from '../../../../src/control/build/templateAnswers.ts';
import type { BuildTemplate } from '../../../../src/modules/economy/templates/buildTemplate.ts';
import type { Line } from '../../../i18n/translate.ts';
import { isTemplateDraftDirty } from './draft.ts';

export type EditorState = Readonly<{
  isOpen: boolean;
  /** Empty until it could be loaded. */
  catalog: TemplateCatalogAnswer['catalog'];
  /** Null before the first load, and when the library can't be read. */
  library: readonly BuildTemplate[] | null;
  selection: Selection | null;
  isSaving: boolean;
  isTransferBusy: boolean;
  libraryMessage: Message | null;
  saveMessage: Message | null;
}>;

/** The draft begins as the stored record itself: no edit changes a record, each makes a new one. */
export type Selection = Readonly<{ persisted: BuildTemplate; draft: BuildTemplate; stepId: string | null }>;

export type Message = Line & { isError: boolean };

export const CLOSED_EDITOR: EditorState = {
  isOpen: false,
  catalog: [],
  library: null,
  selection: null,
  isSaving: false,
  isTransferBusy: false,
  libraryMessage: null,
  saveMessage: null,
};

export function selectBuildTemplate(library: EditorState['library'], templateId: string | null): Selection | null {
  const persisted = library?.find(({ id }) => id === templateId);
  return persisted ? { persisted, draft: persisted, stepId: null } : null;
}

export function isBuildTemplateEditorDraftDirty({ selection }: EditorState): boolean {
  return selection !== null && isTemplateDraftDirty(selection.draft, selection.persisted);
}

/** A draft without changes follows the reloaded record: else its next save would undo what came from elsewhere. */
export function selectAfterReload(state: EditorState, library: readonly BuildTemplate[]): Selection | null {
  const { selection } = state;
  const reloaded = selection && selectBuildTemplate(library, selection.persisted.id);
  if (!reloaded) return null;
  return isBuildTemplateEditorDraftDirty(state) ? selection : { ...reloaded, stepId: selection.stepId };
}

/** True for each button that is disabled. */
export function getEditorButtonState(state: EditorState) {
  const { library, selection, isSaving, isTransferBusy } = state;
  const isDirty = isBuildTemplateEditorDraftDirty(state);
  const isNotAsStored = !selection || isDirty || isSaving;
  return {
    Create: !library,
    Duplicate: !selection,
    Delete: !selection,
    Export: isNotAsStored || isTransferBusy,
    Import: !library || isTransferBusy,
    RestoreDefault: !library || isTransferBusy,
    Save: !isDirty || isSaving,
    QueueTemplate: isNotAsStored,
  };
}
