/*
 * Describes the inactive-player data of one world and checks an answer against that shape before
 * other code relies on it. The type guard goes from the cheap envelope fields down to snapshots,
 * index rows, players and villages, and one bad value rejects the whole body. What passes is the
 * same object, merely typed, so later code can use indexes and numbers without checking them
 * again. The central rule is that all population series are as long as the snapshot list, so that
 * one index means the same day everywhere.
 */
import { isTimestamp } from '../../../utils/isoTime.ts';
import { isRecord, type JsonRecord } from '../../../utils/readers.ts';

/** A value for each snapshot, the newest first; null where that snapshot has none. */
export type PopulationSeries = readonly (number | null)[];

/**
 * The day is a plain calendar date for counting days; fetchedAt is the moment from which staleness
 * is measured.
 */
export type WorldSnapshot = { day: string; fetchedAt: string };

/**
 * A bare tuple, read by position: swapping two numbers would still pass the check, as all five are
 * integers.
 */
export type VillageIndexRow = readonly [vid: number, x: number, y: number, uid: number, allianceId: number];

export type ListedVillage = {
  vid: number;
  x: number;
  y: number;
  name: string;
  isCapital: boolean;
  population: PopulationSeries;
};

export type ListedPlayer = {
  uid: number;
  name: string;
  /** 0 for none, and then the tag is empty. */
  allianceId: number;
  allianceTag: string;
  tribe: number | null;
  population: PopulationSeries;
  villages: readonly ListedVillage[];
};

/** What the control plane has gathered of one game world, day by day. */
export type InactivePlayersResponse = ReadyResponse | PendingResponse;

export type ReadyResponse = WorldData & { status: 'ready'; mapRadius: number; generatedAt: string };

/** The world is known, but there is no snapshot yet: all lists are empty. */
type PendingResponse = WorldData & { status: 'pending'; mapRadius: null; generatedAt?: unknown };

type WorldData = {
  ok: true;
  schemaVersion: typeof INACTIVE_FINDER_SCHEMA_VERSION;
  worldHost: string;
  snapshots: readonly WorldSnapshot[];
  villageIndex: readonly VillageIndexRow[];
  players: readonly ListedPlayer[];
};

const INACTIVE_FINDER_SCHEMA_VERSION = 1;
const DAY_PATTERN = /^\d{4}-\d{2}-\d{2}$/;

/** Asked once, where the data come in; it copies nothing, since a world has tens of thousands of villages. */
export function isValidInactiveResponse(body: unknown, expectedHost: string): body is InactivePlayersResponse {
  // Another schema version is refused outright, not read as far as it goes.
  if (!isRecord(body) || body.ok !== true || body.schemaVersion !== INACTIVE_FINDER_SCHEMA_VERSION) return false;
  const { worldHost, status, mapRadius, generatedAt, snapshots, villageIndex, players } = body;
  if (worldHost !== expectedHost) return false;
  if (!Array.isArray(snapshots) || !Array.isArray(villageIndex) || !Array.isArray(players)) return false;
  // The lengths add up to 0 only if all three lists are empty.
  if (status === 'pending') return mapRadius === null && snapshots.length + villageIndex.length + players.length === 0;
  // A ready answer needs at least one snapshot, since the first one serves as the newest. An empty
  // player list or index is accepted.
  return (
    status === 'ready' &&
    Number.isInteger(mapRadius) &&
    Number(mapRadius) > 0 &&
    isTimestamp(generatedAt) &&
    snapshots.length > 0 &&
    snapshots.every(isSnapshot) &&
    villageIndex.every((row) => Array.isArray(row) && row.length === 5 && row.every(Number.isInteger)) &&
    players.every((player) => isRecord(player) && isPlayer(player, snapshots.length))
  );
}

function isSnapshot(raw: unknown): boolean {
  // The pattern checks just the form, so 2026-02-31 passes it; the age of such a day is worked out
  // elsewhere and may be null.
  return isRecord(raw) && typeof raw.day === 'string' && DAY_PATTERN.test(raw.day) && isTimestamp(raw.fetchedAt);
}

function isPlayer(player: JsonRecord, snapshotCount: number): boolean {
  const { uid, name, allianceId, allianceTag, tribe, population, villages } = player;
  return (
    [uid, allianceId].every(Number.isInteger) &&
    typeof name === 'string' &&
    typeof allianceTag === 'string' &&
    isIntegerOrNull(tribe) &&
    isSeries(population, snapshotCount) &&
    Array.isArray(villages) &&
    villages.every((village) => isRecord(village) && isVillage(village, snapshotCount))
  );
}

function isVillage({ vid, x, y, name, isCapital, population }: JsonRecord, snapshotCount: number): boolean {
  return (
    [vid, x, y].every(Number.isInteger) &&
    typeof name === 'string' &&
    typeof isCapital === 'boolean' &&
    isSeries(population, snapshotCount)
  );
}

function isSeries(raw: unknown, length: number): boolean {
  // Growth pairs population[i] with the age of snapshot i. With eight snapshots, a series of seven
  // would leave open which day is missing, so it is rejected; a gap has to be an explicit null.
  return Array.isArray(raw) && raw.length === length && raw.every(isIntegerOrNull);
}

function isIntegerOrNull(raw: unknown): boolean {
  return raw === null || Number.isInteger(raw);
}
