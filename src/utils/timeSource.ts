import { uptime } from 'node:os';

/** What every sleep runs on. A simulation brings one that skips; limits on the page never ask it. */
export type TimeSource = {
  setTimer(run: () => void, delayMs: number): NodeJS.Timeout;
  clearTimer(timer: NodeJS.Timeout): void;
  /** How long the computer has been on, asleep or not: unlike the date, nobody sets it. */
  uptimeMs(): number;
  /** Hears of every pause and movement of the hand before it begins. */
  noteHumanTime(time: HumanTime): void;
  /** What a pause between two looks at the page takes. */
  betweenLooks(ms: number): number;
  /** Resolves when the open page knows the date. */
  whenPageFollows(): Promise<void> | void;
};

export type HumanTime = {
  lastsMs: number;
  /** How much of that has passed already. */
  caughtUpMs: number;
  /** What a quick hand spares. */
  savedMs: number;
};

let source: TimeSource = {
  setTimer: (run, delayMs) => setTimeout(run, delayMs),
  clearTimer: (timer) => clearTimeout(timer),
  uptimeMs: () => uptime() * 1_000,
  noteHumanTime() {},
  betweenLooks: (ms) => ms,
  whenPageFollows() {},
};

export const getTimeSource = (): TimeSource => source;

export function setTimeSource(simulated: TimeSource): void {
  source = simulated;
}
