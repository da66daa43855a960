/*
 * Splits the time in which the page is held among its uses, added up by the holder's label. It
 * wraps the time source and listens to the tab, and both only note until when a use lasts. A
 * sampler then deals out the time since the previous sample: first to the noted uses by rank, and
 * what remains to the browser or to computing, by whether the event loop was idle. Each change of
 * a noted end or of the hold therefore samples first, so that past time is settled under the old
 * state.
 */
import { performance } from 'node:perf_hooks';
import type { Page } from 'playwright-core';
import { pageLock } from '../../src/core/pageLock.ts';
import { getHumanMs, setHumanPace } from '../../src/utils/pace.ts';
import { getTimeSource, setTimeSource } from '../../src/utils/timeSource.ts';

/** What a moment of a hold is spent on. Where two fall together, it counts for the one that stands first. */
export const USES = ['person', 'dispatch', 'loading', 'looks', 'stillness', 'computing', 'browser'] as const;
export type Use = (typeof USES)[number];
/**
 * Milliseconds for each use.
 */
export type Spent = Record<Use, number>;

export type HoldsOfAKind = { label: string; spent: Spent };

/** A sleep is known by who asks for it. */
const SLEEPERS = [
  [/waitForDispatch/, 'dispatch'],
  [/pauseBeforeLook/, 'looks'],
  [/settle/, 'stillness'],
  [/\bfollow\b/, 'person'],
] as const;
const SAMPLE_EVERY_MS = 2;
const TIMER_LATENESS_MS = 2;

/** Times every hold of the page, at a person's pace. */
export function meterHolds(tab: Page) {
  const holder = () => pageLock.getPageLockSnapshot().holder;
  const time = getTimeSource();
  const kinds = new Map<string, HoldsOfAKind>();
  // The moment at which each use ends, on the clock of performance.now. A missing entry counts as
  // long past.
  const until: Partial<Spent> = {};
  let hold: HoldsOfAKind | null = null;
  let last = { at: performance.now(), idleMs: performance.eventLoopUtilization().idle };
  let humanMs = getHumanMs();

  setHumanPace(1);
  setTimeSource({
    ...time,
    async whenPageFollows() {
      await time.whenPageFollows();
      beginHold(holder()?.label ?? 'unnamed');
    },
    noteSaved(ms) {
      // getHumanMs is a running total, so the growth since the last note is the length of this
      // pause.
      const lastsMs = getHumanMs() - humanMs;
      humanMs += lastsMs;
      begin('person', lastsMs);
      time.noteSaved(ms);
    },
    setTimer(run, delayMs) {
      sample();
      const use = whoSleeps(last.at + delayMs);
      if (!use) return time.setTimer(run, delayMs);
      // A pause lasts until its timer rings, which may be late.
      const ringsBy = last.at + delayMs + TIMER_LATENESS_MS;
      // Of overlapping pauses of one use, the latest end counts. Only the timer that set this end
      // may correct it when it rings: a pause of 100 ms begun at 1,000 is noted until 1,102, and a
      // ring at 1,101 cuts it to that.
      until[use] = Math.max(until[use] ?? 0, ringsBy);
      const ring = () => {
        if (until[use] === ringsBy) until[use] = performance.now();
        run();
      };
      return time.setTimer(ring, delayMs);
    },
  });
  // The end of a load is unknown at first, so it stays open until the load event closes it.
  tab.on('request', (request) => request.isNavigationRequest() && begin('loading', Number.POSITIVE_INFINITY));
  tab.on('load', () => begin('loading', 0));
  const sampler = setInterval(sample, SAMPLE_EVERY_MS);

  return {
    kinds: () => [...kinds.values()],
    [Symbol.dispose]() {
      clearInterval(sampler);
      setTimeSource(time);
    },
  };

  function whoSleeps(endsAt: number): Use | undefined {
    // A timer that ends within a person's pause belongs to that pause, whoever asks for it.
    if (endsAt < (until.person ?? 0) + TIMER_LATENESS_MS) return 'person';
    const askers = String(new Error().stack);
    return SLEEPERS.find(([name]) => name.test(askers))?.[1];
  }

  function beginHold(label: string): void {
    sample();
    hold = kinds.get(label) ?? { label, spent: nothingSpent() };
    kinds.set(label, hold);
  }

  function begin(use: Use, lastsMs: number): void {
    sample();
    until[use] = last.at + lastsMs;
  }

  function sample(): void {
    const before = last;
    // Renewed even when nobody holds the page, so that the time between two holds is not charged
    // to the next one.
    last = { at: performance.now(), idleMs: performance.eventLoopUtilization().idle };
    if (!holder()) hold = null;
    if (!hold) return;
    const { spent } = hold;
    let from = before.at;
    for (const use of USES) {
      // Say 10 ms have passed, with a person's pause noted for the first 4 and a look for the
      // first 7. The person gets 4, the look the next 3, and 3 are left; if the loop was idle for
      // 2 ms, the browser gets 2 and computing 1.
      const to = Math.max(from, Math.min(until[use] ?? 0, last.at));
      spent[use] += to - from;
      from = to;
    }
    const idleMs = Math.min(last.at - from, last.idleMs - before.idleMs);
    spent.browser += idleMs;
    spent.computing += last.at - from - idleMs;
  }
}

export function nothingSpent(): Spent {
  // A new object on each call, because the callers add to it in place.
  return { person: 0, dispatch: 0, loading: 0, looks: 0, stillness: 0, computing: 0, browser: 0 };
}
