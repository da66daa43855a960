/*
 * Builds what the data screen shows: the hub's entries for the selected world, with long lists cut
 * down to counts. takeScreenSnapshot finds the world, asks the hub for its snapshot and sends each
 * entry through show, which picks the converter for the datum from a single table.
 */
import type { Provenance, SnapshotEntry } from './dataHub.ts';
import type { Datum, DatumValues } from './datums.ts';
import { type HubAccess, selectedServerKey } from './selectedWorld.ts';

/** What the data screen shows of the selected world. */
export type DataHubScreenSnapshot =
  | { ok: true; serverKey: string; takenAt: string; entries: ShownEntry[] }
  | { ok: false; reason: 'no-world' | 'unavailable'; entries: [] };

export type ShownEntry<D extends Datum = Datum> = {
  villageId: string | null;
  datum: D;
  value: ShownValues[D];
} & Provenance;

/** Long lists travel as their counts. */
export type ShownValues = Omit<DatumValues, keyof Summaries> & Summaries;

type Summaries = {
  buildQueue: { entryCount: number; constructionQueueLimit: number | null };
  fields: { count: number };
  slots: { count: number };
  farmListTargets: { listCount: number; targetCount: number };
  trainingQueue: Record<string, { rowCount: number; unitCount: number | null; endsAt: string }>;
  statsTraining: { unitCount: number | null };
};

const whole = <T>(value: T): T => value;

/**
 * The mapped type asks for a converter for each datum, so a new datum does not compile until it is
 * listed here, either with a summary or with whole.
 */
const SHOWN: { [D in Datum]: (value: DatumValues[D]) => ShownValues[D] } = {
  buildQueue: ({ queue, constructionQueueLimit }) => ({
    entryCount: queue.entries.length,
    constructionQueueLimit: constructionQueueLimit?.limit ?? null,
  }),
  fields: ({ length }) => ({ count: length }),
  // Slots marked empty are not counted: one building and one empty slot give 1.
  slots: (slots) => ({ count: slots.filter(({ empty }) => !empty).length }),
  farmListTargets: ({ lists }) => ({
    listCount: Object.keys(lists).length,
    targetCount: Object.values(lists).reduce((sum, { rows }) => sum + rows.length, 0),
  }),
  trainingQueue: (buildings) =>
    Object.fromEntries(
      Object.entries(buildings).map(([building, { rows, endsAt }]) => {
        return [building, { rowCount: rows.length, unitCount: countUnits(rows), endsAt }];
      }),
    ),
  statsTraining: ({ units }) => ({ unitCount: countUnits(units) }),
  stock: whole,
  capacity: whole,
  production: whole,
  netCrop: whole,
  troopsAtHome: whole,
  gold: whole,
  silver: whole,
  tribe: whole,
  plus: whole,
  attackFlags: whole,
  merchants: whole,
  openOffers: whole,
  statsConstruction: whole,
  statsMerchants: whole,
  statsAttacks: whole,
};

/**
 * Without a world the entries are an empty array, so a caller can go through them before it looks
 * at ok.
 */
export function takeScreenSnapshot(access: HubAccess): DataHubScreenSnapshot {
  const serverKey = selectedServerKey(access);
  if (!serverKey) return { ok: false, reason: 'no-world', entries: [] };
  const { takenAt, entries } = access.hub.snapshot({ serverKey });
  return { ok: true, serverKey, takenAt, entries: entries.map(show) };
}

function show<D extends Datum>(entry: SnapshotEntry<D>): ShownEntry<D> {
  // The value comes after the spread, so the summary replaces the full value while village, datum
  // and provenance stay.
  return { ...entry, value: SHOWN[entry.datum](entry.value) };
}

/** Unknown as soon as one of them is. */
function countUnits(rows: readonly { count: number | null }[]): number | null {
  // Once the sum is null it stays null: 2 and 3 give 5, 4 and null give null, and no rows at all
  // give 0.
  return rows.reduce<number | null>((sum, { count }) => (sum === null || count === null ? null : sum + count), 0);
}
