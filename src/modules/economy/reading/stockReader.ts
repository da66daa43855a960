import type { GamePage, Locator } from '../../../utils/gamePage.ts';
import { asInteger } from '../../../utils/readers.ts';
import type { ResourceKey } from '../../../utils/resources.ts';
import { withoutBidiControls } from '../../../utils/text.ts';
import type { EconomySnapshot, UpgradeCost, VillageStock } from '../village/stock.ts';
import { wholeNumberOf } from './pageText.ts';
import { readStockBarInPage, readUpgradeCostInPage } from './stock.page.ts';

/** Digits, bare or in groups of three with one and the same separator. */
const PRICE = /^(\d+|\d{1,3}([,. ])\d{3}(\2\d{3})*)$/;
const SCOPE_TIMEOUT_MS = 5_000;

/** Fails when the page does not answer. */
export async function getEconomySnapshot(page: GamePage): Promise<EconomySnapshot> {
  const texts = await page.evaluate(readStockBarInPage);
  return {
    currentResources: allFourAmounts((key) => stockAmount(texts[key])),
    maxCapacity: {
      warehouse: asCapacity(stockAmount(texts.warehouse)),
      granary: asCapacity(stockAmount(texts.granary)),
    },
  };
}

/** The price that a building's page asks, or one contract of it; null unless all four amounts are beyond doubt. */
export async function getUpgradeCostFromPage(
  page: GamePage,
  { scope }: { scope?: Locator | undefined } = {},
): Promise<UpgradeCost | null> {
  const texts = await (scope
    ? scope.evaluate(readUpgradeCostInPage, undefined, { timeout: SCOPE_TIMEOUT_MS })
    : page.evaluate(readUpgradeCostInPage));
  return texts && allFourAmounts((key) => priceAmount(texts[key]));
}

/** One amount that can't be read makes all four unknown. */
export function allFourAmounts(read: (key: ResourceKey) => number | null): VillageStock | null {
  const wood = read('wood');
  const clay = read('clay');
  const iron = read('iron');
  const crop = read('crop');
  return wood === null || clay === null || iron === null || crop === null ? null : { wood, clay, iron, crop };
}

export function asCapacity(amount: number | null): number | null {
  return amount !== null && amount > 0 ? amount : null;
}

function stockAmount(text: string): number | null {
  return asInteger(Number.parseInt(text.replace(/[^\d-]/g, ''), 10));
}

function priceAmount([text, ...again]: readonly (string | null)[]): number | null {
  const price = withoutBidiControls(text ?? '').trim();
  return again.length === 0 && PRICE.test(price) ? wholeNumberOf(price.replace(/\D/g, '')) : null;
}
