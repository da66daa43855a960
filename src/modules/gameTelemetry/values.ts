import { asInteger, asRecord, type Reader, within } from '../../utils/readers.ts';

/** By a unit's place in its tribe, "t1" to "t10"; "t11" is the hero. */
export type UnitCounts = Record<string, number>;

export const MAX_COUNT = 2 ** 31 - 1;

const UNIT_KEY = /^t([1-9]|1[01])$/;
const VILLAGE_ID = /^\d{1,20}$/;
const UNITS_A_TRIBE = 10;
const LAST_UNIT_NUMBER = 100;

export const asCount = within(0, MAX_COUNT, asInteger);
export const asPositiveCount = within(1, MAX_COUNT, asInteger);

export const asUnitKey: Reader<string> = (raw) => (typeof raw === 'string' && UNIT_KEY.test(raw) ? raw : null);

export const asVillageId: Reader<string> = (raw) => {
  return (typeof raw === 'string' || typeof raw === 'number') && VILLAGE_ID.test(String(raw)) ? String(raw) : null;
};

export function readUnitCounts(raw: unknown): UnitCounts {
  return readMembers(raw, asUnitKey, asCount);
}

/** Those members of a record whose name and value both read. */
export function readMembers<T>(raw: unknown, readName: Reader<string>, read: Reader<T>): Record<string, T> {
  const members: Record<string, T> = {};
  for (const [name, rawValue] of Object.entries(asRecord(raw) ?? {})) {
    const value = readName(name) === null ? null : read(rawValue);
    if (value !== null) members[name] = value;
  }
  return members;
}

/** The game numbers its units on from tribe to tribe: "u25" is the fifth of the third. */
export function troopKeyFromUnitClass(unitClass: string | null): string | null {
  const number = Number(/^u(\d+)$/.exec(unitClass ?? '')?.[1]);
  return number >= 1 && number <= LAST_UNIT_NUMBER ? `t${((number - 1) % UNITS_A_TRIBE) + 1}` : null;
}

/** The latest of some ISO times. */
export function latest(times: readonly (string | null | undefined)[]): string | null {
  return times.reduce<string | null>((last, time) => (time && (!last || time > last) ? time : last), null);
}
