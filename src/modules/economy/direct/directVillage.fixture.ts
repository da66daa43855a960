/*
 * Sets up villages for tests of direct build requests: one full of odd slots, and a plain frame
 * around any reconciled state.
 */
import { getBuildingCatalog } from '../../../game/catalog/buildingCatalog.ts';
import { newVillage } from '../village/newVillage.fixture.ts';
import type { DirectVillage } from './directVillage.ts';

/** A Gaul village, not the capital, with one of everything that can be wrong with a slot. */
export function oddVillage(): DirectVillage {
  const read = newVillage(
    {
      1: ['woodcutter', 3],
      2: ['cropland', 10],
      3: ['woodcutter', 1, true],
      19: ['warehouse', 5, true],
      20: ['cranny', 9, true],
      21: ['granary', 20],
      22: ['wonder', 1],
      23: ['embassy', 1],
      24: ['barracks', 3],
      39: ['rallyPoint', 1],
      40: ['cityWall', 2],
    },
    [
      ['woodcutter', 2],
      ['warehouse', 6],
      ['cranny', 10],
    ],
  );
  // After this, slot 38 is missing altogether, slot 24 has barracks without an observed level, and
  // slot 18 carries the key 'smithy'. Changed slots are copies, so the read's own stay as they
  // were.
  const slots = read.slots
    .filter(({ slotId }) => slotId !== 38)
    .map((slot) => (slot.slotId === 24 ? { ...slot, observedLevel: null } : slot))
    .map((slot) => (slot.slotId === 18 ? { ...slot, buildingKey: 'smithy' } : slot));
  // Only the embassy loses its maximum level, in a copy that leaves the shared catalog alone.
  const catalog = getBuildingCatalog().map((entry) => (entry.key === 'embassy' ? { ...entry, maxLevel: null } : entry));
  return { reconciledState: { ...read, slots }, catalog, village: { isCapital: false }, tribe: 'gaul' };
}

/** A Gaul village that is not the capital. */
export function placeOf(reconciledState: DirectVillage['reconciledState']): DirectVillage {
  return { reconciledState, village: { isCapital: false }, tribe: 'gaul' };
}
