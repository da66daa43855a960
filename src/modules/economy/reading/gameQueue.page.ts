/*
 * Reads the game's construction list from the page into plain texts and flags, and leaves their
 * meaning to the caller. The function runs in the browser on the elements that the selector
 * matched, and gets the village views as an argument because module constants are out of its
 * reach. It reports container, list and drawn view separately, so that an idle village can be told
 * from a page that is not ready.
 */
import { VILLAGE_VIEWS } from '../../../game/frame.ts';

export type GameBuildQueueDomResult = {
  containerPresent: boolean;
  ulPresent: boolean;
  items: GameBuildQueueRawItem[];
  /** The page is a village view that has been drawn: no list then means no construction. */
  pageReady: boolean;
};

/**
 * Null means that the element or attribute was absent. Unreadable text is kept as it is, so the
 * parser can tell a missing timer from a broken one.
 */
export type GameBuildQueueRawItem = {
  position: number;
  onclickAttr: string | null;
  nameText: string | null;
  lvlText: string | null;
  hasBuildDuration: boolean;
  hasTimerEl: boolean;
  timerValueAttr: string | null;
  timerDataValueAttr: string | null;
  timerText: string | null;
  timerCounting: string | null;
};

/** What a village view has in its address and, once it is drawn, on its page. */
export type DrawnView = { urlFragment: string; content: string };

export const TRAVIAN_BUILD_QUEUE_SELECTOR = '.buildingList';
export const DRAWN_VIEWS: DrawnView[] = Object.values(VILLAGE_VIEWS).map(({ urlFragment, content }) => ({
  urlFragment,
  content,
}));

export function computeTravianBuildQueueDomResult([container]: Element[], views: DrawnView[]): GameBuildQueueDomResult {
  // `:scope >` admits direct children only, so lists nested deeper are not counted as
  // constructions.
  const list = container?.querySelector(':scope > ul');
  const items = [...(list?.querySelectorAll(':scope > li') ?? [])].map((item, index) => {
    const name = item.querySelector('.name');
    // The level sits inside the name element. It is removed from a copy, since removing it from
    // the original would change the page on screen.
    const bareName = name && document.importNode(name, true);
    bareName?.querySelector('.lvl')?.remove();
    const duration = item.querySelector('.buildDuration');
    const timer = duration?.querySelector('.timer');
    return {
      position: index + 1,
      onclickAttr: item.querySelector('a[onclick]')?.getAttribute('onclick') ?? null,
      nameText: bareName?.textContent ?? null,
      lvlText: name?.querySelector('.lvl')?.textContent ?? null,
      hasBuildDuration: Boolean(duration),
      hasTimerEl: Boolean(timer),
      timerValueAttr: timer?.getAttribute('value') ?? null,
      timerDataValueAttr: timer?.getAttribute('data-value') ?? null,
      timerText: timer?.textContent ?? null,
      timerCounting: timer?.getAttribute('counting') ?? null,
    };
  });
  return {
    containerPresent: Boolean(container),
    ulPresent: Boolean(list),
    items,
    pageReady: views.some(
      ({ urlFragment, content }) => location.href.includes(urlFragment) && document.querySelector(content) !== null,
    ),
  };
}
