/*
 * Holds the lower bounds for the minute fields and the rule by which a typed name joins the list.
 */
import type { TextKey } from '../../i18n/dictionaries.ts';

export const MIN_MINUTES_BOUND = 3;
export const MIN_COOLDOWN_MINUTES_BOUND = 1;

type AddedName = { list: readonly string[]; error: TextKey | null };

/** Names differ only by more than their letters' case. */
export function addYellowSwordListName(list: readonly string[], typed: string): AddedName {
  const name = typed.trim();
  if (!name) return { list, error: 'farm.errors.yellowSwordEmpty' };
  // Listed names are trimmed for the comparison too, so a listed " Oasis " also blocks "oasis".
  const isListed = list.some((one) => one.trim().toLowerCase() === name.toLowerCase());
  // A success returns a new array, an error the one passed in.
  return isListed ? { list, error: 'farm.errors.yellowSwordDuplicate' } : { list: [...list, name], error: null };
}
