import type { Range } from '../../../config/timing.ts';
import { HOUR_MS } from '../../../utils/durations.ts';
import { asText, isRecord } from '../../../utils/readers.ts';
import { TILE_KIND } from '../map/tileObservation.ts';
import type { OasisSettings } from '../settings/heroSettingsTypes.ts';
import type { OasesState, OasisRecord } from '../state/oasesState.ts';
import { latestOf, timeOf } from '../timing/isoTime.ts';

/** Without a range of hours nothing can be judged. */
export type Staleness = { nowMs: number; staleHours: Range | null };

const FNV_OFFSET_BASIS = 0x811c9dc5;
const FNV_PRIME = 0x01000193;

function isStaleRange(range: Range | null): range is Range {
  return !!range?.every(Number.isFinite) && range[0] > 0 && range[0] <= range[1];
}

/** Each oasis has a fixed age of its own within the range, so that they do not all fall due together. */
function staleThresholdMs(oasis: OasisRecord, staleHours: Range | null): number | null {
  if (!isStaleRange(staleHours)) return null;
  const [min, max] = staleHours;
  const fraction = unitFraction(`${oasis.mapId}|${staleSinceOf(oasis) ?? ''}`);
  return Math.round((min + fraction * (max - min)) * HOUR_MS);
}

/** Null when that cannot be judged. */
export function isAnimalsStale(oasis: OasisRecord | undefined, { nowMs, staleHours }: Staleness): boolean | null {
  if (oasis?.kind !== TILE_KIND.UNOCCUPIED_OASIS) return false;
  const thresholdMs = staleThresholdMs(oasis, staleHours);
  if (thresholdMs === null) return null;
  if (!isRecord(oasis.animals) && asText(oasis.lastCheckedAt) === null) return true;
  const sinceMs = timeOf(staleSinceOf(oasis));
  return sinceMs === null || nowMs - sinceMs >= thresholdMs;
}

/** A look that proved nothing must age too, or an oasis that never answers would cost moves at every wake. */
export function isRefreshDue(oasis: OasisRecord | undefined, staleness: Staleness): boolean {
  if (!oasis || !isAnimalsStale(oasis, staleness)) return false;
  const lookedMs = latestOf(timeOf(oasis.lastCheckedAt), timeOf(oasis.hoverAttemptedAt));
  return lookedMs === null || staleness.nowMs - lookedMs >= (staleThresholdMs(oasis, staleness.staleHours) ?? 0);
}

export function isExcludedFarmListed(oasis: OasisRecord | undefined, settings: OasisSettings): boolean {
  return settings.excludeFarmListOases && oasis?.farmListed === true;
}

export function freshOasesOnly(oases: OasesState['oases'], staleness: Staleness): OasesState['oases'] {
  return Object.fromEntries(Object.entries(oases).filter(([, oasis]) => !isAnimalsStale(oasis, staleness)));
}

/** The map's data cannot prove an oasis empty, so an empty one ages from any look at its tile. */
function staleSinceOf({ animals, animalsAt, lastCheckedAt }: OasisRecord): string | null {
  const hasAnimals = isRecord(animals) && Object.keys(animals).length > 0;
  return hasAnimals ? asText(animalsAt) : (asText(lastCheckedAt) ?? asText(animalsAt));
}

function unitFraction(text: string): number {
  let hash = FNV_OFFSET_BASIS;
  for (let index = 0; index < text.length; index += 1) hash = Math.imul(hash ^ text.charCodeAt(index), FNV_PRIME);
  return (hash >>> 0) / 2 ** 32;
}
