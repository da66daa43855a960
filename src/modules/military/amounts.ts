/** Wood, clay, iron and crop, as the game's own pages number them. */
export const SLOTS = ['r1', 'r2', 'r3', 'r4'] as const;

export type Slot = (typeof SLOTS)[number];
export type BySlot<T> = Record<Slot, T>;
export type Amounts = BySlot<number>;
/** Null where the page did not say. */
export type ReadAmounts = BySlot<number | null>;

export function eachSlot<T>(read: (slot: Slot) => T): BySlot<T> {
  return { r1: read('r1'), r2: read('r2'), r3: read('r3'), r4: read('r4') };
}

/** All four, or nothing. */
export function wholeAmounts({ r1, r2, r3, r4 }: ReadAmounts): Amounts | null {
  return r1 === null || r2 === null || r3 === null || r4 === null ? null : { r1, r2, r3, r4 };
}

export function formatAmounts(amounts: Amounts): string {
  return SLOTS.map((slot) => amounts[slot]).join('/');
}
