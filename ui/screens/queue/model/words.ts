/*
 * Small wording helpers shared by the queue models: unknown values, resource costs, remaining
 * times, timestamps and shortened ids. Each handles a missing or overlong value itself, so the
 * models can pass on what they have.
 */
import type { BuildingCosts } from '../../../../src/game/catalog/buildingLevelData.ts';
import type { ResourceKey } from '../../../../src/utils/resources.ts';
import { translate } from '../../../i18n/translate.ts';
import { formatDurationHms, parseTime } from '../../../parts/build/formats.ts';
import { getResourceLabel } from '../../../parts/build/labels.ts';
import type { Tone } from '../../../parts/draw.ts';
import { formatDateTime, formatLiveAmount } from '../../../parts/format.ts';
import { LIVE_RESOURCE_KEYS } from '../../../parts/liveVillage.ts';

export type StateLine = { label: string; tone: Tone };

export type CostLine = { resource: ResourceKey; label: string; value: string };

const SHORT_ID_LENGTH = 8;

/**
 * Only null and undefined become the unknown text; a count of 0 stays "0".
 */
export function orUnknown(value: string | number | null | undefined): string {
  return String(value ?? translate('common.unknownValue'));
}

/**
 * Lines follow the order of LIVE_RESOURCE_KEYS, and no cost gives no lines rather than lines of
 * zeros.
 */
export function getResourceCostLines(cost: BuildingCosts | null): CostLine[] {
  if (!cost) return [];
  return LIVE_RESOURCE_KEYS.map((resource) => ({
    resource,
    label: getResourceLabel(resource),
    value: formatLiveAmount(cost[resource]),
  }));
}

/** A countdown that runs out on the page proves nothing: only a newer reading ends a construction. */
export function resolveRemainingTimeLabel(projectedSeconds: number | null, readSeconds: number | null): string {
  if (projectedSeconds === null || readSeconds === null) return translate('queue.actual.remainingUnknown');
  // Only a timer that was above zero when read can run out here; one read as 0 goes on and shows
  // 00:00:00.
  if (projectedSeconds === 0 && readSeconds > 0) return translate('queue.actual.remainingElapsed');
  return translate('queue.step.remainingTime', { time: formatDurationHms(projectedSeconds) });
}

export function formatQueueHoldTimestamp(time: string | null): string | null {
  const atMs = parseTime(time);
  return atMs === null ? null : formatDateTime(atMs);
}

/**
 * An id of 8 characters stays whole; one of 9 keeps its first 8 and gains an ellipsis.
 */
export function shortenTaskId(id: string): string {
  return id.length > SHORT_ID_LENGTH ? `${id.slice(0, SHORT_ID_LENGTH)}…` : id;
}
