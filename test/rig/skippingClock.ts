import type { TimeSource } from '../../src/utils/timeSource.ts';

/** One date for a world and all who play it: the system's, and all that was skipped. */
export type SkippingClock = {
  now(): number;
  skippedMs(): number;
  /** The time source of one life. */
  join(isBusy: () => boolean): TimeSource & { leave(): void };
  /** Whether somebody is at work that takes real time. */
  isBusy(): boolean;
  /** Moves the date to the end of the next sleep and ends it, but no further than the limit. */
  jump(limitAt: number): void;
  /** As if somebody had set the computer's clock by so much: the date went elsewhere, the time did not. */
  set(byMs: number): void;
  /** Brings the open pages up to the date. */
  show(): Promise<void>;
};

export type SkippingClockSetting = {
  /** Whether the time that a quick hand saves passes all the same. */
  booksSavedTime: boolean;
  pagePace: number;
  /** For a process whose `Date.now` is to be this clock. */
  wallNow?: () => number;
  onSkip(ms: number): void;
  showTime(): Promise<unknown>;
};

type Sleep = { at: number; run(): void; timer: NodeJS.Timeout; owner: object };

/** An open page is never further behind than this. */
const PAGE_LAG_MS = 250;
const LONGEST_TIMER_MS = 2 ** 31 - 1;

export function createSkippingClock(setting: SkippingClockSetting): SkippingClock {
  const { booksSavedTime, pagePace, onSkip, showTime, wallNow = () => Date.now() } = setting;
  const players = new Set<{ isBusy(): boolean }>();
  /** The one that ends first, first. */
  let sleeps: Sleep[] = [];
  let alarm: NodeJS.Timeout | undefined;
  let skippedMs = 0;
  let setByMs = 0;
  let shownMs = 0;
  let shown: Promise<unknown> = Promise.resolve();

  const now = () => wallNow() + skippedMs;

  return {
    now,
    show,
    skippedMs: () => skippedMs,
    set: (byMs) => {
      setByMs += byMs;
    },
    isBusy: () => [...players].some((player) => player.isBusy()),
    jump(limitAt) {
      skip(Math.min(sleeps[0]?.at ?? limitAt, limitAt) - now());
      wake();
    },
    join(isBusy) {
      const owner = { isBusy };
      players.add(owner);
      return {
        setTimer(run, delayMs) {
          // Only a name for the sleep: one alarm ends them all.
          const timer = setTimeout(() => {}, 0);
          const sleep = { at: now() + delayMs, run, timer, owner };
          if (players.has(owner)) sleeps.splice(sleeps.findLastIndex(({ at }) => at <= sleep.at) + 1, 0, sleep);
          setAlarm();
          return timer;
        },
        clearTimer: (timer) => drop((sleep) => sleep.timer === timer),
        uptimeMs: () => now() - setByMs,
        noteSaved: book,
        betweenLooks(ms) {
          book(ms - ms / pagePace);
          return Math.ceil(ms / pagePace);
        },
        whenPageFollows: show,
        leave() {
          players.delete(owner);
          drop((sleep) => sleep.owner === owner);
        },
      };

      function book(savedMs: number): void {
        if (!booksSavedTime || !players.has(owner)) return;
        skip(Math.round(savedMs));
        setAlarm();
        void show();
      }
    },
  };

  function skip(ms: number): void {
    if (ms <= 0) return;
    skippedMs += ms;
    onSkip(ms);
  }

  async function show(): Promise<void> {
    if (skippedMs - shownMs >= PAGE_LAG_MS) {
      shownMs = skippedMs;
      shown = showTime();
    }
    await shown;
  }

  function drop(isDropped: (sleep: Sleep) => boolean): void {
    sleeps = sleeps.filter((sleep) => !isDropped(sleep));
    setAlarm();
  }

  function setAlarm(): void {
    clearTimeout(alarm);
    if (sleeps[0]) alarm = setTimeout(wake, Math.min(sleeps[0].at - now(), LONGEST_TIMER_MS));
  }

  function wake(): void {
    const dueAt = now();
    while (sleeps[0] && sleeps[0].at <= dueAt) sleeps.shift()?.run();
    setAlarm();
  }
}
