import { resolveServerKey } from '../../game/serverKey.ts';
import { toIso } from '../../utils/isoTime.ts';
import { asInteger } from '../../utils/readers.ts';
import { eachResource, type PerResource } from '../../utils/resources.ts';

/** What a village makes an hour; crop is what it keeps after everybody has eaten. Unread figures are null. */
type VillageProduction = PerResource<number | null> & {
  observedAt: string;
  /** Who read it. */
  source: string | null;
};

type VillageOfWorld = { serverHost: string | null; villageId: string };

/** The last production read of every village, by world; forgotten with the process. */
export type VillageProductionStore = {
  /** False when nothing was read or something as new is known already. */
  record(
    reading: VillageOfWorld & {
      observedAt: string;
      production: Partial<PerResource<number | null>>;
      source?: string | null;
    },
  ): boolean;
  read(village: VillageOfWorld): VillageProduction | null;
  clear(): void;
};

export function createVillageProductionStore(): VillageProductionStore {
  const known = new Map<string, VillageProduction>();

  return {
    record({ serverHost, villageId, observedAt, production, source = null }) {
      const key = keyOf({ serverHost, villageId });
      const observedAtMs = Date.parse(observedAt);
      const figures = eachResource((resource) => asInteger(production[resource]));
      if (!key || Number.isNaN(observedAtMs) || Object.values(figures).every((figure) => figure === null)) return false;
      const last = known.get(key);
      if (last && observedAtMs <= Date.parse(last.observedAt)) return false;
      known.set(key, { ...figures, observedAt: toIso(observedAtMs), source });
      return true;
    },
    read(village) {
      const production = known.get(keyOf(village) ?? '');
      return production ? { ...production } : null;
    },
    clear() {
      known.clear();
    },
  };
}

function keyOf({ serverHost, villageId }: VillageOfWorld): string | null {
  return serverHost && villageId ? `${resolveServerKey(serverHost)}::${villageId}` : null;
}
