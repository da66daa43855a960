/** How long the bot has been running today, in this process. */
export type SessionClock = {
  /** Told about every change of the bot's lifecycle. */
  onLifecycleState(state: string): void;
  getOnlineTodayMs(): number;
  isRunning(): boolean;
};

export function createSessionClock({ now = Date.now } = {}): SessionClock {
  let dayStart = midnightBefore(now());
  let accumulatedTodayMs = 0;
  let runningSince: number | null = null;

  return {
    onLifecycleState(state) {
      rollDay();
      if (state === 'running') {
        runningSince ??= now();
      } else {
        accumulatedTodayMs += openSpanMs();
        runningSince = null;
      }
    },
    getOnlineTodayMs() {
      rollDay();
      return accumulatedTodayMs + openSpanMs();
    },
    isRunning: () => runningSince !== null,
  };

  function rollDay(): void {
    const today = midnightBefore(now());
    if (today === dayStart) return;
    dayStart = today;
    accumulatedTodayMs = 0;
  }

  /** A run that began yesterday counts from midnight. */
  function openSpanMs(): number {
    return runningSince === null ? 0 : Math.max(0, now() - Math.max(runningSince, dayStart));
  }
}

function midnightBefore(at: number): number {
  return new Date(at).setHours(0, 0, 0, 0);
}
