/*
 * Collects, inside the page, the raw attributes and classes by which slots are judged later. One
 * reader takes the known slot wrappers, the other a wider set of elements that may stand for a
 * slot. Both run in the browser, so they can use only their argument and browser globals, and they
 * return plain data.
 */
import { VILLAGE_PARTS } from '../../../game/frame.ts';

/** What a place of the village centre and its link say of themselves. */
export type Dorf2SlotDescriptor = {
  href: string;
  dataAid: string | null;
  classNames: string[];
  wrapperClassNames: string[];
  wrapperDataAid: string | null;
  wrapperDataGid: string | null;
  levelDataAttr: string | null;
};

/** Anything on the page that may stand for a slot. */
export type SlotLikeElement = Pick<Dorf2SlotDescriptor, 'href' | 'dataAid' | 'classNames'>;

export const DORF2_SLOT_WRAPPER_SELECTOR = VILLAGE_PARTS.buildingSlot;

export const DORF2_BROADER_IDENTITY_SELECTOR = `a[href*="build.php?id="], [data-aid], [data-gid], ${DORF2_SLOT_WRAPPER_SELECTOR}, [class*="gid"]`;

export function readDorf2SlotDescriptorsInPage(wrappers: Element[]): Dorf2SlotDescriptor[] {
  return wrappers.map((wrapper) => {
    const levelAnchor = wrapper.querySelector('a.level[data-level]');
    // The link that carries the level is preferred, then a build link, then any link. Address, id
    // and classes are all taken from this one link.
    const anchor = levelAnchor ?? wrapper.querySelector('a[href*="build.php?id="]') ?? wrapper.querySelector('a');
    return {
      href: anchor?.getAttribute('href') ?? '',
      dataAid: anchor?.getAttribute('data-aid') || null,
      classNames: [...(anchor?.classList ?? [])],
      wrapperClassNames: [...wrapper.classList],
      wrapperDataAid: wrapper.getAttribute('data-aid'),
      wrapperDataGid: wrapper.getAttribute('data-gid'),
      levelDataAttr: levelAnchor?.getAttribute('data-level') ?? null,
    };
  });
}

export function readSlotLikeElementsInPage(elements: Element[]): SlotLikeElement[] {
  // Written out here because constants of the module do not exist in the page. An element that is
  // not itself a build link takes the address of the first one inside it, or else its own.
  const slotLink = 'a[href*="build.php?id="]';
  return elements.map((element) => ({
    href: ((element.matches(slotLink) ? null : element.querySelector(slotLink)) ?? element).getAttribute('href') ?? '',
    dataAid: element.closest('[data-aid]')?.getAttribute('data-aid') || null,
    classNames: [...element.classList],
  }));
}
