import { isDeepStrictEqual } from 'node:util';
import { CodedError, errorCode } from '../utils/errors.ts';
import type { GamePage, Locator } from '../utils/gamePage.ts';
import { type ClickOptions, HUMAN_MOUSE_TARGET_CHANGED, humanMouseClick } from '../utils/hand/click.ts';
import { readField, type TypingOptions, typeIntoField } from '../utils/hand/typing.ts';
import { humanPause } from '../utils/pace.ts';
import { readFormInPage } from './forms.page.ts';
import { parseTravianAmount, shownText } from './texts.ts';

/** A form as it was at one moment, found again by the button that sends it. */
export type RememberedForm = { button: string; controls: readonly string[] | null };

type FieldTyping = TypingOptions & {
  click?: ClickOptions;
  /** Before the field is read back. */
  afterMs?: readonly [min: number, max: number];
};

/** Somebody else has changed the form since: nothing was pressed, and the work can be done anew. */
export const FORM_CHANGED = 'FORM_CHANGED';

/** Types like a person and reads back. Answers whether the field now holds it, however the game writes it. */
export async function fillField(
  page: GamePage,
  field: Locator,
  text: string,
  { afterMs, ...typing }: FieldTyping,
): Promise<boolean> {
  await typeIntoField(page, field, text, typing);
  if (afterMs) await humanPause(...afterMs);
  return holdsText(await readField(field), text);
}

export function holdsText(shown: string | null, meant: string): boolean {
  if (shown === null) return false;
  const amount = parseTravianAmount(meant);
  return shownText(shown) === meant || (amount !== null && parseTravianAmount(shown) === amount);
}

/**
 * To be taken before the form is read back and judged: then whatever somebody changes afterwards is noticed, and what he
 * changed before was judged.
 */
export async function rememberForm(page: GamePage, button: string): Promise<RememberedForm> {
  return { button, controls: await readControls(page, button) };
}

/** Asked with the pointer on the button that sends the form. */
export async function isAsRemembered(page: GamePage, { button, controls }: RememberedForm): Promise<boolean> {
  return controls !== null && isDeepStrictEqual(await readControls(page, button), controls);
}

/** Presses the button that sends a form, unless something in it has changed: then it fails with `FORM_CHANGED`. */
export async function pressToSend(
  page: GamePage,
  form: RememberedForm,
  { isStillRight = async () => true, ...options }: ClickOptions = {},
): Promise<void> {
  let hasChanged = false;
  try {
    await humanMouseClick(page, page.locator(form.button).first(), {
      ...options,
      async isStillRight() {
        hasChanged = !(await isAsRemembered(page, form));
        return !hasChanged && isStillRight();
      },
    });
  } catch (error) {
    if (!hasChanged || errorCode(error) !== HUMAN_MOUSE_TARGET_CHANGED) throw error;
    throw new CodedError(FORM_CHANGED, 'Somebody has changed the form; nothing was pressed.');
  }
}

function readControls(page: GamePage, button: string): Promise<string[] | null> {
  return page.evaluate(readFormInPage, button).catch(() => null);
}
