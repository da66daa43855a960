/*
 * Keeps the state of training buildings in a JSON file per game world and answers failures as
 * values with an error code. Each call reads the file afresh. Changes to a single building go
 * through `changeEntry`, those to many through `lift`, and both end in `write`, which also drops
 * entries that have become empty. Pause signals are taken back after the file was written, so a
 * failed write leaves them standing.
 */
import { join } from 'node:path';
import { resolveServerKey } from '../../../game/serverKey.ts';
import { nowIso } from '../../../utils/isoTime.ts';
import { isRecord, type JsonRecord } from '../../../utils/readers.ts';
import { readOr } from '../../../utils/readOr.ts';
import { writeJsonFile } from '../../storage/jsonFile.ts';
import { createStrictJsonStore } from '../../storage/strictJsonStore.ts';
import type { ObservedUnit } from '../page/observedUnits.ts';
import {
  type BuildingEntries,
  type BuildingSchedule,
  type BuildingStateError,
  type BuildingStates,
  type MilitaryBuildingStateEntry as Entry,
  BUILDING_STATE_ERROR as ERROR,
  holdsVisitState,
  mergeUnits,
  readEntry,
  UNVISITED,
} from './buildingState.ts';
import { clearPauseSignals } from './pauseSignals.ts';

/** Pauses, planned visits and units of the training buildings, one file a game world. Nothing is kept in memory. */
export type BuildingStateStore = {
  readAllBuildingStates(world?: World): BuildingStates;
  /**
   * A building without an entry is not paused, but an unreadable file answers its error instead of
   * `paused: false`.
   */
  getBuildingPause(key: string): Answer<{ paused: boolean }>;
  recordVisitOutcome(key: string, outcome: VisitOutcome): RecordedOutcome;
  recordBuildingSchedule(key: string, schedule: BuildingSchedule): Answer;
  recordObservedUnits(key: string, units: readonly ObservedUnit[]): Answer;
  clearBuildingSchedule(key: string): Answer & { cleared: boolean };
  makeVisitDue(key: string): Answer;
  /** Observed units stay. This alone replaces a file that can't be read. */
  clearAllBuildingStates(): Cleared & { resetUnreadable?: true };
  clearVillageBuildingStates(villageId: string, keepKeys: readonly string[]): Cleared;
  forgetVillageBuildingStates(villageId: string, world?: World): Answer & { removed: string[] };
};

export type VisitOutcome = { confirmed: true } | { confirmed: false; reason: string };
export type RecordedOutcome = Answer<{ paused: boolean; failedVisits: number }>;

/**
 * Both are functions and are asked on every call, so another selected world counts from the next
 * call on.
 */
export type BuildingStateStoreDeps = { folder(): string; getSelectedGameWorldUrl(): string | null };

type Answer<Fields = unknown> = ({ ok: true } & Fields) | { ok: false; error: BuildingStateError };
type Cleared = Answer & { cleared: string[] };
/** In place of the selected one. */
type World = { serverUrl: string };
/**
 * The entries stay raw here, so that those a change does not touch can be written back with fields
 * this code doesn't know.
 */
type StateFile = { version: typeof STATE_VERSION; buildings: JsonRecord };

const STATE_FILE_NAME = 'buildings.json';
const STATE_VERSION = 1;
const PAUSE_AFTER_FAILED_VISITS = 2;
/**
 * Shared as the initial content and for the reset, so it must not be changed in place; `write`
 * builds a new record.
 */
const EMPTY: StateFile = { version: STATE_VERSION, buildings: {} };

