/*
 * Runs one phase of a discovery session against a tile source. It turns the plan into a sorted
 * request, then followPass hands each spend and tile to a listener that checks it, counts it and
 * passes it to the journal. A code from the listener ends the pass, and the counts are returned
 * with whatever end it came to.
 */
import { toIso } from '../../../utils/isoTime.ts';
import { isSameTile, wrappedDistance } from '../../../utils/worldMap.ts';
import { heroLog } from '../heroLog.ts';
import { type MapBudget, SPEND_UNIT, type SpendUnit, type TileRequest, type TileSource } from '../map/tileSource.ts';
import { DISCOVERY_CODE, DISCOVERY_PHASE, type DiscoveryPhase } from './discoveryCodes.ts';
import { followPass, type PassEnd } from './followPass.ts';
import { BUDGET_FIELDS } from './mapBudget.ts';
import type { MapJournal } from './mapJournal.ts';
import type { CentreVillage } from './oasisRegistry.ts';
import type { VillageScanPlan } from './villageScanPlan.ts';

export type DiscoveryCounts = {
  moves: number;
  clicks: number;
  observed: number;
  fromBodies: number;
  fromClicks: number;
  targetsFromBodies: number;
};

type PhaseWork = { scanVillage: CentreVillage; plan: VillageScanPlan; phase: DiscoveryPhase; budget: MapBudget };

type PassTools = Pick<TileRequest, 'signal' | 'shouldStop'> & { journal: MapJournal; now: () => number };

export const NO_COUNTS: Readonly<DiscoveryCounts> = {
  moves: 0,
  clicks: 0,
  observed: 0,
  fromBodies: 0,
  fromClicks: 0,
  targetsFromBodies: 0,
};

export const UNITS_OF_PHASE: Record<DiscoveryPhase, readonly SpendUnit[]> = {
  [DISCOVERY_PHASE.TILE_DIALOGS]: [SPEND_UNIT.MOVE, SPEND_UNIT.CLICK],
  [DISCOVERY_PHASE.HOVER_REFRESH]: [SPEND_UNIT.MOVE],
};

/** Reads the tiles of one phase, nearest first; every spend and every pressed tile is stored before the next step. */
export async function runDiscoveryPass(
  source: TileSource,
  { scanVillage, plan, phase, budget }: PhaseWork,
  { journal, now, signal, shouldStop }: PassTools,
): Promise<PassEnd & { counts: DiscoveryCounts }> {
  const isHover = phase === DISCOVERY_PHASE.HOVER_REFRESH;
  // Equal distances give 0 and fall through to the map id, so the order is the same on every run.
  // Sorting into a new array leaves the plan's own lists as they were.
  const tiles = (isHover ? plan.stale : [...plan.dialogs, ...plan.pending]).toSorted(
    (one, other) => wrappedDistance(scanVillage, one) - wrappedDistance(scanVillage, other) || one.mapId - other.mapId,
  );
  const targetIds = new Set(tiles.map(({ mapId }) => mapId));
  // A copy, because NO_COUNTS is shared and the listeners below add to these counts.
  const counts = { ...NO_COUNTS };
  const onAttempt = (mapId: number) => journal.noteAttempts([mapId], toIso(now()));
  const request = { center: { x: scanVillage.x, y: scanVillage.y }, tiles, budget, signal, shouldStop, onAttempt };

  const end = await followPass(source, request, {
    failureCode: DISCOVERY_CODE.SOURCE_FAILED,
    onSpent(unit) {
      // A click during a hover refresh, for example, is outside the phase's units and ends the
      // pass.
      if (!UNITS_OF_PHASE[phase].includes(unit)) return DISCOVERY_CODE.SOURCE_INVALID;
      // Counted before it is stored, so the result includes a spend whose write failed.
      counts[BUDGET_FIELDS[unit].counter] += 1;
      return journal.spend(unit) ? null : DISCOVERY_CODE.STATE_WRITE_FAILED;
    },
    onTile(event) {
      const { target, observation } = event;
      if (target && isHover) return DISCOVERY_CODE.SOURCE_INVALID;
      // A pressed tile must be one that was asked for, and the reading must be of that same tile;
      // otherwise it is dropped before it reaches the journal.
      if (target && !(targetIds.has(target.mapId) && isSameTile(target, observation)))
        return DISCOVERY_CODE.GEOMETRY_MISMATCH;
      counts.observed += 1;
      journal.observe(event);
      if (!target) {
        counts.fromBodies += 1;
        // The map's data also brings tiles outside the request; these are kept as observations but
        // are not counted as targets.
        if (targetIds.has(observation.mapId)) counts.targetsFromBodies += 1;
        return null;
      }
      counts.fromClicks += 1;
      // Only a pressed tile is written at once here. Tiles from the map's data stay in the journal
      // until a later write.
      if (!journal.write()) return DISCOVERY_CODE.STATE_WRITE_FAILED;
      heroLog.info(`tile (${target.x}|${target.y}) ${observation.kind}`);
      return null;
    },
  });
  return { ...end, counts };
}
