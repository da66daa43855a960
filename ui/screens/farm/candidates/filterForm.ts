/*
 * Holds the finder's filters as raw text and turns them into typed filters. Both the builder and
 * the list of invalid fields go through the same parsers, so a bound that is marked invalid is
 * also one that is left out of the filters.
 */
import type { InactiveFinderFilters, MeasureFrom } from '../../../../src/modules/farm/inactive/finderFilters.ts';
import { typedCoordinate, typedNumber } from '../../../parts/fields.ts';

/** The filters as the owner has typed and chosen them. */
export type FarmCandidatesForm = Record<TextField, string> & {
  playerScope: InactiveFinderFilters['playerScope'];
  withoutAlliance: boolean;
};

export type TextField = BoundField | 'sortBy' | 'minDays' | 'measure' | 'customX' | 'customY';

/**
 * Taken from the list below, so a bound added there becomes a form field and is parsed and checked
 * as well.
 */
type BoundField = (typeof BOUND_FIELDS)[number];

export const MEASURE_NEAREST = 'nearest';
export const MEASURE_CUSTOM = 'custom';
export const MEASURE_VILLAGE_PREFIX = 'village:';
export const MIN_DAYS_OPTIONS = [1, 2, 3, 4, 5, 6, 7];

const BOUND_FIELDS = ['distanceFrom', 'distanceTo', 'populationFrom', 'populationTo'] as const;
const SORT_OPTIONS = ['distance', 'daysWithoutGrowth', 'growth'] as const;

export function createFarmCandidatesForm(): FarmCandidatesForm {
  return {
    playerScope: 'inactive',
    sortBy: 'distance',
    minDays: '5',
    distanceFrom: '',
    distanceTo: '20',
    populationFrom: '',
    populationTo: '',
    withoutAlliance: true,
    measure: MEASURE_NEAREST,
    customX: '',
    customY: '',
  };
}

/** An entry that is not valid is left out, and the finder takes its default. */
export function buildFarmCandidatesFilters(form: FarmCandidatesForm): Partial<InactiveFinderFilters> {
  const { playerScope, withoutAlliance } = form;
  // The form holds plain text, so a value outside the list falls back to distance.
  const sortBy = SORT_OPTIONS.find((option) => option === form.sortBy) ?? 'distance';
  const filters: Partial<InactiveFinderFilters> = {
    playerScope,
    sortBy,
    withoutAlliance,
    measureFrom: measureOf(form),
  };
  // An empty text becomes 0, which is not among the options, so the field is left out.
  if (MIN_DAYS_OPTIONS.includes(Number(form.minDays))) filters.minDaysWithoutGrowth = Number(form.minDays);
  for (const field of BOUND_FIELDS) {
    const bound = parseBound(form, field);
    // Null is passed on and means no bound, while undefined leaves the key out: an empty
    // distanceTo gives null, "-1" gives no key at all.
    if (bound !== undefined) filters[field] = bound;
  }
  return filters;
}

export function getFarmCandidatesInvalidFields(form: FarmCandidatesForm): TextField[] {
  // Coordinates count only while measuring from a custom point; otherwise a leftover bad one marks
  // nothing.
  const coordinates = form.measure === MEASURE_CUSTOM ? (['customX', 'customY'] as const) : [];
  return [
    ...BOUND_FIELDS.filter((field) => parseBound(form, field) === undefined),
    ...coordinates.filter((field) => typedCoordinate(form[field]) === null),
  ];
}

function measureOf({ measure, customX, customY }: FarmCandidatesForm): MeasureFrom {
  if (measure === MEASURE_CUSTOM) {
    // A coordinate that can't be read goes on as null and the mode stays custom, rather than
    // falling back to the nearest village.
    return { mode: 'custom', villageId: null, x: typedCoordinate(customX), y: typedCoordinate(customY) };
  }
  // "village:12" gives the id "12"; a bare "village:" or any other text gives null, and with it
  // the mode nearest.
  const villageId =
    (measure.startsWith(MEASURE_VILLAGE_PREFIX) && measure.slice(MEASURE_VILLAGE_PREFIX.length)) || null;
  return { mode: villageId ? 'village' : 'nearest', villageId, x: null, y: null };
}

/** Null for an empty field, which sets no bound; undefined for what is none. */
function parseBound(form: FarmCandidatesForm, field: BoundField): number | null | undefined {
  if (form[field].trim() === '') return null;
  const value = typedNumber(form[field]);
  // Players come whole, distances need not: "2.5" is a valid distanceFrom but not a valid
  // populationFrom.
  const isOfItsKind = !field.startsWith('population') || Number.isInteger(value);
  return value !== null && isOfItsKind && value >= 0 ? value : undefined;
}
