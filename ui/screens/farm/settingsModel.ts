import type { TextKey } from '../../i18n/dictionaries.ts';
import { typedNumber } from '../../parts/fields.ts';

const MIN_MINUTES_BOUND = 3;
export const MIN_COOLDOWN_MINUTES_BOUND = 1;
const MAX_MINUTES_BOUND = 1440;

/** What a field of minutes holds when the owner leaves it; an emptied one gets the least. */
export function clampMinutesValue(text: string, min = MIN_MINUTES_BOUND): number {
  return Math.min(MAX_MINUTES_BOUND, Math.max(min, typedNumber(text) ?? 0));
}

/** The longest interval gives way to the shortest, as far as there is room above. */
export function correctIntervalRange(min: number, max: number): { min: number; max: number } {
  if (min < max) return { min, max };
  return min + 1 > MAX_MINUTES_BOUND ? { min: MAX_MINUTES_BOUND - 1, max: MAX_MINUTES_BOUND } : { min, max: min + 1 };
}

type AddedName = { list: readonly string[]; error: TextKey | null };

/** Names differ only by more than their letters' case. */
export function addYellowSwordListName(list: readonly string[], typed: string): AddedName {
  const name = typed.trim();
  if (!name) return { list, error: 'farm.errors.yellowSwordEmpty' };
  const isListed = list.some((one) => one.trim().toLowerCase() === name.toLowerCase());
  return isListed ? { list, error: 'farm.errors.yellowSwordDuplicate' } : { list: [...list, name], error: null };
}
