/*
 * Makes up villages and the live readings of them, for any count. Names, places and stocks are
 * computed from the position in the list, so repeated calls agree. makeVillages comes first; its
 * result is then handed to seenVillages, which must get the list in the same order for its pattern
 * to hold.
 */
import type { StatusSnapshot } from '../../src/control/status/statusSnapshot.ts';
import type { LiveStatusProjection } from '../../src/modules/liveStatus/liveStatusStore.ts';
import { villageMilitary } from './military.ts';

type VillageView = StatusSnapshot['villages'][number];

/** A made-up village: what the back end stores of it, and what was last seen in the game. */
export type PreviewVillage = VillageView & { coordinates: { x: number; y: number } };

const NAMES = [
  'Ravenstead',
  'Clayford',
  'Holt',
  'Ironmere',
  'Nettle Bridge',
  'Tallow Field',
  'Osierbank',
  'Стара Вежа',
];

export function makeVillages(count: number): PreviewVillage[] {
  return Array.from({ length: count }, (_, index) => {
    // Names repeat after eight villages, and a number tells them apart: index 0 is "Ravenstead",
    // index 8 "Ravenstead 2".
    const round = Math.floor(index / NAMES.length);
    // The steps 3 and 5 share no factor with 11 and 17, so the coordinates repeat only after 187
    // villages. Index 3, 10, 17 and so on are disabled; the first village is the capital and the
    // only one with fields up to level 18.
    return {
      id: String(20_418 + index * 559),
      name: `${NAMES[index % NAMES.length]}${round > 0 ? ` ${round + 1}` : ''}`,
      coordinates: { x: -34 + ((index * 3) % 11), y: 57 - ((index * 5) % 17) },
      availableInSidebar: true,
      enabled: index % 7 !== 3,
      isCapital: index === 0,
      maxFieldLevel: index === 0 ? 18 : 10,
      maxFieldLevelMode: 'auto',
      military: villageMilitary(index),
    };
  });
}

/** Every seventh village was last seen long ago, every eighth never. */
export function seenVillages(villages: readonly PreviewVillage[], now: number): LiveStatusProjection['villages'] {
  const seen = villages.flatMap(({ id, name, coordinates }, index) => {
    // Asked before staleness, so index 47, which fits both patterns, is missing rather than stale.
    if (index % 8 === 7) return [];
    const stale = index % 7 === 5;
    const observedAt = new Date(now - (stale ? 95 : 1) * 60_000).toISOString();
    const size = 80_000 - (index % 6) * 9_000;
    // The varying part is at most 0.59 and the largest share 0.4, so a stock never exceeds the
    // capacity. Index 0 holds 80,000 * 0.4 = 32,000 wood.
    const fill = (share: number) => Math.floor(size * (((index * 37) % 60) / 100 + share));
    // Net crop falls by 90 per village and turns negative from index 16 on (1,430 - 1,440 = -10),
    // so a long list also shows starving villages.
    const village = {
      villageId: id,
      name,
      coordinates,
      observedAt,
      stale,
      resources: { wood: fill(0.4), clay: fill(0.3), iron: fill(0.35), crop: fill(0.2) },
      freeCrop: 4_210 - index * 130,
      capacity: { warehouse: size, granary: size },
      production: {
        wood: 3_150 - index * 40,
        clay: 2_980,
        iron: 3_040,
        crop: 5_260,
        netCrop: 1_430 - index * 90,
        netCropObservedAt: observedAt,
      },
      source: 'live-status',
    };
    // The outer array is the one flatMap removes; `as const` keeps the inner pair a tuple for
    // Object.fromEntries.
    return [[id, village] as const];
  });
  return Object.fromEntries(seen);
}
