// Belongs to the single-barracks plan, which only tests call.

export type TrainMaxSelectors = { field: string; row: string; link: string; candidates: readonly string[] };

/** What anything around the unit's field names as its maximum. */
export function readTrainMaxInPage(selectors: TrainMaxSelectors): (string | null)[] {
  const field = document.querySelector(selectors.field);
  const row = field?.closest(selectors.row) ?? field?.parentElement;
  if (!field || !row) return [];
  const attributesOf = (element: Element) => [element.getAttribute('max'), element.getAttribute('data-max')];
  const link = row.querySelector(selectors.link);
  return [
    ...attributesOf(field),
    link?.textContent ?? null,
    /\.val\(\s*(\d+)\s*\)/.exec(link?.getAttribute('onclick') ?? '')?.[1] ?? null,
    ...selectors.candidates.flatMap((selector) => [...row.querySelectorAll(selector)].flatMap(attributesOf)),
  ];
}
