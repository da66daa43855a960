/*
 * Measures how much of the spiral of tiles around a village has been read, by counting the planned
 * tiles that have an entry among the discovery tiles. withScan puts the count into a new state
 * under the village's id, latestScan picks the newest stored record, and withCurrentRadius
 * recounts such a record for another radius without storing it. homeScanProgress recounts from the
 * tiles at each call and takes only place, radius and stamp from the record.
 */
import { asText } from '../../../utils/readers.ts';
import { isSameTile } from '../../../utils/worldMap.ts';
import { planSpiralTiles } from '../map/geometry/tilePlans.ts';
import type { MapTile } from '../map/tileObservation.ts';
import type { DiscoveryState, ScanRecord } from '../state/discoveryState.ts';
import { type CentreVillage, entryOf } from './oasisRegistry.ts';

type ScanProgress = { planned: number; done: number };

export type VillageScan = ScanRecord & { villageId: string };

export type HomeScanProgress = { scanned: boolean; planned: number | null; done: number | null };

function scanProgress(planned: readonly MapTile[], tiles: DiscoveryState['tiles']): ScanProgress {
  return { planned: planned.length, done: planned.filter(({ mapId }) => entryOf(tiles, mapId)).length };
}

/** A scan that was complete keeps its stamp while a larger radius extends it. */
export function withScan(
  discovery: DiscoveryState,
  village: CentreVillage,
  { radiusFields, updatedAt }: Pick<ScanRecord, 'radiusFields' | 'updatedAt'>,
): DiscoveryState {
  const { planned, done } = scanProgress(planSpiralTiles({ center: village, radiusFields }), discovery.tiles);
  const before = entryOf(discovery.scans, village.id);
  const stamp = before?.completedAt ?? null;
  // A full count keeps the earlier stamp or, without one, takes updatedAt. A partial count keeps
  // the stamp only while the centre is unchanged: stamped at 80 of 80, then widened to 120 planned
  // with 80 done, the scan stays stamped.
  const completedAt = done === planned ? (stamp ?? updatedAt) : isSameTile(before, village) ? stamp : null;
  const scan = { x: village.x, y: village.y, radiusFields, planned, done, updatedAt, completedAt };
  return { ...discovery, scans: { ...discovery.scans, [village.id]: scan } };
}

export function latestScan({ scans }: DiscoveryState): VillageScan | null {
  let latest: VillageScan | null = null;
  for (const villageId of Object.keys(scans)) {
    const scan = entryOf(scans, villageId);
    // The stamps are compared as text, which follows time only while they share one ISO format. On
    // a tie the first key met stays.
    if (typeof scan?.updatedAt !== 'string' || (latest && scan.updatedAt <= latest.updatedAt)) continue;
    latest = { ...scan, villageId, completedAt: scan.completedAt ?? null };
  }
  return latest;
}

/** The scan as it stands against the radius that is set now. */
export function withCurrentRadius(
  scan: VillageScan,
  radiusFields: number,
  tiles: DiscoveryState['tiles'],
): VillageScan {
  // Without whole-number coordinates there is no centre to plan from, so the stored counts are
  // returned as they are.
  if (scan.radiusFields === radiusFields || ![scan.x, scan.y].every(Number.isInteger)) return scan;
  const { planned, done } = scanProgress(planSpiralTiles({ center: scan, radiusFields }), tiles);
  // Unlike withScan, a partial count clears the stamp here, and a full count adds none to a scan
  // that had none.
  return { ...scan, radiusFields, planned, done, completedAt: done === planned ? scan.completedAt : null };
}

export function homeScanProgress(discovery: DiscoveryState, home: CentreVillage | null): HomeScanProgress | null {
  if (!home) return null;
  const scan = entryOf(discovery.scans, home.id);
  // A record made around another tile says nothing about the present home, so it counts as not
  // scanned.
  if (!scan || !isSameTile(scan, home)) return { scanned: false, planned: null, done: null };
  const isStamped = asText(scan.completedAt) !== null;
  const { planned, done } = scanProgress(
    planSpiralTiles({ center: scan, radiusFields: scan.radiusFields }),
    discovery.tiles,
  );
  // With no tiles planned, done === planned would hold as 0 === 0, so the stamp alone decides.
  if (planned === 0) return { scanned: isStamped, planned: null, done: null };
  // Fresh reads and hovers record tiles too, and stamp nothing.
  return { scanned: isStamped || done === planned, planned, done };
}

export function isHomeScanned(discovery: DiscoveryState, home: CentreVillage | null): boolean {
  return homeScanProgress(discovery, home)?.scanned ?? false;
}
