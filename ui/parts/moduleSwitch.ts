import type { ControlCommandName } from '../../src/control/controlCommands.ts';
import type { TextKey } from '../i18n/dictionaries.ts';
import { translate } from '../i18n/translate.ts';
import type { Page } from '../shell/page.ts';
import { setAttribute, setDisabled, setText, setTitle } from './draw.ts';
import { buttonById, byId } from './elements.ts';
import { NOT_AVAILABLE } from './format.ts';
import { letGo } from './letGo.ts';
import { onPress } from './press.ts';

type SwitchOptions = {
  /** The button's id; its word has the same id with "State" behind it. */
  id: string;
  name: TextKey;
};

export type ModuleSwitchOptions = SwitchOptions & {
  command: ControlCommandName;
  /** In place of running the command at once. */
  press?: () => Promise<void>;
  isLocked?: () => boolean;
};

/** The latch of a module that a command switches. */
export function createModuleSwitch(
  page: Page,
  { command, press = () => page.runCommand(command), ...options }: ModuleSwitchOptions,
): DrawSwitch {
  return createSwitch(page, { ...options, press, isPending: () => page.runner.isPending(command) });
}

/** Draws whether the module is on; null where nobody knows. */
export type DrawSwitch = (isOn: boolean | null) => void;

/** The latch of a module, whatever switches it. */
export function createSwitch(
  page: Page,
  {
    id,
    name,
    press,
    isPending,
    isLocked = () => false,
  }: SwitchOptions & { press: () => Promise<void>; isPending: () => boolean; isLocked?: () => boolean },
): DrawSwitch {
  const button = buttonById(id);
  const word = byId(`${id}State`);
  onPress(button, () => letGo(press()));

  return (isOn) => {
    const isBusy = isPending();
    const isReadOnly = page.workspace.isControlReadOnly();
    const state = isBusy ? translate('common.pending') : switchWord(isOn);
    setText(word, state);
    setAttribute(button, 'aria-checked', String(isOn === true));
    setAttribute(button, 'aria-label', `${translate(name)}: ${state}`);
    setAttribute(button, 'aria-busy', isBusy ? 'true' : null);
    setAttribute(button, 'aria-readonly', isReadOnly ? 'true' : null);
    button.classList.toggle('is-unavailable', isOn === null);
    setDisabled(button, isOn === null || isReadOnly || isBusy || isLocked() || page.runner.isPending());
    setTitle(button, isReadOnly ? translate('workspace.readOnly.hint') : '');
  };
}

/** The word beside a switch or box. While the owner's choice waits to be saved it claims nothing. */
export function drawSwitchWord(word: HTMLElement, isOn: boolean, storedIsOn = isOn): void {
  setText(word, isOn === storedIsOn ? switchWord(isOn) : '');
  word.classList.toggle('is-on', isOn);
}

export function switchWord(isOn: boolean | null): string {
  if (isOn === null) return NOT_AVAILABLE;
  return translate(isOn ? 'common.on' : 'common.off');
}
