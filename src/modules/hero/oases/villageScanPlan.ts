/*
 * Sorts the tiles of a village's spiral by the work they still need. A tile with a record goes to
 * the dialogs, to the stale ones or to neither; a tile without one is skipped when a known village
 * stands there and is pending otherwise. The nested helpers take the settings from the enclosing
 * call.
 */
import { tileKey } from '../../../utils/worldMap.ts';
import { type PlannedTile, planSpiralTiles } from '../map/geometry/tilePlans.ts';
import { TILE_DIALOG_SOURCE_CODE, TILE_KIND } from '../map/tileObservation.ts';
import type { OasisSettings } from '../settings/heroSettingsTypes.ts';
import type { TileRecord } from '../state/discoveryState.ts';
import type { OasisRecord } from '../state/oasesState.ts';
import type { MapKnowledge } from './mapJournal.ts';
import { type CentreVillage, entryOf } from './oasisRegistry.ts';
import { isExcludedFarmListed, isRefreshDue, type Staleness } from './oasisStaleness.ts';
import type { KnownVillages } from './scanVillages.ts';

/**
 * The four lists after planned never share a tile. One that was read and needs nothing more
 * appears in planned alone.
 */
export type VillageScanPlan = {
  planned: PlannedTile[];
  /** Never read. */
  pending: PlannedTile[];
  /** Never read, and need not be: a known village stands there. */
  skipped: (PlannedTile & { source: string })[];
  /** The map's data left something open that only the dialog tells. */
  dialogs: PlannedTile[];
  /**
   * Read before, but the animals are due for another look.
   */
  stale: PlannedTile[];
};

const SKIP_SOURCE = { OWN_VILLAGE: 'own-village', VILLAGE_INDEX: 'village-index' } as const;

export function planVillageScan({
  scanVillage,
  oasisSettings,
  discovery,
  oasesState,
  known,
  staleness,
}: MapKnowledge & {
  scanVillage: CentreVillage;
  oasisSettings: OasisSettings;
  known: KnownVillages;
  staleness: Staleness;
}): VillageScanPlan {
  const planned = planSpiralTiles({ center: scanVillage, radiusFields: oasisSettings.radiusFields });
  const plan: VillageScanPlan = { planned, pending: [], skipped: [], dialogs: [], stale: [] };
  for (const tile of planned) {
    const record = entryOf(discovery.tiles, tile.mapId);
    const oasis = entryOf(oasesState.oases, tile.mapId);
    const key = tileKey(tile.x, tile.y);
    if (record) {
      // The dialog is asked about first, so an oasis whose animals are missing is not listed as
      // stale as well.
      if (needsDialog(record, oasis)) plan.dialogs.push(tile);
      else if (isWatched(record, oasis) && isRefreshDue(oasis, staleness)) plan.stale.push(tile);
    } else if (known.own.has(key)) plan.skipped.push({ ...tile, source: SKIP_SOURCE.OWN_VILLAGE });
    else if (known.indexed.has(key)) plan.skipped.push({ ...tile, source: SKIP_SOURCE.VILLAGE_INDEX });
    else plan.pending.push(tile);
  }
  return plan;

  function isWatched({ kind }: TileRecord, oasis: OasisRecord | undefined): boolean {
    return kind === TILE_KIND.UNOCCUPIED_OASIS && !isExcludedFarmListed(oasis, oasisSettings);
  }

  function needsDialog(record: TileRecord, oasis: OasisRecord | undefined): boolean {
    // A record that came from the dialog settles it. Without this line an oasis whose dialog
    // yielded no animals would be listed for the dialog again at each plan.
    if (record.source === TILE_DIALOG_SOURCE_CODE) return false;
    // A missing oasis entry counts as missing animals, while an empty animals object or array is
    // truthy and counts as known.
    return record.kind === TILE_KIND.UNKNOWN || (isWatched(record, oasis) && !oasis?.animals);
  }
}
