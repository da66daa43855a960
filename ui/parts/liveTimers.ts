import { projectConstructionTiming } from './constructionTiming.ts';
import { setAttribute, setText, setWidth } from './draw.ts';

/** Marks an element whose countdown moves between two polls; null stops it where it stands. */
export function setLiveCountdown(element: HTMLElement, finishAtMs: number | null): void {
  element.classList.toggle('tl-live-countdown', finishAtMs !== null);
  setAttribute(element, 'data-countdown-finish', finishAtMs === null ? null : String(finishAtMs));
  if (finishAtMs !== null) drawCountdown(element, Date.now());
}

/** Marks a bar that fills up between two moments. */
export function setLiveProgress(bar: HTMLElement, span: { startAtMs: number; finishAtMs: number } | null): void {
  bar.classList.toggle('tl-live-progress', span !== null);
  setAttribute(bar, 'data-progress-start', span && String(span.startAtMs));
  setAttribute(bar, 'data-progress-finish', span && String(span.finishAtMs));
  if (span) drawProgress(bar, Date.now());
}

/** Moves every live countdown and bar of the page. */
export function tickLiveTimers(nowMs: number = Date.now()): void {
  for (const element of document.querySelectorAll<HTMLElement>('.tl-live-countdown')) drawCountdown(element, nowMs);
  for (const bar of document.querySelectorAll<HTMLElement>('.tl-live-progress')) drawProgress(bar, nowMs);
}

function drawCountdown(element: HTMLElement, nowMs: number): void {
  const left = project(element.dataset.countdownFinish, undefined, nowMs);
  if (left) setText(element, left.text);
}

function drawProgress(bar: HTMLElement, nowMs: number): void {
  const progress = project(bar.dataset.progressFinish, bar.dataset.progressStart, nowMs)?.progress ?? null;
  if (progress !== null) setWidth(bar, Math.round(100 * progress));
}

function project(finish: string | undefined, start: string | undefined, nowMs: number) {
  const finishAtMs = timeIn(finish);
  return finishAtMs === null ? null : projectConstructionTiming({ finishAtMs, startAtMs: timeIn(start) }, nowMs);
}

function timeIn(text: string | undefined): number | null {
  const time = text ? Number(text) : Number.NaN;
  return Number.isFinite(time) ? time : null;
}
