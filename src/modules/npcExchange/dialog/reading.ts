import type { GamePage } from '../../../utils/gamePage.ts';
import { asInteger, within } from '../../../utils/readers.ts';
import { failure } from '../../../utils/results.ts';
import { withoutBidiControls } from '../../../utils/text.ts';
import { eachNpcResource, type PerNpcResource } from '../amounts.ts';
import type { Outcome } from '../outcome.ts';
import { type ControlRead, readControls } from './controls.page.ts';
import {
  DESIRED_INPUT_SELECTORS,
  NEW_SUM_SELECTOR,
  ORIGINAL_RESOURCE_SELECTORS,
  REDEEM_BUTTON_SELECTOR,
  REMAIN_SELECTOR,
  STOCK_BAR_CROP_SELECTOR,
  STOCK_BAR_GRANARY_CAPACITY_SELECTOR,
  STOCK_BAR_WAREHOUSE_CAPACITY_SELECTOR,
  SUM_SELECTOR,
} from './selectors.ts';

/** One reading of the merchant's dialog; what can't be read is null. */
export type NpcDialogState = {
  original: PerNpcResource<number | null>;
  originalSum: number | null;
  desired: PerNpcResource<number | null>;
  newSum: number | null;
  remaining: number | null;
  redeemButtonExists: boolean;
  redeemButtonEnabled: boolean;
  goldCost: number | null;
};

export type CapitalStock = { crop: number; granaryCapacity: number; cropFillPercent: number };

type ReadPage = Pick<GamePage, 'evaluate'>;

const CAPACITY_SELECTORS = {
  Warehouse: STOCK_BAR_WAREHOUSE_CAPACITY_SELECTOR,
  Granary: STOCK_BAR_GRANARY_CAPACITY_SELECTOR,
} as const;

/** Only digits, with commas and blanks between them: gold rests on these numbers. */
export function normalizeNumber(raw: string | null | undefined): number | null {
  const digits = withoutBidiControls(raw ?? '').replace(/[\s,]/g, '');
  return /^\d+$/.test(digits) ? Number(digits) : null;
}

export async function readDialogState(page: ReadPage): Promise<NpcDialogState> {
  const found = await read(page, [
    ...Object.values(ORIGINAL_RESOURCE_SELECTORS),
    ...Object.values(DESIRED_INPUT_SELECTORS),
    SUM_SELECTOR,
    NEW_SUM_SELECTOR,
    REMAIN_SELECTOR,
    REDEEM_BUTTON_SELECTOR,
  ]);
  const numberIn = (selector: string) => normalizeNumber(found[selector]?.text);
  const redeem = found[REDEEM_BUTTON_SELECTOR];
  return {
    original: eachNpcResource((key) => numberIn(ORIGINAL_RESOURCE_SELECTORS[key])),
    originalSum: numberIn(SUM_SELECTOR),
    desired: eachNpcResource((key) => normalizeNumber(found[DESIRED_INPUT_SELECTORS[key]]?.value)),
    newSum: numberIn(NEW_SUM_SELECTOR),
    remaining: numberIn(REMAIN_SELECTOR),
    redeemButtonExists: redeem !== undefined,
    redeemButtonEnabled: redeem?.isDisabled === false,
    goldCost: normalizeNumber(redeem?.coins),
  };
}

export async function readCapacity(
  page: ReadPage,
  store: keyof typeof CAPACITY_SELECTORS,
): Promise<Outcome<{ capacity: number }>> {
  const selector = CAPACITY_SELECTORS[store];
  const shown = (await read(page, [selector]))[selector];
  if (!shown) return failure(`${store} capacity element (${selector}) not found`);
  const capacity = normalizeNumber(shown.text);
  if (!capacity) return failure(`${store} capacity value could not be parsed as a positive integer`);
  return { success: true, capacity };
}

export async function readCapitalStock(page: ReadPage): Promise<Outcome<{ stock: CapitalStock }>> {
  const found = await read(page, [STOCK_BAR_CROP_SELECTOR, STOCK_BAR_GRANARY_CAPACITY_SELECTOR]);
  const shownCrop = found[STOCK_BAR_CROP_SELECTOR];
  const shownCapacity = found[STOCK_BAR_GRANARY_CAPACITY_SELECTOR];
  if (!shownCrop) return failure(`Crop element (${STOCK_BAR_CROP_SELECTOR}) not found`);
  if (!shownCapacity) return failure(`Granary capacity element (${STOCK_BAR_GRANARY_CAPACITY_SELECTOR}) not found`);

  const crop = within(0, Infinity, asInteger)(normalizeStockValue(shownCrop.text));
  if (crop === null) return failure('Crop value could not be parsed as a non-negative integer');
  const granaryCapacity = within(1, Infinity, asInteger)(normalizeStockValue(shownCapacity.text));
  if (granaryCapacity === null) return failure('Granary capacity value could not be parsed as a positive integer');
  return { success: true, stock: { crop, granaryCapacity, cropFillPercent: (crop / granaryCapacity) * 100 } };
}

function normalizeStockValue(text: string): number {
  return Number(text.replace(/[^\d-]/g, ''));
}

function read(page: ReadPage, selectors: readonly string[]): Promise<Partial<Record<string, ControlRead>>> {
  return page.evaluate(readControls, selectors).catch(() => ({}));
}
