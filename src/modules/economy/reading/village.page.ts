/*
 * Runs inside the page and hands back plain data: resource fields taken from their links, the text
 * of the script that holds a given call, and a hint at the player's tribe.
 */
import type { ResourceFieldEntry } from '../village/buildingSnapshot.ts';

export const RESOURCE_FIELD_ANCHOR_SELECTOR = 'a[href*="build.php?id="]';

export function readResourceFieldAnchorsInPage(links: Element[]): ResourceFieldEntry[] {
  return links.flatMap((link) => {
    // Uses the first class that matches, or 0 if none does: `gid3` gives 3, and a link without a
    // level class counts as level 0.
    const numberOfClass = (pattern: RegExp) =>
      Number([...link.classList].map((name) => pattern.exec(name)?.[1]).find(Boolean) ?? 0);
    const linkedId = /id=(\d+)/.exec(link.getAttribute('href') ?? '')?.[1];
    const gid = numberOfClass(/^gid(\d+)$/);
    // A link without a gid class has gid 0 and is dropped here as well.
    if (!linkedId || gid < 1 || gid > 4) return [];
    return {
      aid: link.getAttribute('data-aid') || linkedId,
      level: numberOfClass(/^level(\d+)$/),
      gid,
      underConstruction: link.classList.contains('underConstruction'),
    };
  });
}

/** Only the script's text leaves the page: it is parsed, never run. */
export function readVillageBoxesScriptInPage(villagesCall: string): string | null {
  const scripts = [...document.scripts].map(({ textContent }) => textContent ?? '');
  return scripts.find((text) => text.includes(villagesCall)) ?? null;
}

export function looksRomanInPage(): boolean {
  const text = (document.body.textContent ?? '').toLowerCase();
  return text.includes('romans') || text.includes('римляни') || /roman/i.test(document.documentElement.className);
}
