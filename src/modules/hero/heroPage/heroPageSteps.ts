import { waitForDocument } from '../../../game/waitForAddress.ts';
import { errorCode } from '../../../utils/errors.ts';
import type { GamePage, Locator } from '../../../utils/gamePage.ts';
import { HUMAN_MOUSE_POINT_NOT_ON_TARGET } from '../../../utils/hand/aim.ts';
import { type ClickOptions, humanMouseClick } from '../../../utils/hand/click.ts';
import { HUMAN_MOUSE_DEADLINE_EXCEEDED, HUMAN_MOUSE_DEADLINE_INVALID } from '../../../utils/hand/deadline.ts';
import type { HeroTiming } from '../timing/heroTiming.ts';
import { HERO_PAGE_REASON, type HeroPageReason } from './heroPageCodes.ts';
import { withoutTrailingSlashes } from './parsers/heroText.ts';

/** The small steps on the hero's pages. None of them throws. */
export type HeroPageSteps = {
  readonly page: GamePage;
  readonly timings: HeroTiming;
  isAt(pathname: string): boolean;
  /** Null when the page does not answer. */
  count(selector: string): Promise<number | null>;
  /** Whether such an element becomes visible in time. */
  appears(selector: string): Promise<boolean>;
  /** Null when the click went well. */
  click(target: Locator, reasonIfPressed: HeroPageReason, options?: ClickOptions): Promise<ClickFailure | null>;
};

/** `clicked`: the press may have reached the game all the same. */
type ClickFailure = { reason: HeroPageReason; clicked: boolean; code: string | null };

/** The hand's refusals that come before the button goes down. */
const UNPRESSED_CLICKS = new Map<string | null, HeroPageReason>([
  [HUMAN_MOUSE_DEADLINE_EXCEEDED, HERO_PAGE_REASON.CLICK_DEADLINE],
  [HUMAN_MOUSE_DEADLINE_INVALID, HERO_PAGE_REASON.CLICK_DEADLINE_INVALID],
  [HUMAN_MOUSE_POINT_NOT_ON_TARGET, HERO_PAGE_REASON.CLICK_POINT_NOT_ON_TARGET],
]);

export function createHeroPageSteps(page: GamePage, timings: HeroTiming): HeroPageSteps {
  return {
    page,
    timings,
    isAt(pathname) {
      const url = page.url();
      return URL.canParse(url) && withoutTrailingSlashes(new URL(url).pathname) === pathname;
    },
    count: (selector) =>
      page
        .locator(selector)
        .count()
        .catch(() => null),
    async appears(selector) {
      const timeout = timings.heroPageTimeoutMs;
      const endsAt = performance.now() + timeout;
      try {
        await page.locator(selector).first().waitFor({ state: 'visible', timeout });
      } catch {
        return false;
      }
      // What stands behind the element, such as its script, may still be on its way.
      await waitForDocument(page, Math.max(1, endsAt - performance.now()));
      return true;
    },
    async click(target, reasonIfPressed, options) {
      try {
        await humanMouseClick(page, target, { deadlineMs: timings.heroClickDeadlineMs, ...options });
        return null;
      } catch (error) {
        const code = errorCode(error);
        const refusal = UNPRESSED_CLICKS.get(code);
        return { reason: refusal ?? reasonIfPressed, clicked: !refusal, code };
      }
    },
  };
}
