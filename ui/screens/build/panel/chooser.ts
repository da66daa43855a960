/*
 * Runs the dialog that offers buildings for an empty slot and hands the choice to addToDraft.
 * Opening it requests the slot's entries, which are drawn as sections of buttons; a click on one
 * sets the selection, and the two build buttons turn that into a request for a chosen level or for
 * the maximum. The current opening is the shared state, holding slot, village and selection, and a
 * late answer is checked against it. The caller has to run follow after a change of village so
 * that the dialog closes.
 */
import type { ProposalError } from '../../../../src/control/build/proposalAnswers.ts';
import type { DirectDraftItem } from '../../../../src/modules/economy/direct/directBuildRequest.ts';
import type { EmptySlotChooserEntry } from '../../../../src/modules/economy/direct/slotPanelTypes.ts';
import { translate } from '../../../i18n/translate.ts';
import { errorOf, getDirectBuildErrorTooltip, getDirectReadableErrorText } from '../../../parts/build/errors.ts';
import { resolveBuildingLabel } from '../../../parts/build/labels.ts';
import { getBuildReasonTooltip, getDirectReasonText } from '../../../parts/build/reasons.ts';
import { setAttribute, setDisabled, setText, setTitle, showText } from '../../../parts/draw.ts';
import { buttonById, byId, make, makeButton } from '../../../parts/elements.ts';
import { letGo } from '../../../parts/letGo.ts';
import { createDialog } from '../dialog.ts';
import type { BuildFrame } from '../frame.ts';
import { createLevelSelect, levelsAbove } from '../levels.ts';
import { type ChooserSectionDescriptor, getDirectChooserColumnDescriptors } from './chooserModel.ts';

/** An answer is shown only while the opening that asked for it is the last. */
type Opening = { slotId: number; villageId: string; selection: EmptySlotChooserEntry | null };

