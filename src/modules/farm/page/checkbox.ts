/*
 * Brings a checkbox to a wanted state with mouse clicks and reports how that ended. A first
 * reading settles whether a click is needed and fixes the box's identity, which both the first try
 * and the retry compare against. An attempt resolves what to click, scrolls it into view, clicks,
 * and polls the box until the wanted state shows or the time is up. Before the retry the cursor is
 * moved away and the box is looked up again, since the page may have replaced the element.
 */
import { safeErrorMessage } from '../../../utils/errors.ts';
import type { Box, ElementHandle, GamePage } from '../../../utils/gamePage.ts';
import { humanMouseClick } from '../../../utils/hand/click.ts';
import { getMouseController } from '../../../utils/hand/mouseController.ts';
import { type ScrollResult, smoothScrollIntoSafeView } from '../../../utils/hand/scroll.ts';
import { drawInteger } from '../../../utils/numbers.ts';
import { restHand } from '../../../utils/pace.ts';
import { isPageCoveredError } from '../../../utils/pageInputGate.ts';
import { pollUntil } from '../../../utils/pollUntil.ts';
import { ROW_ID_PLACES } from '../farmListIdentity.ts';
import type { CheckboxSetResult } from '../farmListPage.ts';
import { type CheckboxView, type ClickTargetView, findClickTargetInPage, readCheckboxInPage } from './checkbox.page.ts';
import { elementOf } from './findElement.ts';
import { FARM_LIST_HEADER_SELECTOR } from './selectors.ts';

type SetCheckboxOptions = {
  /** Starts every log line. */
  logLabel?: string;
  /** Finds the same checkbox again for a second try. */
  reacquireCheckbox?: () => Promise<ElementHandle | null>;
  /**
   * Goes only to the cursor's move away before the retry; the pause and the polling window are
   * drawn without it, so a fixed function here does not make a whole call repeatable.
   */
  random?: () => number;
};

export type SetCheckboxState = (
  page: GamePage,
  checkbox: ElementHandle,
  desiredState: boolean,
  options?: SetCheckboxOptions,
) => Promise<CheckboxSetResult>;

type Attempt = { success: true } | { success: false; reason: string; finalState: boolean | null };

const RETRY_PAUSE = [150, 350] as const;
/**
 * The wait for a new state is drawn once per attempt from this range. With pauses of 80 to 150 ms
 * it leaves room for about three (500 / 150) to ten (800 / 80) pauses, less the time the reads
 * take.
 */
const STATE_WINDOW_MS = [500, 800] as const;
const STATE_POLL_MS = [80, 150] as const;

/** What may lie over a box and takes the click for it. */
const DRESSING_SELECTOR = `:is(tr, li, ${FARM_LIST_HEADER_SELECTOR}) [class*="checkbox" i]`;

/**
 * The only way a checkbox is ticked or unticked: a visible click, proven by reading the box again. Right before the
 * press the element must still be the same box and the click must still be needed. Throws only while the page is covered.
 */
export const setCheckboxStateWithMouse: SetCheckboxState = async (
  page,
  checkbox,
  desiredState,
  { logLabel = 'Farm List checkbox', reacquireCheckbox = async () => checkbox, random = Math.random } = {},
) => {
  const wanted = desiredState ? 'checked' : 'unchecked';
  const say = (text: string) => console.log(`🖱️ ${logLabel}: ${text}`);
  const warn = (text: string) => console.warn(`⚠️ ${logLabel}: ${text}`);
  // A lookup that fails or finds nothing falls back to the handle from the call; the identity
  // check in the attempt then decides whether that is still the right box.
  const findAgain = async () => (await reacquireCheckbox().catch(() => null)) ?? checkbox;

  const first = await readCheckbox(checkbox);
  // Comes before the check for a disabled box, so that a disabled box already in the wanted state
  // counts as success.
  if (first?.isChecked === desiredState) {
    say(`already ${wanted}; no click needed.`);
    return { success: true, method: 'already-correct', finalState: desiredState };
  }
  // A box that could not be read ends here too, with null as its final state.
  if (!first?.isEnabled) {
    warn('checkbox is disabled; visible click unavailable.');
    return { success: false, method: 'visible-click-unavailable', finalState: first?.isChecked ?? null };
  }
  const attempt = (box: ElementHandle, number: number) =>
    attemptVisibleClick(page, box, { desiredState, identity: first.identity }, (text) =>
      console.debug(`🖱️ ${logLabel}: attempt ${number} | ${text}`),
    );

  let last = await attempt(checkbox, 1);
  if (!last.success) {
    say(`first visible click did not change state (${last.reason}); moving cursor away before retry.`);
    // The move is only a help: whatever it throws is logged and the retry still goes ahead.
    try {
      const away = await getMouseController(page).moveAwayFrom(await findAgain(), { random });
      if (away.success) {
        say(`cursor moved away to safe point (x=${Math.round(away.point.x)}, y=${Math.round(away.point.y)}).`);
      }
    } catch (error) {
      warn(`unable to move cursor away before retry (${safeErrorMessage(error)}).`);
    }
    await restHand(...RETRY_PAUSE);
    say('retrying visible click with freshly resolved target.');
    last = await attempt(await findAgain(), 2);
  }
  if (last.success) return { success: true, method: 'mouse-click', finalState: desiredState };
  warn(`checkbox did not reach ${wanted} state after 2 visible click attempts (${last.reason}).`);
  return { success: false, method: 'visible-click-failed', finalState: last.finalState };
};

