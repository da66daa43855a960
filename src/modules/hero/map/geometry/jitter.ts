/** An even draw between minus and plus so much. */
export function jitter(reach: number, random: () => number): number {
  return (2 * random() - 1) * reach;
}
