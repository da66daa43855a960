/*
 * Opens a collapsed farm list by a mouse click and waits until its rows have come in. The list's
 * state is read before each click, because the same control also closes an open list. After a
 * click the page is polled until the rows are complete, the caller interrupts or the time runs
 * out, and a list that did not open gets one more attempt. The answer rests on the rows last seen,
 * so it can be true for a list whose loading was cut short.
 */
import { safeErrorMessage } from '../../../utils/errors.ts';
import type { ElementHandle, GamePage } from '../../../utils/gamePage.ts';
import { humanMouseClick } from '../../../utils/hand/click.ts';
import { pollUntil } from '../../../utils/pollUntil.ts';
import type { FarmInterruption, ShouldInterrupt } from '../farmListPage.ts';
import { parseFarmListTargetTotal } from '../farmListTargetTotal.ts';
import { findInFarmList, readFarmList } from './farmLists.ts';
import { FARM_LIST_HEADER_SELECTOR } from './selectors.ts';
import { LOADING_SELECTOR } from './startPress.ts';

type Expansion = {
  opened: boolean;
  rowCount: number;
  targetTotal: number | null;
  loaded: boolean;
  interrupted: FarmInterruption | null;
};

const EXPAND_ATTEMPTS = 2;
const EXPAND_VERIFY_TIMEOUT_MS = 5_000;
const EXPAND_POLL_MS = [200, 350] as const;

/**
 * The child combinators keep the match to this list's own header, not to one nested deeper.
 */
const EXPAND_CONTROL_SELECTOR = `:scope > ${FARM_LIST_HEADER_SELECTOR} > a.expandCollapse`;

/** Opens a collapsed list and waits for its rows; answers whether the list shows any. Never throws. */
export async function expandFarmListIfNeeded(
  page: GamePage,
  container: ElementHandle,
  listLabel: string,
  { shouldInterrupt = () => null }: { shouldInterrupt?: ShouldInterrupt } = {},
): Promise<boolean> {
  try {
    const list = await readFarmList(container);
    const rowCount = list?.rows.length ?? 0;
    // The await keeps a rejection inside this try; a bare return of the promise would let it
    // escape to the caller. An unreadable list is not clicked and falls through to the answer
    // false.
    if (list?.collapsed) return await expand(page, container, listLabel, rowCount, shouldInterrupt);
    console.log(
      list?.expanded
        ? `📋 ${listLabel} is already expanded (${rowCount} rows).`
        : `📋 ${listLabel}: farmListWrapper collapsed/expanded state not found; detected ${rowCount} rows.`,
    );
    return rowCount > 0;
  } catch (error) {
    console.warn(`⚠️ Unable to expand Farm List: ${safeErrorMessage(error)}`);
    return false;
  }
}

async function expand(
  page: GamePage,
  container: ElementHandle,
  listLabel: string,
  rowsBefore: number,
  shouldInterrupt: ShouldInterrupt,
): Promise<boolean> {
  let now: Expansion = { opened: false, rowCount: rowsBefore, targetTotal: null, loaded: false, interrupted: null };
  // An opened list ends the attempts even when its rows are incomplete, since another press would
  // close it.
  for (let attempt = 1; attempt <= EXPAND_ATTEMPTS && !now.opened && !now.interrupted; attempt += 1) {
    if (attempt > 1) {
      const list = await readFarmList(container);
      if (!list) {
        console.warn(`⚠️ ${listLabel}: list state unreadable before the expand retry; not clicked again.`);
        return now.rowCount > 0;
      }
      // The list may have opened after the previous wait gave up; then only its rows are waited
      // for, without a click.
      if (!list.collapsed) {
        now = await waitForRows(page, container, shouldInterrupt);
        break;
      }
    }
    const control = await findInFarmList(container, EXPAND_CONTROL_SELECTOR);
    if (!control) {
      console.log(`📋 ${listLabel} has no expand control; detected ${now.rowCount} rows.`);
      return now.rowCount > 0;
    }
    console.log(
      attempt === 1
        ? `📋 Expanding ${listLabel}.`
        : `📋 ${listLabel} is still collapsed; retrying the expand (attempt ${attempt}).`,
    );
    try {
      // Opened by anyone else meanwhile, a press would close it again.
      const isStillRight = async () => (await readFarmList(control))?.collapsed === true;
      await humanMouseClick(page, control, { scrollOptions: { mayBeFar: true }, isStillRight });
    } catch (error) {
      console.warn(`⚠️ ${listLabel}: expand click failed (${safeErrorMessage(error)}).`);
      // A failed click uses up its attempt; after the last one the report goes by what was seen
      // before.
      continue;
    }
    now = await waitForRows(page, container, shouldInterrupt);
  }
  report(listLabel, now);
  return now.rowCount > 0;
}

/** Rows come in after the list has opened: all of them where their number is known, else until it stays the same. */
function waitForRows(page: GamePage, container: ElementHandle, shouldInterrupt: ShouldInterrupt): Promise<Expansion> {
  // Both counters live as long as one wait and carry over from look to look; a retry starts again
  // from zero.
  let rowsBefore = 0;
  let stableReads = 0;
  return pollUntil(look, ({ loaded, interrupted }) => loaded || interrupted !== null, {
    timeoutMs: EXPAND_VERIFY_TIMEOUT_MS,
    pauseMs: EXPAND_POLL_MS,
  });

  async function look(): Promise<Expansion> {
    // Rows that the closed list kept are drawn anew once the game has answered.
    const isLoading = (await page.locator(LOADING_SELECTOR).count()) > 0;
    const list = await readFarmList(container);
    const rowCount = list?.rows.length ?? 0;
    const targetTotal = list && parseFarmListTargetTotal(list.statusText, list.startText, list.addTargetText);
    const opened = list !== null && !list.collapsed;
    const loaded = opened && !isLoading && areAllThere(rowCount, targetTotal);
    // The interruption is asked for only while rows are still due, so a finished load wins over
    // it.
    return { opened, rowCount, targetTotal, loaded, interrupted: loaded ? null : shouldInterrupt() };
  }

  function areAllThere(rowCount: number, targetTotal: number | null): boolean {
    // A look counts as stable when it repeats a row count above zero. With no known total, counts
    // of 12 and 12 are enough at the second look; with a total of 17, a count stuck at 15 is
    // accepted at the fourth. No rows and no known total never pass, while a total of 0 passes at
    // once. Looks at a closed or loading list do not get here and leave the counters alone.
    stableReads = rowCount > 0 && rowCount === rowsBefore ? stableReads + 1 : 0;
    rowsBefore = rowCount;
    return targetTotal === null ? stableReads >= 1 : rowCount >= targetTotal || stableReads >= 3;
  }
}

function report(listLabel: string, { opened, loaded, rowCount, targetTotal, interrupted }: Expansion): void {
  if (interrupted) {
    console.log(`📋 ${listLabel}: expand wait cut short (${interrupted}); ${rowCount} rows so far.`);
  } else if (!opened) {
    console.warn(
      `⚠️ ${listLabel} is still collapsed after ${EXPAND_ATTEMPTS} expand attempts; detected ${rowCount} rows.`,
    );
  } else if (!loaded) {
    const rows = targetTotal === null ? `${rowCount} rows` : `${rowCount} of ${targetTotal} rows`;
    const seconds = EXPAND_VERIFY_TIMEOUT_MS / 1_000;
    console.warn(`⚠️ ${listLabel} expanded but its rows did not finish loading within ${seconds} s (${rows}).`);
  } else {
    console.log(`📋 ${listLabel} expanded with ${rowCount} rows.`);
  }
}
