import type { Box, PageElement, Point } from '../../utils/gamePage.ts';

/** What an element of a village page is and where a press on it leads; no text of the page is told. */
export type ElementFacts = {
  tag: string;
  svg: boolean;
  classes: string[];
  /** The classes of the drawing and of the group it belongs to. */
  svgClasses: string[];
  groupClasses: string[];
  dataAid: string | null;
  dataGid: string | null;
  dataLevel: string | null;
  hasHandler: boolean;
  /** The number of the building slot it belongs to. */
  wrapperAid: string | null;
  /** Where a press leads, as told nearest to the element within its slot; `own` when the element itself tells it. */
  link: (DerivedLink & { dataAid: string | null; own: boolean }) | null;
};

type DerivedLink = {
  buildPhp: boolean;
  sameOrigin: boolean;
  hrefId: number | null;
  hrefGid: number | null;
};

export type PageProbe = {
  targets: ElementFacts[];
  /** What the page itself finds at each point, in their order. */
  hits: { element: ElementFacts | null; onTarget: boolean }[];
};

export function probeElementsInPage(
  found: PageElement | PageElement[],
  { points, slot }: { points: readonly Point[]; slot: string },
): PageProbe {
  const targets = Array.isArray(found) ? found : [found];

  /** A handler is read as text, never run; it counts when it assigns exactly one address. */
  const addressOf = (element: Element) => {
    const link = element.getAttribute('href') || element.getAttributeNS('http://www.w3.org/1999/xlink', 'href');
    if (link) return link;
    const assigned = /\blocation(?:\.href)?\s*=\s*(['"])([^'"]*)\1/g;
    const places = [...(element.getAttribute('onclick') ?? '').matchAll(assigned)];
    return places.length === 1 ? places[0]?.[2] : null;
  };

  const derive = (address: string | null | undefined): DerivedLink => {
    const url = address && URL.canParse(address, document.baseURI) ? new URL(address, document.baseURI) : null;
    const numberIn = (name: string) => {
      const value = url?.searchParams.get(name);
      return value && /^\d+$/.test(value) ? Number(value) : null;
    };
    return {
      buildPhp: url?.pathname.endsWith('/build.php') ?? false,
      sameOrigin: url?.origin === new URL(document.baseURI).origin,
      hrefId: numberIn('id'),
      hrefGid: numberIn('gid'),
    };
  };

  const describe = (element: Element): ElementFacts => {
    const wrapper = element.closest(slot);
    const drawing = element.closest('svg');
    const group = element.closest('g');
    const leading = element.closest('[*|href]:not([*|href=""]), [onclick]');
    const leadsWithinSlot = wrapper && leading && leading !== wrapper && wrapper.contains(leading);
    return {
      tag: element.localName,
      svg: element instanceof SVGElement,
      classes: [...element.classList],
      svgClasses: [...(drawing?.classList ?? [])],
      groupClasses: group && drawing?.contains(group) ? [...group.classList] : [],
      dataAid: element.getAttribute('data-aid'),
      dataGid: element.getAttribute('data-gid'),
      dataLevel: element.getAttribute('data-level'),
      hasHandler: element.hasAttribute('onclick'),
      wrapperAid: wrapper?.getAttribute('data-aid') ?? null,
      link: leadsWithinSlot
        ? { dataAid: leading.getAttribute('data-aid'), own: leading === element, ...derive(addressOf(leading)) }
        : null,
    };
  };

  return {
    targets: targets.map(describe),
    hits: points.map(({ x, y }) => {
      const element = document.elementFromPoint(x, y);
      return { element: element && describe(element), onTarget: targets[0]?.contains(element) ?? false };
    }),
  };
}

/** Null unless there is exactly one element and it takes part in the layout. */
export function readOnlyBoxInPage(found: PageElement | PageElement[]): Box | null {
  const [element, ...others] = [found].flat();
  if (!element || others.length > 0 || element.getClientRects().length === 0) return null;
  const { x, y, width, height } = element.getBoundingClientRect();
  return { x, y, width, height };
}
