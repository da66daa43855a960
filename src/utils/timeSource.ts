import { uptime } from 'node:os';

/** What every sleep runs on. A simulation brings one that skips; limits on the page never ask it. */
export type TimeSource = {
  setTimer(run: () => void, delayMs: number): NodeJS.Timeout;
  clearTimer(timer: NodeJS.Timeout): void;
  /** How long the computer has been on, asleep or not: unlike the date, nobody sets it. */
  uptimeMs(): number;
  /** Hears of time that a quick hand has saved. */
  noteSaved(ms: number): void;
  /** What a pause between two looks at the page takes. */
  betweenLooks(ms: number): number;
  /** Resolves when the open page knows the date. */
  whenPageFollows(): Promise<void> | void;
};

let source: TimeSource = {
  setTimer: (run, delayMs) => setTimeout(run, delayMs),
  clearTimer: (timer) => clearTimeout(timer),
  uptimeMs: () => uptime() * 1_000,
  noteSaved() {},
  betweenLooks: (ms) => ms,
  whenPageFollows() {},
};

export const getTimeSource = (): TimeSource => source;

/** For timers that are no sleep. */
export const systemTimers: Pick<TimeSource, 'setTimer' | 'clearTimer'> = {
  setTimer: (run, delayMs) => source.setTimer(run, delayMs),
  clearTimer: (timer) => source.clearTimer(timer),
};

export function setTimeSource(simulated: TimeSource): void {
  source = simulated;
}
