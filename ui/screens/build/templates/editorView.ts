/*
 * Connects the template editor to the elements of its overlay. Presses and inputs call the editor,
 * which changes its state and calls draw; draw then writes the whole state back into the page, so
 * handlers never update elements themselves. The library list and the selected template each have
 * a start function that looks up elements, attaches listeners once and returns the function that
 * draws that part. What is remembered between two draws is which template and step place were
 * shown, for scrolling.
 */
import type { BuildTemplate } from '../../../../src/modules/economy/templates/buildTemplate.ts';
import type { TextKey } from '../../../i18n/dictionaries.ts';
import { translate, translateLine } from '../../../i18n/translate.ts';
import { createChoices } from '../../../parts/choices.ts';
import { setAttribute, setDisabled, setHidden, setText, showText } from '../../../parts/draw.ts';
import { buttonById, byId, inputById, makeButton, selectById } from '../../../parts/elements.ts';
import { letGo } from '../../../parts/letGo.ts';
import { closeWithEscape, createOverlay } from '../../../parts/overlay.ts';
import { onPress } from '../../../parts/press.ts';
import { createRows } from '../../../parts/rows.ts';
import type { BuildFrame } from '../frame.ts';
import { isTemplateFinishWithGold, resolveReorderDisabledState, TEMPLATE_TRIBE_APPLICABILITY } from './draft.ts';
import { createTemplateEditor, type TemplateEditor, type TemplateEditorDeps } from './editor.ts';
import {
  type EditorState,
  getEditorButtonState,
  isBuildTemplateEditorDraftDirty,
  type Message,
  type Selection,
} from './editorState.ts';
import { createStepRow, type StepItem } from './stepRow.ts';

type ListItem = { template: BuildTemplate; isSelected: boolean };

/**
 * Made here from a null library and not kept in the state, so it disappears by itself once a load
 * succeeds.
 */
const LOAD_FAILED: Message = { key: 'buildTemplates.loadFailedBody', isError: true };
/**
 * The first of each pair is the button's name in the page, the second the operation sent to the
 * editor.
 */
const REORDER_BUTTONS = [
  ['Up', 'up'],
  ['Down', 'down'],
  ['Top', 'top'],
  ['Bottom', 'bottom'],
] as const;

/**
 * 'Save' becomes 'buildTemplateEditorSave'. The element ids in the page have to follow this
 * pattern.
 */
const idOf = (name: string) => `buildTemplateEditor${name}`;

/** The overlay with the library and the selected template. A press beside it doesn't close it: that slips too easily. */
export function startTemplateEditor(
  { page, openSlotMap }: BuildFrame,
  review: Pick<TemplateEditorDeps, 'onClosed' | 'handOver'>,
): TemplateEditor {
  // The draw function uses the three constants set below, so the editor must not draw before they
  // exist; creating it doesn't, and opening comes later.
  const editor = createTemplateEditor({ ...review, commands: page.commands, confirm: page.confirm, draw });
  const overlay = byId(idOf('Overlay'));
  const setShown = createOverlay(overlay, buttonById(idOf('Close')));
  const drawLibrary = startLibrary(editor);
  const drawTemplate = startTemplate(editor);
  const presses: Record<string, () => unknown> = {
    Close: editor.close,
    CloseFooter: editor.close,
    Create: editor.create,
    Duplicate: editor.duplicate,
    Delete: editor.remove,
    Export: editor.exportTemplate,
    Import: editor.importTemplate,
    RestoreDefault: editor.restoreDefault,
    Save: editor.save,
    SlotMap: openSlotMap,
    QueueTemplate: editor.queueTemplate,
  };
  /** Each half of a double click counts. */
  const quickPresses: Record<string, () => unknown> = {
    AddBuilding: editor.addBuilding,
    AddResources: editor.addResources,
    ...Object.fromEntries(REORDER_BUTTONS.map(([name, operation]) => [name, () => editor.reorder(operation)])),
  };
  // Some presses return a promise and others nothing, so the result is wrapped before it is let
  // go.
  for (const [name, press] of Object.entries(presses)) {
    onPress(buttonById(idOf(name)), () => letGo(Promise.resolve(press())));
  }
  // Plain click listeners, because two fast presses are meant as two steps or two moves.
  for (const [name, press] of Object.entries(quickPresses)) {
    buttonById(idOf(name)).addEventListener('click', () => letGo(Promise.resolve(press())));
  }
  // Escape takes the same way as the Close button, including the question about unsaved changes.
  closeWithEscape(overlay, () => letGo(editor.close()));
  return editor;

  function draw(state: EditorState): void {
    setShown(state.isOpen);
    // Drawn even when closed: closing clears the selection, and this draw makes the scrolling
    // forget the template, so it begins at the top when it is opened again.
    drawTemplate(state);
    if (!state.isOpen) return;
    drawLibrary(state);
    drawMessage('SaveError', 'SaveSuccess', state.saveMessage);
    // The keys of the button state are the names of the buttons, so a new key there needs an
    // element with the matching id.
    for (const [name, isDisabled] of Object.entries(getEditorButtonState(state))) {
      setDisabled(buttonById(idOf(name)), isDisabled);
    }
  }
}

