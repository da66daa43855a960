import type { SoldierKey } from '../../rallyPoint/selectors.ts';

/** `iconClass` proves that a field of the send form is this tribe's scout. */
export type ScoutUnit = { unitKey: SoldierKey; iconClass: string };

const SCOUT_UNIT_BY_TRIBE_ID: Readonly<Record<number, SoldierKey>> = { 1: 't4', 2: 't4', 3: 't3', 6: 't4', 7: 't3' };
const UNITS_PER_TRIBE = 10;

export function resolveScoutUnit(tribeId: number | null): ScoutUnit | null {
  if (tribeId === null) return null;
  const unitKey = SCOUT_UNIT_BY_TRIBE_ID[tribeId];
  return unitKey ? { unitKey, iconClass: `u${(tribeId - 1) * UNITS_PER_TRIBE + Number(unitKey.slice(1))}` } : null;
}
