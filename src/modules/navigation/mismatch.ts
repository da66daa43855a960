/** What a check has seen, and whether that is as it should be. */
export type SlotCheck = { holds: boolean; seen: unknown };

/** What the failed checks have seen, under their names; empty when all hold. */
export type SlotMismatch = Readonly<Record<string, unknown>>;

export function mismatchOf(checks: Readonly<Record<string, SlotCheck>>): SlotMismatch {
  return Object.fromEntries(Object.entries(checks).flatMap(([name, { holds, seen }]) => (holds ? [] : [[name, seen]])));
}

export function isMismatch(mismatch: SlotMismatch): boolean {
  return Object.keys(mismatch).length > 0;
}

/** A check that holds when nothing was found; each thing found is told once. */
export function noneOf(found: readonly unknown[]): SlotCheck {
  return { holds: found.length === 0, seen: [...new Set(found)] };
}
