/*
 * Decides which village is the capital from the marks in the village list alone, without a page or
 * any stored state. The outcome is a union in which the did is a string only on success, so a
 * caller has to look at the flag before using it. Readiness builds on that resolution and puts the
 * loading state in front of it.
 */
import type { VillageRecord } from '../../config/village.ts';

export type CapitalResolution =
  | { success: true; did: string; capitalCount: 1; reason: null }
  | { success: false; did: null; capitalCount: number; reason: string };

export type CapitalReadiness =
  | { ready: true; status: 'ready'; did: string; reason: null }
  | {
      ready: false;
      status: 'villages-not-ready' | 'capital-not-found' | 'capital-not-unique';
      did: null;
      reason: string;
    };

/** The one village of the list that is marked as the capital. */
export function resolveCapitalVillageDid(
  villages: readonly Pick<VillageRecord, 'id' | 'isCapital'>[],
): CapitalResolution {
  const capitals = villages.filter(({ isCapital }) => isCapital === true);
  const [capital] = capitals;
  if (!capital) {
    const reason = 'No village is marked isCapital:true in the current village list';
    return { success: false, did: null, capitalCount: 0, reason };
  }
  if (capitals.length === 1) return { success: true, did: capital.id, capitalCount: 1, reason: null };
  const ids = capitals.map(({ id }) => id).join(', ');
  const reason = `Multiple villages are marked isCapital:true (${ids}); expected exactly one`;
  return { success: false, did: null, capitalCount: capitals.length, reason };
}

export function resolveCapitalReadiness({
  villagesReady,
  villages,
}: {
  villagesReady: boolean;
  villages: readonly VillageRecord[];
}): CapitalReadiness {
  // A list that is still loading is not searched, as a missing or double mark in it would prove
  // nothing.
  if (!villagesReady) {
    return { ready: false, status: 'villages-not-ready', did: null, reason: 'Villages have not finished loading yet' };
  }
  const { success, did, capitalCount, reason } = resolveCapitalVillageDid(villages);
  if (success) return { ready: true, status: 'ready', did, reason };
  // On failure the count alone picks the status: 0 marks give capital-not-found, 2 give
  // capital-not-unique. A count of 1 can't get here, because it is a success.
  return { ready: false, status: capitalCount > 1 ? 'capital-not-unique' : 'capital-not-found', did, reason };
}
