/*
 * Runs the dialog that offers the actions of one building slot. Opening a tile looks up its card,
 * describes it through the panel model, and then either hands over to the chooser or fills and
 * opens the dialog. A click on an action becomes a draft request or leads to the chooser. What is
 * on show is remembered with its village, and follow uses that to redraw the next-level card or to
 * close the dialog once the village changes.
 */
import type { DirectDraftItem } from '../../../../src/modules/economy/direct/directBuildRequest.ts';
import type { DirectSlotAction, DirectSlotCard } from '../../../../src/modules/economy/direct/slotPanelTypes.ts';
import { translate } from '../../../i18n/translate.ts';
import { getBuildReasonTooltip } from '../../../parts/build/reasons.ts';
import { setHidden, setText, setTitle, showText } from '../../../parts/draw.ts';
import { byId, makeButton } from '../../../parts/elements.ts';
import { createDialog } from '../dialog.ts';
import type { BuildFrame } from '../frame.ts';
import { createLevelSelect } from '../levels.ts';
import { createLines } from '../lines.ts';
import { isDirectVillageCapitalUnknown } from '../slots/readiness.ts';
import { getDurableSlotReservationsForVillage } from '../slots/reservations.ts';
import { findSlotCard, type SlotModel } from '../slots/slotModel.ts';
import { readDirectStock } from '../slots/stock.ts';
import type { SlotTileDescriptor } from '../slots/tileTypes.ts';
import type { NextLevelCost } from './nextLevel.ts';
import { createNextLevelCard } from './nextLevelCard.ts';
import {
  getDirectSlotActionPanelDescriptor,
  NOTHING_OFFERED,
  type SlotPanelDescriptor,
  toUpgradeRequest,
} from './panelModel.ts';

export type SlotPanelDeps = {
  slotModel: SlotModel;
  openChooser(slotId: number): void;
  addToDraft(request: DirectDraftItem): void;
};

/**
 * Must hold a label for every action, as the buttons look theirs up without a fallback.
 */
const DIRECT_PANEL_ACTION_LABEL_KEYS = {
  'upgrade-one-level': 'buildDirect.action.upgradeOne',
  'upgrade-to-level': 'buildDirect.action.upgradeTo',
  'upgrade-to-max': 'buildDirect.action.upgradeMax',
  build: 'buildDirect.action.build',
  'build-max': 'buildDirect.action.buildMax',
} as const;

