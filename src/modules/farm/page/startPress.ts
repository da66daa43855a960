/*
 * Presses the start button of one farm list, or refuses and logs why. A press first deals with
 * dialogs and loaders, then waits for the button, scrolls to it, waits until it is enabled, checks
 * that it lies in the window and has the caller confirm the list; the click comes last. The order
 * matters, because scrolling and waiting take time in which the page may change. A dry run moves
 * only the mouse and skips these checks. `pageSafety` decides whether the page may be touched at
 * all.
 */
import { safeErrorMessage } from '../../../utils/errors.ts';
import type { GamePage, Size } from '../../../utils/gamePage.ts';
import { humanMouseClick, moveMouseToLocator } from '../../../utils/hand/click.ts';
import { type ScrollResult, smoothScrollIntoSafeView } from '../../../utils/hand/scroll.ts';
import { type Target, waitUntilVisible } from '../../../utils/hand/target.ts';
import { pollUntil } from '../../../utils/pollUntil.ts';
import type { FarmPageBlock, FarmPageBlockedReason } from '../farmListPage.ts';
import type { FarmPageSafety } from '../farmPageSafety.ts';

/**
 * Both are optional: without a check the list counts as right, and without a listener a block
 * shows only in the result and the log.
 */
type StartPressOptions = {
  /**
   * Whether the button still is the prepared list's, and that list still as it was prepared: a list without a tick
   * raids all its targets. Asked before the way to the button and again right before the press.
   */
  verifyBeforePress?: () => Promise<boolean>;
  onPageBlocked?: (reason: FarmPageBlockedReason) => void;
};

/** The press of a list's start button. Neither operation throws. */
export type FarmStartPress = {
  clearTransientFarmBlockers(page: GamePage): Promise<FarmPageBlock>;
  /** True once the press was dispatched; whether the game took it is not read. */
  clickFarmStartButton(
    page: GamePage,
    button: Target,
    listIndex: number,
    options?: StartPressOptions,
  ): Promise<boolean>;
};

/**
 * The reason is null exactly when the button is inside, so testing `inside` narrows the type of
 * `reason`.
 */
export type ViewportPlacement =
  | { inside: true; reason: null }
  | { inside: false; reason: 'start-no-bounding-box' | 'start-viewport-unknown' | 'start-outside-viewport' };

export const FARM_PAGE_BLOCKED_REASON = 'unidentified-game-dialog';

const START_NOT_PRESSED_REASON = Object.freeze({
  SCROLL_FAILED: 'start-scroll-failed',
  NO_BOX: 'start-no-bounding-box',
  VIEWPORT_UNKNOWN: 'start-viewport-unknown',
  OUTSIDE_VIEWPORT: 'start-outside-viewport',
} as const);

const IDENTITY_CHANGED = 'start-list-identity-changed';
const BLOCKER_CONTEXT = 'FARM transient blockers';
const VISIBLE_TIMEOUT_MS = 5_000;
/**
 * Start buttons rest for up to 4 s after a start, so 5 s outlasts one rest.
 */
const ENABLED_POLL = { timeoutMs: 5_000, pauseMs: [150, 300] } as const;
const DISMISS_TIMEOUT_MS = 1_500;
const LOADING_TIMEOUT_MS = 2_500;

/**
 * `:visible` and `:has-text` are locator syntax, not CSS. This selector works through
 * `page.locator`, while `querySelector` in the page would throw on it.
 */
const DISMISS_SELECTOR = [
  ...['.modal', '.dialog', '.overlay'].flatMap((dialog) => [
    `${dialog}:visible button[aria-label="Close"]`,
    `${dialog}:visible button.close`,
  ]),
  '.modal:visible button:has-text("Cancel")',
  '.dialog:visible button:has-text("Cancel")',
].join(', ');
export const LOADING_SELECTOR =
  '.loadingIndicator:visible, .ajaxLoading:visible, .loadingOverlay:visible, .modal-backdrop:visible';

