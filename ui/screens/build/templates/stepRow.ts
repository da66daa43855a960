/*
 * Builds the table row for one template step and keeps it up to date. The step's type decides
 * which cells are created, and these supply the contents and a draw function for later versions of
 * the step. A control never alters the step itself: it passes an edited copy to replaceStep, and
 * the new step comes back through draw. Until then the cells hold on to the last step drawn, from
 * which the next edit starts.
 */
import type {
  BuildingStep,
  BuildTemplateStep,
  NoteStep,
  ResourceGroupStep,
} from '../../../../src/modules/economy/templates/buildTemplate.ts';
import type { TextKey } from '../../../i18n/dictionaries.ts';
import { findText, translate } from '../../../i18n/translate.ts';
import { getLocalizedBuildingLabel } from '../../../parts/build/labels.ts';
import { type Choice, createChoices } from '../../../parts/choices.ts';
import { setAttribute, setHidden, setText } from '../../../parts/draw.ts';
import { make, makeButton } from '../../../parts/elements.ts';
import { onPress } from '../../../parts/press.ts';
import type { Row } from '../../../parts/rows.ts';
import {
  getFixedSlotOptions,
  isStepFinishWithGold,
  parseTargetLevelInput,
  SLOT_PREFERENCE_MODE,
  setStepBuildingSlotAuto,
  setStepBuildingSlotFixed,
  TEMPLATE_ORDINARY_SLOT_MIN,
  TEMPLATE_RESOURCE_GROUP,
  type WorkStep,
} from './draft.ts';
import type { TemplateEditor } from './editor.ts';
import type { EditorState } from './editorState.ts';

export type StepItem = {
  step: BuildTemplateStep;
  displayNumber: number;
  isSelected: boolean;
  /**
   * Used only when the row is created, to fill the list of buildings; drawing does not read it
   * again.
   */
  catalog: EditorState['catalog'];
};

type StepActions = Pick<TemplateEditor, 'selectStep' | 'replaceStep' | 'deleteStep'>;

/** Building or group, slot, level and gold. */
type Cells = { contents: (string | Element)[][]; draw(step: BuildTemplateStep): void };

const CELL_CLASSES = ['tl-step-what', 'tl-step-slot', 'tl-step-level', 'tl-step-gold'];
const TYPE_KEYS = {
  building: 'buildTemplates.typeBuilding',
  'resource-group': 'buildTemplates.typeResources',
  note: 'buildTemplates.typeNote',
} as const;

/** A row serves one step of one type while the editor is open; its controls keep the keyboard through every edit. */
export function createStepRow({ step, catalog }: StepItem, actions: StepActions): Row<StepItem> {
  const number = make('td', 'tl-num tl-step-number');
  const cells = createCells(step, catalog, actions);
  const remove = makeButton('tl-btn tl-btn--link', translate('buildTemplates.delete'));
  const element = make(
    'tr',
    `tl-step is-${step.type}`,
    number,
    make('td', 'tl-step-type', translate(TYPE_KEYS[step.type])),
    ...CELL_CLASSES.map((className, index) => make('td', className, ...(cells.contents[index] ?? []))),
    make('td', 'tl-step-action', remove),
  );
  element.tabIndex = 0;
  if (step.type === 'note') element.title = translate('buildTemplates.noteHint');

  onPress(remove, () => actions.deleteStep(step.id));
  element.addEventListener('click', ({ target }) => {
    // Clicks on the controls bubble up to the row as well; without this test, changing a level or
    // deleting the step would also select it.
    if (target instanceof Element && !target.closest('select, input, button')) actions.selectStep(step.id);
  });
  element.addEventListener('keydown', (event) => {
    // Only keys pressed on the row itself count. Enter or Space in one of its controls belongs to
    // that control.
    if (event.target !== element || (event.key !== 'Enter' && event.key !== ' ')) return;
    // Keeps Space from scrolling the page.
    event.preventDefault();
    actions.selectStep(step.id);
  });

  let drawn: BuildTemplateStep | null = null;
  return {
    element,
    draw(item) {
      setText(number, String(item.displayNumber));
      element.classList.toggle('is-selected', item.isSelected);
      setAttribute(element, 'aria-current', item.isSelected ? 'true' : null);
      // Steps are compared by identity, so a redraw that only moves the selection or the number
      // leaves the controls alone, along with a level that is half typed.
      if (item.step !== drawn) cells.draw(item.step);
      drawn = item.step;
    },
  };
}

function createCells(step: BuildTemplateStep, catalog: StepItem['catalog'], actions: StepActions): Cells {
  // Notes take no actions, having nothing to edit; the other two types share the level and gold
  // controls.
  if (step.type === 'note') return createNoteCells();
  return step.type === 'building' ? createBuildingCells(step, catalog, actions) : createGroupCells(step, actions);
}

function createNoteCells(): Cells {
  const text = make('span');
  return {
    contents: [[text], [translate('buildTemplates.slotNotApplicable')]],
    draw: (step) => step.type === 'note' && setText(text, getNoteText(step)),
  };
}

