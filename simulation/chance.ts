/**
 * Draws repeatable random values from a seed. The helpers all advance one shared state through the
 * same fraction in [0, 1), so adding, dropping or reordering a draw changes what later draws give.
 */
export type Chance = ReturnType<typeof createChance>;

/** The same seed gives the same draws. */
export function createChance(seed: number) {
  let state = Math.imul(seed, 0x9e_37_79_b9);

  function fraction(): number {
    state = (state + 0x6d_2b_79_f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), state | 1);
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61);
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  }

  // Both ends can come up: between(1, 12) scales by 12, so the floor runs from 0 to 11 above the
  // least.
  const between = (least: number, most: number) => least + Math.floor(fraction() * (most - least + 1));

  return {
    between,
    toss: () => fraction() < 0.5,
    oneOf: <T>(choices: readonly [T, ...T[]]): T => choices[between(0, choices.length - 1)] ?? choices[0],
    shuffled: <T>(things: readonly T[]): T[] =>
      things
        .map((thing) => ({ thing, place: fraction() }))
        .sort((one, other) => one.place - other.place)
        .map(({ thing }) => thing),
  };
}
