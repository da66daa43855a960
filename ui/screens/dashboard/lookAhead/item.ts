import type { ModuleKey } from '../modules.ts';

/**
 * Whether planned work will happen: "ok" when it will, "wait" when something known holds it, "blocked" when it can't go
 * ahead as things stand, "scheduled" when that is decided only then.
 */
export type Verdict = 'ok' | 'wait' | 'blocked' | 'scheduled';

/** One piece of work that a module has planned. */
export type AheadItem = {
  module: ModuleKey;
  at: number | null;
  task: string;
  village?: string | null;
  verdict: Verdict;
  reason?: string | null;
  /** When the wait should be over. */
  readyAt?: number | null;
};
