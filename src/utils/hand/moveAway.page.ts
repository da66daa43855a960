import type { PageElement, Point } from '../gamePage.ts';

export type MoveAwayRequest = {
  /** Steps from the middle of the element, tried in turn. */
  ways: Point[];
  margins: { marginTop: number; marginBottom: number; marginLeft: number; marginRight: number };
};

/** A place near the element where the pointer rests on nothing that answers to it; null when the element has no box. */
export function findRestingPoint(found: PageElement | PageElement[], { ways, margins }: MoveAwayRequest): Point | null {
  const element = Array.isArray(found) ? found[0] : found;
  const box = element?.getBoundingClientRect();
  if (!element || !box || box.width <= 0 || box.height <= 0) return null;

  const left = margins.marginLeft;
  const top = margins.marginTop;
  const right = window.innerWidth - margins.marginRight;
  const bottom = window.innerHeight - margins.marginBottom;
  const nearby = ways.map((way) => ({
    x: Math.round(Math.min(right, Math.max(left, box.x + box.width / 2 + way.x))),
    y: Math.round(Math.min(bottom, Math.max(top, box.y + box.height / 2 + way.y))),
  }));
  const corners = [left, right].flatMap((x) => [top, bottom].map((y) => ({ x, y })));
  const rests = ({ x, y }: Point) => {
    const hit = document.elementFromPoint(x, y);
    const control = 'input, button, select, textarea, a, label, [role="button"], [onclick], [class*="checkbox" i]';
    return hit !== null && !element.contains(hit) && hit.closest(control) === null;
  };
  return [...nearby, ...corners].find(rests) ?? nearby.at(-1) ?? null;
}
