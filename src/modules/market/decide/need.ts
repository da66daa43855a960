/*
 * Works out what a village lacks: crop against hunger or, failing that, goods for a build that is
 * held up. The stock comes in apart from the village, so the caller decides which reading the
 * answer rests on. The result is a need with its shortfall and free room, an obstacle that names
 * why nothing can be planned, or null when nothing is lacking.
 */
import { asRecord } from '../../../utils/readers.ts';
import { eachResource, RESOURCE_KEYS } from '../../../utils/resources.ts';
import { asAmount, noResources, type ResourceSet, totalOf } from '../resourceSet.ts';
import type { MarketSettings } from '../settings/marketFields.ts';
import { MARKET_SKIP, type MarketNeedReason, type ReceiverSkipCode, type SkipDetail } from './decisionTypes.ts';
import { type MarketVillageInput, starvationHoursLeft, storageOf } from './villageInput.ts';

export type Need = {
  reason: MarketNeedReason;
  shortfall: ResourceSet;
  /** How much more the village can hold; below 0 where more is on its way. */
  free: ResourceSet;
  hoursLeft: number | null;
  taskId: string | null;
};

/** A need that no delivery can be planned for. */
export type NeedObstacle = { skip: ReceiverSkipCode; detail: SkipDetail | null };

type Lack = Omit<Need, 'free'>;

/** Hunger comes before building. */
export function detectNeed(
  village: MarketVillageInput,
  stock: ResourceSet | null,
  settings: MarketSettings,
): Need | NeedObstacle | null {
  const storage = storageOf(village);
  if (!stock || !storage) {
    // Missing figures are reported only where crop is falling or a build is blocked; any other
    // village simply counts as having no need.
    const mayNeed = (village.netCrop ?? 0) < 0 || village.build?.blockedShortfall;
    return mayNeed ? { skip: MARKET_SKIP.RECEIVER_STOCK_UNKNOWN, detail: null } : null;
  }
  const lack = findStarvation(village, stock, settings) ?? findBuildShortage(village, stock, storage);
  if (!lack || 'skip' in lack) return lack;
  return { ...lack, free: eachResource((key) => storage[key] - stock[key]) };
}

function findStarvation({ netCrop }: MarketVillageInput, stock: ResourceSet, settings: MarketSettings): Lack | null {
  const hoursLeft = starvationHoursLeft({ stock, netCrop });
  if (netCrop === null || hoursLeft === null || hoursLeft >= settings.starvationAlertHours) return null;
  // At a net crop of -100, a target of 8 hours and 250 crop in stock, 800 - 250 = 550 is asked
  // for. If the stock already covers the target, the result is null and the build shortage is
  // looked at instead.
  const crop = Math.ceil(-netCrop * settings.starvationTargetHours) - stock.crop;
  return crop > 0 ? { reason: 'starvation', shortfall: { ...noResources(), crop }, hoursLeft, taskId: null } : null;
}

function findBuildShortage(
  { build }: MarketVillageInput,
  stock: ResourceSet,
  storage: ResourceSet,
): Lack | NeedObstacle | null {
  if (!build?.blockedShortfall) return null;
  const cost = noResources();
  for (const key of RESOURCE_KEYS) {
    // A resource that the demand does not name costs 0, but one whose amount cannot be read makes
    // the whole cost unknown, and then no need is reported.
    const entry = build.blockedShortfall[key] ?? { required: 0 };
    const required = asAmount(asRecord(entry)?.required);
    if (required === null) return null;
    cost[key] = required;
  }
  // Tested before the stock, because a cost above the storage can never be gathered, however much
  // is sent.
  const resource = RESOURCE_KEYS.find((key) => cost[key] > storage[key]);
  if (resource) {
    const detail = { resource, required: cost[resource], capacity: storage[resource] };
    return { skip: MARKET_SKIP.BUILD_COST_EXCEEDS_CAPACITY, detail };
  }
  const shortfall = eachResource((key) => Math.max(0, cost[key] - stock[key]));
  if (totalOf(shortfall) === 0) return null;
  return { reason: 'build-shortage', shortfall, hoursLeft: null, taskId: build.headTaskId };
}
