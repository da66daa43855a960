/** The texts and figures of a game page that tell the account's and the active village's values, as they stand there. */
export type LiveStatusStockEvidence = {
  stockBarPresent: boolean;
  loadedAtMs?: number;
  gold: string | null;
  silver: string | null;
  /** Wood, clay, iron, crop. */
  stock: PerSlot<string | null>;
  freeCrop: string | null;
  warehouseCapacity: string | null;
  granaryCapacity: string | null;
  /** What the page's own scripts know. */
  resources: Record<'production' | 'storage' | 'maxStorage', PerSlot<number | null> | null> | null;
  /** The script with the data of the player and his villages. */
  villageBoxesScript: string | null;
};

export type PerSlot<T> = { l1: T; l2: T; l3: T; l4: T };

export function readLiveStatusEvidenceInPage(): LiveStatusStockEvidence {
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
    stockBarPresent: document.getElementById('stockBar') !== null,
    loadedAtMs: performance.timeOrigin,
    gold: textOf('.ajaxReplaceableGoldAmount'),
    silver: textOf('.ajaxReplaceableSilverAmount'),
    stock: { l1: textOf('#l1'), l2: textOf('#l2'), l3: textOf('#l3'), l4: textOf('#l4') },
    freeCrop: textOf('#stockBarFreeCrop'),
    warehouseCapacity: textOf('#stockBar .warehouse > .capacity .value'),
    granaryCapacity: textOf('#stockBar .granary > .capacity .value'),
    resources: isObject(resources)
      ? {
          production: figuresOf(resources.production),
          storage: figuresOf(resources.storage),
          maxStorage: figuresOf(resources.maxStorage),
        }
      : null,
    villageBoxesScript: scripts.find((text) => text.includes('VillageBoxes.render(')) ?? null,
  };
}
