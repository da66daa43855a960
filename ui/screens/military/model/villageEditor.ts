/*
 * Keeps the draft of one village together with the village as last reported and the outcome of the
 * last save. All of it lives in the closure and is seen through read, which works out the flags
 * and errors afresh on each call. Edits, resets and saves report through onChange; follow does
 * not, so its caller has to draw.
 */
import type { CommandObject } from '../../../../src/control/commandObjectTypes.ts';
import { isMilitaryDraftDirty, type MilitaryDraft, type Village, villageToDraft } from './draft.ts';
import { buildMilitaryPatch, type MilitaryValidationError, validateMilitaryDraft } from './patch.ts';
import { describeMilitarySaveOutcome, type MilitaryResultDescriptor } from './saveResult.ts';

/** The owner's work on one village. A clean draft follows what is saved; one that he has changed never does. */
export type VillageEditor = {
  read(): VillageEditorState;
  follow(village: Village): void;
  edit(change: (draft: MilitaryDraft) => void): void;
  reset(): void;
  save(): Promise<void>;
};

/**
 * The draft in here is the live object, so it must be changed through edit, or the dirty mark
 * would not follow.
 */
export type VillageEditorState = {
  village: Village;
  draft: MilitaryDraft;
  isDirty: boolean;
  isChangedElsewhere: boolean;
  isSaving: boolean;
  /** None before a save has met them. */
  errors: MilitaryValidationError[];
  result: MilitaryResultDescriptor | null;
};

export type VillageEditorDeps = Pick<CommandObject, 'updateVillageMilitarySettings'> & {
  onChange(): void;
  onSaved(): void;
};

export function createVillageEditor(first: Village, deps: VillageEditorDeps): VillageEditor {
  let village = first;
  let draft = villageToDraft(village);
  /** What was saved when the draft first differed from it; null while it is clean. */
  let dirtyBase: string | null = null;
  let isSaving = false;
  let showsErrors = false;
  let result: MilitaryResultDescriptor | null = null;
  const saved = () => JSON.stringify(village.military);

  return {
    // While a save runs, a status may already bring the values just saved, so no change from
    // elsewhere is claimed until the answer is in.
    read: () => ({
      village,
      draft,
      isDirty: dirtyBase !== null,
      isChangedElsewhere: dirtyBase !== null && dirtyBase !== saved() && !isSaving,
      isSaving,
      errors: showsErrors ? validateMilitaryDraft(draft) : [],
      result,
    }),
    follow(now) {
      // The village is taken over even under a changed draft, because read compares it with
      // dirtyBase.
      village = now;
      if (dirtyBase === null) draft = villageToDraft(village);
    },
    edit(change) {
      change(draft);
      // The first base is kept through later edits, and typing the saved value back makes the
      // draft clean again.
      dirtyBase = isMilitaryDraftDirty(draft, village) ? (dirtyBase ?? saved()) : null;
      if (result?.tone === 'success') result = null;
      deps.onChange();
    },
    reset() {
      if (isSaving) return;
      startAfresh();
      deps.onChange();
    },
    async save() {
      if (isSaving) return;
      const military = buildMilitaryPatch(draft);
      // Once on, the errors are recomputed with each read, so a message goes as soon as its field
      // is right.
      showsErrors ||= military === null;
      result = military ? null : { tone: 'error', key: 'military.editor.error.fixFirst' };
      // Set before onChange, so that the drawing already locks the controls.
      isSaving = military !== null;
      deps.onChange();
      if (!military) return;

      // A rejected call becomes an ordinary failed answer; otherwise isSaving would stay true and
      // block every later save and reset.
      const answer = await deps
        .updateVillageMilitarySettings(village.id, { military })
        .catch(() => ({ success: false as const, reason: 'ipc-failed' }));
      isSaving = false;
      if (answer.success) {
        village = answer.village;
        startAfresh();
        deps.onSaved();
      }
      // Has to come after startAfresh, which clears the result.
      result = describeMilitarySaveOutcome(answer);
      deps.onChange();
    },
  };

  function startAfresh(): void {
    draft = villageToDraft(village);
    dirtyBase = null;
    showsErrors = false;
    result = null;
  }
}
