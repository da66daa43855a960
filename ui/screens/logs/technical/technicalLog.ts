/*
 * Collects log entries in a waiting list and moves them into the pane in batches. Live entries are
 * listened for before the history is requested, and drawing is held back until that request has
 * settled and the log is visible. Both the waiting list and the pane are bounded, so a long hidden
 * spell costs little memory.
 */
import type { LogEntry } from '../../../../src/logging/logStore.ts';
import { byId, make } from '../../../parts/elements.ts';
import { letGo } from '../../../parts/letGo.ts';
import type { Page } from '../../../shell/page.ts';
import { formatLogLine, isNearBottom, joinHistory, levelClassName, MAX_LOG_DOM_NODES } from './logLines.ts';

/** The back end's console, for whoever follows step by step. */
export type TechnicalLog = {
  setVisible(isVisible: boolean): void;
  scrollToEnd(): void;
};

/** Lines may come many at a time: they are drawn together, once a frame, and not at all while nobody looks. */
export function startTechnicalLog({ commands }: Page): TechnicalLog {
  const pane = byId('logContainer');
  let waiting: LogEntry[] = [];
  let isVisible = false;
  let isScheduled = false;
  let hasHistory = false;
  let isFollowing = true;

  pane.addEventListener('scroll', () => {
    // Remembered from the last scroll, because once lines are appended the distance to the end has
    // already grown.
    isFollowing = isNearBottom(pane);
  });
  commands.onLog(appendLogEntry);
  letGo(loadHistory());

  return {
    setVisible(next) {
      isVisible = next;
      schedule();
    },
    scrollToEnd() {
      isFollowing = true;
      draw();
    },
  };

  async function loadHistory(): Promise<void> {
    const history: unknown = await commands.getLogHistory().catch(() => null);
    if (Array.isArray(history)) waiting = joinHistory(history, waiting);
    // Set after a failed request as well, or live lines would never be drawn.
    hasHistory = true;
    schedule();
  }

  function appendLogEntry(entry: LogEntry): void {
    waiting.push(entry);
    // Trimming starts at 1001 waiting lines and goes back to 500, so the array isn't copied for
    // every entry.
    if (waiting.length > 2 * MAX_LOG_DOM_NODES) waiting = waiting.slice(-MAX_LOG_DOM_NODES);
    schedule();
  }

  function schedule(): void {
    if (!isVisible || !hasHistory || isScheduled) return;
    isScheduled = true;
    requestAnimationFrame(() => {
      isScheduled = false;
      draw();
    });
  }

  function draw(): void {
    // Checked again because the log may have been hidden since the frame was requested; the lines
    // then go on waiting.
    if (!isVisible || !hasHistory) return;
    const lines = waiting.slice(-MAX_LOG_DOM_NODES);
    waiting = [];
    pane.append(...lines.map((entry) => make('div', `log-line ${levelClassName(entry.level)}`, formatLogLine(entry))));
    while (pane.childElementCount > MAX_LOG_DOM_NODES) pane.firstElementChild?.remove();
    if (isFollowing) pane.scrollTop = pane.scrollHeight;
  }
}
