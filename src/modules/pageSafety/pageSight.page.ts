/** What takes the presses that are meant for the page's own controls. */
export type PageSight = {
  /** Whether the game's header is there at all; a login form or an error page has none. */
  hasHeader: boolean;
  /** The element that lies over the controls, or null when they can be pressed. */
  over: { name: string; classes: string[] } | null;
};

/**
 * Asks the page what a press on each header button would hit. Where none is in view, the page counts as covered when
 * one element lies over all of the view while the page has controls that are not its own.
 */
export function seePage(headerButtons: string): PageSight {
  const { clientWidth: width, clientHeight: height } = document.documentElement;
  const buttons = [...document.querySelectorAll(headerButtons)];

  const middleInView = (element: Element) => {
    const box = element.getBoundingClientRect();
    const x = box.x + box.width / 2;
    const y = box.y + box.height / 2;
    return box.width > 0 && box.height > 0 && x >= 0 && x < width && y >= 0 && y < height ? { x, y } : null;
  };
  const hitOver = (control: Element) => {
    const point = middleInView(control);
    const hit = point && document.elementFromPoint(point.x, point.y);
    return hit && !control.contains(hit) && !hit.contains(control) ? hit : null;
  };
  /** The nearest thing around a hit that fills the view, short of the document itself. */
  const layerOf = (hit: Element | null) => {
    for (let element = hit; element && element !== document.body; element = element.parentElement) {
      const box = element.getBoundingClientRect();
      const fillsView = box.left <= 0 && box.top <= 0 && box.right >= width && box.bottom >= height;
      if (fillsView && element !== document.documentElement) return element;
    }
    return null;
  };
  const findLayer = () => {
    const shares = [0.1, 0.5, 0.9];
    const hits = shares.flatMap((y) => shares.map((x) => document.elementFromPoint(x * width, y * height)));
    const layer = layerOf(hits[0] ?? null);
    if (!layer || !['fixed', 'absolute'].includes(getComputedStyle(layer).position)) return null;
    const controls = [...document.querySelectorAll('a, button, input')].filter(
      (one) => one.getClientRects().length > 0,
    );
    const holds = (element: Element | null) => layer.contains(element);
    return hits.every(holds) && !controls.every(holds) ? layer : null;
  };

  const buttonsInView = buttons.filter(middleInView);
  const hits = buttonsInView.map(hitOver);
  const [firstHit = null] = hits;
  const over = buttonsInView.length === 0 ? findLayer() : hits.every(Boolean) ? (layerOf(firstHit) ?? firstHit) : null;
  const classes = [...(over?.classList ?? [])];
  const name = over && [over.localName, over.id && `#${over.id}`, ...classes.map((one) => `.${one}`)].join('');
  return { hasHeader: buttons.length > 0, over: name ? { name, classes } : null };
}
