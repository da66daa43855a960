/*
 * Times what one poll of the control page costs the back end when 20 villages have 200 queued
 * tasks each. It fills a task store on disk and a snapshot store, builds a status scene over both,
 * and turns the scene's status into text through a relay. The rows compare a plain poll, a poll
 * just after a village was read, and the whole status without the relay.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createStatusRelay } from '../desktop/statusRelay.ts';
import { createStatusScene } from '../src/control/status/statusScene.fixture.ts';
import { resolveServerKey } from '../src/game/serverKey.ts';
import { createBotBuildTaskStore } from '../src/modules/economy/store/botBuildTaskStore.ts';
import { createBuildSnapshotStore } from '../src/modules/economy/store/buildSnapshotStore.ts';
import { queueActions } from '../src/modules/economy/store/store.fixture.ts';
import { SCOPE, upgrade } from '../src/modules/economy/tasks/tasks.fixture.ts';
import { CENTRE, viewReadOf } from '../src/modules/economy/village/snapshots.fixture.ts';
import { createBuildReadOuts } from '../src/modules/economy/visit/readOuts.ts';
import { medianMs } from './medianMs.ts';
import type { BenchRow } from './types.ts';

const VILLAGES = 20;
const TASKS = 200;

/** The control page asks for the whole status every second, however much there is to build. */
export async function bench(): Promise<BenchRow[]> {
  const tasksRootDir = mkdtempSync(join(tmpdir(), 'bench-build-status-'));
  try {
    const taskStore = createBotBuildTaskStore({ tasksRootDir });
    const snapshotStore = createBuildSnapshotStore();
    // The index runs through slots 19 to 38 and goes up two levels after each round: index 45
    // gives slot 24 and level 6, the last one slot 38 and level 20.
    const actions = Array.from({ length: TASKS }, (_, index) =>
      upgrade(19 + (index % 20), 'warehouse', 2 * (1 + Math.floor(index / 20))),
    );
    // Queues and snapshots have to name the same server and village, so both take them from SCOPE
    // and the village number.
    const read = (villageId: string) =>
      snapshotStore.recordVillageBuildingSnapshot(
        villageId,
        { ...viewReadOf('resource', 0, villageId), mainBuildingSlots: CENTRE },
        { source: 'build', serverKey: resolveServerKey(SCOPE.serverHost) },
      );
    for (let village = 1; village <= VILLAGES; village += 1) {
      queueActions(taskStore, actions, { ...SCOPE, villageId: String(village) });
      read(String(village));
    }
    const building = { snapshotStore, readOuts: createBuildReadOuts(taskStore) };
    const { buildControlStatusSnapshot } = createStatusScene({ villageCount: VILLAGES, building });
    const relay = createStatusRelay();
    let known = 0;
    // The first poll passes 0 and each later one a number higher by one. The count runs on from
    // the first row into the second, since both use this one relay.
    const poll = () => JSON.stringify(relay(buildControlStatusSnapshot(), known++));
    const afterRead = () => {
      // Recording the snapshot is timed together with the poll that follows it.
      read('1');
      poll();
    };
    const name = `status of ${VILLAGES} villages with ${TASKS} tasks each, as the text of a poll`;
    return [
      { name, value: medianMs(poll, 100), unit: 'ms', limit: 10 },
      { name: 'the same after one village was read', value: medianMs(afterRead), unit: 'ms' },
      {
        name: 'the same as a whole text',
        value: medianMs(() => JSON.stringify(buildControlStatusSnapshot()), 5),
        unit: 'ms',
      },
    ];
  } finally {
    rmSync(tasksRootDir, { recursive: true });
  }
}
