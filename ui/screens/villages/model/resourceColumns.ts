/*
 * Defines which columns each resource tab shows and which number stands behind a column. The tab
 * names are derived from the table, so it is the one place to add a tab. A resource column is
 * shared between tabs, and its meaning is settled by the tab when the value is looked up.
 */
import type { ResourceKey } from '../../../../src/utils/resources.ts';
import type { TextKey } from '../../../i18n/dictionaries.ts';
import type { ResourceAnalysis } from './stores.ts';

export type ResourceTab = keyof typeof RESOURCE_TAB_COLUMNS;

export type ResourceColumn = { key: ColumnKey; labelKey: TextKey };

export type ColumnKey = ResourceKey | 'merchants' | 'warehouse' | 'granary' | 'warehouseFull' | 'granaryFull' | 'total';

const WOOD: ResourceColumn = { key: 'wood', labelKey: 'shell.resources.wood' };
const CLAY: ResourceColumn = { key: 'clay', labelKey: 'shell.resources.clay' };
const IRON: ResourceColumn = { key: 'iron', labelKey: 'shell.resources.iron' };
const CROP: ResourceColumn = { key: 'crop', labelKey: 'shell.resources.crop' };

/**
 * `as const` keeps the tab names as literal types for `ResourceTab`, while `satisfies` still
 * checks every column's key and label.
 */
export const RESOURCE_TAB_COLUMNS = {
  resources: [WOOD, CLAY, IRON, CROP, { key: 'merchants', labelKey: 'villageOverview.column.merchants' }],
  storage: [
    WOOD,
    CLAY,
    IRON,
    { key: 'warehouseFull', labelKey: 'villages.column.warehouseFullIn' },
    CROP,
    { key: 'granaryFull', labelKey: 'villages.column.granaryFullIn' },
  ],
  production: [WOOD, CLAY, IRON, CROP, { key: 'total', labelKey: 'villages.column.totalPerHour' }],
  capacity: [
    { key: 'warehouse', labelKey: 'villages.column.warehouse' },
    { key: 'granary', labelKey: 'villages.column.granary' },
  ],
} as const satisfies Record<string, readonly ResourceColumn[]>;

/** What a column compares. Merchants are only known as a text. */
export function columnValue(tab: ResourceTab, key: ColumnKey, analysis: ResourceAnalysis): number | null {
  switch (key) {
    case 'merchants':
      return null;
    case 'warehouse':
    case 'granary':
      return analysis.capacity[key];
    case 'warehouseFull':
      return analysis.warehouseFullInSeconds;
    case 'granaryFull':
      return analysis.granaryFullInSeconds;
    case 'total':
      return analysis.totalPerHour;
    // Just the resource keys are left here. For 'wood' this gives the fill percent under
    // 'storage', the hourly amount under 'production' and the stock otherwise.
    default: {
      const { value, percent, perHour } = analysis.stores[key];
      if (tab === 'storage') return percent;
      return tab === 'production' ? perHour : value;
    }
  }
}
