import { isDeepStrictEqual } from 'node:util';
import { createLogger } from '../logging/logger.ts';
import { CodedError, errorCode } from '../utils/errors.ts';
import type { GamePage } from '../utils/gamePage.ts';
import { type ClickOptions, HUMAN_MOUSE_TARGET_CHANGED, humanMouseClick } from '../utils/hand/click.ts';
import { readFormInPage } from './forms.page.ts';

/** A form that is filled, read back and judged, and then sent, unless somebody has changed it since. */
export type GameForm = {
  /** What is judged is read through this: later changes are noticed, and earlier ones were judged. */
  read<Seen>(look: () => Promise<Seen>): Promise<Seen>;
  /** Asked with the pointer on the button, for a press that is made in steps. */
  isAsRead(): Promise<boolean>;
  /** Presses the button that sends it; fails with `FORM_CHANGED`, and presses nothing, when it is not as read. */
  send(options?: ClickOptions): Promise<void>;
};

/** Somebody has typed or chosen something in the form: nothing was pressed, and the work can be done anew. */
export const FORM_CHANGED = 'form-changed';

/** Whoever types on for longer keeps the work waiting until its module comes again. */
const BEGINNINGS = 3;

const log = createLogger('FORM', '📝');

/** A form is known by the button that sends it. */
export function formSentBy(page: GamePage, button: string): GameForm {
  let asRead: string[] | null = null;
  const readControls = () => page.evaluate(readFormInPage, button).catch(() => null);
  const isAsRead = async () => asRead !== null && isDeepStrictEqual(await readControls(), asRead);

  return {
    isAsRead,
    async read(look) {
      const [controls, seen] = await Promise.all([readControls(), look()]);
      asRead = controls;
      return seen;
    },
    async send({ isStillRight = async () => true, ...options } = {}) {
      let hasChanged = false;
      try {
        await humanMouseClick(page, page.locator(button).first(), {
          ...options,
          async isStillRight() {
            hasChanged = !(await isAsRead());
            return !hasChanged && isStillRight();
          },
        });
      } catch (error) {
        if (!hasChanged || errorCode(error) !== HUMAN_MOUSE_TARGET_CHANGED) throw error;
        throw new CodedError(FORM_CHANGED, 'Somebody has changed the form; nothing was pressed.');
      }
    },
  };
}

export const isFormChanged = (error: unknown): boolean => errorCode(error) === FORM_CHANGED;

/**
 * Does work that opens a form, fills it and sends it, and begins it anew when somebody has changed the form: to type
 * over what was meant would not do, since his keys may be in any field.
 */
export async function beginAnewIfChanged<Result>(
  work: (isAnew: boolean) => Promise<Result>,
  hasChanged: (result: Result) => boolean,
): Promise<Result> {
  for (let beginning = 1; ; beginning += 1) {
    const result = await work(beginning > 1);
    if (beginning === BEGINNINGS || !hasChanged(result)) return result;
    log.info("Somebody has typed into the game's form: it was not sent, and is filled anew.");
  }
}
