/*
 * Gathers the raw evidence of one page, sidebar and stock bar side by side, for the normalizing
 * step; a part that could not be read becomes null and leaves the other standing.
 */
import { readStockBarInPage } from '../../game/frame.page.ts';
import { FRAME, STOCK_BAR } from '../../game/frame.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import { observeSidebar } from '../villageStatistics/observeInPage.ts';
import type { LiveStatusPageEvidence } from './observation.ts';
import { type LiveStatusStockEvidence, readLiveStatusEvidenceInPage } from './stockEvidence.page.ts';

/** Reads the page as it is, touching nothing. */
export async function readLiveStatusEvidence(page: GamePage): Promise<LiveStatusPageEvidence> {
  const [sidebar, stockEvidence] = await Promise.all([observeSidebar(page), readStockEvidence(page)]);
  return { sidebarEvidence: sidebar.ok ? sidebar.evidence : null, stockEvidence, pageUrl: page.url() };
}

async function readStockEvidence(page: GamePage): Promise<LiveStatusStockEvidence | null> {
  // The two reads share one fate: if either rejects, the account values and the stock bar are both
  // dropped.
  try {
    const [account, stockBar] = await Promise.all([
      page.evaluate(readLiveStatusEvidenceInPage, FRAME),
      page.evaluate(readStockBarInPage, STOCK_BAR),
    ]);
    return { ...account, stockBar };
  } catch {
    return null;
  }
}
