/*
 * Fills one login field through real page input: a click, keys to clear what is there, then typed
 * characters. The order matters, since each step relies on the one before: a visible page for the
 * keys, focus from the click, a known length for the clearing. Each refusal is an
 * `AndroidLoginInputError` with its own code, and the caller gets no result but the absence of an
 * error.
 */
import type { LoginFieldEntry } from '../../../application/browser/browserRuntime.ts';
import { readLoginField } from '../../../modules/session/loginField.page.ts';
import { CodedError } from '../../../utils/errors.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { humanMouseClick } from '../../../utils/hand/click.ts';
import { assertPageInputAllowed } from '../../../utils/pageInputGate.ts';
import type { GeckoPage } from '../page/geckoPage.ts';

export type AndroidLoginInput = (
  page: GamePage & Pick<GeckoPage, 'backgroundState'>,
  entry: LoginFieldEntry,
) => Promise<void>;

/** Asks the owner, through the app, to bring the page to the screen. */
type AttentionNotice = { code: typeof ANDROID_LOGIN_CODE.NEEDS_VISIBLE_PAGE; field: LoginFieldEntry['field'] };

export type AndroidLoginInputDeps = {
  notify(notice: AttentionNotice): void;
  clickLocator?: typeof humanMouseClick;
  typeDelayMs?: number;
};

const ANDROID_LOGIN_CODE = {
  CREDENTIALS_MISSING: 'android-login-credentials-missing',
  NEEDS_VISIBLE_PAGE: 'android-login-needs-visible-page',
  FIELD_NOT_FOCUSED: 'android-login-field-not-focused',
  FIELD_TOO_LONG: 'android-login-field-prefill-too-long',
  FIELD_MISMATCH: 'android-login-field-mismatch',
} as const;

const LOGIN_TYPE_DELAY_MS = 100;
/**
 * A limit on the key presses spent on clearing; a field of exactly 128 characters is still
 * cleared.
 */
const MAX_CLEARED_CHARACTERS = 128;

class AndroidLoginInputError extends CodedError {
  override name = 'AndroidLoginInputError';
  readonly field: string;

  constructor(code: string, field: string) {
    // The message names the field and the code but not the value, so it can be logged.
    super(code, `login ${field} not entered: ${code}`);
    this.field = field;
  }
}

/** Enters a login field as on a touch screen. Only its length is read back: the secret never returns from the page. */
export function createAndroidLoginInput({
  notify,
  clickLocator = humanMouseClick,
  typeDelayMs = LOGIN_TYPE_DELAY_MS,
}: AndroidLoginInputDeps): AndroidLoginInput {
  return async function enterLoginField(page, { handle, selector, value, field }) {
    const refusal = (code: string) => new AndroidLoginInputError(code, field);
    if (value === '') throw refusal(ANDROID_LOGIN_CODE.CREDENTIALS_MISSING);

    // The engine takes no keys for a hidden page.
    const state = await page.backgroundState().catch(() => null);
    // A state that couldn't be read counts as hidden too. This is the one refusal that also
    // notifies, because the owner can put it right.
    if (!state?.visible) {
      notify({ code: ANDROID_LOGIN_CODE.NEEDS_VISIBLE_PAGE, field });
      throw refusal(ANDROID_LOGIN_CODE.NEEDS_VISIBLE_PAGE);
    }

    await clickLocator(page, page.locator(selector).first());
    // Shows whether the click landed in the field; without focus the keys would go elsewhere.
    const { isFocused, length } = await handle.evaluate(readLoginField);
    if (!isFocused) throw refusal(ANDROID_LOGIN_CODE.FIELD_NOT_FOCUSED);
    // Checked before the first key, so a refused field is left as it was. A length that is no
    // integer can't be counted down and is refused likewise.
    if (!Number.isInteger(length) || length > MAX_CLEARED_CHARACTERS) throw refusal(ANDROID_LOGIN_CODE.FIELD_TOO_LONG);

    // The click may have put the caret in the middle of the text. End moves it behind the last
    // character, so that one Backspace per character empties the field: 3 characters take 4 keys.
    for (const key of length > 0 ? ['End', ...Array<string>(length).fill('Backspace')] : []) {
      // Asked again before each key, since other code can run during the awaits in between.
      assertPageInputAllowed('android login field clear');
      await page.keyboard.press(key);
    }
    assertPageInputAllowed('android login field typing');
    await page.keyboard.type(value, { delay: typeDelayMs });

    const typed = await handle.evaluate(readLoginField);
    // Catches a field that drops or cuts characters: `abc` read back with length 2 is a mismatch.
    if (typed.length !== value.length) throw refusal(ANDROID_LOGIN_CODE.FIELD_MISMATCH);
  };
}
