/*
 * Keeps the latest snapshot of the hero and the latest reading of his journey, each in its own
 * file for each world. Both go through openObservationFile, which is told the file name, the key
 * and the check to use. A save checks the value, finds the path, reads what is stored, compares
 * the times and then writes. A step that fails ends it with an error code, so a file that cannot
 * be read is left as it is.
 */
import { isRecord, type JsonRecord, type Reader } from '../../../utils/readers.ts';
import { createStrictJsonStore } from '../../storage/strictJsonStore.ts';
import { asHeroAwayRead, type HeroAwayRead, type HeroStateSnapshot, isValidHeroState } from './heroSnapshot.ts';
import type { WorldFilePath } from './stateFile.ts';

type HeroSnapshotError = (typeof HERO_SNAPSHOT_ERROR)[keyof typeof HERO_SNAPSHOT_ERROR];
type SnapshotWrite = { ok: true } | { ok: false; error: HeroSnapshotError };

/** The record is null when none is stored yet, and when the read failed. */
type SnapshotRead =
  { ok: true; notice: typeof HERO_SNAPSHOT_NOTICE.NONE_STORED | null } | { ok: false; error: HeroSnapshotError };

/** The newest that was seen of the hero; an older observation never replaces it. */
export type SnapshotStore = {
  readHeroSnapshot(): SnapshotRead & { hero: HeroStateSnapshot | null };
  saveHeroSnapshot(hero: HeroStateSnapshot): SnapshotWrite;
  readHeroAwayRead(): SnapshotRead & { away: HeroAwayRead | null };
  saveHeroAwayRead(away: HeroAwayRead): SnapshotWrite;
};

type ObservationFile<Observation> = {
  fileName: string;
  /** Under which it stands beside the version. */
  key: string;
  /**
   * Answers null for what is no valid observation, and may answer a reduced copy, as it does for
   * the away file.
   */
  asObservation: Reader<Observation>;
  allowsFurtherKeys: boolean;
};

const HERO_SNAPSHOT_FILE = 'attributes.json';
const HERO_AWAY_READ_FILE = 'away.json';
const HERO_SNAPSHOT_VERSION = 1;

const HERO_SNAPSHOT_ERROR = {
  UNREADABLE: 'hero-snapshot-unreadable',
  WRITE_FAILED: 'hero-snapshot-write-failed',
  INVALID_STATE: 'hero-snapshot-invalid-state',
  OLDER_THAN_STORED: 'hero-snapshot-older-than-stored',
  WORLD_NOT_SELECTED: 'hero-snapshot-world-not-selected',
} as const;

const HERO_SNAPSHOT_NOTICE = { NONE_STORED: 'hero-snapshot-none-stored' } as const;

const SNAPSHOT: ObservationFile<HeroStateSnapshot> = {
  fileName: HERO_SNAPSHOT_FILE,
  key: 'hero',
  // Can give back the very object, since the strict check has already ruled out extra fields.
  asObservation: (raw) => (isValidHeroState(raw) ? raw : null),
  allowsFurtherKeys: false,
};

const AWAY_READ: ObservationFile<HeroAwayRead> = {
  fileName: HERO_AWAY_READ_FILE,
  key: 'away',
  asObservation: asHeroAwayRead,
  allowsFurtherKeys: true,
};

export function createSnapshotStore(pathOf: WorldFilePath, now: () => number): SnapshotStore {
  // Each file is compared with itself alone: a newer away reading does not hold up an older
  // snapshot.
  const snapshot = openObservationFile(SNAPSHOT, pathOf, now);
  const awayRead = openObservationFile(AWAY_READ, pathOf, now);
  return {
    saveHeroSnapshot: snapshot.save,
    saveHeroAwayRead: awayRead.save,
    // An ok answer does not promise a hero: with nothing stored yet, hero is null and the notice
    // says so.
    readHeroSnapshot() {
      const [answer, hero] = snapshot.read();
      return { ...answer, hero };
    },
    readHeroAwayRead() {
      const [answer, away] = awayRead.read();
      return { ...answer, away };
    },
  };
}

function openObservationFile<Observation extends { observedAt: string }>(
  { fileName, key, asObservation, allowsFurtherKeys }: ObservationFile<Observation>,
  pathOf: WorldFilePath,
  now: () => number,
) {
  // The empty object stands for a file that does not exist yet. It has nothing under the key,
  // which read turns into the notice that none is stored.
  const store = createStrictJsonStore<JsonRecord>({ label: `HERO ${fileName}`, initial: () => ({}), parse });
  const failure = (error: HeroSnapshotError) => ({ ok: false, error }) as const;

  // Answers the raw content and not the checked observation, so read has to pass it through
  // asObservation once more to shed further fields.
  function parse(raw: unknown): JsonRecord | null {
    if (!isRecord(raw) || raw.version !== HERO_SNAPSHOT_VERSION || !asObservation(raw[key])) return null;
    // The two keys are the version and the observation's own. A third makes a snapshot file
    // unreadable, and saving to it then fails as well.
    return allowsFurtherKeys || Object.keys(raw).length === 2 ? raw : null;
  }

  // save hands in the path it has found, so that the comparison and the write concern the same
  // file even if the selected world changes.
  function read(path = pathOf(fileName)): [SnapshotRead, Observation | null] {
    if (!path) return [failure(HERO_SNAPSHOT_ERROR.WORLD_NOT_SELECTED), null];
    const answer = store.read(path);
    if (!answer.ok) return [failure(HERO_SNAPSHOT_ERROR.UNREADABLE), null];
    const observation = asObservation(answer.content[key]);
    return [{ ok: true, notice: observation ? null : HERO_SNAPSHOT_NOTICE.NONE_STORED }, observation];
  }

  /** A stored time that has not come yet stems from a clock that was set back since: it holds nothing up. */
  function supersedes(stored: Observation, observation: Observation): boolean {
    // With the clock at 12:01, a stored 11:55 holds off an 11:50, while a stored 22:00 does not.
    // Equal times do not hold anything off, so a second look at the same moment replaces the
    // first.
    const storedMs = Date.parse(stored.observedAt);
    return storedMs > Date.parse(observation.observedAt) && storedMs <= now();
  }

  function save(given: Observation): SnapshotWrite {
    // The result of the check is what gets stored, not the given object, so extra fields of an
    // away reading do not reach the file.
    const observation = asObservation(given);
    if (!observation) return failure(HERO_SNAPSHOT_ERROR.INVALID_STATE);
    const path = pathOf(fileName);
    if (!path) return failure(HERO_SNAPSHOT_ERROR.WORLD_NOT_SELECTED);
    const [answer, stored] = read(path);
    if (!answer.ok) return answer;
    if (stored && supersedes(stored, observation)) return failure(HERO_SNAPSHOT_ERROR.OLDER_THAN_STORED);
    // Built afresh without regard to the present content: further keys that an away file had
    // beside the observation are gone after a save.
    const written = store.update(path, () => ({ version: HERO_SNAPSHOT_VERSION, [key]: observation }));
    return written.ok ? { ok: true } : failure(HERO_SNAPSHOT_ERROR.WRITE_FAILED);
  }

  return { read, save };
}
