/*
 * Switches one farm row off through the row's own context menu and reports the outcome as a value.
 * The order is fixed: read the row, check the page for blocks, scroll, open the menu, vet the
 * entry, press it, then poll the row until it carries the disabled class. Lookups that don't yield
 * one element end the attempt with a named reason. A flag shared with the cleanup records that the
 * menu was clicked, so the menu is also closed after a failure.
 */
import { createLogger } from '../../../logging/logger.ts';
import { safeErrorMessage } from '../../../utils/errors.ts';
import type { ElementHandle, GamePage, Point } from '../../../utils/gamePage.ts';
import { humanMouseClick } from '../../../utils/hand/click.ts';
import { clickPointWithDispatchEvidence, type PointVerdict } from '../../../utils/hand/dispatchEvidence.ts';
import { smoothScrollIntoSafeView } from '../../../utils/hand/scroll.ts';
import { pollUntil } from '../../../utils/pollUntil.ts';
import type { FarmPageBlockedReason } from '../farmListPage.ts';
import type { FarmPageSafety } from '../farmPageSafety.ts';
import { elementOf } from '../page/findElement.ts';
import { findOnlyInPage } from '../page/finders.page.ts';
import {
  FARM_ROW_CONTEXT_MENU_OPENER_SELECTOR,
  FARM_ROW_CONTEXT_MENU_SELECTOR,
  FARM_ROW_DEACTIVATE_CLASS,
  FARM_ROW_DISABLED_CLASS,
  FARM_ROW_MENU_FORBIDDEN_CLASSES,
  FARM_SLOT_ROW_SELECTOR,
  rowCheckboxOfSlot,
} from '../page/selectors.ts';
import { FARM_PAGE_BLOCKED_REASON, type FarmStartPress } from '../page/startPress.ts';
import { findButtonAtPointInPage } from './buttonAtPoint.page.ts';

/**
 * A block can accompany success as well: the row may be verified as off while closing the menu
 * afterwards still reports a blocked page.
 */
type DeactivationResult = (
  | { success: true; alreadyDisabled: boolean; reason: null }
  | { success: false; reason: string }
) & {
  /** Nothing more on the page may be touched. */
  pageBlocked?: FarmPageBlockedReason;
};

/** Switches a target off in the game, so that no start button raids it. Never throws. */
export type DeactivateFarmTarget = (
  page: GamePage,
  list: ElementHandle,
  target: { slotId: string; label: string },
) => Promise<DeactivationResult>;

const DEACTIVATION_FAILURE = {
  ROW_NOT_UNIQUE: 'row-not-unique',
  ROW_STATE_UNREADABLE: 'row-state-unreadable',
  OPENER_NOT_UNIQUE: 'menu-opener-not-unique',
  SCROLL_FAILED: 'scroll-failed',
  MENU_NOT_OPENED: 'menu-not-opened',
  DEACTIVATE_NOT_UNIQUE: 'deactivate-entry-not-unique',
  DEACTIVATE_NOT_SAFE: 'deactivate-entry-not-safe',
  PRESS_POINT_UNKNOWN: 'press-point-unknown',
  HIT_TEST_FAILED: 'press-hit-test-failed',
  PRESS_NOT_DISPATCHED: 'press-not-dispatched',
  NOT_VERIFIED: 'deactivation-not-verified',
  ERROR: 'deactivation-error',
} as const;

const ROW_MENU_CONTEXT = 'FARM start-all row menu';
const MENU_WAIT = { timeoutMs: 3_000, pauseMs: [150, 300] } as const;
const VERIFY_WAIT = { timeoutMs: 5_000, pauseMs: [300, 600] } as const;

const log = createLogger('FARM', '🌾');

