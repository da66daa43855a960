/*
 * Checks and shapes the values on their way to the hub. The readers turn a read into a whole value
 * or null, and recordAll writes one observation for each value that is not null, all under the
 * same origin. Publishers can therefore pass on half-read pages without checks of their own.
 */
import { asInteger, recordOf, within } from '../../../utils/readers.ts';
import type { PerResource } from '../../../utils/resources.ts';
import type { DataHub } from '../dataHub.ts';
import type { Datum, DatumValues, Merchants } from '../datums.ts';
import type { DataHubObservation } from '../observation.ts';
import type { Amounts, BuildParts, ResourceRows, Unread } from './reads.ts';

/** Where, when and by whom the datums of one read were seen. */
export type ReadOrigin = Omit<DataHubObservation, 'datum' | 'value'>;

export type ReadValues = { [D in Datum]?: Unread<DatumValues[D]> };

export const asAmount = within(0, Number.MAX_SAFE_INTEGER, asInteger);
/**
 * Starts at 1, so a capacity of 0 counts as not read, though an amount of 0 is valid. The
 * merchants' total follows the same rule.
 */
const asCapacity = within(1, Number.MAX_SAFE_INTEGER, asInteger);

export const fullStock = recordOf<PerResource<number>>({
  wood: asAmount,
  clay: asAmount,
  iron: asAmount,
  crop: asAmount,
});
/**
 * Has no lower bound, unlike the stock: a crop of -35 is a valid production.
 */
const asProduction = recordOf<PerResource<number>>({
  wood: asInteger,
  clay: asInteger,
  iron: asInteger,
  crop: asInteger,
});
const asCapacities = recordOf<DatumValues['capacity']>({ warehouse: asCapacity, granary: asCapacity });
const asMerchants = recordOf<Merchants>({ available: asAmount, total: asCapacity });

/** A datum that was not read whole is left out, and the others stand without it. */
export function recordAll(hub: DataHub, origin: ReadOrigin, values: ReadValues): void {
  for (const datum of Object.keys(values) as Datum[]) {
    // Tests for null and not for falsiness, or 0 gold and a false plus would be lost.
    const value = values[datum] ?? null;
    if (value !== null) hub.record({ ...origin, datum, value });
  }
}

export function fullCapacity(warehouse: Unread<number>, granary: Unread<number>): DatumValues['capacity'] | null {
  return asCapacities({ warehouse, granary });
}

export function productionValues(read: Unread<Amounts>): ReadValues {
  const amounts = asProduction(read);
  // The checked amounts are spread last and win over the raw ones. Crop goes out a second time as
  // netCrop, so both datums stem from one read.
  return amounts ? { production: { ...read, ...amounts }, netCrop: amounts.crop } : {};
}

export function merchantsOf(read: unknown): Merchants | null {
  const merchants = asMerchants(read);
  return merchants && merchants.available <= merchants.total ? merchants : null;
}

export function stockOfRows(rows: Unread<ResourceRows>): DatumValues['stock'] | null {
  return fullStock({ wood: rows?.r1, clay: rows?.r2, iron: rows?.r3, crop: rows?.r4 });
}

/** Wood, clay and iron share one warehouse: where they differ, the page was misread. */
export function capacityOfMaxStorage(rows: Unread<ResourceRows>): DatumValues['capacity'] | null {
  // 800 three times and 900 for r4 give warehouse 800 and granary 900. Three nulls are equal too,
  // and fullCapacity turns them away.
  return rows && rows.r1 === rows.r2 && rows.r1 === rows.r3 ? fullCapacity(rows.r1, rows.r4) : null;
}

export function buildQueueOf(parts: BuildParts): DatumValues['buildQueue'] | null {
  const { travianBuildQueue: queue, constructionQueueLimit = null } = parts;
  // A missing limit becomes null and does not hold a complete queue back.
  return queue?.complete ? { queue, constructionQueueLimit } : null;
}
