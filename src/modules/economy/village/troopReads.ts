import type { CatalogTribe } from '../../../game/catalog/catalogTribe.ts';

/** The resource view's table of troops; "absent" is a page without the table, which proves nothing. */
export type TroopsAtHomeRead = {
  state: 'absent' | 'none' | 'rows';
  units: readonly UnitAtHome[];
  /** Without hero and animals. */
  troopTotal: number | null;
};

export type UnitAtHome = {
  unitId: string | null;
  count: number | null;
  name: string | null;
  kind: 'hero' | 'troop' | 'animal' | 'unknown';
  tribe: CatalogTribe | null;
};

export type TroopMovementsRead = { state: 'absent' | 'none' | 'rows'; rows: readonly TroopMovementRow[] };

export type TroopMovementRow = {
  section: 'incoming' | 'outgoing' | 'unknown';
  type: string | null;
  kind: 'reinforcement' | 'attack' | null;
  count: number | null;
  seconds: number | null;
  /** False only when the row's place and its icon say the same. */
  assumed: boolean;
};
