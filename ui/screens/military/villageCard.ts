/*
 * Builds the card of one village and ties its controls to the village's editor. A control never
 * changes the card directly: its event goes to the editor, whose onChange leads to a new draw that
 * reads the state back. Each draw compares a signature first and leaves the page alone when
 * nothing has changed. Rows and extras are drawn by lists of their own inside the card.
 */
import { getLanguage, translate, translateLine } from '../../i18n/translate.ts';
import { setAttribute, setClassName, setDisabled, setHidden, setText } from '../../parts/draw.ts';
import { createFold } from '../../parts/fold.ts';
import { letGo } from '../../parts/letGo.ts';
import { drawSwitchWord } from '../../parts/moduleSwitch.ts';
import { createRows, type Row } from '../../parts/rows.ts';
import { createBuildingRow, createExtraEntry, type ShownExtra, type ShownRow } from './buildingRow.ts';
import type { EditorContext } from './model/editorData.ts';
import { describeErrors, summarizeVillage } from './model/texts.ts';
import type { VillageEditor, VillageEditorState } from './model/villageEditor.ts';
import { copyTemplate, setValue, typedText } from './templates.ts';

export type ShownVillage = {
  editor: VillageEditor;
  context: EditorContext;
  dataVersion: number;
  opensByItself: boolean;
};

/** Made once and drawn in place, so that no status takes the keyboard from the owner. */
export function createVillageCard({ editor }: ShownVillage): Row<ShownVillage> {
  const { element, part, input, button } = copyTemplate('militaryVillageTemplate');
  const enabled = input('enabled');
  const cropThreshold = input('cropThreshold');
  // Both groups of buttons in one flat list, each with the draft field that it sets; the button's
  // value is what goes into the field.
  const segments = (['mode', 'resourceMode'] as const).flatMap((field) =>
    [...part(field).querySelectorAll('button')].map((segment) => ({ field, segment })),
  );
  // Keyed by type, so a row keeps its element, and with it the focus, while its contents change.
  const drawBuildings = createRows<ShownRow>(part('buildings'), {
    keyOf: ({ row }) => row.type,
    createRow: (shown) => createBuildingRow(editor, shown),
  });
  const drawExtras = createRows<ShownExtra>(part('extras'), {
    // The position in the whole list of extras, so removing one leaves the keys of the others as
    // they were.
    keyOf: ({ position }) => String(position),
    createRow: (shown) => createExtraEntry(editor, shown),
  });
  const fold = createFold(button('name'), part('content'));
  let drawn = '';

  element.dataset.villageId = editor.read().village.id;
  enabled.addEventListener('change', () =>
    editor.edit((draft) => {
      draft.enabled = enabled.checked;
    }),
  );
  cropThreshold.addEventListener('input', () =>
    editor.edit((draft) => {
      // Unreadable input arrives as '?', which validation refuses, where an empty text would pass.
      draft.cropThreshold = typedText(cropThreshold);
    }),
  );
  for (const { field, segment } of segments) {
    segment.addEventListener('click', () => {
      // Pressing the segment that is already chosen is no edit, so a message of success stays.
      if (editor.read().draft[field] === segment.value) return;
      editor.edit((draft) => Object.assign(draft, { [field]: segment.value }));
    });
  }
  // Can be handed over bare, since the editor's methods work on their closure and not on this.
  button('reset').addEventListener('click', editor.reset);
  button('save').addEventListener('click', () => letGo(editor.save()));

  return {
    element,
    draw({ context, dataVersion, opensByItself }) {
      // Has to run before the signature check, because opensByItself is not part of the signature.
      fold(opensByItself);
      const state = editor.read();
      // The data is replaced by its version, which spares turning all of it into text on each
      // status. The language is in it because the texts change with it while the state does not.
      const signature = JSON.stringify([state, getLanguage(), { ...context, data: dataVersion }]);
      if (signature === drawn) return;
      drawn = signature;
      // Settings that are read-only and a running save lock the same controls.
      const isLocked = context.isReadOnly || state.isSaving;
      drawFrame(state, isLocked);
      drawSettings(state, isLocked);
      drawEntries(state, context, isLocked);
    },
  };

  function drawFrame(
    { village, isDirty, isChangedElsewhere, isSaving, result }: VillageEditorState,
    isLocked: boolean,
  ): void {
    setText(part('name'), village.name || village.id);
    setAttribute(element, 'aria-label', village.name || village.id);
    setHidden(part('capital'), !village.isCapital);
    setText(part('summary'), summarizeVillage(village));
    setHidden(part('unsaved'), !isDirty);
    part('foot').classList.toggle('is-unsaved', isDirty);
    setHidden(part('changedElsewhere'), !isChangedElsewhere);
    setText(part('result'), result ? translateLine(result) : '');
    // A success gives the classes "tl-success is-success"; without a result the class is emptied,
    // so no old tone stays behind.
    setClassName(part('result'), result ? `tl-${result.tone} is-${result.tone}` : '');
    setText(button('save'), translate(isSaving ? 'military.editor.saving' : 'military.editor.save'));
    setDisabled(button('save'), !isDirty || isLocked);
    // Stays usable when settings are read-only, for a reset only throws away the draft and sends
    // nothing.
    setDisabled(button('reset'), !isDirty || isSaving);
  }

  // The controls show the draft and not the saved village, so a redraw keeps what the owner has
  // changed.
  function drawSettings({ village, draft, errors }: VillageEditorState, isLocked: boolean): void {
    enabled.checked = draft.enabled;
    drawSwitchWord(part('enabledState'), draft.enabled, village.military.enabled);
    setValue(cropThreshold, draft.cropThreshold);
    for (const { field, segment } of segments)
      setAttribute(segment, 'aria-pressed', String(draft[field] === segment.value));
    for (const control of [enabled, cropThreshold, ...segments.map(({ segment }) => segment)])
      setDisabled(control, isLocked);
    // Follows the draft, so the warning is there before live mode is saved.
    setHidden(part('liveWarning'), draft.mode !== 'live');
    setText(part('villageErrors'), describeErrors(errors, 'village'));
  }

  function drawEntries({ draft, errors }: VillageEditorState, context: EditorContext, isLocked: boolean): void {
    // Each row gets only the errors of its own type, already joined into one text.
    drawBuildings(draft.rows.map((row) => ({ row, context, isLocked, errors: describeErrors(errors, row.type) })));
    // Positions are given before the removed ones are filtered out, as the validator counts them.
    // With entry 0 removed, entry 1 stays 1; filtering first would make it 0 and lose its error.
    const extras = draft.extras
      .map((extra, position) => ({ extra, position, context, isLocked, errors: describeErrors(errors, position) }))
      .filter(({ extra }) => !extra.removed);
    // Hidden when all extras are removed, not only when there were none.
    setHidden(part('extrasTitle'), extras.length === 0);
    drawExtras(extras);
  }
}
