import type { Config } from '../config/config.ts';
import type { LongBreakModule, LongBreakModuleSettings, LongBreakWindow } from '../config/longBreak.ts';
import { HOUR_MS, MINUTE_MS } from '../utils/durations.ts';
import { toIso } from '../utils/isoTime.ts';
import { drawInteger } from '../utils/numbers.ts';
import { type ActivityFeed, activityFeed } from './activityFeed.ts';

/** How one module stands to its breaks; all null while no long-break settings are known. */
export type LongBreakModuleState = {
  mode: LongBreakModuleSettings['mode'] | null;
  onBreak: boolean | null;
  /** When the module comes back from the break it is on. */
  resumeAt: number | null;
  nextBreakAt: number | null;
};

/**
 * When the bot stays away like a person who has other things to do: one shared window, and modules' own ones. The owner
 * hears of every break that begins or ends.
 */
export type LongBreaks = {
  /** Whether the module, or without one the shared window, is on a break now. Asking begins and ends breaks that are due. */
  isOnLongBreak(who?: { module?: LongBreakModule }): boolean;
  /** The shared window as it stands; looking at it moves nothing. */
  getLongBreakScheduleState(): { nextBreakAt: number | null; breakEndsAt: number | null };
  getLongBreakModuleStates(): Record<LongBreakModule, LongBreakModuleState>;
  /** The shared window was switched off: its running break ends, its planned one is forgotten. */
  dropSharedWindow(): void;
};

export type LongBreaksDeps = {
  config: Pick<Config, 'humanBehavior'>;
  feed?: Pick<ActivityFeed, 'recordActivity'>;
  now?: () => number;
  random?: () => number;
};

/** A planned break, or with an end one that has begun. */
type Break = { startsAt: number; endsAt: number | null };

const NO_BREAK = { onBreak: false, resumeAt: null, nextBreakAt: null };

export function createLongBreaks({
  config,
  feed = activityFeed,
  now = Date.now,
  random = Math.random,
}: LongBreaksDeps): LongBreaks {
  let shared: Break | null = null;
  const own = new Map<LongBreakModule, Break>();

  return {
    isOnLongBreak({ module } = {}) {
      advance(module);
      return (module ? stateOf(module) : viewBreak(shared, now())).onBreak === true;
    },
    getLongBreakScheduleState() {
      const { nextBreakAt, resumeAt } = viewBreak(shared, now());
      return { nextBreakAt, breakEndsAt: resumeAt };
    },
    getLongBreakModuleStates() {
      return {
        farm: stateOf('farm'),
        build: stateOf('build'),
        military: stateOf('military'),
        hero: stateOf('hero'),
        market: stateOf('market'),
      };
    },
    dropSharedWindow() {
      shared = move(shared, null);
    },
  };

  /** Moves the shared window whoever asks, so that it never stands still while every module keeps its own. */
  function advance(module: LongBreakModule | undefined): void {
    const settings = config.humanBehavior.longBreak;
    shared = move(shared, settings?.enabled ? settings : null);
    if (!module) return;
    const window = settings?.modules[module];
    const moved = move(own.get(module) ?? null, window?.mode === 'own' ? window : null, module);
    if (moved) own.set(module, moved);
    else own.delete(module);
  }

  /** Where a window stands now; nowhere once it is switched off. */
  function move(last: Break | null, window: LongBreakWindow | null, module?: LongBreakModule): Break | null {
    const next = window && nextBreak(isTooFarOff(last, window) ? null : last, window);
    if (next !== last) report(last, next, module);
    return next;
  }

  /** Planned before the owner wanted breaks more often. */
  function isTooFarOff(last: Break | null, { intervalMaxHours }: LongBreakWindow): boolean {
    return last?.endsAt === null && last.startsAt - now() > intervalMaxHours * HOUR_MS;
  }

  function nextBreak(last: Break | null, window: LongBreakWindow): Break {
    const at = now();
    if (last && at < (last.endsAt ?? last.startsAt)) return last;
    // One that would be over by now is not made up for: the computer slept, or nobody played.
    if (last?.endsAt === null && at - last.startsAt < window.durationMaxMinutes * MINUTE_MS) {
      const length = drawInteger(window.durationMinMinutes * MINUTE_MS, window.durationMaxMinutes * MINUTE_MS, random);
      return { startsAt: at, endsAt: at + length };
    }
    const pause = drawInteger(window.intervalMinHours * HOUR_MS, window.intervalMaxHours * HOUR_MS, random);
    return { startsAt: at + pause, endsAt: null };
  }

  function report(last: Break | null, next: Break | null, breakModule?: LongBreakModule): void {
    if (next?.endsAt) {
      const minutes = Math.round((next.endsAt - next.startsAt) / MINUTE_MS);
      const kind = breakModule ? 'moduleBreakStarted' : 'breakStarted';
      feed.recordActivity({ module: 'system', kind, params: { breakModule, minutes, until: toIso(next.endsAt) } });
    } else if (last?.endsAt) {
      const kind = breakModule ? 'moduleBreakEnded' : 'breakEnded';
      feed.recordActivity({ module: 'system', kind, params: { breakModule, next: next && toIso(next.startsAt) } });
    }
  }

  function stateOf(module: LongBreakModule): LongBreakModuleState {
    const settings = config.humanBehavior.longBreak?.modules[module];
    if (!settings) return { mode: null, onBreak: null, resumeAt: null, nextBreakAt: null };
    const { mode, earlyReturnMinutes } = settings;
    if (mode === 'never') return { mode, ...NO_BREAK };
    if (mode === 'own') return { mode, ...viewBreak(own.get(module) ?? null, now()) };
    return { mode, ...viewBreak(shared, now(), earlyReturnMinutes * MINUTE_MS) };
  }
}

/** An early return never reaches back before the break: a short one is then left out. */
function viewBreak(seen: Break | null, at: number, earlyReturnMs = 0) {
  if (!seen) return NO_BREAK;
  if (seen.endsAt === null) return { onBreak: false, resumeAt: null, nextBreakAt: seen.startsAt };
  const resumeAt = Math.max(seen.startsAt, seen.endsAt - earlyReturnMs);
  return at < resumeAt ? { onBreak: true, resumeAt, nextBreakAt: null } : NO_BREAK;
}
