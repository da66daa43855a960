import type { GamePage } from '../../utils/gamePage.ts';
import { observeSidebar } from '../villageStatistics/observeInPage.ts';
import type { LiveStatusPageEvidence } from './observation.ts';
import { readLiveStatusEvidenceInPage } from './stockEvidence.page.ts';

/** Reads the page as it is, touching nothing. */
export async function readLiveStatusEvidence(page: GamePage): Promise<LiveStatusPageEvidence> {
  const [sidebar, stockEvidence] = await Promise.all([
    observeSidebar(page),
    page.evaluate(readLiveStatusEvidenceInPage).catch(() => null),
  ]);
  return { sidebarEvidence: sidebar.ok ? sidebar.evidence : null, stockEvidence, pageUrl: page.url() };
}
