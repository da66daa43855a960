import type { NpcBudgetDecision } from '../exchange/goldBudget.ts';
import type { NpcConfig } from '../settings/npcSettings.ts';
import type { WorkerState } from './workerState.ts';

/** The automatic exchange as the screens see it. While no check is planned, all fields of the plan are null. */
export type NpcExchangeAutoSnapshot = ReturnType<typeof projectAutoSnapshot>;

export type AutoFacts = {
  config: NpcConfig;
  state: WorkerState;
  /** The owner's own run included. */
  running: boolean;
  /** For an automatic run whose price is not known yet. */
  budget: NpcBudgetDecision;
  now: number;
};

export function projectAutoSnapshot({ config, state, running, budget, now }: AutoFacts) {
  const { enabled, mode, auto } = config.npcExchange;
  const { planned, lastStartedAt, lastCompletedAt, lastResult } = state;
  return {
    enabled,
    mode,
    autoEnabled: auto.enabled,
    running,
    selectedIntervalMinutes: planned?.selectedIntervalMinutes ?? null,
    scheduleMode: planned?.scheduleMode ?? null,
    nextCheckReason: planned?.nextCheckReason ?? null,
    forecastAt: planned?.forecastAt ?? null,
    basedOnObservedAt: planned?.basedOnObservedAt ?? null,
    lastStartedAt,
    lastCompletedAt,
    nextCheckAt: planned?.nextCheckAt ?? null,
    secondsUntilNextCheck: planned && Math.max(0, Math.round((planned.nextCheckAt - now) / 1_000)),
    lastStatus: lastResult?.status ?? null,
    lastResult,
    checkIntervalMinutesRange: { ...auto.checkIntervalMinutesRange },
    minimumCropToExchange: auto.minimumCropToExchange,
    cropFillPercentToExchange: auto.cropFillPercentToExchange,
    dailyMaxSpendGold: budget.dailyMaxSpend,
    spentToday: budget.spentToday,
    remainingToday: budget.remaining,
    dailyLimitReached: budget.outcome === 'blocked',
  };
}