function createBuildingCells(first: BuildingStep, catalog: StepItem['catalog'], { replaceStep }: StepActions): Cells {
  // Replaced on every draw. The handlers read it when they fire, so a second edit builds on the
  // first and does not undo it.
  let step = first;
  const { AUTO, FIXED } = SLOT_PREFERENCE_MODE;
  const building = createSelect(
    'buildTemplates.typeBuilding',
    catalog.map(({ key, gid }) => ({ value: key, label: getLocalizedBuildingLabel({ buildingKey: key, gid }) })),
    (buildingKey) => replaceStep({ ...step, buildingKey }),
  );
  const mode = createSelect(
    'buildTemplates.columnSlot',
    [
      { value: AUTO, label: translate('buildTemplates.slotAuto') },
      { value: FIXED, label: translate('buildTemplates.slotFixed') },
    ],
    (chosen) =>
      replaceStep(
        chosen === FIXED ? setStepBuildingSlotFixed(step, TEMPLATE_ORDINARY_SLOT_MIN) : setStepBuildingSlotAuto(step),
      ),
  );
  const slot = createSelect(
    'buildTemplates.slotNumber',
    getFixedSlotOptions().map((slotId) => ({ value: String(slotId), label: String(slotId) })),
    (slotId) => replaceStep(setStepBuildingSlotFixed(step, Number(slotId))),
  );
  // Passed as a function, since a plain value would tie level and gold to the first version of the
  // step.
  const work = createWorkControls(() => step, replaceStep);

  return {
    contents: [[building], [mode, slot], ...work.contents],
    draw(next) {
      // Narrows the type for the compiler; a row keeps its type for life, so a step of another
      // type is ignored.
      if (next.type !== 'building') return;
      step = next;
      const { slotPreference } = step;
      building.value = step.buildingKey;
      mode.value = slotPreference.mode;
      // An automatic slot has no number, so the hidden list is set to no choice and shows no slot
      // of an earlier setting.
      slot.value = slotPreference.mode === FIXED ? String(slotPreference.slotId) : '';
      setHidden(slot, slotPreference.mode !== FIXED);
      work.draw();
    },
  };
}

function createGroupCells(first: ResourceGroupStep, { replaceStep }: StepActions): Cells {
  let step = first;
  const group = createSelect(
    'buildTemplates.typeResources',
    TEMPLATE_RESOURCE_GROUP.map((value) => ({ value, label: translate(`buildTemplates.resourceGroup.${value}`) })),
    (chosen) => replaceStep({ ...step, group: TEMPLATE_RESOURCE_GROUP.find((one) => one === chosen) ?? step.group }),
  );
  const fields = make('span');
  const work = createWorkControls(() => step, replaceStep);

  return {
    contents: [[group], [fields], ...work.contents],
    draw(next) {
      if (next.type !== 'resource-group') return;
      step = next;
      group.value = step.group;
      setText(fields, getStepSlotLabel(step));
      work.draw();
    },
  };
}

function createWorkControls(step: () => WorkStep, replaceStep: StepActions['replaceStep']) {
  // min and step only guide the browser's own controls; typed text is still checked by
  // parseTargetLevelInput.
  const level = Object.assign(make('input', 'tl-input tl-input--num'), { type: 'number', min: '1', step: '1' });
  level.ariaLabel = translate('buildTemplates.columnTargetLevel');
  const title = translate('buildTemplates.stepFinishWithGold');
  const gold = Object.assign(make('input', 'tl-checkbox'), { type: 'checkbox', title, ariaLabel: title });
  const draw = () => {
    level.value = String(step().targetLevel);
    gold.checked = isStepFinishWithGold(step());
  };

  level.addEventListener('change', () => {
    const targetLevel = parseTargetLevelInput(level.value);
    // Puts the stored level back in place of input that could not be read. This has to be done
    // here, because the step stays the same object and the row would skip its cells on the next
    // draw.
    if (targetLevel === null) draw();
    else replaceStep({ ...step(), targetLevel });
  });
  gold.addEventListener('change', () => replaceStep({ ...step(), finishWithGold: gold.checked }));

  // Stands in for the column's heading where the table is too narrow to have any.
  const goldLabel = make('span', 'tl-label', translate('buildTemplates.columnGold'));
  return { contents: [[level], [gold, goldLabel]], draw };
}

/**
 * Setting the value from code fires no change event, so drawing a step does not call onChange and
 * cannot start a loop of edits.
 */
function createSelect(name: TextKey, choices: readonly Choice[], onChange: (value: string) => void) {
  const select = make('select', 'tl-input');
  select.ariaLabel = translate(name);
  createChoices(select)(choices, '');
  select.addEventListener('change', () => onChange(select.value));
  return select;
}

function getStepSlotLabel({ count }: ResourceGroupStep): string {
  // Only a missing count means that the slot does not apply; a count of 3 is passed to the
  // countTop text.
  return count === undefined
    ? translate('buildTemplates.slotNotApplicable')
    : translate('buildTemplates.countTop', { count });
}

function getNoteText({ textKey, text = '' }: NoteStep): string {
  // A text key takes precedence over the note's own text. If no text is found for it, the key
  // itself is shown, and a note with neither is empty.
  return textKey === undefined ? text : (findText(textKey) ?? textKey);
}