export function createTargetDeactivation({
  pageSafety,
  clearTransientFarmBlockers,
}: Pick<FarmStartPress, 'clearTransientFarmBlockers'> & { pageSafety: FarmPageSafety }): DeactivateFarmTarget {
  return async function deactivateFarmTarget(page, list, { slotId, label }) {
    let isMenuOpened = false;
    // A rejection from a step of switchOff becomes an ordinary failure here, which lets the
    // cleanup below run for it too.
    const result = await switchOff().catch((error) =>
      fail(`${DEACTIVATION_FAILURE.ERROR}: ${safeErrorMessage(error)}`),
    );
    if (!result.success) log.warn(`Start all | ${label}: not deactivated (${result.reason}).`);
    else if (!result.alreadyDisabled) log.info(`Start all | ${label}: deactivated (row verified disabled).`);
    // A block found earlier wins and skips the cleanup, because closing the menu would touch the
    // page again. An error while closing is swallowed and leaves the result as it was.
    const pageBlocked = result.pageBlocked ?? (isMenuOpened ? await closeMenu().catch(() => null) : null);
    return pageBlocked ? { ...result, pageBlocked } : result;

    async function switchOff(): Promise<DeactivationResult> {
      const row = await resolveRowBySlotId(list, slotId);
      if (!row) return fail(DEACTIVATION_FAILURE.ROW_NOT_UNIQUE);
      const classes = await readClasses(row).catch(() => null);
      if (!classes) return fail(DEACTIVATION_FAILURE.ROW_STATE_UNREADABLE);
      if (classes.includes(FARM_ROW_DISABLED_CLASS)) return { success: true, alreadyDisabled: true, reason: null };
      const opener = await findOnly(row, FARM_ROW_CONTEXT_MENU_OPENER_SELECTOR);
      if (!opener) return fail(DEACTIVATION_FAILURE.OPENER_NOT_UNIQUE);

      // Comes before the first scroll and click; the steps above only read the page. The same
      // value serves as the reason and as pageBlocked.
      const blocked = await findPageBlock(page);
      if (blocked) return { ...fail(blocked), pageBlocked: blocked };
      if (!(await bringIntoView(opener))) return fail(DEACTIVATION_FAILURE.SCROLL_FAILED);
      await humanMouseClick(page, opener);
      // Set before waiting for the menu, so that one appearing after the wait has run out is still
      // looked for by the cleanup.
      isMenuOpened = true;
      const menu = await pollUntil(() => findOpenMenu(row), Boolean, MENU_WAIT);
      if (!menu) return fail(DEACTIVATION_FAILURE.MENU_NOT_OPENED);

      const deactivate = await findOnly(menu, `button.${FARM_ROW_DEACTIVATE_CLASS}`);
      if (!deactivate) return fail(DEACTIVATION_FAILURE.DEACTIVATE_NOT_UNIQUE);
      if (!isSafeEntry(await readClasses(deactivate))) return fail(DEACTIVATION_FAILURE.DEACTIVATE_NOT_SAFE);
      const refusal = await pressEntry(deactivate);
      if (refusal) return fail(refusal);

      // A dispatched press is no proof that the game accepted it, so success depends on the row
      // itself carrying the disabled class.
      const isOff = await pollUntil(isSwitchedOff, Boolean, VERIFY_WAIT);
      return isOff ? { success: true, alreadyDisabled: false, reason: null } : fail(DEACTIVATION_FAILURE.NOT_VERIFIED);
    }

    /** Answers why the button did not go down. */
    async function pressEntry(entry: ElementHandle): Promise<string | null> {
      if (!(await bringIntoView(entry))) return DEACTIVATION_FAILURE.SCROLL_FAILED;
      // Measured after scrolling, since scrolling moves the element and an earlier box would give
      // a stale point.
      const box = await entry.boundingBox();
      if (!box || !(box.width > 0 && box.height > 0)) return DEACTIVATION_FAILURE.PRESS_POINT_UNKNOWN;
      // The centre of the box: x 100, y 40, width 60 and height 20 give the point 130, 50.
      const point = { x: box.x + box.width / 2, y: box.y + box.height / 2 };
      const { dispatchAttempted, errorPhase, preVerify } = await clickPointWithDispatchEvidence(page, point, {
        verifyBeforePress: (at) => verifyDeactivateAtPoint(entry, at),
      });
      // Once a press has been attempted it counts as made, even if an error came with it, and the
      // poll of the row decides the outcome.
      if (dispatchAttempted) return null;
      return preVerify?.ok === false
        ? `${DEACTIVATION_FAILURE.HIT_TEST_FAILED}: ${preVerify.reason ?? 'unknown'}`
        : `${DEACTIVATION_FAILURE.PRESS_NOT_DISPATCHED}: ${errorPhase ?? 'unknown'}`;
    }

    async function bringIntoView(element: ElementHandle): Promise<boolean> {
      return (await smoothScrollIntoSafeView(page, element, { mayBeFar: true })).success;
    }

    // A row that can't be found or read counts as not yet off, so the polling goes on. Looking the
    // row up anew each time copes with a row element that was replaced.
    async function isSwitchedOff(): Promise<boolean> {
      const row = await resolveRowBySlotId(list, slotId).catch(() => null);
      const classes = row && (await readClasses(row).catch(() => null));
      return classes?.includes(FARM_ROW_DISABLED_CLASS) ?? false;
    }

    // Clears blockers only while the menu is still visible; if the press already closed it,
    // nothing is touched.
    async function closeMenu(): Promise<FarmPageBlockedReason | null> {
      const row = await resolveRowBySlotId(list, slotId);
      return row && (await findOpenMenu(row)) ? (await clearTransientFarmBlockers(page)).reason : null;
    }
  };

  async function findPageBlock(page: GamePage): Promise<FarmPageBlockedReason | null> {
    if (await pageSafety.refuseIfPageCovered(page, ROW_MENU_CONTEXT)) return 'page-covered';
    if (!(await pageSafety.isUnidentifiedOverlayShown(page))) return null;
    pageSafety.reportUnidentifiedDialogUntouched(ROW_MENU_CONTEXT);
    return FARM_PAGE_BLOCKED_REASON;
  }
}

