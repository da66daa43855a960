import type { LongBreakSettings } from '../../../src/config/longBreak.ts';
import type { StatusSnapshot } from '../../../src/control/status/statusSnapshot.ts';
import type { TextKey } from '../../i18n/dictionaries.ts';
import { describeDashboardFarmRun, getDashboardFarmRun } from '../../parts/farmRun.ts';
import { formatCountdownFromTimestamp, NOTHING } from '../../parts/format.ts';

type BotState = StatusSnapshot['bot']['state'];
export type FarmWorkerState = { key: TextKey; tone: 'neutral' | 'accent' | 'success' };
export type FarmTimer = { text: string; kind: 'countdown' | 'words' | 'idle' };

export function describeFarmWorkerState({
  enabled,
  inFlight,
  botState,
}: {
  enabled: boolean;
  /** Whether a run is on its way. */
  inFlight: boolean;
  botState: BotState;
}): FarmWorkerState {
  if (inFlight) return { key: 'farm.workerStates.running', tone: 'success' };
  if (!enabled) return { key: 'farm.workerStates.disabled', tone: 'neutral' };
  if (botState === 'running') return { key: 'farm.workerStates.waiting', tone: 'accent' };
  return { key: 'farm.workerStates.idle', tone: 'neutral' };
}

/** By the owner's press or by plan; scouting holds the game page too, but sends nothing. */
export function isFarmSending({ farm, execution: { holder } }: Pick<StatusSnapshot, 'farm' | 'execution'>): boolean {
  return farm.manualCycle.inFlight || (holder?.module === 'farm' && holder.action === 'cycle');
}

/** Why nothing happens, when it is up to the owner. */
export function describeFarmPageNoteKey({
  enabled,
  botState,
}: {
  enabled: boolean;
  botState: BotState;
}): TextKey | null {
  if (!enabled) return 'farm.note.disabled';
  return botState === 'running' ? null : 'farm.note.botStopped';
}

export function describeFarmTimer(
  status: StatusSnapshot,
  longBreakSettings: LongBreakSettings | null,
  nowMs: number,
): FarmTimer {
  const { enabled, nextRunAt } = status.farm;
  if (!enabled) return { text: NOTHING, kind: 'idle' };
  const words =
    status.bot.state === 'running' && describeDashboardFarmRun(getDashboardFarmRun(status, longBreakSettings, nowMs));
  if (words) return { text: words, kind: 'words' };
  return { text: formatCountdownFromTimestamp(nextRunAt, nowMs), kind: nextRunAt === null ? 'idle' : 'countdown' };
}
