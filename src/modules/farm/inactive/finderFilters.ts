/*
 * Turns unknown input into a complete set of search filters without refusing anything. Each field
 * is read on its own, so one bad value doesn't cost the others. The point to measure from is read
 * apart, because its mode decides which of its fields count.
 */
import { asBoolean, asFiniteNumber, asInteger, asRecord, oneOf, type Reader, within } from '../../../utils/readers.ts';

export type MeasureFrom = {
  mode: (typeof MEASURE_FROM_MODES)[number];
  villageId: string | null;
  x: number | null;
  y: number | null;
};

/** A bound of null is none. */
export type InactiveFinderFilters = {
  playerScope: (typeof PLAYER_SCOPES)[number];
  sortBy: (typeof SORT_ORDERS)[number];
  minDaysWithoutGrowth: number;
  distanceFrom: number | null;
  distanceTo: number | null;
  populationFrom: number | null;
  populationTo: number | null;
  withoutAlliance: boolean;
  measureFrom: MeasureFrom;
};

const PLAYER_SCOPES = ['inactive', 'all'] as const;
const SORT_ORDERS = ['distance', 'daysWithoutGrowth', 'growth'] as const;
const MEASURE_FROM_MODES = ['nearest', 'village', 'custom'] as const;
/**
 * Whole days; 0 or 8 falls outside and takes the default of 5.
 */
const MIN_DAYS_FILTER_RANGE = [1, 7] as const;

const DEFAULT_INACTIVE_FINDER_FILTERS = {
  playerScope: 'inactive',
  sortBy: 'distance',
  minDaysWithoutGrowth: 5,
  distanceFrom: null,
  distanceTo: 20,
  populationFrom: null,
  populationTo: null,
  withoutAlliance: true,
} as const;

/** What can't be used takes its default: a mistyped bound does not open the whole map. */
export function normalizeInactiveFinderFilters(input: unknown): InactiveFinderFilters {
  // Input that is no record is treated as an empty one, which gives the defaults throughout.
  const given = asRecord(input) ?? {};
  const defaults = DEFAULT_INACTIVE_FINDER_FILTERS;
  // Null or an empty text removes the bound on purpose, while a missing or unusable value takes
  // the default. For distanceTo, '' gives null and so no upper limit, but 'abc', -5 or a missing
  // field gives 20.
  const bound = (field: `${'distance' | 'population'}${'From' | 'To'}`, read: Reader<number>) => {
    const raw = given[field];
    return raw === null || raw === '' ? null : (within(0, Number.MAX_VALUE, read)(raw) ?? defaults[field]);
  };

  return {
    playerScope: oneOf(PLAYER_SCOPES)(given.playerScope) ?? defaults.playerScope,
    sortBy: oneOf(SORT_ORDERS)(given.sortBy) ?? defaults.sortBy,
    minDaysWithoutGrowth:
      within(...MIN_DAYS_FILTER_RANGE, asInteger)(given.minDaysWithoutGrowth) ?? defaults.minDaysWithoutGrowth,
    distanceFrom: bound('distanceFrom', asFiniteNumber),
    distanceTo: bound('distanceTo', asFiniteNumber),
    populationFrom: bound('populationFrom', asInteger),
    populationTo: bound('populationTo', asInteger),
    withoutAlliance: asBoolean(given.withoutAlliance) ?? defaults.withoutAlliance,
    measureFrom: readMeasureFrom(given.measureFrom),
  };
}

/**
 * Fields that don't belong to the mode are set to null, so leftovers of another mode can't take
 * effect. A village id of 123 becomes the text '123'. Custom coordinates that can't be read stay
 * null with the mode still 'custom', rather than falling back to 'nearest'.
 */
function readMeasureFrom(raw: unknown): MeasureFrom {
  const { mode: named, villageId = null, x, y } = asRecord(raw) ?? {};
  const mode = oneOf(MEASURE_FROM_MODES)(named) ?? 'nearest';
  return {
    mode,
    villageId: mode === 'village' && villageId !== null ? String(villageId).trim() : null,
    x: mode === 'custom' ? asInteger(x) : null,
    y: mode === 'custom' ? asInteger(y) : null,
  };
}
