import type { LiveStatusProjection } from '../../modules/liveStatus/liveStatusStore.ts';
import type { SessionPacing } from '../../modules/villages/sessionPacing.ts';
import { readOr } from '../../utils/readOr.ts';
import type { StatusSection } from './createStatusSnapshot.ts';

/** What was last seen of the account and its villages, and how long the bot still plays. */
export type LiveStatus = LiveStatusProjection & { session: SessionPacing };

export function createLiveStatus(getLiveStatusProjection: () => LiveStatus): StatusSection<'liveStatus'> {
  return () => readOr(getLiveStatusProjection, null);
}
