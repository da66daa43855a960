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

type FrameSelectors = { headerLink: string; viewButton: string; village: string };

export function readPageHealth(frame: FrameSelectors): PageHealth {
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
  // Whatever may stand for a field or building: a false alarm would load the page anew again and again.
  const village = '#resourceFieldContainer, .resourceField, .buildingSlot, [data-aid], #build';
  const isVillageShown = document.querySelector(village) !== null;
  const isOldView = /^\/dorf[12]\.php$/.test(location.pathname) && performance.now() > 60_000;
  return {
    isWhole,
    isHeaderUnseen: isHeaderShown || viewButtons.length === 0 ? false : isDrawn || null,
    isVillageHidden: isVillageShown ? false : (isWhole && isOldView) || null,
    failedAddress: !isWhole && (isServerError || isBrowserError) ? (load?.name ?? '') : null,
  };
}
