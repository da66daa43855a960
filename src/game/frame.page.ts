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

export type VillageRowSelectors = { row: string; name: readonly string[]; x: string; y: string; grid: string };

export type VillageRow = {
  villageId: string;
  name: Text;
  coordinates: { x: Text; y: Text };
  /** The same from the attributes around them, for where the texts can't be read. */
  coordinateAttributes: { x: Text; y: Text };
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

export function readVillageRowsInPage(selectors: VillageRowSelectors): VillageRow[] {
  return [...document.querySelectorAll(selectors.row)].map((row) => {
    const textAt = (selector: string) => row.querySelector(selector)?.textContent ?? null;
    const name = selectors.name.map(textAt).find((text) => text !== null);
    const grid = row.querySelector(selectors.grid);
    return {
      villageId: row.getAttribute('data-did')?.trim() ?? '',
      name: name?.replace(/\s+/g, ' ').trim() || null,
      coordinates: { x: textAt(selectors.x), y: textAt(selectors.y) },
      coordinateAttributes: { x: grid?.getAttribute('data-x') ?? null, y: grid?.getAttribute('data-y') ?? null },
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
