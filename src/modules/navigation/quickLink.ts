/*
 * Finds, checks and presses a building's link in the sidebar box of the active village, and reads
 * the building's number from an address. waitForQuickLinkReady polls until the link is usable and
 * gives its locator, which pressQuickLink then clicks; readSidebarLinks sorts the links as they
 * stand. Failed looks and clicks become plain answers instead of exceptions.
 */
import { FRAME } from '../../game/frame.ts';
import type { GamePage, Locator } from '../../utils/gamePage.ts';
import { getMouseController } from '../../utils/hand/mouseController.ts';
import { pollUntil } from '../../utils/pollUntil.ts';
import { readOr } from '../../utils/readOr.ts';
import { classifySidebarLinks, type QuickLinkKind, type SidebarLinks } from './building.page.ts';

export const POLL_DELAY_MS = [150, 300] as const;

const QUERY = { timeout: 1_000 };

export async function waitForQuickLinkReady(
  page: GamePage,
  { gid, tooltipType }: QuickLinkKind,
  timeoutMs: number,
): Promise<Locator | null> {
  const link = page
    .locator(FRAME.activeVillageBox)
    .locator(`a[data-load-tooltip="quickLink"][data-load-tooltip-data*="${tooltipType}"], a[href*="gid=${gid}"]`)
    .first();
  // A look that throws counts as not ready, and the next poll tries again.
  const isReady = () => isQuickLinkReady(link, gid).catch(() => false);
  return (await pollUntil(isReady, Boolean, { timeoutMs, pauseMs: POLL_DELAY_MS })) ? link : null;
}

export function readSidebarLinks(page: GamePage, kind: QuickLinkKind): Promise<SidebarLinks> {
  return page.$$eval(FRAME.activeVillageBox, classifySidebarLinks, kind).catch(() => 'unreadable');
}

/** Whether the press went through. */
export async function pressQuickLink(page: GamePage, link: Locator): Promise<boolean> {
  const point = await getMouseController(page)
    .clickLocator(link, { scrollOptions: { mayBeFar: true } })
    .catch(() => null);
  return point !== null;
}

export function gidOfAddress(address: string): string | null {
  // The base lets a relative address such as /build.php?gid=17 be parsed, which gives "17"; it is
  // not visited.
  return readOr(() => new URL(address, 'https://game.invalid/').searchParams.get('gid'), null);
}

async function isQuickLinkReady(link: Locator, gid: string): Promise<boolean> {
  if (!(await link.isVisible()) || !(await link.isEnabled(QUERY))) return false;
  // The selector's gid=1 would also match gid=17, so the number is compared whole here.
  const classes = (await link.getAttribute('class', QUERY)) ?? '';
  return (
    !classes.split(/\s+/).includes('disabled') && gidOfAddress((await link.getAttribute('href', QUERY)) ?? '') === gid
  );
}
