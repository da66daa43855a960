import type { LiveStatus } from '../../src/control/status/liveStatus.ts';
import type { ResourceKey } from '../../src/utils/resources.ts';

/** What was last seen of one village. */
export type LiveVillage = LiveStatus['villages'][string];

export const LIVE_RESOURCE_KEYS = ['wood', 'clay', 'iron', 'crop'] as const satisfies readonly ResourceKey[];

/** Null while nothing was read; what was read of one village is never shown under another. */
export function getLiveVillageSnapshot(
  liveStatus: Pick<LiveStatus, 'villages'> | null,
  villageId: string | null,
): LiveVillage | null {
  if (!liveStatus || villageId === null || !Object.hasOwn(liveStatus.villages, villageId)) return null;
  const village = liveStatus.villages[villageId];
  return village?.villageId === villageId ? village : null;
}
