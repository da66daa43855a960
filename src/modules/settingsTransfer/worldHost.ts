/**
 * Normalises host names and tells whether two stand for the same world. Hosts should pass through
 * asWorldHost first, because the comparison is exact.
 */
export type WorldBoundStatus = (typeof WORLD_BOUND_STATUS)[keyof typeof WORLD_BOUND_STATUS];

export const WORLD_BOUND_STATUS = {
  SAME_WORLD: 'same-world',
  DIFFERENT_WORLD: 'different-world',
  SOURCE_WORLD_UNKNOWN: 'source-world-unknown',
  CURRENT_WORLD_UNKNOWN: 'current-world-unknown',
} as const;

const MAX_WORLD_HOST_LENGTH = 253;
/**
 * Up to 63 characters (1 + 61 + 1), without a hyphen at either end; "a..b" fails on its empty
 * label.
 */
const LABEL = /^[a-z0-9]([a-z0-9-]{0,61}[a-z0-9])?$/;

export function asWorldHost(raw: unknown): string | null {
  if (typeof raw !== 'string') return null;
  const host = raw.trim().toLowerCase();
  return host.length <= MAX_WORLD_HOST_LENGTH && host.split('.').every((label) => LABEL.test(label)) ? host : null;
}

/**
 * With both hosts unknown, the source is reported.
 */
export function compareWorlds(sourceHost: string | null, currentHost: string | null): WorldBoundStatus {
  if (sourceHost === null) return WORLD_BOUND_STATUS.SOURCE_WORLD_UNKNOWN;
  if (currentHost === null) return WORLD_BOUND_STATUS.CURRENT_WORLD_UNKNOWN;
  return sourceHost === currentHost ? WORLD_BOUND_STATUS.SAME_WORLD : WORLD_BOUND_STATUS.DIFFERENT_WORLD;
}
