/*
 * Holds the logger that the military code shares and the wording of its lines. Building and
 * village messages get their label in front, separated by a bar, so that lines about the same
 * subject look alike.
 */
import type { TrainingBuildingType, VillageRecord } from '../../config/village.ts';
import { createLogger } from '../../logging/logger.ts';
import { BUILDING_TYPE_LABELS } from '../villages/villageMilitary.ts';

export const MILITARY_WORKER_NAME = '⚔️ MILITARY';

export const log = createLogger('MILITARY', '⚔️');

/** A record written by hand may name any type. */
export function buildingLabel(type: TrainingBuildingType): string {
  // The first fallback shows an unlisted type as it was written, the second covers a record
  // without a type.
  return BUILDING_TYPE_LABELS[type] ?? type ?? 'Unknown building';
}

export function villageLabel({ id, name }: VillageRecord): string {
  return name || id;
}

export function logBuilding({ type }: { type: TrainingBuildingType }, message: string): void {
  log.info(`${buildingLabel(type)} | ${message}`);
}

export function logVillage(village: VillageRecord, message: string): void {
  log.info(`Village: ${villageLabel(village)} | ${message}`);
}

/** 04:00:00; the hours know no limit. */
export function formatDurationSeconds(totalSeconds: number): string {
  // Fractions are dropped and a negative duration counts as zero.
  const seconds = Math.max(0, Math.floor(totalSeconds));
  // Only minutes and seconds wrap at 60. 90,061 seconds give 25, 1 and 1, shown as 25:01:01.
  const parts = [Math.floor(seconds / 3_600), Math.floor(seconds / 60) % 60, seconds % 60];
  return parts.map((part) => String(part).padStart(2, '0')).join(':');
}