export function createFarmStartPress({ pageSafety }: { pageSafety: FarmPageSafety }): FarmStartPress {
  return { clearTransientFarmBlockers, clickFarmStartButton };

  async function clearTransientFarmBlockers(page: GamePage): Promise<FarmPageBlock> {
    // Has to come before Escape and the dismissing click, since either could close or answer a
    // dialog that nobody has identified.
    if (await pageSafety.isUnidentifiedOverlayShown(page)) {
      pageSafety.reportUnidentifiedDialogUntouched(BLOCKER_CONTEXT);
      return { blocked: true, reason: FARM_PAGE_BLOCKED_REASON };
    }
    if (await pageSafety.refuseIfPageCovered(page, BLOCKER_CONTEXT)) return { blocked: true, reason: 'page-covered' };

    // Clearing is best effort from here on: a failed key press or click doesn't block the start.
    await page.keyboard.press('Escape').catch(() => {});
    try {
      const dismiss = page.locator(DISMISS_SELECTOR).first();
      if ((await dismiss.count()) > 0) {
        await humanMouseClick(page, dismiss, { timeout: DISMISS_TIMEOUT_MS }).catch(() => {});
      }
    } catch (error) {
      console.warn(`⚠️ Unable to clear transient Farm List modal: ${safeErrorMessage(error)}`);
    }
    const loading = page.locator(LOADING_SELECTOR).first();
    // Waits for the first matching loader only. One that outlasts 2.5 s is let pass, so an
    // unblocked result doesn't prove that the page has finished loading.
    await loading.waitFor({ state: 'hidden', timeout: LOADING_TIMEOUT_MS }).catch(() => {});
    return { blocked: false, reason: null };
  }

  async function clickFarmStartButton(
    page: GamePage,
    button: Target,
    listIndex: number,
    { verifyBeforePress = async () => true, onPageBlocked }: StartPressOptions = {},
  ): Promise<boolean> {
    // The index starts at 0, the log at 1: index 0 is "Farm List 1".
    const list = `Farm List ${listIndex + 1}`;
    const refuse = (reason: string) => {
      console.warn(`⚠️ ${list}: Start Raid not pressed (${reason}).`);
      return false;
    };
    try {
      const block = await clearTransientFarmBlockers(page);
      if (block.blocked) {
        // Only a blocked page is reported to the caller this way; the other refusals just return
        // false.
        onPageBlocked?.(block.reason);
        return refuse(block.reason);
      }
      await waitUntilVisible(button, VISIBLE_TIMEOUT_MS);
      const scroll = await smoothScrollIntoSafeView(page, button, { mayBeFar: true });
      if (!scroll.success) return refuse(`${START_NOT_PRESSED_REASON.SCROLL_FAILED}: ${scrollDetail(scroll)}`);
      // A button that is hidden or disabled now may recover, hence a poll instead of a single
      // look.
      if (!(await pollUntil(() => isPressable(button), Boolean, ENABLED_POLL))) {
        console.warn(`⚠️ ${list} Start Raid button is not enabled and visible.`);
        return false;
      }
      // Measured after the poll, because the layout can shift while the button is awaited.
      const placement = await readStartButtonViewportPlacement(page, button);
      if (!placement.inside) return refuse(placement.reason);
      // The last check before the click, as the steps above can take seconds. Anything but a plain
      // true refuses the press.
      if ((await verifyBeforePress()) !== true) return refuse(IDENTITY_CHANGED);

      console.log(`🚀 ${list}: clicking Start Raid button.`);
      // The same check goes along with the click, since the list can still change while the mouse
      // is on its way.
      await humanMouseClick(page, button, { isStillRight: verifyBeforePress });
      console.log(`🚀 ${list}: Start Raid click dispatched.`);
      return true;
    } catch (error) {
      // Errors from the waits, the scroll, the check and the click all end here and count as not
      // pressed.
      console.warn(`⚠️ Unable to click ${list} Start Raid button: ${safeErrorMessage(error)}`);
      return false;
    }
  }
}

/** Whether the whole button lies in the window. */
export async function readStartButtonViewportPlacement(page: GamePage, button: Target): Promise<ViewportPlacement> {
  const box = await button.boundingBox().catch(() => null);
  // An unreadable box and one without area are treated alike: there is nothing to aim at.
  if (!box || !(box.width > 0 && box.height > 0)) return { inside: false, reason: START_NOT_PRESSED_REASON.NO_BOX };
  const viewport = await readViewport(page);
  if (!viewport) return { inside: false, reason: START_NOT_PRESSED_REASON.VIEWPORT_UNKNOWN };
  const { x, y, width, height } = box;
  // Touching the edge still counts as inside. In a window 720 high, a button at y 690 with height
  // 30 ends at 720 and fits; at y 700 it ends at 730 and doesn't.
  const isInside = x >= 0 && y >= 0 && x + width <= viewport.width && y + height <= viewport.height;
  return isInside
    ? { inside: true, reason: null }
    : { inside: false, reason: START_NOT_PRESSED_REASON.OUTSIDE_VIEWPORT };
}

/** What a dry run does instead of the press. */
export async function moveMouseToStartRaidButton(page: GamePage, button: Target, listIndex: number): Promise<boolean> {
  const list = `Farm List ${listIndex + 1}`;
  try {
    // Scrolls as a real press may, but clears no dialogs and doesn't ask whether the button is
    // enabled.
    await moveMouseToLocator(page, button, { scrollOptions: { mayBeFar: true } });
    console.log(`🧪 ${list}: debug cursor moved to Start Raid button; button intentionally not clicked (dry-run).`);
    return true;
  } catch (error) {
    console.warn(`⚠️ Unable to move debug cursor to ${list} Start Raid button: ${safeErrorMessage(error)}`);
    return false;
  }
}

async function readViewport(page: GamePage): Promise<Size | null> {
  // The configured size comes first; where there is none, the window is asked for its inner size.
  // Null means that neither gave a usable area.
  const own = page.viewportSize();
  if (own && own.width > 0 && own.height > 0) return own;
  const seen = await page.evaluate(() => ({ width: window.innerWidth, height: window.innerHeight })).catch(() => null);
  return seen && seen.width > 0 && seen.height > 0 ? seen : null;
}

async function isPressable(button: Target): Promise<boolean> {
  try {
    // An error counts as "not yet", so that the poll goes on instead of ending the press.
    return (await button.isVisible()) && (await button.isEnabled());
  } catch {
    return false;
  }
}

/**
 * Adds the wheel's stop reason only where it says something new: reasons `a` and `b` give `a/b`,
 * two equal ones give just `a`.
 */
function scrollDetail({ reason, wheel: { stopReason } }: ScrollResult): string {
  return stopReason && stopReason !== reason ? `${reason}/${stopReason}` : reason;
}