export function createBuildingStateStore(deps: BuildingStateStoreDeps): BuildingStateStore {
  const file = createStrictJsonStore({ label: 'MILITARY', initial: () => EMPTY, parse: readStateFile });

  return {
    readAllBuildingStates,
    getBuildingPause(key) {
      const states = readAllBuildingStates();
      return states.ok ? { ok: true, paused: (states.buildings[key]?.pausedAt ?? null) !== null } : states;
    },
    recordVisitOutcome(key, outcome) {
      const answer = changeEntry(key, (entry) => withOutcome(entry, outcome));
      if (!answer.ok) return answer;
      const { pausedAt, failedVisits } = answer.entry;
      // This happens even when the entry did not change, so a signal left over from an earlier
      // pause goes too.
      if (pausedAt === null) clearPauseSignals(key);
      return { ok: true, paused: pausedAt !== null, failedVisits };
    },
    recordBuildingSchedule: (key, schedule) => changeEntry(key, (entry) => ({ ...entry, schedule })),
    // The change makes a new entry each time, so even units already known are written again and
    // get a new time.
    recordObservedUnits: (key, observed) =>
      changeEntry(key, (entry) => ({
        ...entry,
        units: mergeUnits(entry.units ?? [], observed),
        unitsObservedAt: nowIso(),
      })),
    // `cleared` tells whether there was a schedule; without one the call succeeds and writes
    // nothing.
    clearBuildingSchedule(key) {
      const answer = changeEntry(key, (entry) => (entry.schedule ? { ...entry, schedule: null } : entry));
      return answer.ok ? { ok: true, cleared: answer.changed } : { ...answer, cleared: false };
    },
    // The rest of the schedule stays, queue end and reason included. A building without a schedule
    // gets none and still answers ok.
    makeVisitDue: (key) =>
      changeEntry(key, (entry) =>
        entry.schedule ? { ...entry, schedule: { ...entry.schedule, needVisitAt: nowIso() } } : entry,
      ),
    // The ordinary clearing is tried first and keeps the units. The file is replaced if it can't
    // be read, and then the units are lost as well; a missing world or a failed write is passed on
    // as it is.
    clearAllBuildingStates() {
      const answer = clearVisitStates(() => true);
      const path = resolveStateFilePath();
      if (answer.ok || answer.error !== ERROR.UNREADABLE || !path) return answer;
      const isReset = readOr(() => writeJsonFile(path, EMPTY), false);
      return isReset ? { ok: true, cleared: [], resetUnreadable: true } : { ...answer, error: ERROR.WRITE_FAILED };
    },
    // The separator belongs to the prefix: without it, village '123' would also clear the entries
    // of '1234'.
    clearVillageBuildingStates: (villageId, keepKeys) =>
      clearVisitStates((key) => key.startsWith(`${villageId}|`) && !keepKeys.includes(key)),
    forgetVillageBuildingStates(villageId, world) {
      // `UNVISITED` has no units, so `write` removes these entries altogether.
      const { cleared, ...answer } = lift((key) => (key.startsWith(`${villageId}|`) ? UNVISITED : null), world);
      return { ...answer, removed: cleared };
    },
  };

  function resolveStateFilePath(world?: World): string | null {
    // A given world goes before the selected one, so another world's file can be reached without
    // selecting it.
    const url = world?.serverUrl ?? deps.getSelectedGameWorldUrl();
    return url && join(deps.folder(), resolveServerKey(url), STATE_FILE_NAME);
  }

  function readAllBuildingStates(world?: World): BuildingStates {
    const path = resolveStateFilePath(world);
    if (!path) return { ok: false, error: ERROR.WORLD_NOT_SELECTED, buildings: null };
    const stored = file.read(path);
    if (!stored.ok) return { ok: false, error: ERROR.UNREADABLE, buildings: null };
    // The entries are normalized for the answer alone; the file keeps its raw content.
    const entries = Object.entries(stored.content.buildings).map(([key, raw]) => [key, readEntry(raw)] as const);
    return { ok: true, buildings: Object.fromEntries(entries) };
  }

  /** Writes nothing when the change answers the entry it was given. */
  function changeEntry(key: string, change: (entry: Entry) => Entry): Answer<{ entry: Entry; changed: boolean }> {
    const states = readAllBuildingStates();
    if (!states.ok) return { ok: false, error: states.error };
    // An unknown key starts from the shared `UNVISITED`. Changes are recognized by identity, so
    // `change` has to return a new object: an entry altered in place would count as unchanged and
    // not be written.
    const before = states.buildings[key] ?? UNVISITED;
    const entry = change(before);
    const changed = entry !== before;
    return !changed || write({ [key]: entry })
      ? { ok: true, entry, changed }
      : { ok: false, error: ERROR.WRITE_FAILED };
  }

  function clearVisitStates(accepts: (key: string) => boolean): Cleared {
    return lift((key, entry) => {
      // An entry with units and no visit state is skipped, as nothing would change. One with
      // neither is replaced too, which makes `write` remove it.
      return accepts(key) && (holdsVisitState(entry) || !entry.units) ? { ...entry, ...UNVISITED } : null;
    });
  }

  /** Replaces every entry for which there is a replacement, and takes back what was told of its pause. */
  function lift(replace: (key: string, entry: Entry) => Entry | null, world?: World): Cleared {
    const states = readAllBuildingStates(world);
    if (!states.ok) return { ok: false, error: states.error, cleared: [] };
    const replaced: Record<string, Entry> = {};
    for (const [key, entry] of Object.entries(states.buildings)) {
      const replacement = replace(key, entry);
      if (replacement) replaced[key] = replacement;
    }
    const cleared = Object.keys(replaced);
    // All replacements go into one write. If it fails, no key is reported as cleared and the pause
    // signals stay.
    if (cleared.length > 0 && !write(replaced, world)) return { ok: false, error: ERROR.WRITE_FAILED, cleared: [] };
    for (const key of cleared) clearPauseSignals(key);
    return { ok: true, cleared };
  }

  /** An entry that says nothing leaves the file; all others in it stay as they were read. */
  function write(entries: BuildingEntries, world?: World): boolean {
    const path = resolveStateFilePath(world);
    if (!path) return false;
    return file.update(path, (state) => {
      // The new entries are laid over the raw content of the file, so a changed entry is replaced
      // whole and loses unknown fields, while its neighbours keep theirs.
      const buildings: JsonRecord = { ...state.buildings, ...entries };
      for (const [key, entry] of Object.entries(entries)) {
        if (!holdsVisitState(entry) && !entry.units) delete buildings[key];
      }
      return { ...state, buildings };
    }).ok;
  }
}

function readStateFile(raw: unknown): StateFile | null {
  // Another version is refused, not converted. The file then counts as unreadable, which keeps
  // ordinary changes from overwriting it.
  if (!isRecord(raw) || raw.version !== STATE_VERSION || !isRecord(raw.buildings)) return null;
  return { version: STATE_VERSION, buildings: raw.buildings };
}

function withOutcome(entry: Entry, outcome: VisitOutcome): Entry {
  if (outcome.confirmed) {
    // Returning the same object tells `changeEntry` that there is nothing to write.
    const isClean = entry.failedVisits === 0 && entry.pausedAt === null;
    return isClean ? entry : { ...entry, failedVisits: 0, pausedAt: null, pauseReason: null };
  }
  const failedVisits = entry.failedVisits + 1;
  // With a limit of 2, the first failure is counted and the second pauses. From the third on the
  // count still grows, but time and reason of the pause stay those of the second.
  if (failedVisits < PAUSE_AFTER_FAILED_VISITS || entry.pausedAt !== null) return { ...entry, failedVisits };
  return { ...entry, failedVisits, pausedAt: nowIso(), pauseReason: outcome.reason };
}