function startLibrary(editor: TemplateEditor): (state: EditorState) => void {
  const drawList = createRows<ListItem>(byId(idOf('List')), {
    // The id is the row's key, so the click handler can hold on to it; name and selection may
    // change and are set at each draw.
    keyOf: ({ template }) => template.id,
    createRow({ template: { id } }) {
      const element = makeButton('');
      element.addEventListener('click', () => letGo(editor.select(id)));
      return {
        element,
        draw({ template, isSelected }) {
          setText(element, template.name);
          setAttribute(element, 'aria-current', isSelected ? 'true' : null);
        },
      };
    },
  });

  return ({ library, selection, libraryMessage }) => {
    drawList((library ?? []).map((template) => ({ template, isSelected: template.id === selection?.persisted.id })));
    // Shown for a library that was read and has no templates. With null the length is undefined,
    // which isn't 0, so the hint stays hidden and the load failure speaks instead.
    setHidden(byId(idOf('Empty')), library?.length !== 0);
    drawMessage('LibraryError', 'LibraryStatus', library ? libraryMessage : LOAD_FAILED);
    showText(byId(idOf('RightEmpty')), selection ? null : translate(whyNothingIsShown(library)));
  };
}

function startTemplate(editor: TemplateEditor): (state: EditorState) => void {
  const name = inputById(idOf('Name'));
  const tribe = selectById(idOf('Tribe'));
  const gold = inputById(idOf('FinishWithGold'));
  const body = byId(idOf('StepsBody'));
  const drawTribes = createChoices(tribe);
  const drawSteps = createRows<StepItem>(body, {
    // The type is part of the key, so steps of different types don't share a row even if their ids
    // are equal.
    keyOf: ({ step }) => `${step.type} ${step.id}`,
    createRow: (item) => createStepRow(item, editor),
  });
  // What the last draw showed; the place is -1 when no step is selected.
  let shown: { templateId: string | null; place: number } = { templateId: null, place: -1 };

  name.addEventListener('input', () => editor.updateDraft(() => ({ name: name.value })));
  gold.addEventListener('change', () => editor.updateDraft(() => ({ finishWithGold: gold.checked })));
  // The index is looked up in the same list that fills the choices, so both must keep one order.
  // With nothing chosen it is -1, which falls back to 'any'.
  tribe.addEventListener('change', () =>
    editor.updateDraft(() => ({ tribeApplicability: TEMPLATE_TRIBE_APPLICABILITY[tribe.selectedIndex] ?? 'any' })),
  );

  return (state) => {
    const { selection, catalog } = state;
    const steps = selection?.draft.steps ?? [];
    const place = steps.findIndex(({ id }) => id === selection?.stepId);
    setHidden(byId(idOf('RightContent')), !selection);
    setHidden(byId(idOf('DirtyIndicator')), !isBuildTemplateEditorDraftDirty(state));
    setHidden(byId(idOf('StepsEmpty')), steps.length > 0);
    drawSteps(steps.map((step, index) => ({ step, displayNumber: index + 1, isSelected: index === place, catalog })));
    // Without a selection the fields keep their old values, but the content around them is hidden.
    if (selection) drawFields(selection);
    // Comes after the steps were drawn, since it finds the row by its place among the children.
    keepInSight(selection?.draft.id ?? null, place);
  };

  function drawFields({ draft, stepId }: Selection): void {
    // Typing itself leads to a redraw; the field is written only if it differs, so the owner's
    // input isn't touched.
    if (name.value !== draft.name) name.value = draft.name;
    drawTribes(
      TEMPLATE_TRIBE_APPLICABILITY.map((value) => ({ value, label: translate(`buildTemplates.tribe.${value}`) })),
      draft.tribeApplicability,
    );
    gold.checked = isTemplateFinishWithGold(draft);
    const disabled = resolveReorderDisabledState(draft.steps, stepId);
    // At the first of several steps, Up and Top are disabled; at the last, Down and Bottom.
    for (const [button, operation] of REORDER_BUTTONS) setDisabled(buttonById(idOf(button)), disabled[operation]);
  }

  /** Another template begins at its first step; a step that was added or moved is followed. */
  function keepInSight(templateId: string | null, place: number): void {
    // If neither template nor place has changed, nothing scrolls, so typing in a field doesn't
    // pull the list back. A place of -1 finds no child and is ignored.
    if (templateId !== shown.templateId) byId(idOf('Steps')).scrollTop = 0;
    else if (place !== shown.place) body.children[place]?.scrollIntoView({ block: 'nearest' });
    shown = { templateId, place };
  }
}

/**
 * Null means that the library couldn't be read, an empty list that it holds no templates;
 * otherwise the owner just hasn't selected one.
 */
function whyNothingIsShown(library: EditorState['library']): TextKey {
  if (!library) return LOAD_FAILED.key;
  return library.length === 0 ? 'buildTemplates.emptyLibrary' : 'buildTemplates.nothingSelected';
}

/**
 * Both lines are written each time, so an error clears the success shown before it and the other
 * way round; null empties both.
 */
function drawMessage(errorLine: string, successLine: string, message: Message | null): void {
  const text = message ? translateLine(message) : '';
  setText(byId(idOf(errorLine)), message?.isError ? text : '');
  setText(byId(idOf(successLine)), message?.isError ? '' : text);
}
