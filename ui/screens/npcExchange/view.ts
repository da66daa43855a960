/*
 * Draws the NPC exchange page anew from each status snapshot and starts the settings form beside
 * it. A card looks up its elements once and returns a function that fills them, taking its wording
 * from model.ts and the shared parts. Settings take a separate path: they are loaded at the start
 * and refreshed on entering, independent of render.
 */
import type { StatusSnapshot } from '../../../src/control/status/statusSnapshot.ts';
import { translate } from '../../i18n/translate.ts';
import { setClassName, setHidden, setText, setTitle, setWidth, showText } from '../../parts/draw.ts';
import { byId } from '../../parts/elements.ts';
import { formatLiveAmount, formatMinutesCountdown, NOTHING } from '../../parts/format.ts';
import { letGo } from '../../parts/letGo.ts';
import { createNpcControls } from '../../parts/npcControl.ts';
import { describeNpcRun } from '../../parts/npcOutcomes.ts';
import type { Page, StartScreen } from '../../shell/page.ts';
import {
  describeNpcLastResult,
  describeNpcScheduleLine,
  getNpcBudgetDescriptor,
  getNpcCapitalGranaryDescriptor,
  getNpcControlNoteKey,
  getNpcExchangeContextDescriptor,
  getNpcGoldBalanceDescriptor,
  getNpcNextCheckAt,
  type Reading,
} from './model.ts';
import { startNpcSettingsForm } from './settingsForm.ts';

/**
 * Runs again with every snapshot, so it has to set a state both ways: what one snapshot switched
 * on, the next must be able to switch off.
 */
type DrawCard = (status: StatusSnapshot) => void;

export const startNpcExchange: StartScreen = (page) => {
  // The elements are looked up here, so the page's markup must already be in place.
  const cards = [createVillageLine(page), createControlCard(page), createBudgetCard()];
  const settings = startNpcSettingsForm(page);
  // Not awaited: the screen is returned at once, and the fields fill when the settings arrive.
  letGo(settings.load());

  return {
    render(status) {
      // The markup shows that nothing is known yet.
      if (status) for (const draw of cards) draw(status);
    },
    enter: () => letGo(settings.refresh()),
  };
};

function createVillageLine({ village }: Page): DrawCard {
  const dot = byId('npcExchangeVillageDot');
  const name = byId('npcExchangeVillageName');
  const badge = byId('npcExchangeVillageCapital');
  const coordinates = byId('npcExchangeVillageCoords');
  const note = byId('npcExchangeVillageNote');

  return (status) => {
    // The selected village is asked for at each drawing, so another selection shows with the next
    // render.
    const context = getNpcExchangeContextDescriptor(status, village.id());
    dot.classList.toggle('tl-dot--success', context.resolved);
    setText(name, context.name);
    // Without a known capital the name is only a notice, which must not carry the capital's badge.
    setHidden(badge, !context.resolved);
    setText(coordinates, context.coordinates);
    setText(note, context.note);
  };
}

function createControlCard(page: Page): DrawCard {
  const { drawSwitch, drawRunNow } = createNpcControls(page, { toggle: 'npcPageAutoToggle', runNow: 'npcPageRunNow' });
  const mode = byId('npcPageMode');
  const countdown = byId('npcPageAutoCountdown');
  const schedule = byId('npcPageScheduleReason');
  const minimumCrop = byId('npcPageAutoMeta');
  const granary = byId('npcPageCapitalGranary');
  const lastResult = byId('npcPageLastResult');
  const lastManualRun = byId('npcPageLastManualRun');
  const note = byId('npcPageNote');

  return (status) => {
    const { automatic, manual } = status.npcExchange;
    // One value steers the countdown, its idle look and the schedule line, so they agree. With the
    // bot stopped it is null even if the snapshot still holds a planned time.
    const nextCheckAt = getNpcNextCheckAt(status);
    drawSwitch(automatic.autoEnabled);
    drawRunNow(status);
    setText(mode, manual.mode);
    // Any mode other than 'live' gets the amber look.
    setClassName(mode, `mode-badge mode-${manual.mode === 'live' ? 'live' : 'amber'}`);
    setText(countdown, formatMinutesCountdown(nextCheckAt));
    countdown.classList.toggle('tl-timer--idle', nextCheckAt === null);
    showText(schedule, nextCheckAt === null ? null : describeNpcScheduleLine(automatic));
    setText(minimumCrop, formatLiveAmount(automatic.minimumCropToExchange));
    drawReading(granary, getNpcCapitalGranaryDescriptor(status));
    setText(lastResult, describeNpcLastResult(automatic));
    // The empty text clears the tooltip of an earlier result when the current one has no reason.
    setTitle(lastResult, automatic.lastResult?.reason ?? '');
    setText(lastManualRun, manual.lastResult ? describeNpcRun(manual.lastResult) : NOTHING);
    setTitle(lastManualRun, manual.lastResult?.reason ?? '');
    const noteKey = getNpcControlNoteKey(status);
    showText(note, noteKey && translate(noteKey));
  };
}

function createBudgetCard(): DrawCard {
  const balance = byId('npcPageGoldBalance');
  const used = byId('npcPageBudgetUsed');
  const track = byId('npcPageBudgetTrack');
  const bar = byId('npcPageBudgetBar');
  const limitLine = byId('npcPageBudget');

  return (status) => {
    const { usedText, percent, tone, objection } = getNpcBudgetDescriptor(status.npcExchange.automatic);
    drawReading(balance, getNpcGoldBalanceDescriptor(status));
    setText(used, usedText);
    // An unknown percentage is not shown as an empty bar: the whole track is hidden, and the width
    // of 0 behind it isn't seen.
    setHidden(track, percent === null);
    // Rounded for the width alone. At 79.6 the bar is 80 wide but still has the accent tone, which
    // was chosen from the exact figure.
    setWidth(bar, Math.round(percent ?? 0));
    setClassName(bar, `tl-bar-fill is-${tone}`);
    showText(limitLine, objection);
  };
}

/**
 * The two marks are independent: an old reading stays available and is marked stale, while an
 * unread one shows its placeholder text.
 */
function drawReading(element: HTMLElement, { available, text, stale, title }: Reading): void {
  setText(element, text);
  setTitle(element, title);
  element.classList.toggle('is-unavailable', !available);
  element.classList.toggle('is-stale', stale);
}