/** The one row of a list that carries a slot id. */
function resolveRowBySlotId(list: ElementHandle, slotId: string): Promise<ElementHandle | null> {
  return findOnly(list, `${FARM_SLOT_ROW_SELECTOR} ${rowCheckboxOfSlot(slotId)}`, FARM_SLOT_ROW_SELECTOR);
}

async function findOpenMenu(row: ElementHandle): Promise<ElementHandle | null> {
  const menu = await findOnly(row, FARM_ROW_CONTEXT_MENU_SELECTOR);
  return menu && (await menu.isVisible()) ? menu : null;
}

/**
 * Repeats the class check right at the press, because the entry may have changed since it was
 * vetted in the menu. An error becomes a refusal rather than a throw.
 */
async function verifyDeactivateAtPoint(entry: ElementHandle, point: Point): Promise<PointVerdict> {
  try {
    const found = await entry.evaluate(findButtonAtPointInPage, point);
    if (found !== 'own')
      return { ok: false, reason: found === 'none' ? 'no-button-at-point' : 'other-button-at-point' };
    const ok = isSafeEntry(await readClasses(entry));
    return { ok, reason: ok ? null : 'unsafe-button-at-point' };
  } catch {
    return { ok: false, reason: 'hit-test-unreadable' };
  }
}

/**
 * Holding the wanted class isn't enough: an entry that also carries one of the forbidden classes
 * is refused.
 */
function isSafeEntry(classes: readonly string[]): boolean {
  const isForbidden = FARM_ROW_MENU_FORBIDDEN_CLASSES.some((name) => classes.includes(name));
  return classes.includes(FARM_ROW_DEACTIVATE_CLASS) && !isForbidden;
}

/**
 * Spread into an array because a live class list can't be handed over from the page as plain data.
 */
function readClasses(element: ElementHandle): Promise<string[]> {
  return element.evaluate(({ classList }) => [...classList]);
}

function findOnly(within: ElementHandle, selector: string, holder?: string): Promise<ElementHandle | null> {
  return elementOf(within.evaluateHandle(findOnlyInPage, { selector, holder }));
}

function fail(reason: string): DeactivationResult & { success: false } {
  return { success: false, reason };
}
