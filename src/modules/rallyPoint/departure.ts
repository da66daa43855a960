import { waitForElement } from '../../game/elements.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import { type OwnVillageTroops, scrapeOwnVillageTroops } from './ownTroops.ts';
import { OWN_TROOPS_ROW, SEND_SELECTORS, TROOP_KEYS, type TroopCounts } from './selectors.ts';

export type PostConfirmRead = {
  confirmFormGone: boolean;
  overviewPresent: boolean;
  sendFormPresent: boolean;
  confirmButtons: number;
};

/** Whether troops are gone from their village; "unknown" when the page does not tell. */
export type Departure = 'left' | 'stayed' | 'unknown';

/** `atHome` counts, for the types that were sent and no others, how many stood in the village before Confirm. */
export type ExpectedDeparture = { villageId: string; atHome: TroopCounts };

const OWN_TROOPS_TIMEOUT_MS = 2_000;

/** What has become of the page after Confirm; the form's going and the overview's coming each get the time. */
export async function readPostConfirm(page: GamePage, timeoutMs: number): Promise<PostConfirmRead> {
  const confirmFormGone = await waitUntilConfirmFormGone(page, timeoutMs);
  return {
    confirmFormGone,
    overviewPresent: confirmFormGone && (await waitForElement(page, SEND_SELECTORS.overview, timeoutMs)),
    sendFormPresent: (await page.locator(SEND_SELECTORS.troopsTable).count()) > 0,
    confirmButtons: await page.locator(SEND_SELECTORS.confirmButton).count(),
  };
}

/** The game took the form. It shows the same page when it dropped it: only `readDeparture` tells the two apart. */
export function provePostConfirm(post: PostConfirmRead): boolean {
  return post.confirmFormGone && post.overviewPresent && !post.sendFormPresent && post.confirmButtons === 0;
}

/** Asks the overview that the page shows whether the troops are gone. Never fails. */
export async function readDeparture(page: GamePage, expected: ExpectedDeparture): Promise<Departure> {
  await waitForElement(page, OWN_TROOPS_ROW, OWN_TROOPS_TIMEOUT_MS);
  return judgeDeparture((await scrapeOwnVillageTroops(page)).troops, expected);
}

/** Others may have come home meanwhile, so one type of which there are fewer now is proof enough. */
function judgeDeparture(now: OwnVillageTroops | null, { villageId, atHome }: ExpectedDeparture): Departure {
  if (now?.did !== villageId) return 'unknown';
  const shown = TROOP_KEYS.slice(0, now.unitCellCount).filter((key) => atHome[key] && !now.unread.includes(key));
  if (shown.length === 0) return 'unknown';
  return shown.some((key) => now[key] < (atHome[key] ?? 0)) ? 'left' : 'stayed';
}

function waitUntilConfirmFormGone(page: GamePage, timeout: number): Promise<boolean> {
  return page.waitForSelector(SEND_SELECTORS.confirmForm, { state: 'detached', timeout }).then(
    () => true,
    () => false,
  );
}
