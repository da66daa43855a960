/*
 * Puts the hero's stored files behind one object, in a folder for the selected world. Each state
 * file pairs a shape with createStateFile, while the snapshot files come from createSnapshotStore,
 * which has checks of its own. Reads and writes report failure in their answer, so a caller has to
 * look at ok before using a state. Runs differ from the other states: they can be appended or
 * replaced, but not written as a whole.
 */
import { join } from 'node:path';
import { resolveServerKey } from '../../../game/serverKey.ts';
import { isRecord } from '../../../utils/readers.ts';
import type { AdventureState } from './adventureState.ts';
import type { DecisionState } from './decisionState.ts';
import type { DiscoveryState } from './discoveryState.ts';
import type { OasesState } from './oasesState.ts';
import { type RunRecord, type RunsState, withAppendedRun } from './runRecords.ts';
import { createSnapshotStore, type SnapshotStore } from './snapshotStore.ts';
import { createStateFile, type StateRead, type StateWrite, type WorldFilePath } from './stateFile.ts';
import { ADVENTURES_SHAPE, DECISION_SHAPE, DISCOVERY_SHAPE, OASES_SHAPE, RUNS_SHAPE } from './stateShapes.ts';

export type { StateRead };

/** All that the hero has learned and decided on the selected game world; nothing of it is kept in memory. */
export type HeroStore = SnapshotStore & {
  readOases(): StateRead<OasesState>;
  writeOases(state: OasesState): StateWrite;
  readDiscovery(): StateRead<DiscoveryState>;
  writeDiscovery(state: DiscoveryState): StateWrite;
  readDecision(): StateRead<DecisionState>;
  writeDecision(state: DecisionState): StateWrite;
  readAdventures(): StateRead<AdventureState>;
  writeAdventures(state: AdventureState): StateWrite;
  readRuns(): StateRead<RunsState>;
  appendRun(record: RunRecord): StateWrite;
  /** Takes out a record that was stored ahead of a press and appends what came of it, in one write. */
  replaceRun(id: string, record: RunRecord): StateWrite;
};

export type HeroStoreDeps = {
  heroRoot: () => string;
  /** Null while no world is selected. */
  getSelectedGameWorldUrl: () => string | null;
  now?: () => number;
};

export function createHeroStore({ heroRoot, getSelectedGameWorldUrl, now = Date.now }: HeroStoreDeps): HeroStore {
  // Handed on as a function and not as a finished path, so that a store made once follows a later
  // change of world. Null stands for no selected world; a write then ends in an error instead of
  // landing in some folder.
  const pathOf: WorldFilePath = (fileName) => {
    const worldUrl = getSelectedGameWorldUrl();
    return worldUrl ? join(heroRoot(), resolveServerKey(worldUrl), fileName) : null;
  };
  const oases = createStateFile(OASES_SHAPE, pathOf);
  const discovery = createStateFile(DISCOVERY_SHAPE, pathOf);
  const decision = createStateFile(DECISION_SHAPE, pathOf);
  const adventures = createStateFile(ADVENTURES_SHAPE, pathOf);
  const runs = createStateFile(RUNS_SHAPE, pathOf);

  // Takes out what does not stay before the new record is added and the limit applied, so a
  // replaced record uses up no place in the count.
  const append = (record: RunRecord, stays: (run: RunRecord) => boolean) =>
    runs.update((state) => ({ ...state, runs: withAppendedRun(state.runs.filter(stays), record) }));

  return {
    ...createSnapshotStore(pathOf, now),
    readOases: oases.read,
    writeOases: oases.write,
    readDiscovery: discovery.read,
    writeDiscovery: discovery.write,
    readDecision: decision.read,
    writeDecision: decision.write,
    readAdventures: adventures.read,
    writeAdventures: adventures.write,
    appendRun: (record) => append(record, () => true),
    // An entry that is no record is kept, and has to be tested for first because null has no id to
    // read. When no run has the id this is a plain append. The new record goes to the end, not to
    // the old one's place.
    replaceRun: (id, record) => append(record, (run) => !isRecord(run) || run.id !== id),
    readRuns() {
      const read = runs.read();
      // Leaves out entries that are no records from the answer alone; append works on the
      // unfiltered list, so the file keeps them.
      return read.ok ? { ok: true, state: { ...read.state, runs: read.state.runs.filter(isRecord) } } : read;
    },
  };
}
