/*
 * Reduces the units seen on a training page to a checked list and works out from it which tribe
 * they belong to. Both the page and raw data pass through the same normalizing step, so the tribe
 * is derived from ids between 1 and 10 without duplicates. One unit that proves nothing is enough
 * to leave the tribe open.
 */
import { asFilledText, asInteger, isRecord, within } from '../../../utils/readers.ts';
import type { TrainingPageObservation } from './trainingPage.ts';

/** A unit that a training building offers. */
export type ObservedUnit = {
  /** Its number among its tribe's ten. */
  unitId: string;
  /** Its number counted across all tribes. */
  gameUnit: number | null;
  name: string | null;
};

const MAX_GAME_UNIT = 100;
const UNITS_PER_TRIBE = 10;

const asGameUnit = within(1, Number.MAX_SAFE_INTEGER, asInteger);

/** Null rather than an empty list. */
export function normalizeObservedUnits(raw: unknown): ObservedUnit[] | null {
  const units = new Map<string, ObservedUnit>();
  for (const unit of Array.isArray(raw) ? raw.filter(isRecord) : []) {
    const unitId = asFilledText(unit.unitId) ?? '';
    // Forms such as "02" or "11" are refused, and the first entry of a repeated id wins.
    if (!/^(?:[1-9]|10)$/.test(unitId) || units.has(unitId)) continue;
    units.set(unitId, { unitId, gameUnit: asGameUnit(unit.gameUnit), name: asFilledText(unit.name) });
  }
  return units.size > 0 ? [...units.values()] : null;
}

export function observedUnitsFromTrainingPage({ units }: TrainingPageObservation): ObservedUnit[] | null {
  return normalizeObservedUnits(
    units.map(({ troopId, unitClass, name }) => {
      // Going through Number drops leading zeros, so "t02" becomes "2" and passes the check above.
      // A unit without a class gets no usable number and later proves no tribe.
      return { unitId: String(Number(troopId.slice(1))), gameUnit: Number(unitClass?.slice(1)), name };
    }),
  );
}

/** The tribe that every one of the units proves. */
export function deriveTribeIdFromObservedUnits(units: readonly ObservedUnit[]): number | null {
  // A unit without a proven tribe adds null to the set. Beside a 3 that makes two values, so the
  // result is null, as it is for an empty list.
  const [tribeId = null, ...others] = new Set(units.map(tribeOf));
  return others.length === 0 ? tribeId : null;
}

function tribeOf({ unitId, gameUnit }: ObservedUnit): number | null {
  if (gameUnit === null || gameUnit > MAX_GAME_UNIT) return null;
  // The position within the tribe must match the id. For unit 2 with game number 22, 21 % 10 + 1
  // is 2, and 22 / 10 rounded up gives tribe 3. Number 20 belongs to id 10 of tribe 2.
  const isConsistent = ((gameUnit - 1) % UNITS_PER_TRIBE) + 1 === Number(unitId);
  return isConsistent ? Math.ceil(gameUnit / UNITS_PER_TRIBE) : null;
}
