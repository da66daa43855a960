/*
 * Leads from wherever the page is to the open merchant's dialog, and closes that dialog again. The
 * order is `openMarketplace`, `openManagementTab`, `openNpcDialog`, since each looks for something
 * that belongs to the page the one before it confirmed. These three answer with an Outcome,
 * because `attempt` turns whatever is thrown into a failure. `closeNpcDialog` has its own catch
 * and reports whether the dialog went and by what way.
 */
import { countOnPage, waitUntilShown } from '../../../game/elements.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { humanMouseClick } from '../../../utils/hand/click.ts';
import { readField } from '../../../utils/hand/typing.ts';
import { pageInputBlockedReason } from '../../../utils/pageInputGate.ts';
import { failure } from '../../../utils/results.ts';
import { type BuildingNavigation, MARKETPLACE, openBuilding } from '../../navigation/openBuilding.ts';
import { clickWithProvenEffect } from '../../navigation/provenClick.ts';
import { dismissDialog } from '../../pageSafety/dismissDialog.ts';
import { log } from '../exchange/exchangeLog.ts';
import { DONE, type Outcome } from '../outcome.ts';
import {
  DIALOG_CANCEL_BUTTON_SELECTOR,
  DIALOG_SELECTOR,
  DIALOG_VILLAGE_ID_INPUT_SELECTOR,
  MANAGEMENT_TAB_SELECTOR,
  MARKETPLACE_CONTEXT_SELECTORS,
  NPC_EXCHANGE_BUTTON_SELECTOR,
  NPC_TABLE_SELECTOR,
} from './selectors.ts';
import { attempt } from './step.ts';

const SHOWN_TIMEOUT_MS = 8_000;
/** A slow game answers a press only then. */
const ARRIVAL_TIMEOUT_MS = 10_000;

export function openMarketplace(page: GamePage, navigation: BuildingNavigation, villageId: string): Promise<Outcome> {
  return attempt('open the Marketplace', async () => {
    // A successful navigation is not enough by itself: one of the marketplace's markers must also
    // be shown afterwards, or the step fails.
    const opened = await openBuilding(page, navigation, MARKETPLACE, {
      arrivalTimeoutMs: ARRIVAL_TIMEOUT_MS,
      expectedVillageId: villageId,
      isAbsenceChecked: true,
      log: log.info,
    });
    if (!opened.success) return failure(`Marketplace could not be opened (${opened.reason})`);
    if (await waitForMarketplaceContext(page)) return DONE;
    return failure(`Marketplace context (${MARKETPLACE_CONTEXT_SELECTORS.join(' / ')}) not confirmed after opening it`);
  });
}

export function openManagementTab(page: GamePage): Promise<Outcome> {
  return attempt('open the Management tab', async () => {
    // The tab may be drawn late, so it is waited for; a single count right after arrival could
    // miss it.
    if (!(await waitUntilShown(page, MANAGEMENT_TAB_SELECTOR, SHOWN_TIMEOUT_MS))) {
      return failure(`Management tab link not found (${MANAGEMENT_TAB_SELECTOR})`);
    }
    await followLink(page, MANAGEMENT_TAB_SELECTOR);
    const isMarked = await waitForMarketplaceContext(page);
    // The address is the second proof when no marker was shown in time. Both parts must be in it:
    // `/build.php?gid=17&t=0` passes, `/build.php?gid=17` does not.
    if (isMarked || ['gid=17', 't=0'].every((part) => page.url().includes(part))) return DONE;
    return failure('Marketplace Management tab context/URL not confirmed after clicking');
  });
}

/**
 * Besides opening the dialog, it hands back the village id that the dialog itself carries. The id
 * is not judged here; `verifyDialogState` compares it with the capital's.
 */
export function openNpcDialog(page: GamePage): Promise<Outcome<{ dialogVillageDid: string | null }>> {
  return attempt('open the NPC exchange dialog', async () => {
    if (!(await waitUntilShown(page, NPC_EXCHANGE_BUTTON_SELECTOR, SHOWN_TIMEOUT_MS))) {
      return failure(`NPC "Exchange resources" button not found (${NPC_EXCHANGE_BUTTON_SELECTOR})`);
    }
    await humanMouseClick(page, page.locator(NPC_EXCHANGE_BUTTON_SELECTOR));
    // The answer of this wait is ignored on purpose of the count below: a dialog that is on the
    // page passes even if the wait did not report it as shown.
    await waitUntilShown(page, DIALOG_SELECTOR, SHOWN_TIMEOUT_MS);
    if ((await countOnPage(page, DIALOG_SELECTOR)) === 0)
      return failure(`NPC exchange dialog (${DIALOG_SELECTOR}) did not appear`);
    if ((await countOnPage(page, NPC_TABLE_SELECTOR)) === 0) {
      return failure(`NPC table (${NPC_TABLE_SELECTOR}) not found inside the dialog`);
    }
    if ((await countOnPage(page, DIALOG_VILLAGE_ID_INPUT_SELECTOR)) === 0)
      return failure('Dialog villageId input not found');
    return { success: true, dialogVillageDid: await readField(page.locator(DIALOG_VILLAGE_ID_INPUT_SELECTOR)) };
  });
}

/** Only the marketplace's page is ever loaded anew: it was reached by links, so that repeats nothing. */
export async function closeNpcDialog(
  page: GamePage,
  { allowReload }: { allowReload: boolean },
): Promise<{ dismissed: boolean; via: string }> {
  try {
    // True only when the caller allowed a reload but the page is not the marketplace's.
    // `dismissDialog` is then called with the reload forbidden.
    const isReloadRefused = allowReload && !isMarketplacePageUrl(page.url());
    const { dismissed, via } = await dismissDialog(page, {
      dialogSelector: DIALOG_SELECTOR,
      cancelSelector: DIALOG_CANCEL_BUTTON_SELECTOR,
      allowReload: allowReload && !isReloadRefused,
      context: 'NPC dialog close',
    });
    // The note about the refused reload is added only where it explains the outcome: the dialog is
    // still there, a reload was wanted, and the dialog was not an unidentified one.
    if (dismissed || !isReloadRefused || via === 'unidentified-dialog') return { dismissed, via };
    return { dismissed, via: `${via}; reload refused (not the Marketplace page)` };
  } catch {
    // Closing never throws to the caller; an error counts as a dialog that was not dismissed.
    return { dismissed: false, via: 'error' };
  }
}

/**
 * Compares the parsed path and the whole parameter, so `/build.php?gid=17&t=0` is accepted while
 * `gid=170` or another path is not. An address that can't be parsed gives false.
 */
function isMarketplacePageUrl(address: string): boolean {
  const url = URL.canParse(address) ? new URL(address) : null;
  return url?.pathname === '/build.php' && url.searchParams.get('gid') === '17';
}

/** The page that is left may be the marketplace too, so its markers prove nothing until it has gone. */
async function followLink(page: GamePage, selector: string): Promise<void> {
  // Only `clicked` is looked at. Whether the right page came is for `openManagementTab` to
  // confirm, and the error thrown below becomes that step's failure through `attempt`.
  const { clicked } = await clickWithProvenEffect(page, page.locator(selector).first());
  if (!clicked) throw new Error(pageInputBlockedReason() ?? 'the link could not be pressed');
}

/**
 * The selectors are joined into one CSS list, so whichever marker is shown first ends the wait.
 */
function waitForMarketplaceContext(page: GamePage): Promise<boolean> {
  return waitUntilShown(page, MARKETPLACE_CONTEXT_SELECTORS.join(', '), SHOWN_TIMEOUT_MS);
}
