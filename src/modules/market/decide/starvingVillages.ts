/*
 * Lists the villages whose recorded need is starvation, with the hours their crop still lasts, and
 * tells whether one of them is urgent. The hours are worked out from the stock in the villages
 * passed in, so they are only as current as that.
 */
import type { MarketDecision } from './decisionTypes.ts';
import { type MarketVillageInput, starvationHoursLeft } from './villageInput.ts';

export const URGENT_STARVATION_HOURS = 1;

export function hasUrgentStarvation(
  decision: MarketDecision,
  villages: readonly MarketVillageInput[],
  nowMs: number,
): boolean {
  // A village that is still held back by `notBeforeMs` does not count. With 90 crop at -100 an
  // hour, 0.9 hours are left, which is urgent; exactly 1 hour is not.
  return listStarving(decision, villages).some(
    ({ hoursLeft, notBeforeMs }) => notBeforeMs <= nowMs && hoursLeft < URGENT_STARVATION_HOURS,
  );
}

/** The most urgent first. */
export function listStarving({ needState }: MarketDecision, villages: readonly MarketVillageInput[]) {
  return villages
    .flatMap((village) => {
      const state = needState.get(village.id);
      const hoursLeft = starvationHoursLeft(village);
      return state?.reason === 'starvation' && hoursLeft !== null ? { ...state, village, hoursLeft } : [];
    })
    .sort((a, b) => a.hoursLeft - b.hoursLeft || Number(a.village.id) - Number(b.village.id));
}
