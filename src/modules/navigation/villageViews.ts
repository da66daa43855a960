/*
 * Brings the page to one of the game's village views by pressing its header button, unless the
 * address shows that view already. A button must first prove itself by its classes and link; after
 * the press the address, the document and, if asked for, the active village are checked in turn.
 * Each step that falls short returns its own failure code with the facts seen, so a caller can
 * tell a missing button from a page that did not load.
 */
import { waitForElement } from '../../game/elements.ts';
import { awaitActiveVillageId, VILLAGE_VIEWS, type VillageViewKey } from '../../game/frame.ts';
import { waitForDocument, waitForUrlFragment } from '../../game/waitForAddress.ts';
import type { GamePage, Locator } from '../../utils/gamePage.ts';
import { type ClickVillageViewControl, createHeaderClick, type HeaderClickDeps } from './headerClick.ts';
import {
  BUILD_UI_NAVIGATION_CODE,
  type NavigationResult,
  navigationFailure,
  type VillageViewReached,
} from './navigationResult.ts';

/** The ways to the game's two village views: only by the round buttons in its header, never by address. */
export type VillageViews = {
  navigateToVillageView(
    page: GamePage,
    viewKey: VillageViewKey,
    options?: { expectedVillageId?: string | number | null },
  ): Promise<NavigationResult<VillageViewReached>>;
  resolveVillageViewControl(page: GamePage, viewKey: VillageViewKey): Promise<Locator | null>;
  clickVillageViewControl: ClickVillageViewControl;
};

const ATTRIBUTE_TIMEOUT_MS = 5_000;
const CONTENT_TIMEOUT_MS = 10_000;

export function createVillageViews(deps: HeaderClickDeps): VillageViews {
  const clickVillageViewControl = createHeaderClick(deps);

  return {
    resolveVillageViewControl,
    clickVillageViewControl,
    async navigateToVillageView(page, view, { expectedVillageId = null } = {}) {
      // Checked at run time as well as by the type, because the next line takes the view's entry
      // apart and would throw on a missing one.
      if (!(view in VILLAGE_VIEWS)) return navigationFailure(BUILD_UI_NAVIGATION_CODE.VIEW_UNKNOWN, { view });
      const { selector, urlFragment } = VILLAGE_VIEWS[view];
      // The page is already there, so no button is looked up or pressed, and the result says
      // clicked false.
      if (page.url().includes(urlFragment)) return reached(page, view, { clicked: false });

      const control = await resolveVillageViewControl(page, view);
      if (!control) return navigationFailure(BUILD_UI_NAVIGATION_CODE.CONTROL_NOT_RESOLVED, { view, selector });
      const click = await clickVillageViewControl(page, control, { view });
      if (!click.ok) return navigationFailure(BUILD_UI_NAVIGATION_CODE.CLICK_FAILED, { view });
      // A press that went through proves nothing about the page, so the address has to change too;
      // the failure carries the address that stayed.
      if (!(await waitForUrlFragment(page, urlFragment))) {
        return navigationFailure(BUILD_UI_NAVIGATION_CODE.CONTEXT_NOT_LOADED, { view, url: page.url() });
      }
      await waitForDocument(page);

      // The village is read only after the document has loaded, so that the answer comes from the
      // new page and not the one left behind.
      if (expectedVillageId !== null) {
        const observedVillageId = await awaitActiveVillageId(page);
        // Both sides are compared as text, so an expected 7 matches an observed '7'. An observed
        // null matches no expected village.
        if (observedVillageId !== String(expectedVillageId)) {
          const details = { view, expectedVillageId, observedVillageId };
          return navigationFailure(BUILD_UI_NAVIGATION_CODE.VILLAGE_IDENTITY_MISMATCH, details);
        }
      }
      return reached(page, view, { clicked: true });
    },
  };
}

/** The game can draw a view a moment after its document; one that stays empty is judged by whoever reads it. */
async function reached(
  page: GamePage,
  view: VillageViewKey,
  { clicked }: Pick<VillageViewReached, 'clicked'>,
): Promise<VillageViewReached> {
  // The outcome of this wait is not looked at: content that fails to appear still gives ok true.
  // The address is read after the wait.
  await waitForElement(page, VILLAGE_VIEWS[view].content, CONTENT_TIMEOUT_MS);
  return { ok: true, clicked, url: page.url() };
}

/** The header's button of a view; null when it is missing or not what it should be. */
async function resolveVillageViewControl(page: GamePage, view: VillageViewKey): Promise<Locator | null> {
  const { selector, requiredClasses, href } = VILLAGE_VIEWS[view];
  const control = page.locator(selector);
  // An attribute that cannot be read within five seconds becomes null, which later counts as no
  // classes or an empty address.
  const read = (name: string) => control.getAttribute(name, { timeout: ATTRIBUTE_TIMEOUT_MS }).catch(() => null);
  const [classes, address] = await Promise.all([read('class'), read('href')]);
  const names = classes?.split(/\s+/) ?? [];
  // Whole class names are compared, not parts of the text: with 'city' required, 'city active'
  // passes and 'cityView' does not. Both the classes and the link must fit.
  return requiredClasses.every((name) => names.includes(name)) && href.test(address ?? '') ? control : null;
}
