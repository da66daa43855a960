import type { Box, PageElement, Point, Size } from '../gamePage.ts';

/**
 * What else than the target itself may lie under a press: an element that holds or labels the target, or any match
 * within the target's own nearest `within`.
 */
export type HitTestAccept = string | { selector: string; within: string };

export type AimRequest = {
  /** Where the pointer is: kept when it still is on the target. */
  at: Point | null;
  /** Candidates as shares of the target's width and height, best first. */
  spots: Point[];
  accept: HitTestAccept | null;
};

export type Aim = {
  viewport: Size;
  /** Null when the target is gone or takes no room. */
  box: Box | null;
  /** A point at which the page itself finds the target. */
  point: Point | null;
  /** Whether a press there leads to an address. */
  isLink: boolean;
};

export function aimInPage(found: PageElement | PageElement[], { at, spots, accept }: AimRequest): Aim {
  const viewport = { width: window.innerWidth, height: window.innerHeight };
  const element = Array.isArray(found) ? found[0] : found;
  const bounds = element?.getBoundingClientRect();
  if (!element || !bounds || bounds.width <= 0 || bounds.height <= 0) {
    return { viewport, box: null, point: null, isLink: false };
  }

  const { x, y, width, height } = bounds;
  const insetX = Math.min(5, width / 4);
  const insetY = Math.min(5, height / 4);
  const points = spots.map((spot) => ({
    x: Math.round(x + insetX + spot.x * (width - 2 * insetX)),
    y: Math.round(y + insetY + spot.y * (height - 2 * insetY)),
  }));
  // The middle of a link that wraps over two lines may lie beside both of its parts.
  const middles = [...element.getClientRects()].map((part) => ({
    x: Math.round(part.x + part.width / 2),
    y: Math.round(part.y + part.height / 2),
  }));
  const isOnTarget = (point: Point) => {
    const hit = document.elementFromPoint(point.x, point.y);
    if (!hit || hit === document.body || hit === document.documentElement) return false;
    if (element.contains(hit)) return true;
    if (accept === null) return false;
    if (typeof accept !== 'string') {
      return element.closest(accept.within)?.contains(hit.closest(accept.selector)) ?? false;
    }
    const holder = hit.closest(accept);
    return holder?.contains(element) || (holder instanceof HTMLLabelElement && holder.control === element);
  };
  const candidates = at ? [at, ...points, ...middles] : [...points, ...middles];
  const address = element.closest('a[href]')?.getAttribute('href') ?? '#';
  const isLink = !/^(#|javascript:|$)/.test(address);
  return { viewport, box: { x, y, width, height }, point: candidates.find(isOnTarget) ?? null, isLink };
}
