export type DialogSelectors = { overlay: string; identified: readonly string[] };

export type ShownDialog = {
  isShown: boolean;
  /** The selector of the dialog that is known; null as soon as any visible one is not. */
  identified: string | null;
};

export function readShownDialog({ overlay, identified }: DialogSelectors): ShownDialog {
  const isVisible = (element: Element | null) => element !== null && element.getClientRects().length > 0;
  const overlays = [...document.querySelectorAll(overlay)].filter(isVisible);
  const known = overlays.map((shown) => identified.find((selector) => isVisible(shown.querySelector(selector))));
  return { isShown: overlays.length > 0, identified: known.includes(undefined) ? null : (known[0] ?? null) };
}
