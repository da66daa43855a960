/*
 * Describes what is remembered of a training building and rebuilds it from raw JSON. Reading is
 * lenient: a field of the wrong kind becomes null, 0 or false instead of spoiling the entry, so
 * callers get a complete entry even from nothing. Visit state and observed units are kept apart,
 * because one can be cleared while the other stays.
 */
import type { TrainingBuildingEntry } from '../../../config/village.ts';
import { asInteger, asRecord, asText } from '../../../utils/readers.ts';
import { buildingStateKey } from '../../villages/villageMilitary.ts';
import { normalizeObservedUnits, type ObservedUnit } from '../page/observedUnits.ts';

/** What is remembered of one training building. Times are ISO texts. */
export type MilitaryBuildingStateEntry = {
  /** Visits in a row whose order was not confirmed. */
  failedVisits: number;
  /**
   * Anything but null means paused. The text is not checked to be a time.
   */
  pausedAt: string | null;
  pauseReason: string | null;
  schedule: BuildingSchedule | null;
  units?: ObservedUnit[];
  unitsObservedAt?: string | null;
};

export type BuildingSchedule = {
  needVisitAt: string;
  /** When its queue was read. */
  observedAt: string | null;
  /**
   * An absolute time, so what is left of the queue can be worked out later without a new reading.
   */
  queueEndAt: string | null;
  reason: string | null;
  /** Whether resources are all that its queue may lack. */
  fillable: boolean;
};

/** By `buildingStateKey`. */
export type BuildingEntries = Readonly<Record<string, MilitaryBuildingStateEntry>>;

/**
 * `buildings: null` on failure allows `states.buildings?.[key]` without a look at `ok` first.
 */
export type BuildingStates =
  { ok: true; buildings: BuildingEntries } | { ok: false; error: BuildingStateError; buildings: null };

export type BuildingStateError = (typeof BUILDING_STATE_ERROR)[keyof typeof BUILDING_STATE_ERROR];

export const BUILDING_STATE_ERROR = {
  UNREADABLE: 'military-state-unreadable',
  WRITE_FAILED: 'military-state-write-failed',
  WORLD_NOT_SELECTED: 'military-state-world-not-selected',
} as const;

/**
 * It names no units on purpose: spread over an entry, it resets the visit state and leaves the
 * units alone.
 */
export const UNVISITED = { failedVisits: 0, pausedAt: null, pauseReason: null, schedule: null } as const;

export function stateKeyOf(villageId: string, { type, buildingId }: TrainingBuildingEntry): string {
  return buildingStateKey(villageId, type, buildingId);
}

export function readEntry(raw: unknown): MilitaryBuildingStateEntry {
  const entry = asRecord(raw) ?? {};
  const units = normalizeObservedUnits(entry.units);
  return {
    failedVisits: Math.max(0, asInteger(entry.failedVisits) ?? 0),
    pausedAt: asText(entry.pausedAt),
    pauseReason: asText(entry.pauseReason),
    schedule: readSchedule(entry.schedule),
    ...(units && { units, unitsObservedAt: asText(entry.unitsObservedAt) }),
  };
}

/**
 * `pauseReason` needs no check, as it is set together with `pausedAt`.
 */
export function holdsVisitState({ failedVisits, pausedAt, schedule }: MilitaryBuildingStateEntry): boolean {
  return failedVisits > 0 || pausedAt !== null || schedule !== null;
}

/** What the page did not show this time stays as it was known. */
export function mergeUnits(stored: readonly ObservedUnit[], observed: readonly ObservedUnit[]): ObservedUnit[] {
  // Keyed by unit, so an observed unit takes the place of the stored one instead of standing
  // beside it.
  const units = new Map(stored.map((unit) => [unit.unitId, unit]));
  for (const { unitId, gameUnit, name } of observed) {
    const known = units.get(unitId);
    // A null from the page does not erase what is known: a stored `gameUnit` of 13 survives an
    // observed null.
    units.set(unitId, { unitId, gameUnit: gameUnit ?? known?.gameUnit ?? null, name: name ?? known?.name ?? null });
  }
  // Compared as numbers, since as texts '10' would come before '2'.
  return [...units.values()].sort((one, other) => Number(one.unitId) - Number(other.unitId));
}

function readSchedule(raw: unknown): BuildingSchedule | null {
  const schedule = asRecord(raw) ?? {};
  const needVisitAt = asTime(schedule.needVisitAt);
  // Without a readable visit time the whole schedule is dropped, even if its other times are good.
  if (needVisitAt === null) return null;
  return {
    needVisitAt,
    observedAt: asTime(schedule.observedAt),
    queueEndAt: asTime(schedule.queueEndAt),
    reason: asText(schedule.reason),
    fillable: schedule.fillable === true,
  };
}

function asTime(raw: unknown): string | null {
  return typeof raw === 'string' && !Number.isNaN(Date.parse(raw)) ? raw : null;
}
