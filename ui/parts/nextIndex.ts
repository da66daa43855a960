/** Where an arrow, Home or End leads in a list; null for other keys and where there is nothing. */
export function nextIndex(
  key: string,
  current: number,
  count: number,
  [back, forward]: readonly [string, string] = ['ArrowUp', 'ArrowDown'],
): number | null {
  if (count === 0) return null;
  const from = Math.max(0, current);
  if (key === forward) return (from + 1) % count;
  if (key === back) return (from + count - 1) % count;
  if (key === 'Home') return 0;
  return key === 'End' ? count - 1 : null;
}
