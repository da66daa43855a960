/*
 * Finds out by reading alone whether something lies over the header of the game page, and sorts
 * the finding into free, covered or unclear. A second read follows only when a game dialog lies
 * there, to tell an identified one from others.
 */
import { FRAME } from '../../game/frame.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import { inTime } from '../../utils/inTime.ts';
import { findShownDialog, hitsShowDialogOverlay } from './gameDialogs.ts';
import { seePage } from './pageSight.page.ts';

export type CheckedPage = Pick<GamePage, 'evaluate' | 'failedAddress'>;

/** What a look at the page showed; nothing was touched for it. */
export type PageCheck = { finding: PageFinding; cover: string | null };

type PageFinding = keyof typeof MEANINGS;

const MEANINGS = {
  'header-free': 'free',
  /** A login form, the lobby or a lost page: others see to that. */
  'no-header': 'free',
  'identified-dialog': 'free',
  'unidentified-dialog': 'covered',
  'foreign-element': 'covered',
  unreadable: 'unclear',
} as const;

export const UNREADABLE_PAGE: PageCheck = { finding: 'unreadable', cover: null };

const READ_TIMEOUT_MS = 5_000;

export async function checkPage(page: CheckedPage | null): Promise<PageCheck> {
  try {
    if (!page) return UNREADABLE_PAGE;
    const { hasHeader, over } = await inTime(page.evaluate(seePage, FRAME.headerLink), READ_TIMEOUT_MS, tooLate);
    if (!over) return { finding: hasHeader ? 'header-free' : 'no-header', cover: null };
    if (!hitsShowDialogOverlay([over])) return { finding: 'foreign-element', cover: over.name };
    // A dialog that can't be read comes back with identified null and so counts as covered; only
    // running out of time leads to the catch.
    const { identified } = await inTime(findShownDialog(page), READ_TIMEOUT_MS, tooLate);
    return { finding: identified ? 'identified-dialog' : 'unidentified-dialog', cover: over.name };
  } catch {
    // A page that failed to load has no header to cover and counts as free; other failures stay
    // unclear.
    return page?.failedAddress?.() ? { finding: 'no-header', cover: null } : UNREADABLE_PAGE;
  }
}

export function meaningOf({ finding }: PageCheck): 'free' | 'covered' | 'unclear' {
  return MEANINGS[finding];
}

const tooLate = () => new Error('The page did not answer in time.');
