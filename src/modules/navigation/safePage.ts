/*
 * Leaves a page alone if its address is already a village page, and otherwise tries to reach the
 * resource view. Session loss is asked about before that move, so a login form or the lobby is
 * reported as such and not as a missing control. The inner openResourceView is both the first try
 * and the retry that recovery makes, so both report in the same form.
 */
import { isVillagePage } from '../../game/pageState.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import type { LostPageRecovery } from '../pageSafety/lostPage.ts';
import { BUILD_UI_NAVIGATION_CODE, type BuildUiNavigationCode } from './navigationResult.ts';
import type { DetectSessionLoss, SessionLoss } from './sessionLoss.ts';
import type { VillageViews } from './villageViews.ts';

export type SafePage =
  | { success: true; url: string }
  | { success: false; reason: BuildUiNavigationCode | 'resource-view-click-failed'; url: string }
  | SessionLoss;

/** Urgent is what nobody has looked at the page for, and what can't wait for the next try. */
export type EnsureSafePage = (page: GamePage, options?: { isUrgent?: boolean }) => Promise<SafePage>;

/** Brings the page back to where every module finds its way: a village view or a building's page. */
export function createEnsureSafePage({
  detectSessionLoss,
  lostPage,
  navigateToVillageView,
}: {
  detectSessionLoss: DetectSessionLoss;
  lostPage: Pick<LostPageRecovery, 'recoverLostPage' | 'leaveErrorPage'>;
  navigateToVillageView: VillageViews['navigateToVillageView'];
}): EnsureSafePage {
  return async function ensureSafePage(page, { isUrgent } = {}) {
    // This comes before the address check, which looks at the URL alone and would end the call for
    // an error page shown under a village address.
    if (isUrgent) await lostPage.leaveErrorPage(page, { isUrgent });
    if (isVillagePage(page.url())) return { success: true, url: page.url() };
    const loss = await detectSessionLoss(page);
    if (loss) return loss;

    const first = await openResourceView();
    // Recovery is kept for a control that was not found; a failed click or another refusal goes
    // straight back to the caller.
    if (first.success || first.reason !== BUILD_UI_NAVIGATION_CODE.CONTROL_NOT_RESOLVED) return first;
    const { authState, result } = await lostPage.recoverLostPage(page, {
      reason: first.reason,
      checkAuth: () => detectSessionLoss(page),
      retry: openResourceView,
      succeeded: ({ success }) => success,
    });
    // A session loss found during recovery outranks the retry's result, and the first failure
    // stands when recovery yields neither.
    return authState ?? result ?? first;

    async function openResourceView(): Promise<SafePage> {
      const view = await navigateToVillageView(page, 'resource');
      if (view.ok) return { success: true, url: view.url };
      const isClick = view.code === BUILD_UI_NAVIGATION_CODE.CLICK_FAILED;
      return { success: false, reason: isClick ? 'resource-view-click-failed' : view.code, url: page.url() };
    }
  };
}
