import type { Box, PageElement, Point, Size } from '../gamePage.ts';

/** A box around the target that scrolls, with the room left in both directions. */
export type Scroller = {
  box: Box;
  above: number;
  below: number;
  /** Where the wheel turns just this scroller; null when there is no such place in view. */
  wheelUp: Point | null;
  wheelDown: Point | null;
};

export type ScrollView = {
  viewport: Size;
  /** Null when the target is gone or takes no room. */
  box: Box | null;
  /** From the innermost to the document itself, which always comes last. */
  scrollers: Scroller[];
  /** How far bars that stay in place, such as a cookie banner, reach into the target's column of the window. */
  bars: { top: number; bottom: number };
};

/** Where the pointer is, and further places for it as shares of a scroller's visible part. */
export type WheelSpots = { pointer: Point; spots: Point[] };

export function readScrollView(found: PageElement | PageElement[], { pointer, spots }: WheelSpots): ScrollView {
  const viewport = { width: window.innerWidth, height: window.innerHeight };
  const element = Array.isArray(found) ? found[0] : found;
  const bounds = element?.getBoundingClientRect();
  if (!element || !bounds || bounds.width <= 0 || bounds.height <= 0) {
    return { viewport, box: null, scrollers: [], bars: { top: 0, bottom: 0 } };
  }

  const root = document.scrollingElement ?? document.documentElement;
  const roomIn = (scroller: Element) => ({
    above: scroller.scrollTop,
    below: scroller.scrollHeight - scroller.clientHeight - scroller.scrollTop,
  });
  const scrolls = (candidate: Element) =>
    candidate.scrollHeight > candidate.clientHeight + 1 &&
    /auto|scroll|overlay/.test(getComputedStyle(candidate).overflowY);

  const turnedAt = ({ x, y }: Point, direction: 'above' | 'below') => {
    const hit = document.elementFromPoint(x, y);
    // Over these the wheel changes a value, draws or belongs to another document.
    if (!hit || hit.closest('input:not([type="checkbox"]), select, textarea, canvas, iframe')) return null;
    for (let at: Element | null = hit; at && at !== document.body && at !== root; at = at.parentElement) {
      if (getComputedStyle(at).touchAction === 'none') return null;
      if (scrolls(at) && roomIn(at)[direction] >= 1) return at;
    }
    return root;
  };
  const describe = (scroller: Element, box: Box, isFixed: boolean) => {
    const left = Math.max(0, box.x);
    const top = Math.max(0, box.y);
    const width = Math.min(viewport.width, box.x + box.width) - left;
    const height = Math.min(viewport.height, box.y + box.height) - top;
    // Where a map fills the middle, the target's own column still scrolls.
    const places = [{ left, width }, bounds].flatMap((column) =>
      spots.map((spot) => ({
        x: Math.round(column.left + spot.x * column.width),
        y: Math.round(top + spot.y * height),
      })),
    );
    const wheelPoint = (direction: 'above' | 'below') =>
      width > 0 && height > 0
        ? ([pointer, ...places].find((place) => turnedAt(place, direction) === scroller) ?? null)
        : null;
    const { above, below } = isFixed ? { above: 0, below: 0 } : roomIn(scroller);
    return {
      box,
      above,
      below,
      wheelUp: above >= 1 ? wheelPoint('above') : null,
      wheelDown: below >= 1 ? wheelPoint('below') : null,
    };
  };

  const column = Math.min(Math.max(1, bounds.x + bounds.width / 2), viewport.width - 1);
  const barAt = (y: number): DOMRect | null => {
    let at = document.elementFromPoint(column, y);
    while (at && getComputedStyle(at).position !== 'fixed') at = at.parentElement;
    const bar = at && !at.contains(element) ? at.getBoundingClientRect() : null;
    return bar && bar.height < viewport.height / 2 ? bar : null;
  };
  // Some float a little off the edge.
  const [low, lowest] = [viewport.height - 120, viewport.height - 2];
  const bars = {
    top: (barAt(1) ?? barAt(120))?.bottom ?? 0,
    bottom: viewport.height - ((barAt(lowest) ?? barAt(low))?.top ?? viewport.height),
  };

  const scrollers: Scroller[] = [];
  let isFixed = false;
  for (let at: Element | null = element; at && at !== document.body && at !== root; at = at.parentElement) {
    if (at !== element && scrolls(at)) {
      const outer = at.getBoundingClientRect();
      const box = {
        x: outer.x + at.clientLeft,
        y: outer.y + at.clientTop,
        width: at.clientWidth,
        height: at.clientHeight,
      };
      scrollers.push(describe(at, box, false));
    }
    if (getComputedStyle(at).position === 'fixed') {
      isFixed = true;
      break;
    }
  }
  scrollers.push(describe(root, { x: 0, y: 0, ...viewport }, isFixed));
  const { x, y, width, height } = bounds;
  return { viewport, box: { x, y, width, height }, scrollers, bars };
}
