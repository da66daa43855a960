import { CodedError } from '../../utils/errors.ts';
import type { ElementHandle, GamePage } from '../../utils/gamePage.ts';
import { humanMouseClick } from '../../utils/hand/click.ts';
import { humanPause } from '../../utils/pace.ts';
import { assertPageNotCovered } from '../../utils/pageInputGate.ts';
import { readLoginField } from './loginField.page.ts';

type LoginEntry = {
  handle: ElementHandle;
  selector: string;
  value: string;
  field: 'username' | 'password';
};

/** Enters one value into a field of the login form; fails when the field does not hold it afterwards. */
export type EnterLoginField = (page: GamePage, entry: LoginEntry) => Promise<void>;

const KEY_PAUSE = [60, 130] as const;

/** With mouse and keyboard, as at a desk: press the field, empty it, type. */
export const typeLoginField: EnterLoginField = async (page, { handle, value, field }) => {
  const press = async (send: () => Promise<void>) => {
    await assertPageNotCovered(page, 'LOGIN typing');
    await send();
    await humanPause(...KEY_PAUSE);
  };

  await humanMouseClick(page, handle);
  const { isFocused, length } = await handle.evaluate(readLoginField);
  if (!isFocused) throw new CodedError('login-field-not-focused', `The ${field} field did not take the focus.`);
  if (length > 0) {
    await press(() => page.keyboard.press('ControlOrMeta+A'));
    await press(() => page.keyboard.press('Backspace'));
  }
  for (const character of value) await press(() => page.keyboard.type(character));

  const typed = await handle.evaluate(readLoginField);
  if (typed.length !== value.length) {
    throw new CodedError('login-field-mismatch', `The ${field} field did not take the whole text.`);
  }
};
