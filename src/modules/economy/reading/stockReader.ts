import { readStockBar } from '../../../game/frame.ts';
import { parseAmount } from '../../../game/texts.ts';
import type { GamePage, Locator } from '../../../utils/gamePage.ts';
import type { ResourceKey } from '../../../utils/resources.ts';
import type { EconomySnapshot, UpgradeCost, VillageStock } from '../village/stock.ts';
import { readUpgradeCostInPage } from './stock.page.ts';

const SCOPE_TIMEOUT_MS = 5_000;

/** Fails when the page does not answer. */
export async function getEconomySnapshot(page: GamePage): Promise<EconomySnapshot> {
  const { amounts, warehouse, granary } = await readStockBar(page);
  return { currentResources: allFourAmounts((key) => amounts[key]), maxCapacity: { warehouse, granary } };
}

/** The price that a building's page asks, or one contract of it; null unless all four amounts are beyond doubt. */
export async function getUpgradeCostFromPage(
  page: GamePage,
  { scope }: { scope?: Locator | undefined } = {},
): Promise<UpgradeCost | null> {
  const texts = await (scope
    ? scope.evaluate(readUpgradeCostInPage, undefined, { timeout: SCOPE_TIMEOUT_MS })
    : page.evaluate(readUpgradeCostInPage));
  return texts && allFourAmounts((key) => (texts[key].length === 1 ? parseAmount(texts[key][0]) : null));
}

/** One amount that can't be read makes all four unknown. */
export function allFourAmounts(read: (key: ResourceKey) => number | null): VillageStock | null {
  const wood = read('wood');
  const clay = read('clay');
  const iron = read('iron');
  const crop = read('crop');
  return wood === null || clay === null || iron === null || crop === null ? null : { wood, clay, iron, crop };
}
