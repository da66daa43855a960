import { typedNumber } from './fields.ts';

export const MAX_MINUTES_BOUND = 1440;

/** What a field of minutes holds when the owner leaves it; an emptied one gets the least. Null for what is no number. */
export function clampMinutesValue(text: string, least: number): number | null {
  const minutes = text.trim() === '' ? 0 : typedNumber(text);
  return minutes === null ? null : Math.min(MAX_MINUTES_BOUND, Math.max(least, minutes));
}

/**
 * Brings two fields into bounds and order: the longest interval gives way, as far as there is room above. What is no
 * number stays, for the save to refuse.
 */
export function settleMinutesRange(shortest: { value: string }, longest: { value: string }, least: number): void {
  let min = clampMinutesValue(shortest.value, least);
  let max = clampMinutesValue(longest.value, least);
  if (min !== null && max !== null && min >= max) {
    min = Math.min(min, MAX_MINUTES_BOUND - 1);
    max = min + 1;
  }
  if (min !== null) shortest.value = String(min);
  if (max !== null) longest.value = String(max);
}
