import type { GamePage } from '../../utils/gamePage.ts';
import { nowIso } from '../../utils/isoTime.ts';
import { normalizeLiveStatusEvidence } from '../liveStatus/observation.ts';
import { readLiveStatusEvidence } from '../liveStatus/pageEvidence.ts';
import type { VillageListObservation } from '../villages/sidebarSet.ts';

/** What the page on screen says about the account's villages and whose they are; null without a village list. */
export async function readSidebar(page: GamePage): Promise<VillageListObservation | null> {
  const evidence = await readLiveStatusEvidence(page);
  if (!evidence.sidebarEvidence?.sidebarPresent) return null;
  return normalizeLiveStatusEvidence({ ...evidence, observedAt: nowIso(), serverHost: null });
}
