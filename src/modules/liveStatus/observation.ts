import { hostOf } from '../../game/addresses.ts';
import { parseTravianAmount } from '../../game/texts.ts';
import {
  type AccountTribeValue,
  parseVillageBoxesSitter,
  parseVillageBoxesTribe,
  parseVillageBoxesVillageIds,
} from '../../game/villageBoxes.ts';
import { eachResource, type PerResource, type ResourceKey } from '../../utils/resources.ts';
import type { SidebarEvidence } from '../villageStatistics/pageObservers.page.ts';
import { parseSidebarVillageRegistry, type SidebarVillage } from '../villageStatistics/sidebarVillages.ts';
import {
  evaluateVillageStatisticsCapability,
  isVillageStatisticsAvailable,
} from '../villageStatistics/statisticsCapability.ts';
import type { LiveStatusStockEvidence, PerSlot } from './stockEvidence.page.ts';

/** What one look at a game page says about the account and the village it shows; times are ISO texts. */
export type LiveStatusObservation = {
  /** Whether it says anything about the village, or at least gold, silver or tribe. */
  ok: boolean;
  reason: VillageReason | null;
  /** Why there is no `village`. */
  villageReason: VillageReason | null;
  observedAt: string;
  account: LiveStatusAccount;
  activeVillageId: string | null;
  /** In the order of the sidebar. */
  sidebarVillages: LiveStatusSidebarVillage[];
  sidebarVillageSlots: { current: number | null; max: number | null };
  /** The own villages that the page's data name. */
  accountVillageIds: string[] | null;
  accountIsSitter: boolean | null;
  pageHost: string | null;
  village: LiveStatusVillage | null;
};

type VillageReason =
  'sidebar-not-observed' | 'active-village-not-marked' | 'stock-bar-not-present' | 'resources-unreadable';

export type LiveStatusAccount = {
  gold: number | null;
  silver: number | null;
  tribe: AccountTribeValue | null;
  /** Never false: no page proves that the account has no Plus. */
  plusActive: true | null;
};

export type LiveStatusSidebarVillage = Omit<SidebarVillage, 'active'>;

/** The values of the village that the same page marks as the active one. */
export type LiveStatusVillage = LiveStatusSidebarVillage & {
  observedAt: string;
  /** When the page came: it knows of no goods that have arrived since. */
  loadedAtMs?: number | undefined;
  resources: PerResource<number | null>;
  freeCrop: number | null;
  capacity: { warehouse: number | null; granary: number | null };
  /** Per hour, as the page's scripts know it. */
  production: PerResource<number | null> | null;
  /** The module for which the page was read. */
  source: string | null;
};

/** All that is read of a page; what could not be read is null. */
export type LiveStatusPageEvidence = {
  sidebarEvidence: SidebarEvidence | null;
  stockEvidence: LiveStatusStockEvidence | null;
  pageUrl: string | null;
};

export type LiveStatusRead = LiveStatusPageEvidence & {
  observedAt: string;
  /** The selected game world. */
  serverHost: string | null;
  source?: string | null;
};

const TRAVIAN_RESOURCE_SLOTS: Record<ResourceKey, keyof PerSlot<unknown>> = {
  wood: 'l1',
  clay: 'l2',
  iron: 'l3',
  crop: 'l4',
};

export function normalizeLiveStatusEvidence({
  stockEvidence,
  sidebarEvidence,
  pageUrl,
  observedAt,
  serverHost,
  source = null,
}: LiveStatusRead): LiveStatusObservation {
  const registry = parseSidebarVillageRegistry(sidebarEvidence);
  const capability = evaluateVillageStatisticsCapability(sidebarEvidence, { serverHost });
  const script = stockEvidence?.villageBoxesScript ?? null;
  const account: LiveStatusAccount = {
    gold: amountFrom(0, stockEvidence?.gold),
    silver: amountFrom(0, stockEvidence?.silver),
    tribe: parseVillageBoxesTribe(script),
    plusActive: isVillageStatisticsAvailable(capability) || null,
  };
  const sidebarVillages = registry.villages.map(({ active: _, ...village }) => village);
  const village = attributeVillage();
  const villageReason = typeof village === 'string' ? village : null;
  const ok = !villageReason || account.gold !== null || account.silver !== null || account.tribe !== null;

  return {
    ok,
    reason: ok ? null : villageReason,
    villageReason,
    observedAt,
    account,
    activeVillageId: registry.activeVillageId,
    sidebarVillages,
    sidebarVillageSlots: { current: registry.villageSlots.current, max: registry.villageSlots.max },
    accountVillageIds: parseVillageBoxesVillageIds(script),
    accountIsSitter: parseVillageBoxesSitter(script),
    pageHost: hostOf(pageUrl),
    village: typeof village === 'string' ? null : village,
  };

  /** The stock bar names no village: it belongs to the one that the sidebar of the same page marks. */
  function attributeVillage(): LiveStatusVillage | VillageReason {
    const active = sidebarVillages.find(({ villageId }) => villageId === registry.activeVillageId);
    if (!active) return registry.available ? 'active-village-not-marked' : 'sidebar-not-observed';
    if (!stockEvidence?.stockBar.isThere) return 'stock-bar-not-present';
    const values = normalizeVillageResources(stockEvidence);
    if (Object.values(values.resources).every((amount) => amount === null)) return 'resources-unreadable';
    return { ...active, observedAt, loadedAtMs: stockEvidence.loadedAtMs, ...values, source };
  }
}

/** What the stock bar shows; where it can't be read, what the page's scripts know. */
function normalizeVillageResources(evidence: LiveStatusStockEvidence) {
  const { stockBar, resources } = evidence;
  const production = resources?.production;
  return {
    resources: eachResource((key) => {
      const slot = TRAVIAN_RESOURCE_SLOTS[key];
      return amountFrom(0, stockBar.amounts[key], resources?.storage?.[slot]);
    }),
    freeCrop: parseTravianAmount(stockBar.freeCrop),
    capacity: {
      warehouse: amountFrom(1, stockBar.warehouse, resources?.maxStorage?.l1),
      granary: amountFrom(1, stockBar.granary, resources?.maxStorage?.l4),
    },
    production: production ? eachResource((key) => production[TRAVIAN_RESOURCE_SLOTS[key]]) : null,
  };
}

/** The first that reads as an amount of at least the least one. */
function amountFrom(least: number, ...raws: unknown[]): number | null {
  return raws.map(parseTravianAmount).find((amount) => amount !== null && amount >= least) ?? null;
}
