import type { GamePage } from '../utils/gamePage.ts';

/** A module's part in a run. */
export type BotWorker = {
  /** As the platform's policy and the status know it. */
  name: string;
  /** Works until the signal aborts; if it fails, the whole run ends. */
  start(page: GamePage, options: { signal: AbortSignal }): Promise<unknown>;
  /** Whether it only observes, so that inspection mode leaves it on. */
  runsInInspection?: boolean;
  /** Whether it can't wait for the village list. */
  isUrgent?: boolean;
  /** Brings back, before anything starts, what an earlier run left to do. */
  restore?(): void;
  /** Resolves when nothing that it set going is under way any more. */
  whenIdle?(): Promise<unknown>;
  /** After a run: empties its queue and forgets what belonged to the run. */
  reset?(): void;
};
