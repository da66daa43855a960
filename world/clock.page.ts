/** Runs in a page before its own scripts: lets its clock be moved on, and its timers run so many times quicker. */
export function keepClock(pace: number): void {
  const COUNTDOWN_TICK_MS = 200;
  const dateNow = Date.now;
  const pageNow = performance.now.bind(performance);
  const once = window.setTimeout;
  const every = window.setInterval;
  const countdowns: (() => void)[] = [];
  const [load] = performance.getEntriesByType('navigation');
  /** What was skipped before the page was written is in its countdowns already. */
  const writtenAt = (load instanceof PerformanceNavigationTiming && load.serverTiming[0]?.duration) || 0;
  let skippedMs = writtenAt;

  Date.now = () => dateNow() + skippedMs;
  performance.now = () => pageNow() + skippedMs - writtenAt;
  Object.defineProperty(performance, 'timeOrigin', { value: performance.timeOrigin + writtenAt });
  Object.assign(window, {
    setTimeout: (run: () => void, ms = 0) => once(run, ms / pace),
    setInterval(run: () => void, ms = 0) {
      if (ms >= COUNTDOWN_TICK_MS) countdowns.push(run);
      return every(run, ms);
    },
    [Symbol.for('follow the clock')](toMs: number) {
      if (toMs <= skippedMs) return;
      skippedMs = toMs;
      for (const tick of countdowns) tick();
    },
  });
}

/** Tells a page of all the time that was skipped. One that still loads has not yet noted when it was opened. */
export function followClock(skippedMs: number): void {
  if (document.readyState !== 'loading') Reflect.get(window, Symbol.for('follow the clock'))?.(skippedMs);
}
