import { setImmediate as nextTurn, setTimeout as sleep } from 'node:timers/promises';
import { createPracticeWorld, type PracticeWorldOptions } from '../../world/world.ts';
import { createSkippingClock } from './skippingClock.ts';

export type StageSetting = Pick<PracticeWorldOptions, 'scenario' | 'ledger'> & {
  /** Whether time that would only be waited for is skipped; it is, unless this says no. */
  skipsTime?: boolean;
  /**
   * The world's answers, the pages' own timers and the pauses between two looks go so many times quicker. The bot's
   * limits stay, so a page that is `late` or `slow` is no longer so.
   */
  pagePace?: number;
};

export type Limits = {
  /** By the bot's date. */
  withinMs?: number;
  /** By the wall clock. */
  patienceMs?: number;
};

/** The world and its date: what outlives every bot that plays in it. */
export type Stage = ReturnType<typeof createStage>;

export const SECOND = 1_000;
export const MINUTE = 60 * SECOND;
export const HOUR = 60 * MINUTE;
export const DAY = 24 * HOUR;

/** Only hosts like the game's own may name a file. */
const DOMAIN = 'practice.travian.com';
/** A condition is looked at this often: by the date, and while somebody works by the wall clock. */
const STRIDE_MS = SECOND;
const GLANCE_MS = 4;

export function createStage({ scenario, ledger, skipsTime = true, pagePace = 1 }: StageSetting) {
  const world = createPracticeWorld({ scenario, ledger, pagePace, domain: DOMAIN });
  const followers = new Set<() => Promise<unknown>>([world.showTime]);
  const clock = createSkippingClock({
    booksSavedTime: skipsTime,
    pagePace,
    onSkip: world.skip,
    showTime: () => Promise.all([...followers].map((follow) => follow())),
  });

  return {
    world,
    clock,
    /** Who shows the date on a page. */
    followers,

    /** Lets time pass until the condition answers something, and answers that; null when a limit came first. */
    async until<T>(condition: () => T | Promise<T>, { withinMs = 2 * HOUR, patienceMs = 240 * SECOND }: Limits = {}) {
      const endsAt = clock.now() + withinMs;
      const givesUpAt = performance.now() + patienceMs;
      for (;;) {
        const isLast = clock.now() >= endsAt || performance.now() >= givesUpAt;
        const answer = await condition();
        if (answer || isLast) {
          await clock.show();
          return answer || null;
        }
        await step(endsAt);
      }
    },

    async pass(ms: number): Promise<void> {
      for (const endsAt = clock.now() + ms; clock.now() < endsAt; ) await step(endsAt);
      await clock.show();
    },
  };

  async function step(endsAt: number): Promise<void> {
    const limitAt = Math.min(endsAt, clock.now() + STRIDE_MS);
    do {
      // Whoever woke takes the page within this turn, if he wants it.
      await nextTurn();
      if (!skipsTime || clock.isBusy()) return sleep(GLANCE_MS);
      clock.jump(limitAt);
    } while (clock.now() < limitAt);
    // Asked, the world catches up, and its ledger with it.
    world.state();
  }
}
