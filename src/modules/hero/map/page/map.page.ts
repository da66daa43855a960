/*
 * Holds the two functions that run inside the browser page, handed over by mapLooks through
 * evaluate. They must therefore stand alone: anything they need comes in as an argument or is
 * defined within them, and module constants are out of reach.
 */
import type { PageElement, Point } from '../../../../utils/gamePage.ts';
import type { MapView } from '../geometry/mapView.ts';
import type { StepResult } from '../tileSource.ts';

export function readMapViewInPage(container: PageElement): MapView {
  const areaOf = (element: Element) => {
    const { left, top, width, height } = element.getBoundingClientRect();
    // The fields are copied one by one because those of a DOMRect are getters on its prototype,
    // which the spread below would miss.
    return { left, top, width, height };
  };
  return {
    area: areaOf(container),
    viewport: { width: window.innerWidth, height: window.innerHeight },
    blocks: [...container.querySelectorAll('img.image')].map((image) => ({
      src: image.getAttribute('src'),
      ...areaOf(image),
    })),
  };
}

/** Whether a press at this point would reach a tile, and not one of the controls that lie over the map. */
export function probeMapPointInPage(
  container: PageElement,
  { x, y, controls }: Point & { controls: string },
): StepResult {
  // Takes viewport pixels, the same measure as the areas above, and gives null for a point outside
  // the viewport.
  const topmost = document.elementFromPoint(x, y);
  if (!topmost || !container.contains(topmost)) return { ok: false, reason: 'point-outside-map' };
  const isCovered = topmost.closest(controls);
  return isCovered ? { ok: false, reason: 'point-covered' } : { ok: true, reason: null };
}
