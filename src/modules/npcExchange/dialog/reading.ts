/*
 * Reads figures off the page without touching it: the merchant's dialog in one go, and the
 * village's stock bar for capacities and crop. Page texts are collected by functions that run
 * inside the page and are turned into numbers here by `parseAmount`. A failed evaluation is never
 * thrown; it looks the same as a page that lacks the elements. The dialog reading then holds
 * nulls, while the stock readings answer with a failure.
 */
import { readStockBarInPage, type StockBarTexts } from '../../../game/frame.page.ts';
import { STOCK_BAR } from '../../../game/frame.ts';
import { parseAmount } from '../../../game/texts.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { failure } from '../../../utils/results.ts';
import { eachNpcResource, type PerNpcResource } from '../amounts.ts';
import type { Outcome } from '../outcome.ts';
import { type ControlRead, readControls } from './controls.page.ts';
import {
  DESIRED_INPUT_SELECTORS,
  NEW_SUM_SELECTOR,
  ORIGINAL_RESOURCE_SELECTORS,
  REDEEM_BUTTON_SELECTOR,
  REMAIN_SELECTOR,
  SUM_SELECTOR,
} from './selectors.ts';

/** One reading of the merchant's dialog; what can't be read is null. */
export type NpcDialogState = {
  /**
   * The stock shown before the exchange, as opposed to `desired`, which comes from the input
   * fields.
   */
  original: PerNpcResource<number | null>;
  originalSum: number | null;
  desired: PerNpcResource<number | null>;
  newSum: number | null;
  remaining: number | null;
  redeemButtonExists: boolean;
  /**
   * False for a missing button as well as a disabled one; `redeemButtonExists` tells the two
   * apart.
   */
  redeemButtonEnabled: boolean;
  /**
   * Taken from the button's `coins` attribute, not from its label.
   */
  goldCost: number | null;
};

/**
 * The fill is a percentage, not a fraction: 75 means three quarters full.
 */
export type CapitalStock = { crop: number; granaryCapacity: number; cropFillPercent: number };

type ReadPage = Pick<GamePage, 'evaluate'>;

/**
 * All selectors go into a single evaluation, so the amounts, sums and button belong to the same
 * moment and can be checked against each other.
 */
export async function readDialogState(page: ReadPage): Promise<NpcDialogState> {
  const found = await read(page, [
    ...Object.values(ORIGINAL_RESOURCE_SELECTORS),
    ...Object.values(DESIRED_INPUT_SELECTORS),
    SUM_SELECTOR,
    NEW_SUM_SELECTOR,
    REMAIN_SELECTOR,
    REDEEM_BUTTON_SELECTOR,
  ]);
  const numberIn = (selector: string) => parseAmount(found[selector]?.text);
  const redeem = found[REDEEM_BUTTON_SELECTOR];
  return {
    original: eachNpcResource((key) => numberIn(ORIGINAL_RESOURCE_SELECTORS[key])),
    originalSum: numberIn(SUM_SELECTOR),
    desired: eachNpcResource((key) => parseAmount(found[DESIRED_INPUT_SELECTORS[key]]?.value)),
    newSum: numberIn(NEW_SUM_SELECTOR),
    remaining: numberIn(REMAIN_SELECTOR),
    redeemButtonExists: redeem !== undefined,
    redeemButtonEnabled: redeem?.isDisabled === false,
    goldCost: parseAmount(redeem?.coins),
  };
}

export async function readCapacity(
  page: ReadPage,
  store: 'Warehouse' | 'Granary',
): Promise<Outcome<{ capacity: number }>> {
  const place = store === 'Warehouse' ? 'warehouse' : 'granary';
  // Null when the evaluation failed and empty when the bar shows no text; both end as "not found"
  // below.
  const shown = (await readStockTexts(page))?.[place];
  if (!shown) return failure(`${store} capacity element (${STOCK_BAR[place][0]}) not found`);
  const capacity = parseAmount(shown);
  // Refuses zero as well as null, since a store with no capacity can't serve as a limit.
  if (!capacity) return failure(`${store} capacity value could not be parsed as a positive integer`);
  return { success: true, capacity };
}

export async function readCapitalStock(page: ReadPage): Promise<Outcome<{ stock: CapitalStock }>> {
  const texts = await readStockTexts(page);
  // This tests the text, not the number: a crop of "0" is a non-empty string and passes.
  if (!texts?.amounts.crop) return failure(`Crop element (${STOCK_BAR.amounts.crop[0]}) not found`);
  if (!texts.granary) return failure(`Granary capacity element (${STOCK_BAR.granary[0]}) not found`);
  const crop = parseAmount(texts.amounts.crop);
  // Compared with null, because an empty granary with zero crop is a valid stock.
  if (crop === null) return failure('Crop value could not be parsed as a non-negative integer');
  const granaryCapacity = parseAmount(texts.granary);
  // Zero must be refused here, as the capacity is the divisor below.
  if (!granaryCapacity) return failure('Granary capacity value could not be parsed as a positive integer');
  // With 60000 crop and a capacity of 80000 the fill is 75. The figure is neither rounded nor
  // capped.
  return { success: true, stock: { crop, granaryCapacity, cropFillPercent: (crop / granaryCapacity) * 100 } };
}

function readStockTexts(page: ReadPage): Promise<StockBarTexts | null> {
  return page.evaluate(readStockBarInPage, STOCK_BAR).catch(() => null);
}

/**
 * On an error the empty object makes every lookup undefined, so `readDialogState` still returns a
 * complete state, with nulls and a button that does not exist.
 */
function read(page: ReadPage, selectors: readonly string[]): Promise<Partial<Record<string, ControlRead>>> {
  return page.evaluate(readControls, selectors).catch(() => ({}));
}
