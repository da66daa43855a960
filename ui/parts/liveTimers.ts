import { projectConstructionTiming } from './constructionTiming.ts';
import { setAttribute, setText } from './draw.ts';

/** Marks an element whose countdown moves between two polls; null stops it where it stands. */
export function setLiveCountdown(element: HTMLElement, finishAtMs: number | null): void {
  element.classList.toggle('tl-live-countdown', finishAtMs !== null);
  setAttribute(element, 'data-countdown-finish', finishAtMs === null ? null : String(finishAtMs));
  if (finishAtMs !== null) drawCountdown(element, Date.now());
}

/** Moves every live countdown of the page, but for those on screens that nobody looks at. */
export function tickLiveTimers(nowMs: number = Date.now()): void {
  for (const element of document.getElementsByClassName('tl-live-countdown')) {
    if (element instanceof HTMLElement && !element.closest('.view:not(.active)')) drawCountdown(element, nowMs);
  }
}

function drawCountdown(element: HTMLElement, nowMs: number): void {
  const left = projectConstructionTiming(
    { finishAtMs: Number(element.dataset.countdownFinish), startAtMs: null },
    nowMs,
  );
  if (left) setText(element, left.text);
}
