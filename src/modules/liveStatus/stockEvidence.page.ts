import type { StockBarTexts } from '../../game/frame.page.ts';

/** The texts and figures of a game page that tell the account's and the active village's values, as they stand there. */
export type LiveStatusStockEvidence = AccountEvidence & { stockBar: StockBarTexts };

export type AccountEvidence = {
  loadedAtMs?: number;
  gold: string | null;
  silver: string | null;
  /** What the page's own scripts know. */
  resources: Record<'production' | 'storage' | 'maxStorage', PerSlot<number | null> | null> | null;
  /** The script with the data of the player and his villages. */
  villageBoxesScript: string | null;
};

/** Wood, clay, iron, crop. */
export type PerSlot<T> = { l1: T; l2: T; l3: T; l4: T };

export function readLiveStatusEvidenceInPage(
  selectors: Record<'gold' | 'silver' | 'villagesCall', string>,
): AccountEvidence {
  const isObject = (value: unknown): value is Record<string, unknown> => typeof value === 'object' && value !== null;
  const textOf = (selector: string) => document.querySelector(selector)?.textContent ?? null;
  const figuresOf = (known: unknown) => {
    if (!isObject(known)) return null;
    const figure = (slot: string) => (typeof known[slot] === 'number' ? known[slot] : null);
    return { l1: figure('l1'), l2: figure('l2'), l3: figure('l3'), l4: figure('l4') };
  };
  const resources: unknown = Reflect.get(window, 'resources');
  const scripts = [...document.scripts].map(({ textContent }) => textContent ?? '');
  return {
    loadedAtMs: performance.timeOrigin,
    gold: textOf(selectors.gold),
    silver: textOf(selectors.silver),
    resources: isObject(resources)
      ? {
          production: figuresOf(resources.production),
          storage: figuresOf(resources.storage),
          maxStorage: figuresOf(resources.maxStorage),
        }
      : null,
    villageBoxesScript: scripts.find((text) => text.includes(selectors.villagesCall)) ?? null,
  };
}
