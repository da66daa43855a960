import { FRAME } from '../../../game/frame.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import {
  type ConstructionQueueLimit,
  readOwnPlayerQueueFacts,
  resolveConstructionQueueLimit,
} from '../village/constructionQueueLimit.ts';
import { looksRomanInPage, readVillageBoxesScriptInPage } from './village.page.ts';

/** Never fails: a page that does not answer leaves the limit unknown. */
export async function readConstructionQueueLimit(
  page: GamePage,
  { expectedVillageId }: { expectedVillageId: string | null },
): Promise<ConstructionQueueLimit> {
  const script = await page.evaluate(readVillageBoxesScriptInPage, FRAME.villagesCall).catch(() => null);
  return resolveConstructionQueueLimit(readOwnPlayerQueueFacts(script, { expectedVillageId }));
}

/** A guess to be shown where the page proves no limit. */
export async function getVillageBuildQueueLimit(page: GamePage, config: { hasTravianPlus?: boolean }): Promise<number> {
  if (!config.hasTravianPlus) return 1;
  return (await page.evaluate(looksRomanInPage).catch(() => false)) ? 3 : 2;
}
