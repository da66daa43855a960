/*
 * Derives what the farm page says from a status snapshot and keeps no state of its own. The note
 * and the timer both look at the farm switch and the bot state first, and leave the finer cases to
 * the helpers shared with the dashboard.
 */
import type { LongBreakSettings } from '../../../src/config/longBreak.ts';
import type { StatusSnapshot } from '../../../src/control/status/statusSnapshot.ts';
import type { FarmSettings } from '../../../src/modules/farm/farmSettings.ts';
import { translate } from '../../i18n/translate.ts';
import { describeDashboardFarmRun, describeFarmObstacle, getDashboardFarmRun } from '../../parts/farmRun.ts';
import { formatMinutesCountdown, NOTHING } from '../../parts/format.ts';

type BotState = StatusSnapshot['bot']['state'];
export type FarmTimer = { text: string; kind: 'countdown' | 'words' | 'idle' };

/** By the owner's press or by plan; scouting holds the game page too, but sends nothing. */
export function isFarmSending({ farm, execution: { holder } }: Pick<StatusSnapshot, 'farm' | 'execution'>): boolean {
  // A manual cycle in flight counts whoever holds the page, even if nobody does.
  return farm.manualCycle.inFlight || (holder?.module === 'farm' && holder.action === 'cycle');
}

/** Why nothing happens. */
export function describeFarmPageNote(
  { enabled, botState, standstill }: Pick<StatusSnapshot['farm'], 'enabled' | 'standstill'> & { botState: BotState },
  settings: FarmSettings | null,
): string | null {
  // The order is the priority: with farming off and the bot stopped, the note names the switch. An
  // obstacle is looked for only when farming is on and the bot runs.
  if (!enabled) return translate('farm.note.disabled');
  if (botState !== 'running') return translate('farm.note.botStopped');
  return describeFarmObstacle({ standstill }, settings);
}

export function describeFarmTimer(
  status: StatusSnapshot,
  longBreakSettings: LongBreakSettings | null,
  nowMs: number,
): FarmTimer {
  const { enabled, nextRunAt } = status.farm;
  if (!enabled || status.bot.state !== 'running') return { text: NOTHING, kind: 'idle' };
  const words = describeDashboardFarmRun(getDashboardFarmRun(status, longBreakSettings, nowMs));
  // Words go before the countdown: a run due exactly at nowMs reads "now" in English, not 0:00.
  if (words) return { text: words, kind: 'words' };
  // Without a next run there is nothing to count down, so the kind is idle although the same
  // formatter makes the text.
  return { text: formatMinutesCountdown(nextRunAt, nowMs), kind: nextRunAt === null ? 'idle' : 'countdown' };
}
