export type ControlRead = { text: string; value: string | null; isDisabled: boolean; coins: string | null };

/** The first match of each selector, all at one moment; what the page lacks is left out. */
export function readControls(selectors: readonly string[]): Partial<Record<string, ControlRead>> {
  const found: Record<string, ControlRead> = {};
  for (const selector of selectors) {
    const element = document.querySelector(selector);
    if (!element) continue;
    found[selector] = {
      text: element.textContent ?? '',
      value: element instanceof HTMLInputElement ? element.value : null,
      isDisabled: element.matches(':disabled, [aria-disabled="true"]'),
      coins: element.getAttribute('coins'),
    };
  }
  return found;
}
