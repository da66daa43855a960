/*
 * Reads the hourly production from the page and finds each resource by the icon of its row, so the
 * order of the rows doesn't matter.
 */
import { parseTravianAmount } from '../../../game/texts.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { eachResource } from '../../../utils/resources.ts';
import type { ProductionPerHour } from '../village/stock.ts';
import { type ProductionTable, readProductionPerHourInPage } from './production.page.ts';

const PRODUCTION_ICONS = { wood: 'r1', clay: 'r2', iron: 'r3', crop: 'r4' } as const;

/** Only the resource view shows it; null on any other page, and when the page does not answer. */
export function readProductionPerHour(page: GamePage): Promise<ProductionPerHour | null> {
  // The second argument of `then` covers a failed evaluate only; an error thrown while parsing
  // would still reject.
  return page.evaluate(readProductionPerHourInPage).then(parseProductionPerHour, () => null);
}

export function parseProductionPerHour({ tablePresent, rows }: ProductionTable): ProductionPerHour | null {
  if (!tablePresent) return null;
  return eachResource((key) => {
    // Two rows with the same icon leave that resource null, since neither can be preferred.
    const [row, ...others] = rows.filter(({ iconClass }) => iconClass === PRODUCTION_ICONS[key]);
    return others.length === 0 ? parseTravianAmount(row?.amountText) : null;
  });
}
