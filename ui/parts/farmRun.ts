import type { LongBreakModuleSettings, LongBreakSettings } from '../../src/config/longBreak.ts';
import type { StatusSnapshot } from '../../src/control/status/statusSnapshot.ts';
import type { FarmObstacle } from '../../src/modules/farm/farmCycleResult.ts';
import type { FarmSettings } from '../../src/modules/farm/farmSettings.ts';
import type { TextKey } from '../i18n/dictionaries.ts';
import { translate } from '../i18n/translate.ts';
import { formatTimeOfDay, NOT_AVAILABLE } from './format.ts';

export type FarmWorkerState = { key: TextKey; tone: 'neutral' | 'accent' | 'success' };

/** When the farm sends next, and what it waits for. */
export type FarmRun = {
  state: 'after-break' | 'inspection' | 'now' | 'countdown' | 'unknown';
  /** What the farm's timer counts to. */
  at: number | null;
  /** When the long break that holds the farm lets it go, as far as known. */
  resumeMs: number | null;
  mode: LongBreakModuleSettings['mode'];
  /** Whether the back end told the mode itself. */
  published: boolean;
};

const OBSTACLE_KEYS: Readonly<Record<FarmObstacle, TextKey>> = {
  noVillage: 'reason.noEnabledVillage',
  noListTab: 'farm.note.noListTab',
  noLists: 'farm.note.noLists',
  noTargets: 'farm.note.noTargets',
  noTroops: 'farm.note.noTroops',
  tooManyLists: 'farm.note.tooManyLists',
  switchedOffUnreadable: 'farm.note.switchedOffUnreadable',
  startAllRefused: 'farm.note.startAllRefused',
};

export function describeFarmWorkerState({
  enabled,
  inFlight,
  botState,
}: {
  enabled: boolean;
  /** Whether a run is on its way. */
  inFlight: boolean;
  botState: StatusSnapshot['bot']['state'];
}): FarmWorkerState {
  if (inFlight) return { key: 'farm.workerStates.running', tone: 'success' };
  if (!enabled) return { key: 'farm.workerStates.disabled', tone: 'neutral' };
  if (botState === 'running') return { key: 'farm.workerStates.waiting', tone: 'accent' };
  return { key: 'farm.workerStates.idle', tone: 'neutral' };
}

/** What keeps the farm from sending anything; null while nothing is known of. */
export function describeFarmObstacle(
  { standstill }: Pick<StatusSnapshot['farm'], 'standstill'>,
  settings: FarmSettings | null,
): string | null {
  if (settings?.farmListCount === 0) return `${translate('farm.settings.listCountLabel')}: 0`;
  return standstill?.obstacle ? translate(OBSTACLE_KEYS[standstill.obstacle]) : null;
}

/** The settings count only where the back end has published nothing. */
export function getDashboardFarmRun(
  status: StatusSnapshot,
  settings: LongBreakSettings | null,
  nowMs: number,
): FarmRun {
  const { farm, longBreak, inspection } = status;
  const publishedMode = longBreak?.modules.farm.mode ?? null;
  const mode = publishedMode ?? settings?.modules.farm.mode ?? 'follow';
  const run = { mode, published: publishedMode !== null, resumeMs: null, at: farm.nextRunAt };

  const held = run.published
    ? publishedBreak(farm, nowMs)
    : mode === 'follow' && sharedBreak(status, settings?.modules.farm.earlyReturnMinutes ?? 0, nowMs);
  if (held) return { ...run, ...held, at: held.resumeMs, state: 'after-break' };
  if (run.at === null) return { ...run, state: 'unknown' };
  if (run.at > nowMs) return { ...run, state: 'countdown' };
  return { ...run, state: inspection.active ? 'inspection' : 'now' };
}

/** What stands in place of the countdown to the next send; null while that says it all. */
export function describeDashboardFarmRun({ state, resumeMs }: FarmRun): string | null {
  if (state === 'inspection') return translate('inspection.badge');
  if (state === 'now') return translate('hero.schedule.now');
  if (state !== 'after-break') return null;
  return translate('execution.ahead.afterBreak', {
    time: resumeMs === null ? NOT_AVAILABLE : formatTimeOfDay(resumeMs),
  });
}

type HeldByBreak = { resumeMs: number | null };

function publishedBreak({ pause, nextRunAt }: StatusSnapshot['farm'], nowMs: number): HeldByBreak | null {
  if (pause?.reason !== 'long-break' || pause.resumeAt <= nowMs) return null;
  return nextRunAt === null || nextRunAt <= pause.resumeAt ? { resumeMs: pause.resumeAt } : null;
}

/** The account's break, which the farm may leave early. */
function sharedBreak(
  { generatedAt, liveStatus, farm: { nextRunAt } }: StatusSnapshot,
  earlyReturnMinutes: number,
  nowMs: number,
): HeldByBreak | null {
  const session = liveStatus?.session;
  if (session?.state !== 'break' || nextRunAt === null) return null;
  if (session.timeLeft?.kind !== 'break-remaining') return nextRunAt <= nowMs ? { resumeMs: null } : null;
  const resumeMs = generatedAt + session.timeLeft.ms - earlyReturnMinutes * 60_000;
  return resumeMs > nowMs && nextRunAt < resumeMs ? { resumeMs } : null;
}
