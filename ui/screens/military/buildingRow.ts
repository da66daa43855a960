/*
 * Builds the editor's rows for training buildings and for saved entries that have no row of their
 * own. Creating a row copies a template and attaches its listeners once; draw then refreshes the
 * same elements from the current draft. User input goes the other way, through editor.edit into
 * the draft, and not straight into what is shown. Countdown elements carry their own visit time,
 * so they can be updated between draws.
 */
import { translate } from '../../i18n/translate.ts';
import { createChoices } from '../../parts/choices.ts';
import { setAttribute, setDisabled, setHidden, setText, showText } from '../../parts/draw.ts';
import { formatClockCountdown } from '../../parts/format.ts';
import type { Row } from '../../parts/rows.ts';
import { isEmitted, type MilitaryDraftExtra, type MilitaryDraftRow, switchRow } from './model/draft.ts';
import { type EditorContext, findNextVisit } from './model/editorData.ts';
import { splitTargetSeconds } from './model/targetTime.ts';
import { describeBuildingState, describeExtra, describeTargetWarning, formatDuration } from './model/texts.ts';
import { getUnitOptions } from './model/units.ts';
import type { VillageEditor } from './model/villageEditor.ts';
import { copyTemplate, setValue, typedText } from './templates.ts';

type Shown = { context: EditorContext; isLocked: boolean; errors: string };
export type ShownRow = Shown & { row: MilitaryDraftRow };
export type ShownExtra = Shown & { extra: MilitaryDraftExtra; position: number };

/**
 * These names are both the template's input names and the fields of a draft row, which lets one
 * loop connect the two. Renaming one side alone would break the link.
 */
const TEXT_FIELDS = ['targetHours', 'targetMinutes', 'amountPerOrder', 'share'] as const;

/**
 * Only the type is taken from the first data. The rest arrives anew with each draw, so nothing
 * else from that first row may be kept in the listeners.
 */
export function createBuildingRow(editor: VillageEditor, { row: { type } }: ShownRow): Row<ShownRow> {
  const { element, part, input, select } = copyTemplate('militaryBuildingTemplate');
  const trainHere = input('rowEnabled');
  const unit = select('unitId');
  const drawUnits = createChoices(unit);
  const edit = (change: (row: MilitaryDraftRow) => void) =>
    editor.edit(({ rows }) => {
      // Looks the row up by type inside the draft that the editor hands over. A row object
      // remembered from an earlier draw could belong to a draft that has since been replaced.
      for (const row of rows) if (row.type === type) change(row);
    });

  element.dataset.buildingRow = type;
  // Passes the unit the select is showing, so that switching on a new row adopts the choice the
  // owner sees.
  trainHere.addEventListener('change', () => edit((row) => switchRow(row, trainHere.checked, unit.value)));
  unit.addEventListener('change', () =>
    edit((row) => {
      row.unitId = unit.value;
    }),
  );
  for (const field of TEXT_FIELDS) {
    input(field).addEventListener('input', () =>
      edit((row) => {
        row[field] = typedText(input(field));
      }),
    );
  }

  return {
    element,
    draw({ row, context, isLocked, errors }) {
      const { village } = editor.read();
      const villageId = village.id;
      const defaults = context.data?.defaults;
      const name = translate(`military.editor.type.${type}`);
      setText(part('type'), name);
      setAttribute(element, 'aria-label', name);
      trainHere.checked = row.enabled;
      setDisabled(trainHere, isLocked);

      const options = getUnitOptions(context, villageId, row);
      // A blank unit shows the first option, or nothing if there are none. This changes the
      // display only; the draft stays blank until the row is switched on or a unit is chosen.
      drawUnits(options, row.unitId.trim() || (options[0]?.value ?? ''));
      for (const field of TEXT_FIELDS) setValue(input(field), row[field]);
      // A new row that is off has its fields locked, but not its checkbox above, which is the way
      // to unlock them.
      for (const control of [unit, ...TEXT_FIELDS.map(input)]) setDisabled(control, isLocked || !isEmitted(row));
      // The split result is keyed by the input names for hours and minutes, so the default target
      // appears as a placeholder in the matching fields.
      for (const [field, text] of Object.entries(splitTargetSeconds(defaults?.targetQueueSeconds))) {
        setAttribute(input(field), 'placeholder', text);
      }

      const help = translate('military.editor.targetHelp', { value: formatDuration(defaults?.targetQueueSeconds) });
      const state = describeBuildingState(context.data, villageId, row);
      showText(part('targetHelp'), isEmitted(row) ? help : null);
      showText(part('warning'), describeTargetWarning(row, defaults));
      setText(part('buildingErrors'), errors);
      showText(part('state'), state.text);
      part('state').classList.toggle('is-danger', state.isPaused);
      const visitAt = findNextVisit(context, village, row);
      setHidden(part('visitIn'), visitAt === null);
      setAttribute(part('visitIn'), 'data-visit-at', visitAt === null ? null : String(visitAt));
      // Fills in the text right away; otherwise a freshly drawn row would show an old countdown
      // until the next update.
      drawCountdown(part('visitIn'), Date.now());
    },
  };
}

/** Counts the time to the next visit down, as the dashboard does. */
export function drawCountdown(element: HTMLElement, nowMs: number): void {
  // The attribute holds milliseconds as text, hence the conversion.
  setText(element, formatClockCountdown(Number(element.dataset.visitAt), nowMs));
}

/**
 * The entry is tied to its position in the draft's extras. Removal sets a flag and does not splice
 * the list, so the positions of the other entries stay valid.
 */
export function createExtraEntry(editor: VillageEditor, { position }: ShownExtra): Row<ShownExtra> {
  const { element, part, button } = copyTemplate('militaryExtraTemplate');
  const remove = button('removeExtra');
  element.dataset.extraIndex = String(position);
  remove.addEventListener('click', () => {
    editor.edit(({ extras }) => {
      const extra = extras[position];
      // The draft may have changed since this entry was drawn, so the position can be empty.
      if (extra) extra.removed = true;
    });
  });

  return {
    element,
    draw({ extra, context, isLocked, errors }) {
      setText(part('summary'), describeExtra(context, extra));
      setText(
        part('note'),
        translate(extra.duplicate ? 'military.editor.duplicateHint' : 'military.editor.readOnlyEntry'),
      );
      setText(part('extraErrors'), errors);
      // Only a second entry of a known type can be removed here; an entry of an unknown type is
      // shown read-only.
      setHidden(remove, !extra.duplicate);
      setDisabled(remove, isLocked);
    },
  };
}
