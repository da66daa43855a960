/*
 * Turns a snapshot of readings into rows that are ready to draw. `buildModel` first settles
 * whether there is anything to show, then splits the entries by village id, with null for the
 * account, and hands each share to `rowsFor`. That picks one entry for each datum, has it put into
 * words, and adds age, source and staleness. Nothing is kept between calls, and the entries passed
 * in are not changed.
 */
import type { Datum } from '../../../src/modules/dataHub/datums.ts';
import type { DataHubScreenSnapshot, ShownEntry } from '../../../src/modules/dataHub/screenSnapshot.ts';
import type { TextKey } from '../../i18n/dictionaries.ts';
import { translate } from '../../i18n/translate.ts';
import { dashboardVillageName } from '../../parts/villageName.ts';
import { describeValue } from './describeValue.ts';

export type DataModel = {
  /** Why there is nothing to show; null when there is something. */
  emptyKey: TextKey | null;
  serverKey: string | null;
  account: DataRow[];
  villages: { id: string; name: string; rows: DataRow[] }[];
};

export type DataRow = {
  datum: Datum;
  label: string;
  value: string;
  age: string;
  source: string;
  stale: boolean;
  known: boolean;
};

/**
 * The order here is the order of the rows. A datum in neither this list nor the next gets no row,
 * even when an entry for it arrives.
 */
const ACCOUNT_DATUMS: readonly Datum[] = ['gold', 'silver', 'tribe', 'plus', 'farmListTargets'];
const VILLAGE_DATUMS: readonly Datum[] = [
  'stock',
  'capacity',
  'production',
  'netCrop',
  'buildQueue',
  'fields',
  'slots',
  'troopsAtHome',
  'trainingQueue',
  'merchants',
  'openOffers',
  'statsConstruction',
  'statsTraining',
  'statsMerchants',
  'attackFlags',
  'statsAttacks',
];

/** These have a row even while nothing was read of them. */
const ACCOUNT_ALWAYS: readonly Datum[] = ['gold', 'silver', 'tribe', 'plus'];
const VILLAGE_ALWAYS: readonly Datum[] = [
  'stock',
  'capacity',
  'netCrop',
  'buildQueue',
  'trainingQueue',
  'merchants',
  'attackFlags',
];

const SECOND = 1000;
const MINUTE = 60 * SECOND;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;

const DEFAULT_STALE_AFTER_MS = 30 * MINUTE;
/**
 * Infinity means never stale. Datums without a line here, such as `netCrop`, use the 30 minutes
 * above.
 */
const STALE_AFTER_MS: Partial<Record<Datum, number>> = {
  gold: 150 * SECOND,
  silver: 150 * SECOND,
  tribe: Number.POSITIVE_INFINITY,
  stock: 150 * SECOND,
  capacity: 150 * SECOND,
  production: 120 * MINUTE,
  troopsAtHome: MINUTE,
  merchants: 10 * MINUTE,
  statsMerchants: 10 * MINUTE,
};

/** The result is null until the first answer has come. */
export function buildModel(
  result: DataHubScreenSnapshot | null,
  villages: readonly { id: string; name: string }[],
): DataModel {
  const nothing = (emptyKey: TextKey, serverKey: string | null = null) => {
    return { emptyKey, serverKey, account: [], villages: [] };
  };
  if (!result) return nothing('dataHub.loading');
  if (!result.ok) return nothing(result.reason === 'no-world' ? 'dataHub.empty.noWorld' : 'dataHub.empty.unavailable');
  const { serverKey, entries } = result;
  if (entries.length === 0) return nothing('dataHub.empty.noData', serverKey);

  const entriesOf = (scope: string | null) => entries.filter(({ villageId }) => villageId === scope);
  // Sorted as strings, so '10' comes before '9'. These ids go behind the villages passed in, and
  // the Set below drops repeats.
  const seenIds = entries.flatMap(({ villageId }) => villageId ?? []).sort();
  return {
    emptyKey: null,
    serverKey,
    account: rowsFor(entriesOf(null), ACCOUNT_DATUMS, ACCOUNT_ALWAYS),
    villages: [...new Set([...villages.map(({ id }) => id), ...seenIds])].map((id) => ({
      id,
      name: dashboardVillageName(villages, id),
      rows: rowsFor(entriesOf(id), VILLAGE_DATUMS, VILLAGE_ALWAYS),
    })),
  };
}

function rowsFor(entries: readonly ShownEntry[], datums: readonly Datum[], always: readonly Datum[]): DataRow[] {
  // Of several entries for one datum the last in the list wins.
  const find = <D extends Datum>(datum: D) => entries.findLast((one): one is ShownEntry<D> => one.datum === datum);
  // Taken from the same share of entries, so a value is worded with the capacity of its own
  // village.
  const capacity = find('capacity')?.value;
  const na = translate('dataHub.na');

  return datums.flatMap((datum) => {
    const entry = find(datum);
    if (!entry && !always.includes(datum)) return [];
    // A null from `describeValue` shows as N.A. and not known, yet the row keeps its age and
    // source, because an entry is there.
    const value = entry ? describeValue(datum, entry.value, { capacity }) : null;
    return {
      datum,
      label: translate(`dataHub.datum.${datum}`),
      value: value ?? na,
      age: entry ? formatAge(entry.ageMs) : na,
      source: entry ? `${entry.source.module} / ${entry.source.page}` : na,
      stale: entry ? isStale(datum, entry.ageMs) : false,
      known: value !== null,
    };
  });
}

function isStale(datum: Datum, ageMs: number): boolean {
  // Strictly greater: gold at 150 000 ms is fresh, at 151 000 ms stale.
  return ageMs > (STALE_AFTER_MS[datum] ?? DEFAULT_STALE_AFTER_MS);
}

function formatAge(ageMs: number): string {
  // Rounds down, so 150 000 ms gives 2 minutes.
  const inUnits = (key: TextKey, unitMs: number) => translate(key, { count: Math.floor(ageMs / unitMs) });
  if (ageMs < MINUTE) return inUnits('dataHub.age.seconds', SECOND);
  if (ageMs < HOUR) return inUnits('dataHub.age.minutes', MINUTE);
  // Hours run up to two days: 47 h is shown as hours, 48 h becomes 2 days.
  return ageMs < 2 * DAY ? inUnits('dataHub.age.hours', HOUR) : inUnits('dataHub.age.days', DAY);
}
