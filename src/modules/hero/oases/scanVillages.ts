import type { VillageRecord } from '../../../config/village.ts';
import { tileKey } from '../../../utils/worldMap.ts';
import { resolveCapitalVillageDid } from '../../villages/capital.ts';
import type { OasisSettings } from '../settings/heroSettingsTypes.ts';
import type { CentreVillage } from './oasisRegistry.ts';

export type ScannableVillage = Pick<VillageRecord, 'id' | 'name' | 'x' | 'y' | 'isCapital' | 'availableInSidebar'>;

export type ScanVillage<Village = VillageRecord> = CentreVillage & { name: string; source: Village };

/** All villages of the game world, a row each; its second and third entries are x and y. */
export type VillageIndex = readonly (readonly unknown[])[];

/** The keys of the tiles on which a village is known to stand. */
export type KnownVillages = { own: Set<string>; indexed: Set<string> };

type ScanChoice<Village> = { oasisSettings: OasisSettings; villages: readonly Village[]; homeVillageId: string | null };

/** The hero's home; while that is unknown, the villages that the settings name. */
export function resolveScanVillages<Village extends ScannableVillage>(
  choice: ScanChoice<Village>,
): ScanVillage<Village>[] {
  return chosenVillages(choice).flatMap((source) => {
    const centre = centreOf(source);
    return centre ? [{ ...centre, name: source.name || source.id, source }] : [];
  });
}

export function knownVillageCoordinates({
  villages,
  villageIndex,
}: {
  villages: readonly ScannableVillage[];
  villageIndex: VillageIndex | null;
}): KnownVillages {
  const keyOf = (x: unknown, y: unknown) => (typeof x === 'number' && typeof y === 'number' ? tileKey(x, y) : []);
  return {
    own: new Set(villages.flatMap(({ x, y }) => keyOf(x, y))),
    indexed: new Set(villageIndex?.flatMap(([, x, y]) => keyOf(x, y))),
  };
}

/** Null while its place is unknown. */
export function centreOf({ id, x, y }: Pick<VillageRecord, 'id' | 'x' | 'y'>): CentreVillage | null {
  return id && x !== null && y !== null ? { id, x, y } : null;
}

function chosenVillages<Village extends ScannableVillage>({
  oasisSettings,
  villages,
  homeVillageId,
}: ScanChoice<Village>): Village[] {
  const candidates = villages.filter(({ availableInSidebar }) => availableInSidebar !== false);
  const named = (ids: readonly (string | null)[]) =>
    ids.flatMap((wanted) => candidates.find(({ id }) => id === wanted) ?? []);
  const home = named([homeVillageId]);
  if (home.length > 0) return home;
  if (oasisSettings.scanVillageIds.length > 0) return named(oasisSettings.scanVillageIds);
  return oasisSettings.scope === 'all-villages' ? candidates : named([resolveCapitalVillageDid(candidates).did]);
}
