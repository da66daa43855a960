import { BUILD_PAGE } from '../../game/buildPage.ts';
import { FRAME, VILLAGE_PARTS } from '../../game/frame.ts';

export type PageHealth = {
  /** The address that failed, when the browser or the server shows an error in place of its page. */
  failedAddress: string | null;
  /** Whether the game's header and its village list are both there. */
  isWhole: boolean;
  /** Whether the header has no size, as without its style sheet; null while that may still come. */
  isHeaderUnseen: boolean | null;
  /** Whether a village view lacks its fields or buildings for good; null while it may be slow, and where nothing tells. */
  isVillageHidden: boolean | null;
};

export const PAGE_HEALTH_SELECTORS = {
  headerLink: FRAME.headerLink,
  viewButton: FRAME.viewButton,
  village: FRAME.village,
  /** Whatever may stand for a field or building: a false alarm would load the page anew again and again. */
  villagePart: [...Object.values(VILLAGE_PARTS), '[data-aid]', BUILD_PAGE.build].join(', '),
};

export function readPageHealth(frame: typeof PAGE_HEALTH_SELECTORS): PageHealth {
  const [load] = performance.getEntriesByType('navigation');
  const isWhole = [frame.headerLink, frame.village].every((part) => document.querySelector(part));
  const isServerError = load !== undefined && 'responseStatus' in load && Number(load.responseStatus) >= 500;
  const isBrowserError = /^(chrome-error:|about:neterror)/.test(document.documentURI);
  const viewButtons = [...document.querySelectorAll(frame.viewButton)];
  const isHeaderShown = viewButtons.some((button) => {
    const { width, height } = button.getBoundingClientRect();
    return width * height > 0;
  });
  const isDrawn = document.readyState === 'complete' || performance.now() > 20_000;
  const isVillageShown = document.querySelector(frame.villagePart) !== null;
  const isOldView = /^\/dorf[12]\.php$/.test(location.pathname) && performance.now() > 60_000;
  return {
    isWhole,
    isHeaderUnseen: isHeaderShown || viewButtons.length === 0 ? false : isDrawn || null,
    isVillageHidden: isVillageShown ? false : (isWhole && isOldView) || null,
    failedAddress: !isWhole && (isServerError || isBrowserError) ? (load?.name ?? '') : null,
  };
}