/** The buildings for an empty slot; the chosen one becomes a row of the draft. */
export function startChooser(frame: BuildFrame, addToDraft: (request: DirectDraftItem) => void) {
  const dialog = createDialog('buildDirectChooser', 'buildDirectChooserCancelButton', frame.redraw);
  const list = byId('buildDirectChooserList');
  const errorLine = byId('buildDirectChooserError');
  const build = buttonById('buildDirectChooserBuildButton');
  const buildMax = buttonById('buildDirectChooserBuildMaxButton');
  const levelSelect = createLevelSelect('buildDirectChooserTargetSelect');
  // Closing the dialog by itself does not clear this, which is why slotId also asks whether the
  // dialog is open.
  let opening: Opening | null = null;

  // chosen() gives null for an empty level list, which the handler would take as the maximum;
  // drawSelection disables both buttons in that case.
  build.addEventListener('click', () => handleBuildDirectChooserBuild(levelSelect.chosen()));
  buildMax.addEventListener('click', () => handleBuildDirectChooserBuild(null));

  return {
    open(slotId: number) {
      const villageId = frame.villageId();
      if (villageId !== null) letGo(openBuildDirectChooser({ slotId, villageId, selection: null }));
    },
    slotId: () => (dialog.isOpen() ? (opening?.slotId ?? null) : null),
    follow() {
      if (!opening || opening.villageId === frame.villageId()) return;
      // Clearing the opening also makes an answer still under way fail its check, so it cannot
      // draw into the closed dialog.
      opening = null;
      dialog.close();
    },
  };

  async function openBuildDirectChooser(mine: Opening): Promise<void> {
    opening = mine;
    setText(byId('buildDirectChooserTitle'), translate('build.slotGrid.slotLabel', { id: mine.slotId }));
    drawError(null);
    // An empty list removes the buttons of the previous slot and disables building until the
    // answer arrives.
    drawList(mine, []);
    dialog.open();
    const answer = await frame.page.commands
      .getDirectBuildEmptySlotChooser(mine.villageId, mine.slotId)
      .catch(() => null);
    // Compared by identity: opening the same slot twice makes two objects, so the answer to the
    // first request is dropped even though slot and village match.
    if (opening !== mine) return;
    // A rejected request arrives as null and takes the same path as a refusal, with chooser-failed
    // as the code to fall back on.
    if (answer?.ok) drawList(mine, answer.entries);
    else drawError(errorOf(answer?.error, 'chooser-failed'));
  }

  /** Without a level, to the maximum. */
  function handleBuildDirectChooserBuild(targetLevel: number | null): void {
    if (!opening?.selection) return;
    // The request names a slot but no village, so after a change of village it would be added for
    // the wrong one. The dialog stays open and says so.
    if (opening.villageId !== frame.villageId()) {
      setText(errorLine, translate('buildDirect.chooser.villageChanged'));
      return;
    }
    const subject = { slotId: opening.slotId, buildingKey: opening.selection.buildingKey };
    dialog.close();
    addToDraft(
      targetLevel === null
        ? { kind: 'building-construct-max', ...subject }
        : { kind: 'building-construct', ...subject, targetLevel },
    );
  }

  // Null clears both the text and the tooltip. An error without a readable text is shown by its
  // code.
  function drawError(error: ProposalError | null): void {
    const options = { reconciledState: frame.reconciledState(), scope: 'emptySlot' } as const;
    const readable = error && getDirectReadableErrorText(error.code, error.details, options);
    setText(errorLine, error ? (readable ?? translate('buildDirect.reason', { code: error.code })) : '');
    setTitle(errorLine, error ? getDirectBuildErrorTooltip(error.code, error.details) : '');
  }

  function drawList(mine: Opening, entries: readonly EmptySlotChooserEntry[]): void {
    // One entry with this reason is enough to show the hint, and it appears once for the whole
    // list.
    const isCapitalUnknown = entries.some(({ reason }) => reason?.code === 'capital-unknown');
    showText(
      byId('buildDirectChooserCapitalHint'),
      isCapitalUnknown ? translate('buildReason.capitalUnknownHint') : null,
    );
    const columns = getDirectChooserColumnDescriptors(entries).map(({ title, sections }) =>
      make('section', '', make('h3', '', translate(title)), ...sections.map((section) => makeSection(mine, section))),
    );
    list.replaceChildren(...columns);
    // Has to follow the replacement, because it looks up the new buttons in the list to mark the
    // chosen one.
    drawSelection(mine);
  }

  function makeSection(mine: Opening, { tone, heading, entries }: ChooserSectionDescriptor): HTMLElement {
    const head = heading ? [make('h4', 'tl-label', translate(heading))] : [];
    return make('div', `tl-chooser-section is-${tone}`, ...head, ...entries.map((entry) => makeEntry(mine, entry)));
  }

  function makeEntry(mine: Opening, entry: EmptySlotChooserEntry): HTMLElement {
    const { buildingKey, selectable, reason } = entry;
    const button = makeButton('', resolveBuildingLabel(buildingKey));
    button.disabled = !selectable;
    // drawSelection compares this key with the selection to find the pressed button.
    button.dataset.buildingKey = buildingKey;
    button.addEventListener('click', () => {
      // The build handler reads the same object through opening, so the choice belongs to the
      // opening its button was drawn for and is gone with the next one.
      mine.selection = entry;
      drawSelection(mine);
    });
    if (!reason) return make('div', '', button);
    const note = make(
      'p',
      'tl-note',
      getDirectReasonText(reason.code, reason.details, { reconciledState: frame.reconciledState() }),
    );
    note.title = getBuildReasonTooltip(reason.code, reason.details);
    return make('div', '', button, note);
  }

  function drawSelection({ slotId: slot, selection }: Opening): void {
    // An empty slot counts as level 0, so a maximum of 3 offers 1, 2 and 3, with 1 chosen at
    // first. No selection or an unknown maximum offers none, which disables both build buttons.
    const levels = levelsAbove(0, selection?.maxLevel ?? null);
    const readout = selection
      ? translate('buildDirect.chooser.selected', {
          name: resolveBuildingLabel(selection.buildingKey),
          slot,
          max: selection.maxLevel || '-',
        })
      : translate('buildDirect.chooser.selectPrompt');
    setText(byId('buildDirectChooserSelection'), readout);
    levelSelect.fill(levels);
    for (const button of [build, buildMax]) setDisabled(button, levels.length === 0);
    // Only enabled buttons carry a pressed state, since the others cannot be chosen. Every one is
    // set anew, so the earlier choice is released.
    for (const button of list.querySelectorAll<HTMLElement>('button:enabled')) {
      setAttribute(button, 'aria-pressed', String(button.dataset.buildingKey === selection?.buildingKey));
    }
  }
}
