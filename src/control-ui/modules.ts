/*
 * Builds the list of module rows with their switches and buttons, and keeps them in step with the
 * status. A table describes each module by its command paths and by functions that read the
 * status. Rows are made once, and the returned function redraws them from each new status. Presses
 * go the other way: a command is sent, and its outcome is handed to the caller's settle function.
 */
import { type CommandPath, type Outcome, type Status, sendCommand, sendRun } from './api.ts';
import { countdown, setText } from './words.ts';

type Module = {
  name: string;
  toggle: CommandPath;
  isOn: (status: Status) => boolean;
  note?: (status: Status) => string;
  runNow?: Run;
};

type Run = {
  path: CommandPath;
  /** What the last one ended with instead of its work; null where it did that. */
  findHindrance: (status: Status) => string | null;
};

/**
 * Run buttons pass findHindrance along, since a run can be answered successfully and still not
 * have done its work; switches leave it out.
 */
export type Settle = (outcome: Outcome, findHindrance?: Run['findHindrance']) => void;

const STRATEGIES = ['roi', 'bounty', 'hybrid'] as const;

const MODULES: readonly Module[] = [
  {
    name: 'Farm',
    toggle: '/api/commands/farm/toggle',
    runNow: {
      path: '/api/commands/farm/run-now',
      findHindrance({ farm: { manualCycle } }) {
        // Before the first result this falls back to an empty object, so the answer is 'no
        // action'.
        const { action, reason } = manualCycle.lastResult ?? {};
        // A dry run counts as done, like a real one.
        return action === 'farm_sent' || action === 'farm_dry_run' ? null : (reason ?? 'no action');
      },
    },
    isOn: ({ farm }) => farm.enabled,
    // The reason for a pause takes the place of the time until the next run.
    note: ({ farm: { countdown: next, pause } }) => pause?.reason.replace('-', ' ') ?? timeOf(next.nextRunAt),
  },
  { name: 'Send all lists', toggle: '/api/commands/send-all/toggle', isOn: ({ farm }) => farm.sendAllEnabled },
  { name: 'Build', toggle: '/api/commands/build/toggle', isOn: ({ build }) => build.enabled },
  { name: 'Military', toggle: '/api/commands/military/toggle', isOn: ({ military }) => military.enabled },
  { name: 'Auto-dodge', toggle: '/api/commands/auto-dodge/toggle', isOn: ({ autoDodge }) => autoDodge.enabled },
  {
    name: 'NPC exchange',
    toggle: '/api/commands/npc-exchange/auto/toggle',
    runNow: {
      path: '/api/commands/npc-exchange/run-now',
      findHindrance({ npcExchange: { manual } }) {
        // Without a redemption, the step of the last result is given as the hindrance.
        return manual.lastResult?.redeemed ? null : (manual.lastResult?.step ?? 'no action');
      },
    },
    isOn: ({ npcExchange }) => npcExchange.automatic.autoEnabled,
  },
];

/** Makes the rows once; answers what brings them up to date. */
export function createModuleRows(list: Element | null, settle: Settle): (status: Status) => void {
  const draws = MODULES.map((module) => createRow(list, module, settle));
  const strategy = createStrategyRow(list, settle);
  return (status) => {
    for (const draw of draws) draw(status);
    // Setting the value from code fires no change event, so a redraw sends no command.
    strategy.value = status.farm.strategy;
  };
}

export function createSwitch(name: string, press: (isOn: boolean) => Promise<void>) {
  // Passes on the state shown at the moment of the press, read from the element itself.
  const element = createButton('', () => press(element.ariaChecked === 'true'));
  element.role = 'switch';
  element.ariaChecked = 'false';
  element.ariaLabel = name;
  return {
    element,
    draw(isOn: boolean) {
      const checked = String(isOn);
      // Written only when it differs, so a redraw of the same state leaves the attribute alone.
      if (element.ariaChecked !== checked) element.ariaChecked = checked;
      setText(element, isOn ? 'On' : 'Off');
    },
  };
}

/**
 * Without a list the row is still made and returned, but attached to nothing.
 */
export function createNamedRow(list: Element | null, name: string, ...parts: Element[]): HTMLLIElement {
  const row = document.createElement('li');
  const title = document.createElement('span');
  title.textContent = name;
  row.append(title, ...parts);
  list?.append(row);
  return row;
}

function createRow(list: Element | null, { name, toggle, isOn, note, runNow }: Module, settle: Settle) {
  const hint = document.createElement('span');
  hint.className = 'quiet';
  // The press does not turn the switch over by itself; it shows the new state once a status that
  // has it is drawn.
  const power = createSwitch(name, async () => settle(await sendCommand(toggle)));
  const run = async ({ path, findHindrance }: Run) => settle(await sendRun(path), findHindrance);
  // An array, so that a module without a run adds no element when it is spread into the row.
  const now = runNow ? [createButton('Run now', () => run(runNow))] : [];
  createNamedRow(list, name, hint, ...now, power.element);
  return (status: Status) => {
    power.draw(isOn(status));
    setText(hint, note?.(status) ?? '');
  };
}

function createStrategyRow(list: Element | null, settle: Settle): HTMLSelectElement {
  const select = document.createElement('select');
  select.ariaLabel = 'Farming strategy';
  select.append(...STRATEGIES.map((name) => new Option(name)));
  select.addEventListener('change', async () => {
    // Narrows the free text of the select to one of the known names, which the typed command path
    // needs.
    const chosen = STRATEGIES.find((name) => name === select.value);
    if (chosen) settle(await sendCommand(`/api/commands/farm/strategy/${chosen}`));
  });
  createNamedRow(list, 'Farming strategy', select);
  return select;
}

/** Can't be pressed again before its command has been answered. */
function createButton(text: string, press: () => Promise<void>): HTMLButtonElement {
  const button = document.createElement('button');
  button.type = 'button';
  button.textContent = text;
  button.addEventListener('click', async () => {
    button.disabled = true;
    // Must not reject, or the button would stay disabled. The commands of api.ts keep to this by
    // turning a failed request into an outcome with the reason 'unreachable'.
    await press();
    button.disabled = false;
  });
  return button;
}

function timeOf(at: number | null): string {
  // No planned run leaves the note empty.
  return at === null ? '' : countdown(at);
}
