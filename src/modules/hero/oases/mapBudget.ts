/*
 * Works out how many moves and clicks may still be spent, from the settings and the counters in
 * the discovery state. A counter belongs to one day and reads as zero on another, so nothing has
 * to reset it at midnight. Fresh reads are held to the day's limit alone; a hover refresh is also
 * held to the session's limit and leaves room for a fresh read.
 */
import { type MapBudget, SPEND_UNIT, type SpendUnit } from '../map/tileSource.ts';
import type { OasisSettings } from '../settings/heroSettingsTypes.ts';
import type { DiscoveryState } from '../state/discoveryState.ts';

export type RemainingBudget = { today: number; dayLeft: number; session: number };

/**
 * Ties a spend unit to its counter in the discovery state and to its two limits in the settings.
 * The keys must be the values of `SpendUnit`, as they are looked up by it.
 */
export const BUDGET_FIELDS = {
  move: { counter: 'moves', perSession: 'movesPerSession', perDay: 'movesPerDay' },
  click: { counter: 'clicks', perSession: 'clicksPerSession', perDay: 'clicksPerDay' },
} as const;

/** Opening the map, going to the oasis, and pressing it. */
export const FRESHNESS_BUDGET: Readonly<MapBudget> = { moves: 2, clicks: 1 };

const HOVER_REFRESH_BUDGET: Readonly<MapBudget> = { moves: 2, clicks: 0 };

export function remainingBudget(
  settings: OasisSettings,
  discovery: DiscoveryState,
  dayKey: string,
  unit: SpendUnit,
): RemainingBudget {
  const { perSession, perDay } = BUDGET_FIELDS[unit];
  const today = spentOn(dayKey, discovery, unit);
  // Never below zero, even when the daily limit was lowered after more had been spent.
  const dayLeft = Math.max(0, settings[perDay] - today);
  return { today, dayLeft, session: Math.min(settings[perSession], dayLeft) };
}

export function withSpent(discovery: DiscoveryState, unit: SpendUnit, dayKey: string): DiscoveryState {
  // Returns a new state. With 97 spent on the same day the count becomes 98; with a counter of
  // another day it starts again at 1.
  return { ...discovery, [BUDGET_FIELDS[unit].counter]: { day: dayKey, count: spentOn(dayKey, discovery, unit) + 1 } };
}

/** Only the day limits a fresh read, not the session. */
export function freshnessBudget(settings: OasisSettings, discovery: DiscoveryState, dayKey: string): MapBudget {
  const left = (unit: SpendUnit) => remainingBudget(settings, discovery, dayKey, unit).dayLeft;
  return {
    moves: Math.min(FRESHNESS_BUDGET.moves, left(SPEND_UNIT.MOVE)),
    clicks: Math.min(FRESHNESS_BUDGET.clicks, left(SPEND_UNIT.CLICK)),
  };
}

export function isFreshnessBudgetSpent(settings: OasisSettings, discovery: DiscoveryState, dayKey: string): boolean {
  const { moves, clicks } = freshnessBudget(settings, discovery, dayKey);
  // One move is enough to go on, though the full budget has two. Without a click the dialog cannot
  // be opened, so that alone counts as spent.
  return moves < 1 || clicks < 1;
}

/** Always leaves the moves of one fresh read. */
export function hoverRefreshBudget(settings: OasisSettings, discovery: DiscoveryState, dayKey: string): MapBudget {
  // With 97 of 100 moves spent and a session limit of at least 3, three are left; less the two
  // kept for a fresh read, the hover gets one. With 99 spent the result would be -1, which is
  // raised to 0.
  const spare = remainingBudget(settings, discovery, dayKey, SPEND_UNIT.MOVE).session - FRESHNESS_BUDGET.moves;
  return { ...HOVER_REFRESH_BUDGET, moves: Math.max(0, Math.min(HOVER_REFRESH_BUDGET.moves, spare)) };
}

function spentOn(dayKey: string, discovery: DiscoveryState, unit: SpendUnit): number {
  const { day, count } = discovery[BUDGET_FIELDS[unit].counter];
  return day === dayKey ? count : 0;
}
