import type { PerResource } from '../utils/resources.ts';

type Text = string | null;

export type StockBarSelectors = {
  bar: string;
  /** Each with the places to look at, the surest first. */
  amounts: PerResource<readonly string[]>;
  warehouse: readonly string[];
  granary: readonly string[];
  freeCrop: string;
};

/** The stock bar in its own words; null for what is not there. */
export type StockBarTexts = {
  isThere: boolean;
  amounts: PerResource<Text>;
  warehouse: Text;
  granary: Text;
  freeCrop: Text;
};

export type VillageRow = {
  villageId: string;
  name: Text;
  coordinates: { x: Text; y: Text };
  isActive: boolean;
  /** As it was when the document was loaded: the mark never changes on an idle page. */
  isAttacked: boolean;
};

export type DocumentIdentity = { timeOrigin: number; activeVillageId: Text; hasVillages: boolean };

export function readStockBarInPage(selectors: StockBarSelectors): StockBarTexts {
  const textAt = (selector: string) => {
    const element = document.querySelector(selector);
    return element?.textContent || element?.getAttribute('value') || null;
  };
  const firstText = (places: readonly string[]) => places.map(textAt).find((text) => text !== null) ?? null;
  const { wood, clay, iron, crop } = selectors.amounts;
  return {
    isThere: document.querySelector(selectors.bar) !== null,
    amounts: { wood: firstText(wood), clay: firstText(clay), iron: firstText(iron), crop: firstText(crop) },
    warehouse: firstText(selectors.warehouse),
    granary: firstText(selectors.granary),
    freeCrop: textAt(selectors.freeCrop),
  };
}

export function readVillageRowsInPage(villageSelector: string): VillageRow[] {
  return [...document.querySelectorAll(villageSelector)].map((row) => {
    const textAt = (selector: string) => row.querySelector(selector)?.textContent ?? null;
    return {
      villageId: row.getAttribute('data-did')?.trim() ?? '',
      name: (textAt('.iconAndNameWrapper .name') ?? textAt('.name'))?.replace(/\s+/g, ' ').trim() || null,
      coordinates: { x: textAt('.coordinateX'), y: textAt('.coordinateY') },
      isActive: row.classList.contains('active'),
      isAttacked: row.classList.contains('attack'),
    };
  });
}

/** Every newly loaded document has a later time origin; nothing else proves that one was replaced. */
export function readDocumentIdentityInPage(villageSelector: string): DocumentIdentity {
  const rows = [...document.querySelectorAll(villageSelector)];
  return {
    timeOrigin: performance.timeOrigin,
    activeVillageId: rows.find((row) => row.classList.contains('active'))?.getAttribute('data-did') ?? null,
    hasVillages: rows.length > 0,
  };
}