/** What can be asked of one slot. It is drawn when it opens; only the stock under its next level moves on. */
export function startSlotPanel(frame: BuildFrame, { slotModel, openChooser, addToDraft }: SlotPanelDeps) {
  const { status } = frame.page;
  const dialog = createDialog('buildDirectPanel', 'buildDirectPanelCancelButton', frame.redraw);
  const levelSelect = createLevelSelect('buildDirectPanelLevelSelect');
  const drawNextLevel = createNextLevelCard();
  const drawSubtitle = createLines('buildDirectPanelSubtitle');
  const drawReason = createLines('buildDirectPanelReason');
  // Set by show and not cleared on closing, so readers have to ask the dialog whether it is open
  // as well.
  let shown: { slotId: number; villageId: string | null; nextLevelCost: NextLevelCost | null } | null = null;

  return {
    open: openBuildSlotFromGrid,
    slotId: () => (dialog.isOpen() ? (shown?.slotId ?? null) : null),
    /** It never shows one village's slot over another village. */
    follow() {
      if (!shown || !dialog.isOpen()) return;
      // The panel's texts and buttons belong to the village it was opened for, so it is closed
      // rather than redrawn. Otherwise a click could put a slot number of the old village into the
      // draft of the new one.
      if (shown.villageId !== frame.villageId()) dialog.close();
      else drawNextLevel(shown.nextLevelCost, readDirectStock(status.current(), shown.villageId));
    },
  };

  // An empty slot that can be built on has no use for this panel: the offer to build sends the
  // user straight to the chooser, and the dialog does not open.
  function openBuildSlotFromGrid(tile: SlotTileDescriptor): void {
    const { slotId } = tile;
    const card = findSlotCard(slotModel.current(), slotId);
    const panel = card ? describeCard(card) : describeUnavailable(tile);
    if (panel.actions.includes('build')) openChooser(slotId);
    else show(slotId, panel, card);
  }

  function describeCard(card: DirectSlotCard): SlotPanelDescriptor {
    const villageId = frame.villageId();
    // The reservations are an object keyed by slot id; a slot without one becomes null, which the
    // panel model reads as free.
    const reservation = getDurableSlotReservationsForVillage(frame.build(), villageId)[card.slotId] ?? null;
    const capitalUnknown = isDirectVillageCapitalUnknown(status.current()?.villages ?? [], villageId);
    return getDirectSlotActionPanelDescriptor(card, reservation, {
      reconciledState: frame.reconciledState(),
      capitalUnknown,
    });
  }

  function describeUnavailable({ name, levelText }: SlotTileDescriptor): SlotPanelDescriptor {
    // The model's own error comes first. Without one, a reconciled state means that the village
    // was read but this slot is not in the model; with neither, the text says that there is no
    // snapshot yet.
    const code = slotModel.errorCode() ?? (frame.reconciledState() ? 'direct-slot-not-in-model' : null);
    const reason = code ? translate('buildDirect.reason', { code }) : translate('build.page.slotNoSnapshot');
    return { ...NOTHING_OFFERED, name, subtitleLines: [levelText], reasonLines: [reason] };
  }

  // Fills everything before the dialog opens, so that nothing of the previous slot shows. The
  // next-level card is the exception: follow draws it, and it needs the dialog open and the cost
  // stored here.
  function show(slotId: number, panel: SlotPanelDescriptor, card: DirectSlotCard | null): void {
    shown = { slotId, villageId: frame.villageId(), nextLevelCost: panel.nextLevelCost };
    setText(byId('buildDirectPanelTitle'), translate('build.slotGrid.slotLabel', { id: slotId }));
    setText(byId('buildDirectPanelName'), panel.name);
    drawSubtitle(panel.subtitleLines);
    drawReason(panel.reasonLines);
    // The tooltip is reset to an empty text when there is no reason code, or that of the last slot
    // would linger.
    setTitle(byId('buildDirectPanelReason'), panel.reasonCode ? getBuildReasonTooltip(panel.reasonCode, card) : '');
    showText(byId('buildDirectPanelNoActions'), panel.hint);
    levelSelect.fill(panel.levelOptions);
    // The level list matters to one action only, so its row hides when that action is not offered.
    setHidden(byId('buildDirectPanelLevelRow'), !panel.actions.includes('upgrade-to-level'));
    // The first action in the panel's order becomes the primary button. Replacing all children
    // also drops the old buttons, whose click handlers hold the previous card.
    const buttons = card ? panel.actions.map((action, index) => makeAction(card, action, index === 0)) : [];
    byId('buildDirectPanelActions').replaceChildren(...buttons);
    dialog.open();
  }

  function makeAction(card: DirectSlotCard, action: DirectSlotAction, isPrimary: boolean): HTMLElement {
    const className = `tl-btn tl-btn--block tl-btn--${isPrimary ? 'primary' : 'secondary'}`;
    const button = makeButton(className, translate(DIRECT_PANEL_ACTION_LABEL_KEYS[action]));
    button.dataset.action = action;
    button.addEventListener('click', () => {
      // The level is read at the click, not when the button is made, so it is the one chosen last.
      const request = toUpgradeRequest(card, action, levelSelect.chosen());
      // Without a chosen level the dialog stays open and says so in the reason line, so the user
      // can still pick one.
      if (!request && action === 'upgrade-to-level') return drawReason([translate('buildReason.targetLevelInvalid')]);
      // Closed before handing over, so the chooser does not open on top of it. No request at this
      // point means 'build-max', since 'build' never gets as far as a button here.
      dialog.close();
      if (request) addToDraft(request);
      else openChooser(card.slotId);
    });
    return button;
  }
}
