/*
 * Carries one discovery session from the stored state to a stored last stop. The plan picks
 * village and phase, known villages are recorded, a first write proves the store, and then the
 * pass runs and finish closes the books. The state object is shared with the journal: the session
 * replaces its discovery part and the journal writes it, so a change kept elsewhere would not be
 * stored.
 */
import { toIso } from '../../../utils/isoTime.ts';
import { TILE_KIND } from '../map/tileObservation.ts';
import type { StopDetails, TileRequest, TileSource } from '../map/tileSource.ts';
import type { HeroStore } from '../state/heroStore.ts';
import { DISCOVERY_CODE, DISCOVERY_PHASE, type DiscoveryPhase } from './discoveryCodes.ts';
import { type DiscoveryCounts, NO_COUNTS, runDiscoveryPass, UNITS_OF_PHASE } from './discoveryPass.ts';
import { type DiscoveryScope, prepareDiscovery } from './discoveryPlan.ts';
import { readMapKnowledge } from './freshReadState.ts';
import { remainingBudget } from './mapBudget.ts';
import { type MapStore, openMapJournal } from './mapJournal.ts';
import { withTile, withTileSourceCounts } from './oasisRegistry.ts';
import { withScan } from './scanProgress.ts';

export type DiscoverySessionOptions = DiscoveryScope &
  Pick<TileRequest, 'signal' | 'shouldStop'> & {
    /** Null for a session that needs no page. */
    tileSources: { tileDialogs: TileSource; hoverRefresh: TileSource } | null;
    store: MapStore & Pick<HeroStore, 'readOases' | 'readDiscovery'>;
    /** The village that was activated for it; no other is scanned then. */
    scanVillageId: string | null;
    now?: () => number;
  };

/**
 * The village is absent when the session ended before one was settled. The hover fields are
 * present only after a hover refresh.
 */
export type DiscoverySessionResult = DiscoveryCounts & {
  code: string;
  villageId?: string;
  phase?: DiscoveryPhase | null;
  hovers?: number;
  staleTargets?: number;
  stillStale?: number;
  details?: StopDetails;
};

/** One visit of the map around one village: reads what is unknown there, or else refreshes what is stale. */
export async function runOasisDiscoverySession(options: DiscoverySessionOptions): Promise<DiscoverySessionResult> {
  const { tileSources, oasisSettings, store, scanVillageId, signal, shouldStop, now = Date.now } = options;
  const state = readMapKnowledge(store);
  // Ends before anything is written, so a state that cannot be read is not replaced by a new one.
  if (!state) return { ...NO_COUNTS, code: DISCOVERY_CODE.STATE_UNREADABLE };

  const homeVillageId = scanVillageId ?? options.homeVillageId;
  // Spreads the state at each call, so asking again after the pass takes in what the pass has
  // learned.
  const prepare = (nowMs: number) => prepareDiscovery({ ...options, ...state, homeVillageId, nowMs });
  const startMs = now();
  const work = prepare(startMs);
  if (!work.work) return { ...NO_COUNTS, code: work.code };
  const { scanVillage, plan, phase, dayKey } = work;
  const villageId = scanVillage.id;
  // The plan may pass over a village without work and settle on the next. The page was prepared
  // for the requested one, so the session ends instead of scanning around another.
  if (scanVillageId !== null && scanVillageId !== villageId)
    return { ...NO_COUNTS, code: DISCOVERY_CODE.SCAN_VILLAGE_UNRESOLVED };

  const journal = openMapJournal(state, { store, scanVillage, dayKey });
  const isHover = phase === DISCOVERY_PHASE.HOVER_REFRESH;

  // Every ending after the journal is opened goes through here, except a failed first write. It
  // adds scan progress, source counts and the last stop to the state, then writes; if that write
  // fails, its code replaces the one given but the counts are still returned.
  const finish = (code: string, counts: DiscoveryCounts, details: StopDetails = {}): DiscoverySessionResult => {
    const at = toIso(now());
    const { fromBodies, fromClicks, targetsFromBodies } = counts;
    const scanned = withScan(state.discovery, scanVillage, { radiusFields: oasisSettings.radiusFields, updatedAt: at });
    const lastStop = { code, at, villageId, phase, fromBodies, fromClicks, targetsFromBodies };
    state.discovery = { ...withTileSourceCounts(scanned, counts, dayKey), lastStop };
    // This is the number planned before the pass. If the source does not say how many stayed
    // unresolved, all of them are reported as still stale.
    const staleTargets = plan.stale.length;
    return {
      code: journal.write() ? code : DISCOVERY_CODE.STATE_WRITE_FAILED,
      villageId,
      phase,
      ...counts,
      ...(isHover && { hovers: details.hovers ?? 0, staleTargets, stillStale: details.unresolved ?? staleTargets }),
      ...(Object.keys(details).length > 0 && { details }),
    };
  };

  // Recorded before the pass, so these tiles are kept even if the page then fails.
  for (const tile of plan.skipped) {
    state.discovery = withTile(state.discovery, { ...tile, kind: TILE_KIND.VILLAGE, checkedAt: toIso(startMs) });
  }
  // Has to come before the check for tile sources, since a session without a phase may have none.
  if (work.phase === null) return finish(DISCOVERY_CODE.COMPLETE, NO_COUNTS);
  if (!tileSources) return finish(DISCOVERY_CODE.SOURCE_INVALID, NO_COUNTS);
  // A store that refuses writes is found out here, before any move or click is spent.
  if (!journal.write()) return { ...NO_COUNTS, code: DISCOVERY_CODE.STATE_WRITE_FAILED, villageId };

  const source = isHover ? tileSources.hoverRefresh : tileSources.tileDialogs;
  const { code, counts, details } = await runDiscoveryPass(source, work, { journal, now, signal, shouldStop });

  // One used-up unit of the phase is enough. With 499 of 500 clicks stored, a single click turns a
  // session budget stop into the day's.
  const isDaySpent = UNITS_OF_PHASE[work.phase].some(
    (unit) => remainingBudget(oasisSettings, state.discovery, dayKey, unit).dayLeft === 0,
  );
  if (code === DISCOVERY_CODE.BUDGET && isDaySpent) return finish(DISCOVERY_CODE.BUDGET_DAY, counts, details);
  // A source that is done has not always proved every tile. The village is complete only if a new
  // plan no longer picks it; one that merely lacks budget is still picked.
  const isComplete = code === DISCOVERY_CODE.DONE && prepare(now()).scanVillage?.id !== villageId;
  // A null code means that the source ended without a stop.
  return finish(isComplete ? DISCOVERY_CODE.COMPLETE : (code ?? DISCOVERY_CODE.SOURCE_INVALID), counts, details);
}
