/*
 * Wires the market controls to the shared switch and the command runner, and gives back one
 * function that redraws them all. Each control sets up its listeners once and returns its own draw
 * function, which reads the present state every time and keeps almost none itself. Presses start
 * an action, and onChange runs after it has completed.
 */
import { translate } from '../../i18n/translate.ts';
import { findCodeText } from '../../parts/codeText.ts';
import { setAttribute, setClassName, setDisabled, setText } from '../../parts/draw.ts';
import { buttonById, byId, selectById } from '../../parts/elements.ts';
import { NOTHING } from '../../parts/format.ts';
import { letGo } from '../../parts/letGo.ts';
import type { ModeField } from '../../parts/marketSwitch.ts';
import { switchWord } from '../../parts/moduleSwitch.ts';
import { onPress } from '../../parts/press.ts';
import type { Page } from '../../shell/page.ts';
import { describeRunNowOutcome, type RunNowLine } from './status/stateLines.ts';

type Draw = (isBarred: boolean) => void;

/** The switch, the two modes and Run now. They are this device's own, so no workspace locks them. */
export function createControls(page: Page, onChange: () => Promise<void>): () => void {
  const { marketSwitch, status } = page;
  const controls = [
    createToggle(page, onChange),
    createModeSelect(page, 'mode', { id: 'market', texts: 'market.mode' }, onChange),
    createModeSelect(page, 'offersMode', { id: 'marketOffers', texts: 'market.offers.mode' }, onChange),
    createRunNow(page, onChange),
  ];
  return () => {
    // Without a known switch state there is nothing to change, and an active inspection bars the
    // controls too. A status that hasn't arrived doesn't bar them by itself.
    const isBarred = marketSwitch.current() === null || status.current()?.inspection.active === true;
    for (const draw of controls) draw(isBarred);
  };
}

function createToggle({ marketSwitch }: Page, onChange: () => Promise<void>): Draw {
  const button = buttonById('marketEnabledToggle');
  const word = byId('marketEnabledToggleState');
  onPress(button, () => letGo(marketSwitch.toggleEnabled().then(onChange)));

  return (isBarred) => {
    const current = marketSwitch.current();
    setText(word, current ? switchWord(current.enabled) : NOTHING);
    // An unknown state reads as unchecked here, while the word shows NOTHING and the class marks
    // the button as unavailable.
    setAttribute(button, 'aria-checked', String(current?.enabled === true));
    setAttribute(button, 'aria-busy', marketSwitch.isPending() ? 'true' : null);
    button.classList.toggle('is-unavailable', current === null);
    setDisabled(button, isBarred || marketSwitch.isBusy());
  };
}

function createModeSelect(
  { marketSwitch }: Page,
  field: ModeField,
  { id, texts }: { id: string; texts: string },
  onChange: () => Promise<void>,
): Draw {
  // The id is a prefix: 'marketOffers' leads to marketOffersModeSelect, marketOffersModeHint and
  // marketOffersControlError.
  const select = selectById(`${id}ModeSelect`);
  const hint = byId(`${id}ModeHint`);
  const error = byId(`${id}ControlError`);
  select.addEventListener('change', () => letGo(marketSwitch.changeMode(field, select.value).then(onChange)));

  return (isBarred) => {
    const mode = marketSwitch.current()?.[field];
    const refusal = marketSwitch.refusal(field);
    // While a choice is being confirmed, the select keeps what the owner picked; a redraw would
    // otherwise put the old mode back. Once that is over, the mode in force shows again.
    if (mode && !marketSwitch.isConfirming() && select.value !== mode) select.value = mode;
    setDisabled(select, isBarred || marketSwitch.isBusy());
    // For the mode 'live' of the first select this looks up 'hint-live' under 'market.mode.'; with
    // no mode or no text the hint is emptied.
    setText(hint, (mode && findCodeText(`${texts}.`, `hint-${mode}`)) ?? '');
    hint.classList.toggle('market-live-hint', mode === 'live');
    setText(error, refusal ? translate(refusal) : '');
  };
}

function createRunNow({ runner, status }: Page, onRun: () => Promise<void>): Draw {
  const button = buttonById('marketRunNow');
  const result = byId('marketRunNowResult');
  // Holds a function instead of a finished line, so the outcome is described afresh on every draw.
  let describe: (() => RunNowLine) | null = null;
  button.addEventListener('click', () => letGo(runNow()));

  return (isBarred) => {
    const isRunning = runner.isPending('market.run-now');
    // The result of an earlier run gives way to the pending text while a new one is under way.
    const line = isRunning ? null : describe?.();
    setDisabled(button, isBarred || isRunning);
    setAttribute(button, 'aria-busy', isRunning ? 'true' : null);
    setText(result, isRunning ? translate('common.pending') : (line?.text ?? ''));
    setClassName(result, line ? `tl-${line.tone}` : 'tl-setting-hint');
  };

  async function runNow(): Promise<void> {
    const answering = runner.runCommand('market.run-now');
    // Redrawn before the answer is awaited, so that the pending state can show; the second redraw
    // brings the outcome.
    status.redraw();
    const answer = await answering;
    describe = () => describeRunNowOutcome(answer);
    status.redraw();
    await onRun();
  }
}