/** The box as it is now; null when it is gone or the page does not answer. */
export function readCheckbox(checkbox: ElementHandle): Promise<CheckboxView | null> {
  return checkbox.evaluate(readCheckboxInPage, ROW_ID_PLACES).catch(() => null);
}

async function attemptVisibleClick(
  page: GamePage,
  checkbox: ElementHandle,
  { desiredState, identity }: { desiredState: boolean; identity: string },
  note: (text: string) => void,
): Promise<Attempt> {
  const fail = (reason: string, finalState: boolean | null = null): Attempt => ({ success: false, reason, finalState });
  // Null for a box that is gone, unreadable or now another one. As null equals neither true nor
  // false, it can neither confirm that a click is still needed nor pass for success.
  const readState = async () => {
    const now = await readCheckbox(checkbox);
    return now?.identity === identity ? now.isChecked : null;
  };

  const [before, target] = await Promise.all([
    viewClickTarget(checkbox),
    elementOf(checkbox.evaluateHandle(findClickTargetInPage, 'element')).catch(() => null),
  ]);
  if (!before || !target) return fail('no visible click target (label, wrapper, or input) could be resolved');
  note(`click target = ${before.kind} ${before.name}`);
  note(`target bounding box before scroll = ${JSON.stringify(before.box)}`);

  const viewport = page.viewportSize();
  const scroll = await smoothScrollIntoSafeView(page, target, { mayBeFar: true });
  if (!scroll.success) {
    return fail(`smooth scroll could not bring the click target into a safe viewport position (${scroll.reason})`);
  }
  const after = await viewClickTarget(checkbox);
  // Applies only to a box that had a size before. An input that was 0 by 0 from the start, with a
  // visible label to click, may go on as long as its click target is still found.
  if (hasSize(before.checkboxBox) && !(after && hasSize(after.checkboxBox))) {
    return fail('checkbox is no longer visible after smooth scrolling');
  }
  if (!after) return fail('click target has no usable bounding box after smooth scrolling');
  note(`checkbox bounding box after scroll = ${JSON.stringify(after.checkboxBox)}`);
  note(`target bounding box after scroll = ${JSON.stringify(after.box)}`);
  note(`final viewport height = ${viewport?.height ?? null}`);
  if (after.hit) note(`elementFromPoint at (${after.hit.x}, ${after.hit.y}) = ${after.hit.name}`);
  note(positioningNote(scroll));

  try {
    await humanMouseClick(page, target, {
      hitTestAccept: DRESSING_SELECTOR,
      // To tick a box this needs a reading of false: true means that nothing is left to do, and
      // null that it is no longer the same box.
      isStillRight: async () => (await readState()) === !desiredState,
    });
    note('cursor moved to checkbox target');
  } catch (error) {
    if (isPageCoveredError(error)) throw error;
    // The click may have taken effect before the error, so the box itself decides: in the wanted
    // state the attempt goes on to the poll below, otherwise it fails with the state just read.
    const state = await readState();
    if (state !== desiredState) {
      return fail(`visible click threw before completing (${safeErrorMessage(error)})`, state);
    }
  }
  const state = await pollUntil(readState, (now) => now === desiredState, {
    timeoutMs: drawInteger(...STATE_WINDOW_MS),
    pauseMs: STATE_POLL_MS,
  });
  if (state !== desiredState) return fail(`visible click did not produce the desired state (got ${state})`, state);
  note(`visible click changed state to ${desiredState ? 'checked' : 'unchecked'}`);
  return { success: true };
}

async function viewClickTarget(checkbox: ElementHandle): Promise<ClickTargetView | null> {
  // The page function can return an element or a description; the test for kind narrows the type
  // to the description.
  const view = await checkbox.evaluate(findClickTargetInPage, 'view').catch(() => null);
  return view && 'kind' in view ? view : null;
}

function positioningNote({ scrolled, corrected }: ScrollResult): string {
  if (!scrolled) return 'viewport positioning verified before cursor movement';
  return corrected
    ? 'viewport positioning corrected before cursor movement'
    : 'smooth scroll completed before cursor movement';
}

function hasSize({ width, height }: Box): boolean {
  return width > 0 && height > 0;
}
