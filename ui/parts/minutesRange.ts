import { typedNumber } from './fields.ts';

export const MAX_MINUTES_BOUND = 1440;

/** What a field of minutes holds when the owner leaves it; an emptied one gets the least. */
export function clampMinutesValue(text: string, least: number): number {
  return Math.min(MAX_MINUTES_BOUND, Math.max(least, typedNumber(text) ?? 0));
}

/** Brings two fields into bounds and order: the longest interval gives way, as far as there is room above. */
export function settleMinutesRange(shortest: { value: string }, longest: { value: string }, least: number): void {
  let min = clampMinutesValue(shortest.value, least);
  let max = clampMinutesValue(longest.value, least);
  if (min >= max) {
    min = Math.min(min, MAX_MINUTES_BOUND - 1);
    max = min + 1;
  }
  shortest.value = String(min);
  longest.value = String(max);
}
