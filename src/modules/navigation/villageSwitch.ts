/*
 * Switches the game to a village by pressing its sidebar entry, and believes it only once the
 * sidebar marks that village as active. The id and the session are checked first, then one attempt
 * is made; if the village list does not show, the lost-page recovery may run the attempt again.
 * Expected failures come back as values that tell the reason, whether a press was made and which
 * village the page shows at that moment.
 */
import { waitForElement } from '../../game/elements.ts';
import { FRAME, readActiveVillageId, villageEntry } from '../../game/frame.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import { pageInputBlockedReason } from '../../utils/pageInputGate.ts';
import { pollUntil } from '../../utils/pollUntil.ts';
import type { LostPageRecovery } from '../pageSafety/lostPage.ts';
import { clickWithProvenEffect, isWithoutEffect } from './provenClick.ts';
import type { DetectSessionLoss, SessionLoss } from './sessionLoss.ts';
import type { PressUntilHeard } from './unheardPress.ts';

export type VillageSwitch =
  | { success: true; clicked: boolean; villageId: string; reason: 'already-active' | 'activated'; presses: 0 | 1 }
  | {
      success: false;
      clicked: boolean;
      villageId: string;
      reason: VillageSwitchFailure;
      /** The village that the page shows instead. */
      activeVillageId: string | null;
    };

type VillageSwitchFailure =
  | SessionLoss['reason']
  | 'unsafe-village-id'
  | 'village-list-not-shown'
  | 'village-not-listed'
  | 'village-entry-not-pressed'
  | 'page-covered'
  | 'active-state-not-confirmed';

export type SwitchVillage = (page: GamePage, villageId: string) => Promise<VillageSwitch>;

/** The game fills the list a moment after the page. */
const LIST_TIMEOUT_MS = 5_000;
const ACTIVE_TIMEOUT_MS = 15_000;

/** Waits until the sidebar marks the village as the active one. */
export async function verifyActiveVillage(
  page: GamePage,
  villageId: string,
  { timeoutMs = ACTIVE_TIMEOUT_MS }: { timeoutMs?: number } = {},
): Promise<boolean> {
  // Compared as strings, so an unreadable active village (null) counts as not yet active and the
  // polling goes on.
  const isActive = async () => (await readActiveVillageId(page)) === villageId;
  return pollUntil(isActive, Boolean, { timeoutMs, pauseMs: [50, 150] });
}

/** Makes a village the active one by its entry in the game's sidebar, and by nothing else. */
export function createVillageSwitch({
  detectSessionLoss,
  lostPage,
  pressUntilHeard,
}: {
  detectSessionLoss: DetectSessionLoss;
  lostPage: Pick<LostPageRecovery, 'recoverLostPage' | 'noteGamePageWorking'>;
  pressUntilHeard: PressUntilHeard;
}): SwitchVillage {
  return async function switchVillage(page, villageId) {
    const fail = async (reason: VillageSwitchFailure, clicked = false): Promise<VillageSwitch> => {
      return { success: false, clicked, villageId, reason, activeVillageId: await readActiveVillageId(page) };
    };

    // The id becomes part of a selector, so only digits pass: '7' goes on, while '' and '7a' are
    // refused before a locator is built from them.
    if (!/^\d+$/.test(villageId)) return fail('unsafe-village-id');
    const entry = page.locator(`${villageEntry(villageId)} a`);
    // Both facts are read together; a count that throws is taken as no entries.
    const lookAtList = () => Promise.all([readActiveVillageId(page), entry.count().catch(() => 0)]);
    const [loss, list] = await Promise.all([detectSessionLoss(page), lookAtList()]);
    if (loss) return fail(loss.reason);

    let result = await pressEntry(list);
    if (result.reason === 'village-list-not-shown') {
      // Recovery is tried for a missing list only. Its test of success accepts any other outcome,
      // so a retry that ends in 'village-not-listed' counts as a working page and that failure is
      // passed on.
      const recovery = await lostPage.recoverLostPage(page, {
        reason: result.reason,
        checkAuth: () => detectSessionLoss(page),
        // The list is read afresh here, because the first look describes the page as it was before
        // the recovery.
        retry: async () => pressEntry(await lookAtList()),
        succeeded: ({ reason }) => reason !== 'village-list-not-shown',
      });
      if (recovery.authState) return fail(recovery.authState.reason);
      // Without a result from the recovery the first failure stands.
      result = recovery.result ?? result;
    }
    if (result.success) lostPage.noteGamePageWorking();
    return result;

    async function pressEntry([activeVillageId, entries]: [string | null, number]): Promise<VillageSwitch> {
      // No active village means that the list is not drawn yet. The values passed in are then
      // stale, so both are read again after the wait.
      if (activeVillageId === null) {
        if (!(await waitForElement(page, FRAME.village, LIST_TIMEOUT_MS))) return fail('village-list-not-shown');
        [activeVillageId, entries] = await lookAtList();
      }
      if (activeVillageId === villageId) {
        return { success: true, clicked: false, villageId, reason: 'already-active', presses: 0 };
      }
      // This comes after the check for the active village, so a village that is already active
      // succeeds even if its entry was not counted.
      if (entries === 0) return fail('village-not-listed');

      const pressOnce = () => clickWithProvenEffect(page, entry);
      // The entry leads to whichever page the game likes.
      const press = await pressUntilHeard(page, '.php', pressOnce, isWithoutEffect);
      // A known block on page input is the more exact reason and goes before the general one.
      if (!press.clicked) return fail(pageInputBlockedReason() ?? 'village-entry-not-pressed');
      // From here on the press has been made, so failures carry clicked true. A lost session is
      // reported ahead of an unconfirmed village, since it explains why the sidebar shows nothing.
      const [lossAfter, shownVillageId] = await Promise.all([detectSessionLoss(page), readActiveVillageId(page)]);
      if (lossAfter) return fail(lossAfter.reason, true);
      // The reading just taken saves the polling when the page has already changed; otherwise the
      // sidebar gets up to 15 seconds to follow.
      if (shownVillageId !== villageId && !(await verifyActiveVillage(page, villageId))) {
        return fail('active-state-not-confirmed', true);
      }
      return { success: true, clicked: true, villageId, reason: 'activated', presses: 1 };
    }
  };
}
