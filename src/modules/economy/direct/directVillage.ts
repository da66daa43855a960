import { type BuildingCatalogEntry, hasSourcedMaxLevel } from '../../../game/catalog/buildingCatalog.ts';
import type { CatalogTribe } from '../../../game/catalog/catalogTribe.ts';
import { resolveResourceFieldGameMaxLevel } from '../../../game/catalog/resourceFieldLevelPolicy.ts';
import type { JsonRecord } from '../../../utils/readers.ts';
import {
  findUnclearQueueEntriesConcerningScopes,
  type QueueScope,
  resolveUnclearQueueScopeOfState,
  summarizeUnclearQueueEntries,
  type UnclearQueueEntrySummary,
} from '../village/buildUnclearQueueEntries.ts';
import type { ReconciledBuildState, ReconciledSlot } from '../village/reconciledBuildState.ts';
import { DIRECT_BUILD_REQUEST_ERROR as CODE, type DirectBuildRefusal, refusal } from './directBuildError.ts';

/** The village as the game shows it, without the bot's own queue: what direct requests are judged by. */
export type DirectVillage = {
  readonly reconciledState: ReconciledBuildState | null;
  /** Used instead of the system's own building catalog. */
  readonly catalog?: readonly BuildingCatalogEntry[];
  readonly village: { readonly isCapital: boolean | null } | null;
  readonly tribe: CatalogTribe | null;
};

export type UnclearQueueRefusal = DirectBuildRefusal & {
  readonly details: { readonly unclearQueueEntries: readonly UnclearQueueEntrySummary[] };
};

export function slotsOf({ reconciledState }: DirectVillage): ReconciledSlot[] {
  return [...(reconciledState?.slots ?? [])].sort((a, b) => a.slotId - b.slotId);
}

/** How high the building can grow here; null when no source vouches for it. */
export function maxLevelIn({ village }: DirectVillage, entry: BuildingCatalogEntry | null): number | null {
  if (!hasSourcedMaxLevel(entry)) return null;
  const { isResourceField, maxLevel } = entry;
  return isResourceField ? resolveResourceFieldGameMaxLevel(maxLevel, village?.isCapital === true) : maxLevel;
}

/** Refuses a village that was never read, or whose read is doubtful beyond single buildings. */
export function refuseIncompleteObservation({ reconciledState }: DirectVillage): DirectBuildRefusal | null {
  if (!resolveUnclearQueueScopeOfState(reconciledState).villageWide) return null;
  return refusal(CODE.OBSERVATION_INCOMPLETE, { warnings: reconciledState?.warnings ?? [] });
}

/** Refuses work that an entry of the game's queue could concern which belongs to no certain slot. */
export function refuseUnclearQueue(
  { reconciledState }: DirectVillage,
  scope: QueueScope,
  subject: JsonRecord,
): UnclearQueueRefusal | null {
  const { blocking, villageWide, entries } = findUnclearQueueEntriesConcerningScopes(reconciledState, [scope]);
  if (!blocking) return null;
  const unclearQueueEntries = summarizeUnclearQueueEntries(entries);
  const details = { slotId: null, buildingKey: null, group: null, ...subject, villageWide, unclearQueueEntries };
  return { code: CODE.UNCLEAR_QUEUE_ENTRY, details };
}

export function refuseUnclearSlotWork(place: DirectVillage, slotId: number, buildingKey: string | null) {
  return refuseUnclearQueue(place, { buildingKey, slotIds: [slotId] }, { slotId, buildingKey });
}
