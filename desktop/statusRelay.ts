import { isDeepStrictEqual } from 'node:util';
import { jsonCopy } from '../src/utils/jsonCopy.ts';
import { isRecord } from '../src/utils/readers.ts';

/** A list holds the new value, or none; a record holds the changes of those members that have any. */
export type Change = [value?: unknown] | { [member: string]: Change };

/** The page names the number of the status that it has, and hears what makes the present one of it. */
export type RelayStatus = (status: object, known: unknown) => [number: number, change: Change];

/** The status of a large account is megabytes of text, asked for every second, of which next to nothing is new. */
export function createStatusRelay(): RelayStatus {
  let last: object | undefined;
  let number = 0;

  return (status, known) => {
    const before = known === number ? last : undefined;
    // The bulk is the records of building, which are replaced and never edited; others may change under our hands.
    last = { ...status, ...jsonCopy({ ...status, build: undefined }) };
    number += 1;
    return [number, changeBetween(before, last) ?? {}];
  };
}

function changeBetween(before: unknown, now: unknown): Change | null {
  if (before === now) return null;
  if (now === undefined) return [];
  if (!isRecord(before) || !isRecord(now)) return isDeepStrictEqual(before, now) ? null : [now];

  const members = Object.keys(now);
  if (!isDeepStrictEqual(Object.keys(before), members)) return [now];
  const changes: [string, Change][] = [];
  for (const member of members) {
    const change = changeBetween(before[member], now[member]);
    if (change) changes.push([member, change]);
  }
  return changes.length > 0 ? Object.fromEntries(changes) : null;
}
