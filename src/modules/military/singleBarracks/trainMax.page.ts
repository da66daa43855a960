// Belongs to the single-barracks plan, which only tests call.

export type TrainMaxSelectors = { field: string; row: string; link: string; candidates: readonly string[] };

/** The first maximum above 0 that anything around the unit's field names; 0 when nothing does. */
export function readTrainMaxInPage(selectors: TrainMaxSelectors): number {
  const field = document.querySelector(selectors.field);
  const row = field?.closest(selectors.row) ?? field?.parentElement;
  if (!field || !row) return 0;
  const attributesOf = (element: Element) => [element.getAttribute('max'), element.getAttribute('data-max')];
  const link = row.querySelector(selectors.link);
  const texts = [
    ...attributesOf(field),
    link?.textContent,
    /\.val\(\s*(\d+)\s*\)/.exec(link?.getAttribute('onclick') ?? '')?.[1],
    ...selectors.candidates.flatMap((selector) => [...row.querySelectorAll(selector)].flatMap(attributesOf)),
  ];
  return texts.map((text) => Number((text ?? '').replace(/\D/g, ''))).find((max) => max > 0) ?? 0;
}
