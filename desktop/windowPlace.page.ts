import type { WindowBounds, WindowPlace } from '../src/application/browser/createBrowserRuntime.ts';

/** Runs in a page that has a window of its own: where another window has to go so that both can be seen; null where they can. */
export function findPlaceBeside({ left, top, width }: WindowBounds): WindowPlace | null {
  /** As much of a window as its owner notices. */
  const SEEN_PX = 150;
  const TITLE_BAR_PX = 48;
  if (Math.abs(left - screenX) >= SEEN_PX || Math.abs(top - screenY) >= SEEN_PX) return null;

  const { availWidth } = screen;
  const leftEdge: number = Reflect.get(screen, 'availLeft') ?? 0;
  const rightmost = Math.max(leftEdge, leftEdge + availWidth - width);
  const isRoomOnRight = rightmost - screenX >= screenX - leftEdge;
  return { left: isRoomOnRight ? rightmost : leftEdge, top: screenY + TITLE_BAR_PX };
}
