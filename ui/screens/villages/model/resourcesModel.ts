/*
 * Builds what the resources table shows for one tab and one order. Each village of the page is
 * joined with its live snapshot and analysed once, and that analysis then feeds the sort value,
 * the cells, the summary counts and the production sum. Merchants take another way, from the hub
 * or the account overview, so a village without a live snapshot can still show them. The functions
 * keep no state: the caller holds the current sort and gets the next one from nextSort.
 */
import { formatLiveAmount } from '../../../parts/format.ts';
import { getLiveVillageSnapshot } from '../../../parts/liveVillage.ts';
import { getVillageOverviewRowDescriptors } from './overviewRows.ts';
import { collectPageVillages, type PageVillage } from './pageVillages.ts';
import { type ResourceCell, resourceCell } from './resourceCells.ts';
import {
  type ColumnKey,
  columnValue,
  RESOURCE_TAB_COLUMNS,
  type ResourceColumn,
  type ResourceTab,
} from './resourceColumns.ts';
import type { VillagesSources } from './sources.ts';
import {
  FILLING_SOON_SECONDS,
  NEAR_LIMIT_PERCENT,
  type ResourceAnalysis,
  resourceAnalysis,
  sumOrNull,
} from './stores.ts';
import { findMerchantsText } from './visitReadings.ts';

export type VillagesResourcesModel = {
  columns: readonly ResourceColumn[];
  rows: VillagesResourcesRow[];
  summary: { villages: number; nearLimit: number; fillingSoon: number };
  /** Of all villages that were read, on the production tab; null where one of them lacks a rate. */
  productionSum: string | null;
};

/**
 * The cells stand in the order of the model's columns, so a cell and its column share an index.
 */
export type VillagesResourcesRow = PageVillage & { observed: boolean; stale: boolean; cells: ResourceCell[] };

export type ResourceSort = { key: 'village' | ColumnKey; direction: 1 | -1 };

/**
 * The analysis is there even for a village that was not read; its values are then null, and
 * observed tells the two apart.
 */
type ReadVillage = { village: PageVillage; observed: boolean; stale: boolean; analysis: ResourceAnalysis };

export function getVillagesResourcesModel(
  sources: VillagesSources,
  { tab, sort }: { tab: ResourceTab; sort: ResourceSort },
): VillagesResourcesModel {
  const columns = RESOURCE_TAB_COLUMNS[tab];
  const overviewRows = getVillageOverviewRowDescriptors(sources.overview);
  const villages = collectPageVillages(sources).map((village): ReadVillage => {
    const live = getLiveVillageSnapshot(sources.liveStatus, village.villageId);
    const analysis = resourceAnalysis(live);
    return { village, observed: live !== null, stale: live?.stale ?? false, analysis };
  });
  // Names are compared in lower case. Any other key is looked up for the current tab, so the sort
  // key has to be a column of that tab.
  const sortValue = ({ village, analysis }: ReadVillage) =>
    sort.key === 'village' ? village.name.toLowerCase() : columnValue(tab, sort.key, analysis);

  // Villages that were not read are left out here, so they neither count in the summary nor turn
  // the production sum into null.
  const observed = villages.filter((village) => village.observed).map(({ analysis }) => analysis);
  // The sum of an empty list would be 0, which would look like a known production, so no read
  // village gives null instead.
  const sum = observed.length > 0 ? sumOrNull(observed.map(({ totalPerHour }) => totalPerHour)) : null;
  return {
    columns,
    rows: villages
      .toSorted((a, b) => compareSortValues(sortValue(a), sortValue(b), sort.direction))
      .map(({ village, observed, stale, analysis }) => {
        const { villageId } = village;
        // The hub's reading goes first and the overview only fills in where the hub has none.
        const merchantsText =
          findMerchantsText(sources.hub, villageId) ?? overviewRows.get(villageId)?.merchantsText ?? null;
        const cells = columns.map(({ key }) => resourceCell(tab, key, analysis, merchantsText));
        return { ...village, observed, stale, cells };
      }),
    summary: {
      villages: villages.length,
      nearLimit: observed.filter(isNearLimit).length,
      fillingSoon: observed.filter(isFillingSoon).length,
    },
    productionSum: tab === 'production' && sum !== null ? formatLiveAmount(sum) : null,
  };
}

/** Amounts start with the largest; the same column again turns the order round. */
export function nextSort(sort: ResourceSort, key: ResourceSort['key']): ResourceSort {
  if (sort.key === key) return { key, direction: sort.direction === 1 ? -1 : 1 };
  return { key, direction: key === 'village' ? 1 : -1 };
}

/** What is not known stands last, whichever way the rest is sorted. */
export function compareSortValues(a: string | number | null, b: string | number | null, direction: 1 | -1): number {
  // Returned before the direction is applied, or a descending order would bring the nulls to the
  // front. With only a null the result is 1 and a goes last; with both null it is 0.
  if (a === null || b === null) return Number(a === null) - Number(b === null);
  // Two numbers are subtracted, so 900 comes before 4000; as text it would be the other way round.
  const order = typeof a === 'number' && typeof b === 'number' ? a - b : String(a).localeCompare(String(b));
  return order * direction;
}

/**
 * One store at the limit is enough, and a village with several such stores still counts once.
 */
function isNearLimit({ stores }: ResourceAnalysis): boolean {
  return Object.values(stores).some(({ percent }) => percent !== null && percent >= NEAR_LIMIT_PERCENT);
}

function isFillingSoon({ warehouseFullInSeconds, granaryFullInSeconds }: ResourceAnalysis): boolean {
  // A store that is already full has the time 0 and counts too. Null has to be ruled out first,
  // because JavaScript compares it as zero.
  return [warehouseFullInSeconds, granaryFullInSeconds].some((time) => time !== null && time <= FILLING_SOON_SECONDS);
}
