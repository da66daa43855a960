import type { BotStatus } from '../../../src/control/status/botStatus.ts';
import type { Tone } from '../../parts/draw.ts';
import { formatClockCountdown, NOT_AVAILABLE, NOTHING } from '../../parts/format.ts';

export type Value = { text: string; tone: Tone };

export type Timer = { text: string; isLive: boolean };

export const UNKNOWN: Value = { text: NOT_AVAILABLE, tone: 'muted' };

export function plain(text: string | null | undefined): Value {
  return { text: text || NOT_AVAILABLE, tone: 'default' };
}

export function count(value: number | null | undefined): Value {
  return plain(value === null || value === undefined ? null : String(value));
}

/** Counts down for a module that is on; one that is off has nothing to wait for. */
export function timerTo(isOn: boolean | null, at: number | null | undefined, nowMs: number): Timer {
  if (isOn === false) return { text: NOTHING, isLive: false };
  if (!isOn || at === null || at === undefined) return { text: NOT_AVAILABLE, isLive: false };
  return { text: formatClockCountdown(at, nowMs), isLive: true };
}

/** What was planned; nobody knows it of a bot that doesn't run. */
export function planned<T>({ state }: Pick<BotStatus, 'state'>, plan: T): T | null {
  return state === 'running' ? plan : null;
}

/** The moment of an ISO text. */
export function dashboardIsoMs(text: string | null | undefined): number | null {
  const time = Date.parse(text ?? '');
  return Number.isNaN(time) ? null : time;
}

/** A moment that is still to come. */
export function ahead(at: number | null | undefined, nowMs: number): number | null {
  return at && at > nowMs ? at : null;
}
