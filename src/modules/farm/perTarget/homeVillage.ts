import type { VillageRecord } from '../../../config/village.ts';
import { wrappedDistance } from '../../../utils/worldMap.ts';
import type { MapPlace } from '../storedFarmList.ts';

type FarTarget = { place: MapPlace | null; distance: number | null };

/** The page tells distances to one decimal. */
const ROUNDING_FIELDS = 0.1;

/**
 * The village that a list sends its troops from. The page does not name it, but says how far away the list's targets
 * are: null when that fits no village, or more than one.
 */
export function findHomeVillage(
  targets: readonly FarTarget[],
  villages: readonly Pick<VillageRecord, 'id' | 'x' | 'y'>[],
): string | null {
  const homes = villages.filter(({ x, y }) =>
    targets.every(({ place, distance }) => {
      if (x === null || y === null || !place || distance === null) return false;
      return Math.abs(wrappedDistance({ x, y }, place) - distance) < ROUNDING_FIELDS;
    }),
  );
  return homes.length === 1 ? (homes[0]?.id ?? null) : null;
}
