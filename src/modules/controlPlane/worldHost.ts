const WORLD_HOST_SUFFIX = '.travian.com';
const WORLD_HOST_MAX_LENGTH = 253;
const WORLD_HOST_PATTERN = /^[a-z0-9]([a-z0-9-]*[a-z0-9])?(\.[a-z0-9]([a-z0-9-]*[a-z0-9])?)+$/;
const NO_WORLD = /^(www\.|lobby)/;

/** The host when it is a game world's; files and requests about a world may then be named by it. */
export function normalizeWorldHost(host: unknown): string | null {
  if (typeof host !== 'string' || host.length > WORLD_HOST_MAX_LENGTH) return null;
  return WORLD_HOST_PATTERN.test(host) && host.endsWith(WORLD_HOST_SUFFIX) && !NO_WORLD.test(host) ? host : null;
}
