/** The time that the plane lives in; a rig brings one that skips. */
export type Time = {
  now(): number;
  setTimer(run: () => void, delayMs: number): NodeJS.Timeout;
  clearTimer(timer: NodeJS.Timeout): void;
};

export type Clock = ReturnType<typeof createClock>;

const SYSTEM_TIME: Time = { now: Date.now, setTimer: setTimeout, clearTimer: clearTimeout };

/** All is kept in true time, so that it compares with the game's ledger. Only what the plane says can be skewed. */
export function createClock(time: Time = SYSTEM_TIME) {
  let skewMs = 0;

  return {
    ...time,
    /** An instant, as the plane's own clock names it. */
    say: (at: number | null) => (at === null ? null : new Date(at + skewMs).toISOString()),
    skew(ms: number): void {
      skewMs = ms;
    },
  };
}
