/** A copy of plain data, exactly as a JSON file would give it back. */
export function jsonCopy<T>(value: T): T {
  return JSON.parse(JSON.stringify(value)) as T;
}
