import { reconcileWholeVillage } from './buildStateReconciliation.ts';
import type { ReconciledBuildState } from './reconciledBuildState.ts';
import { type ShownOrder, type ShownSlots, villageRead } from './villageRead.fixture.ts';

const FIELD_KEY: Readonly<Record<string, string>> = { W: 'woodcutter', C: 'clayPit', I: 'ironMine', F: 'cropland' };

/** The eighteen fields at one level; the layout has a letter for each slot. */
export function fieldsAt(level: number, layout = 'WFWICCIFFIIFFWFCWC'): ShownSlots {
  return Object.fromEntries([...layout].map((letter, index) => [index + 1, [FIELD_KEY[letter] ?? letter, level]]));
}

/** A village as it is founded, but for the changes, read whole with these orders in the game's queue. */
export function newVillage(changes: ShownSlots = {}, orders: readonly ShownOrder[] = []): ReconciledBuildState {
  const centre = Object.fromEntries(Array.from({ length: 22 }, (_, index) => [index + 19, null]));
  return reconcileWholeVillage(villageRead({ ...fieldsAt(0), ...centre, 26: ['mainBuilding', 1], ...changes }, orders));
}
