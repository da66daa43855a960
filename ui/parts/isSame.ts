/** Whether two plain values say the same, whatever the order of their fields. Polls ask this of thousands of records. */
export function isSame(one: unknown, other: unknown): boolean {
  if (Object.is(one, other)) return true;
  if (!hasFields(one) || !hasFields(other)) return false;
  const keys = Object.keys(one);
  for (const key of keys) {
    const value = one[key];
    if (value === undefined ? !(key in other) || other[key] !== undefined : !isSame(value, other[key])) return false;
  }
  return keys.length === Object.keys(other).length;
}

function hasFields(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null;
}
