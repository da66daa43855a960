/*
 * Turns a village list, a village id and a raw tribe id into the context of a build execution. An
 * absent id gives no village, but the tribe is resolved all the same.
 */
import type { VillageRecord } from '../../../config/village.ts';
import { type CatalogTribe, resolveCatalogTribeFromTribeId } from '../../../game/catalog/catalogTribe.ts';
import { resolveCapitalVillageDid } from '../../villages/capital.ts';

export type BuildExecutionVillageContext = {
  village: { id: string; isCapital: boolean | null } | null;
  tribe: CatalogTribe | null;
};

type VillageId = string | number | null | undefined;
type Villages = readonly Pick<VillageRecord, 'id' | 'isCapital'>[];

/** Null while it is unknown: an unmarked village is proof only when exactly one other village carries the mark. */
function resolveVillageCapitalStatus(villages: Villages, villageId: VillageId): boolean | null {
  const id = String(villageId ?? '');
  const { did } = resolveCapitalVillageDid(villages);
  // The id must be in the list before the comparison counts. With '7' as the proven capital, a
  // listed '8' gives false and an unlisted '9' gives null.
  return did !== null && villages.some((village) => village.id === id) ? did === id : null;
}

export function createBuildExecutionVillageContext(subject: {
  villages: Villages;
  villageId: VillageId;
  tribeId?: unknown;
}): BuildExecutionVillageContext {
  const id = String(subject.villageId ?? '');
  return {
    village: id === '' ? null : { id, isCapital: resolveVillageCapitalStatus(subject.villages, id) },
    tribe: resolveCatalogTribeFromTribeId(subject.tribeId),
  };
}
