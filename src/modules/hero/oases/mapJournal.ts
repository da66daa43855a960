import type { SpendUnit, TileEvent } from '../map/tileSource.ts';
import type { DiscoveryState } from '../state/discoveryState.ts';
import type { HeroStore } from '../state/heroStore.ts';
import type { OasesState } from '../state/oasesState.ts';
import { withSpent } from './mapBudget.ts';
import { type CentreVillage, withHoverAttempts, withOasis, withTile } from './oasisRegistry.ts';

export type MapKnowledge = { oasesState: OasesState; discovery: DiscoveryState };

export type MapStore = Pick<HeroStore, 'writeOases' | 'writeDiscovery'>;

/** Enters what a pass over the map tells into the caller's knowledge, so that it decides on what was stored. */
export type MapJournal = {
  /** Written at once: false when that failed, and then nothing more may be spent. */
  spend(unit: SpendUnit): boolean;
  /** Kept until the next write, as attempts are. */
  observe(event: TileEvent): void;
  noteAttempts(mapIds: readonly number[], at: string): void;
  write(): boolean;
};

export function openMapJournal(
  state: MapKnowledge,
  { store, scanVillage, dayKey }: { store: MapStore; scanVillage: CentreVillage; dayKey: string },
): MapJournal {
  const write = () => store.writeOases(state.oasesState).ok && store.writeDiscovery(state.discovery).ok;
  return {
    write,
    spend(unit) {
      state.discovery = withSpent(state.discovery, unit, dayKey);
      return write();
    },
    observe(event) {
      state.oasesState = withOasis(state.oasesState, event.observation, { scanVillage });
      state.discovery = withObserved(state.discovery, event);
    },
    noteAttempts(mapIds, at) {
      state.oasesState = withHoverAttempts(state.oasesState, mapIds, at);
    },
  };
}

function withObserved(before: DiscoveryState, { target, observation }: TileEvent): DiscoveryState {
  const { observedAt, sourceCode, linkMapId } = observation;
  const discovery = withTile(before, { ...observation, checkedAt: observedAt, source: sourceCode });
  if (!target) return { ...discovery, methodB: { lastBodyAt: observedAt } };
  if (discovery.world?.mapIdProven || linkMapId !== target.mapId) return discovery;
  return { ...discovery, world: { mapIdProven: true, provenAt: observedAt, provenByMapId: target.mapId } };
}
