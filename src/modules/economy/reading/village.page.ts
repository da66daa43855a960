import type { ResourceFieldEntry } from '../village/buildingSnapshot.ts';

export type ActiveVillageIdentity = { did: string | null; villageName: string | null };

export const RESOURCE_FIELD_ANCHOR_SELECTOR = 'a[href*="build.php?id="]';

export function readActiveVillageIdentityInPage(activeVillageSelector: string): ActiveVillageIdentity {
  const row = document.querySelector(activeVillageSelector);
  const name = row?.querySelector('.iconAndNameWrapper .name') ?? row?.querySelector('.name');
  return {
    did: row?.getAttribute('data-did') || null,
    villageName: name?.textContent?.replace(/\s+/g, ' ').trim() || null,
  };
}

export function readResourceFieldAnchorsInPage(links: Element[]): ResourceFieldEntry[] {
  return links.flatMap((link) => {
    const numberOfClass = (pattern: RegExp) =>
      Number([...link.classList].map((name) => pattern.exec(name)?.[1]).find(Boolean) ?? 0);
    const linkedId = /id=(\d+)/.exec(link.getAttribute('href') ?? '')?.[1];
    const gid = numberOfClass(/^gid(\d+)$/);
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
export function readVillageBoxesScriptInPage(): string | null {
  const scripts = [...document.scripts].map(({ textContent }) => textContent ?? '');
  return scripts.find((text) => text.includes('VillageBoxes.render(')) ?? null;
}

export function looksRomanInPage(): boolean {
  const text = (document.body.textContent ?? '').toLowerCase();
  return text.includes('romans') || text.includes('римляни') || /roman/i.test(document.documentElement.className);
}
