export type Known<T> = { [Name in keyof T]?: NonNullable<T[Name]> };

/** The record without the members that hold nothing. */
export function knownMembers<T extends object>(record: T): Known<T> {
  const known: Known<T> = {};
  for (const name in record) {
    const value = record[name];
    if (value !== null && value !== undefined) known[name] = value;
  }
  return known;
}

export function unlessEmpty<T extends object>(record: T): T | null {
  return Object.keys(record).length > 0 ? record : null;
}
