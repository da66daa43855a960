/*
 * Judges one empty slot and then the catalog's buildings for it. A fault of the village or the
 * slot itself ends the work early with an error and no entries. Otherwise the entries that are not
 * tied to a special slot are sorted by name and described one by one. The first objection found to
 * a building becomes its reason, and a building without one is selectable.
 */
import { type BuildingCatalogEntry, getBuildingCatalog } from '../../../game/catalog/buildingCatalog.ts';
import { isSpecialSlotBuildingKey } from '../../../game/catalog/slotDomain.ts';
import type { JsonRecord } from '../../../utils/readers.ts';
import {
  type BuildingAvailabilityResult,
  evaluateBuildingAvailabilityFromReconciledState,
  STATUS,
} from '../village/buildingAvailability.ts';
import { toReconciledStateExcludingUnclearQueue } from '../village/buildUnclearQueueEntries.ts';
import { DIRECT_BUILD_REQUEST_ERROR as CODE, refusal } from './directBuildError.ts';
import { type DirectVillage, maxLevelIn, refuseIncompleteObservation, refuseUnclearSlotWork } from './directVillage.ts';
import { costOfLevel } from './slotActionModel.ts';
import { refuseConstructionSite } from './slotGrowth.ts';
import type { EmptySlotChooser, EmptySlotChooserEntry } from './slotPanelTypes.ts';

/**
 * Decides only under which heading a building is shown; a key not listed here falls under
 * infrastructure.
 */
const ARMY_BUILDING_KEYS: readonly string[] = [
  'barracks',
  'stable',
  'workshop',
  'academy',
  'smithy',
  'greatBarracks',
  'greatStable',
  'tournamentSquare',
  'heroMansion',
  'hospital',
];

/** Every building that an ordinary slot could ever hold, and whether it may be chosen for this one now. */
export function getDirectBuildEmptySlotChooser({
  slotId,
  ...place
}: DirectVillage & { readonly slotId: number }): EmptySlotChooser {
  // No building is chosen yet, hence the null key; describeChoice asks again with each building's
  // own key.
  const error =
    refuseIncompleteObservation(place) ??
    refuseConstructionSite(place, slotId) ??
    refuseUnclearSlotWork(place, slotId, null);
  if (error) return { ok: false, slotId, entries: [], error };
  // The filter yields a new array, so the sort leaves the catalog's own order alone.
  const entries = (place.catalog ?? getBuildingCatalog())
    .filter(({ key }) => !isSpecialSlotBuildingKey(key))
    .sort((a, b) => (a.name ?? a.key).localeCompare(b.name ?? b.key, 'en'))
    .map((entry) => describeChoice(place, slotId, entry));
  return { ok: true, slotId, entries, error: null };
}

function describeChoice(place: DirectVillage, slotId: number, entry: BuildingCatalogEntry): EmptySlotChooserEntry {
  const { key: buildingKey, name = null, gid } = entry;
  const reconciledState = toReconciledStateExcludingUnclearQueue(place.reconciledState);
  const availability = evaluateBuildingAvailabilityFromReconciledState({
    ...place,
    reconciledState,
    catalogEntry: entry,
  });
  const maxLevel = maxLevelIn(place, entry);
  // The status below comes from availability alone, so an available building can still be
  // unselectable, for example when its highest level is not known.
  const reason =
    refuseUnclearSlotWork(place, slotId, buildingKey) ??
    explainUnavailable(availability) ??
    (maxLevel === null ? refusal(CODE.MAX_LEVEL_UNVERIFIED, { buildingKey }) : null);
  return {
    buildingKey,
    name,
    gid,
    group: groupOf(entry),
    status: availability.status,
    selectable: reason === null,
    maxLevel,
    firstLevelCost: reason ? null : costOfLevel(entry, 1),
    reason,
  };
}

function explainUnavailable({
  status,
  blockers: [blocker],
}: BuildingAvailabilityResult): EmptySlotChooserEntry['reason'] {
  if (status === STATUS.AVAILABLE) return null;
  // Not available, yet nothing says why. Otherwise only the first blocker is told.
  if (!blocker) return { code: 'unknown' };
  const { buildingKey = null, requiredLevel = null, observedLevel = null, tribesAllowed = null }: JsonRecord = blocker;
  return { code: blocker.code, details: { buildingKey, requiredLevel, observedLevel, tribesAllowed } };
}

function groupOf({ key, isResourceField }: BuildingCatalogEntry): EmptySlotChooserEntry['group'] {
  if (isResourceField) return 'resources';
  return ARMY_BUILDING_KEYS.includes(key) ? 'army' : 'infrastructure';
}
