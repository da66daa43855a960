/*
 * Describes five JSON files of a world: for each its name, the state to begin with and the test
 * that a parsed value must pass. The exported shapes are built by one helper, which puts the
 * record and version checks before the file's own test. Keys that a file may lack get a default
 * inside the test alone; the value itself is not changed. createStateFile in stateFile.ts takes
 * such a shape to read and write the file.
 */
import { isRecord, type JsonRecord } from '../../../utils/readers.ts';
import type { AdventureState } from './adventureState.ts';
import type { DecisionState } from './decisionState.ts';
import type { DiscoveryState } from './discoveryState.ts';
import { asCount } from './heroSnapshot.ts';
import type { OasesState } from './oasesState.ts';
import type { RunsState } from './runRecords.ts';

/** One of a world's files. Its test looks at the top level only, and keys beyond the known ones are kept. */
export type StateShape<State> = {
  fileName: string;
  empty(): State;
  holds(raw: unknown): raw is State;
};

const HERO_STATE_VERSION = 1;

const HERO_STATE_FILE = {
  OASES: 'oases.json',
  RUNS: 'runs.json',
  DISCOVERY: 'discovery.json',
  DECISION: 'decision.json',
  ADVENTURES: 'adventures.json',
} as const;

/**
 * A decision file may lack these keys. The test reads a missing one as null, while one that is
 * present must be null or a record.
 */
const OPTIONAL_DECISION_KEYS = [
  'home',
  'heroRead',
  'pendingSend',
  'pendingSimulation',
  'preSend',
  'lastSend',
  'heroInputs',
  'lastFullDecision',
];

const version = HERO_STATE_VERSION;

export const OASES_SHAPE = shape<OasesState>(
  HERO_STATE_FILE.OASES,
  () => ({ version, oases: {} }),
  ({ oases }) => isRecord(oases),
);

export const RUNS_SHAPE = shape<RunsState>(
  HERO_STATE_FILE.RUNS,
  () => ({ version, runs: [] }),
  ({ runs }) => Array.isArray(runs),
);

/**
 * The defaults for methodB and tileSources stand in for undefined only, so a stored null is tested
 * as it is. A file without world passes too, but a world that is there needs a boolean
 * mapIdProven.
 */
export const DISCOVERY_SHAPE = shape<DiscoveryState>(
  HERO_STATE_FILE.DISCOVERY,
  () => ({
    version,
    tiles: {},
    scans: {},
    moves: { day: null, count: 0 },
    clicks: { day: null, count: 0 },
    lastStop: null,
    world: { mapIdProven: false, provenAt: null, provenByMapId: null },
  }),
  ({ tiles, scans, moves, clicks, lastStop, world, methodB = {}, tileSources = {} }) =>
    [tiles, scans, methodB, tileSources].every(isRecord) &&
    [moves, clicks].every(isDayCounter) &&
    isRecordOrNull(lastStop) &&
    (world === undefined || (isRecord(world) && typeof world.mapIdProven === 'boolean')),
);

/**
 * lastDecision and lastStop get no default here, unlike the optional keys. Each entry of
 * simulatorRuns must be a record, and a missing list counts as an empty one.
 */
export const DECISION_SHAPE = shape<DecisionState>(
  HERO_STATE_FILE.DECISION,
  () => ({ version, lastDecision: null, lastStop: null, home: null }),
  ({ lastDecision, lastStop, simulatorRuns = [], ...others }) =>
    [lastDecision, lastStop, ...OPTIONAL_DECISION_KEYS.map((key) => others[key] ?? null)].every(isRecordOrNull) &&
    Array.isArray(simulatorRuns) &&
    simulatorRuns.every(isRecord),
);

export const ADVENTURES_SHAPE = shape<AdventureState>(
  HERO_STATE_FILE.ADVENTURES,
  () => ({ version, lastRead: null, lastAttempt: null }),
  ({ lastRead, lastAttempt, lastTask = null, lastPress = null, away = null }) =>
    (lastRead === null || (isRecord(lastRead) && Array.isArray(lastRead.adventures))) &&
    [lastAttempt, lastTask, lastPress, away].every(isRecordOrNull),
);

function shape<State>(fileName: string, empty: () => State, test: (raw: JsonRecord) => boolean): StateShape<State> {
  // The order matters: the file tests take properties out of the value, so it must be known to be
  // a record first. A version of 2, or the text '1', fails before the file's own test runs.
  return { fileName, empty, holds: (raw): raw is State => isRecord(raw) && raw.version === version && test(raw) };
}

function isRecordOrNull(value: unknown): boolean {
  return value === null || isRecord(value);
}

function isDayCounter(value: unknown): boolean {
  return isRecord(value) && (value.day === null || typeof value.day === 'string') && asCount(value.count) !== null;
}
