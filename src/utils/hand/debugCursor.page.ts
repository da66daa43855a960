import type { Point } from '../gamePage.ts';

/** Draws a red dot that follows the pointer and lets every press through. */
export function drawDebugCursor({ x, y }: Point): void {
  const id = 'talovenDebugCursor';
  document.getElementById(id)?.remove();
  const dot = document.createElement('div');
  dot.id = id;
  dot.style.cssText =
    'position:fixed;left:-6px;top:-6px;width:12px;height:12px;border-radius:50%;background:#e02020;' +
    'box-shadow:0 0 0 2px #fff;pointer-events:none;z-index:2147483647';
  const place = (left: number, top: number) => {
    dot.style.transform = `translate(${left}px, ${top}px)`;
  };
  const follow = (event: MouseEvent) => {
    if (dot.isConnected) place(event.clientX, event.clientY);
    else window.removeEventListener('mousemove', follow, true);
  };
  window.addEventListener('mousemove', follow, true);
  place(x, y);
  document.documentElement.append(dot);
}

export function removeDebugCursor(): void {
  document.getElementById('talovenDebugCursor')?.remove();
}
