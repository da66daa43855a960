/*
 * Decides whether a send page is drawn and whether it belongs to the village that the caller
 * expects. `isSendPageRendered` is the cheap test for a page that may still be loading;
 * `checkSendPageIdentity` then compares level, village id, coordinates and stock, and returns the
 * first refusal with its evidence. The resource bar serves as a second witness, since it is read
 * separately from the form.
 */
import { type PerResource, RESOURCE_KEYS } from '../../../utils/resources.ts';
import { type Coordinates, isSameTile } from '../../../utils/worldMap.ts';
import { asResourceSet, totalOf } from '../resourceSet.ts';
import type { SendPage, SendResourcesRead } from './sendPage.ts';

/** The resource bar of a page, with the village that the same page marks as active. */
export type StockBarReading = PerResource<number | null> & { villageId: string };

export type IdentityRefusal = {
  code: (typeof SEND_PAGE_IDENTITY_CODE)[keyof typeof SEND_PAGE_IDENTITY_CODE];
  detail: Record<string, unknown>;
};

/**
 * Null coordinates skip the coordinate check, whereas a null stock bar leads to a refusal.
 */
export type ExpectedPage = {
  expectedVillageId: string;
  expectedCoordinates: Coordinates | null;
  /** Null when it could not be read. */
  stockBar: StockBarReading | null;
};

export const SEND_PAGE_IDENTITY_CODE = {
  INCONSISTENT: 'market-page-inconsistent',
  UNVERIFIED: 'market-page-unverified',
  FOREIGN_VILLAGE: 'market-page-foreign-village',
  STOCK_MISMATCH: 'market-page-stock-mismatch',
} as const;

/**
 * The form and the bar are read at different moments, so their amounts may drift apart. The larger
 * of the two limits applies: the absolute one up to a stock of 3,000, the ratio above that.
 */
const STOCK_BAR_TOLERANCE = { absolute: 300, ratio: 0.1 };

/** The form shows four zeros for a moment before its stock is drawn. */
export function isSendPageRendered(read: SendResourcesRead, expectedVillageId: string): boolean {
  // The failed reads have no stock to look at, so `ok` has to be tested first for the later fields
  // to exist.
  if (!read.ok || read.merchants.total === null || !read.stock) return false;
  return totalOf(read.stock) > 0 && read.activeVillage.villageId === expectedVillageId;
}

/** Null when all of the page is the expected village's. */
export function checkSendPageIdentity(
  { marketplaceLevel, merchants, activeVillage, stock }: SendPage,
  { expectedVillageId, expectedCoordinates, stockBar }: ExpectedPage,
): IdentityRefusal | null {
  const { INCONSISTENT, UNVERIFIED, FOREIGN_VILLAGE, STOCK_MISMATCH } = SEND_PAGE_IDENTITY_CODE;
  const foreign = (detail: object) => ({ code: FOREIGN_VILLAGE, detail: { expectedVillageId, ...detail } });

  // The game gives one merchant a level.
  if (marketplaceLevel === null || marketplaceLevel !== merchants.total) {
    return { code: INCONSISTENT, detail: { marketplaceLevel, merchantsTotal: merchants.total } };
  }
  const { villageId: villageNameDid, x, y } = activeVillage;
  // An id that is missing proves nothing either way, so it is reported as unverified and not as
  // another village.
  if (villageNameDid === null) return { code: UNVERIFIED, detail: { villageNameDid } };
  if (villageNameDid !== expectedVillageId) return foreign({ villageNameDid });
  // A second check after the id. It is skipped when a coordinate is unknown, because the id has
  // already matched by then.
  if (expectedCoordinates && x !== null && y !== null && !isSameTile({ x, y }, expectedCoordinates)) {
    return foreign({ expectedCoordinates, villageNameCoordinates: { x, y } });
  }

  if (!stockBar || !stock) {
    return { code: UNVERIFIED, detail: { stockBarRead: stockBar !== null, formStockRead: stock !== null } };
  }
  // Without this check, a bar read after a switch of village could be compared with the form of
  // the previous one.
  if (stockBar.villageId !== expectedVillageId) return foreign({ stockBarVillageId: stockBar.villageId });
  // The bar may hold null for single resources. One gap makes the whole set unusable, and the
  // refusal reports the bar as unread.
  const bar = asResourceSet(stockBar);
  if (!bar) return { code: UNVERIFIED, detail: { stockBarRead: false, formStockRead: true } };
  const { absolute, ratio } = STOCK_BAR_TOLERANCE;
  // The limit follows the bar's amount. At 9,000 it is 900, so a form showing 8,100 passes and
  // 8,099 doesn't; one resource beyond its limit is enough to refuse.
  const differs = RESOURCE_KEYS.some(
    (key) => Math.abs(stock[key] - bar[key]) > Math.max(absolute, Math.ceil(bar[key] * ratio)),
  );
  return differs ? { code: STOCK_MISMATCH, detail: { formStock: stock, stockBar: bar, marketplaceLevel } } : null;
}
