import { eachResource, RESOURCE_KEYS } from '../../../utils/resources.ts';
import type { SendPage } from '../page/sendPage.ts';
import { isSameLoad, noResources, type ResourceSet, totalOf } from '../resourceSet.ts';
import type { MarketSettings } from '../settings/marketFields.ts';
import type { MarketBuildDemand } from './buildDemand.ts';
import type { MarketNeedReason, MarketSendPlan, SendInputs } from './decisionTypes.ts';
import { type MarketVillageInput, storageOf } from './villageInput.ts';

export type DonorMeans = { stock: ResourceSet; merchantCapacity: number; usableMerchants: number };

export type SendAmounts = { amounts: ResourceSet; total: number; merchants: number; toppedUp: number };

export type Load = { resources: ResourceSet; total: number; merchants: number; merchantCapacity: number };

export type RecomputedSend =
  | ({ ok: true; changed: boolean } & Load)
  | { ok: false; code: 'donor-page-unreadable' | 'no-free-merchants' | 'nothing-above-reserve' };

/** What a village keeps: its share of the storage, or the price of what it builds next. Null when either is unknown. */
export function donorReserve(
  village: Pick<MarketVillageInput, 'build' | 'capacity'>,
  { donorReservePercent }: Pick<MarketSettings, 'donorReservePercent'>,
  reason?: MarketNeedReason,
): ResourceSet | null {
  const storage = storageOf(village);
  const nextCost = village.build && (savesToBuild(village.build, reason) ? village.build.nextTaskCost : noResources());
  if (!storage || !nextCost) return null;
  return eachResource((key) => Math.max(nextCost[key], Math.ceil((storage[key] * donorReservePercent) / 100)));
}

/** Round amounts as a person would type them, and no merchant who leaves less than half full if there is more. */
export function computeSendAmounts(
  { need, receiverFree, reserve, marginPercent }: SendInputs,
  { stock, merchantCapacity, usableMerchants }: DonorMeans,
): SendAmounts {
  const want = eachResource((key) => Math.ceil((need[key] * (1 + marginPercent / 100)) / 100) * 100);
  const cap = eachResource((key) => Math.max(0, Math.min(receiverFree[key], stock[key] - reserve[key])));
  const capped = eachResource((key) => Math.min(want[key], cap[key]));
  const carried = usableMerchants * merchantCapacity;
  const amounts =
    totalOf(capped) > carried ? eachResource((key) => Math.floor((capped[key] * carried) / totalOf(capped))) : capped;

  const lastLoad = totalOf(amounts) % merchantCapacity;
  const room = lastLoad > 0 && lastLoad < merchantCapacity / 2 ? merchantCapacity - lastLoad : 0;
  let toppedUp = 0;
  for (const key of RESOURCE_KEYS.filter((needed) => need[needed] > 0).sort((a, b) => want[b] - want[a])) {
    const added = Math.min(room - toppedUp, cap[key] - amounts[key]);
    amounts[key] += added;
    toppedUp += added;
  }
  const total = totalOf(amounts);
  return { amounts, total, merchants: Math.ceil(total / merchantCapacity), toppedUp };
}

/** The plan's amounts by what the donor's form shows now. */
export function recomputePlanAmounts(plan: MarketSendPlan, { stock, merchants }: SendPage): RecomputedSend {
  const { usable: usableMerchants, capacityPerMerchant: merchantCapacity } = merchants;
  if (!stock || usableMerchants === null || !merchantCapacity) return { ok: false, code: 'donor-page-unreadable' };
  if (usableMerchants <= 0) return { ok: false, code: 'no-free-merchants' };
  const load = computeSendAmounts(plan.sendInputs, { stock, merchantCapacity, usableMerchants });
  if (load.total <= 0) return { ok: false, code: 'nothing-above-reserve' };
  const changed = !isSameLoad(load.amounts, plan.resources);
  return { ok: true, resources: load.amounts, total: load.total, merchants: load.merchants, merchantCapacity, changed };
}

/** Nobody starves for a queue that nobody works through. */
function savesToBuild({ hasActiveTask, isBuildOn }: MarketBuildDemand, reason?: MarketNeedReason): boolean {
  return hasActiveTask && (isBuildOn || reason !== 'starvation');
}
