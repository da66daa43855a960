import { isSame } from './isSame.ts';

/** What a save brings: other settings may have been changed from another browser meanwhile. */
export function changedFields(typed: object, loaded: object | null): object {
  const before = new Map(Object.entries(loaded ?? {}));
  return Object.fromEntries(Object.entries(typed).filter(([field, value]) => !isSame(value, before.get(field))));
}
