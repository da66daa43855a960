/*
 * Wires up the farm control card and answers a function that draws a status into it. Clicks only
 * send commands; apart from the checkbox, which the browser flips by itself, the card changes when
 * the next status is drawn. The drawing combines that status with the settings loaded so far and
 * with the runner's pending commands, which lock the controls. The worker state, timer and note
 * are worked out by shared functions and only placed here.
 */
import type { StatusSnapshot } from '../../../src/control/status/statusSnapshot.ts';
import { translate } from '../../i18n/translate.ts';
import { setAttribute, setClassName, setDisabled, setText, showText } from '../../parts/draw.ts';
import { buttonById, byId, inputById } from '../../parts/elements.ts';
import { describeFarmWorkerState } from '../../parts/farmRun.ts';
import { createFarmRunNow } from '../../parts/farmRunNow.ts';
import { formatTimeOfDay, NOTHING } from '../../parts/format.ts';
import { letGo } from '../../parts/letGo.ts';
import { createModuleSwitch, drawSwitchWord } from '../../parts/moduleSwitch.ts';
import type { Page } from '../../shell/page.ts';
import { describeFarmPageNote, describeFarmTimer, type FarmTimer, isFarmSending } from './model.ts';

/**
 * The type demands a class for each kind of timer, so a new kind does not compile until it has
 * one.
 */
const TIMER_CLASSES: Readonly<Record<FarmTimer['kind'], string>> = {
  countdown: 'tl-timer tl-timer--lg',
  words: 'tl-timer tl-timer--words tl-timer--idle',
  idle: 'tl-timer tl-timer--lg tl-timer--idle',
};

/** What the owner switches and presses; everything here acts at once. */
export function startFarmControlCard(page: Page): (status: StatusSnapshot | null) => void {
  // The settings are read from loaded inside the drawing function, not here, so that settings
  // arriving later are seen.
  const { runner, runCommand, loaded } = page;
  const workerState = byId('farmPageWorkerState');
  const countdown = byId('farmPageCountdown');
  const note = byId('farmPageNote');
  const sendAll = inputById('farmSendAllToggle');
  const sendAllWord = byId('farmSendAllState');
  const lastManualRun = byId('farmPageLastManualRun');
  const drawRunNow = createFarmRunNow(page, 'farmPageRunNow');
  const drawSwitch = createModuleSwitch(page, { id: 'farmPageToggle', name: 'common.farm', command: 'farm.toggle' });
  const strategies = [
    { name: 'roi', button: buttonById('farmStrategyRoi') },
    { name: 'bounty', button: buttonById('farmStrategyBounty') },
    { name: 'hybrid', button: buttonById('farmStrategyHybrid') },
  ] as const;

  // The command carries no value: it asks for a toggle, not for the position of the checkbox.
  sendAll.addEventListener('change', () => letGo(runCommand('sendAll.toggle')));
  for (const { name, button } of strategies) {
    button.addEventListener('click', () => letGo(runCommand(`farm.strategy.${name}`)));
  }

  return (status) => {
    // The markup shows that nothing is known yet.
    if (!status) return;
    const { farm, bot } = status;
    const { enabled, manualCycle } = farm;
    // True while any command is pending. The strategies and the checkbox are locked together, so
    // that a second choice cannot overtake the first.
    const isBusy = runner.isPending();
    drawSwitch(enabled);
    drawRunNow(farm);
    for (const { name, button } of strategies) {
      // Shows the strategy from the status as pressed, not the one just clicked, so a refused
      // command leaves the old one marked.
      setAttribute(button, 'aria-pressed', String(farm.strategy === name));
      setDisabled(button, isBusy);
    }
    setDisabled(sendAll, isBusy);
    // Asks for its own command only: another pending one locks the checkbox but does not keep its
    // state from being drawn.
    if (!runner.isPending('sendAll.toggle')) drawSendAll(farm.sendAllEnabled);

    const worker = describeFarmWorkerState({ enabled, inFlight: isFarmSending(status), botState: bot.state });
    setText(workerState, translate(worker.key));
    setClassName(workerState, `tl-status tl-status--${worker.tone}`);
    // The time is taken at each draw, so the countdown moves on only as often as this function is
    // called.
    const timer = describeFarmTimer(status, loaded.longBreakSettings, Date.now());
    setText(countdown, timer.text);
    setClassName(countdown, TIMER_CLASSES[timer.kind]);
    const { farmSettings } = loaded;
    // While a manual cycle runs the note is left out, whatever the worker's state would call for.
    showText(note, manualCycle.inFlight ? null : describeFarmPageNote({ ...farm, botState: bot.state }, farmSettings));
    // Null means that no manual run is known, and the placeholder is shown instead of a time.
    setText(lastManualRun, manualCycle.lastRunAt === null ? NOTHING : formatTimeOfDay(manualCycle.lastRunAt));
  };

  /** Only between commands: while its own one runs, the latch stays where the owner put it. */
  function drawSendAll(isOn: boolean): void {
    // Setting checked from code fires no change event, so drawing the state does not send the
    // command again.
    sendAll.checked = isOn;
    drawSwitchWord(sendAllWord, isOn);
  }
}
