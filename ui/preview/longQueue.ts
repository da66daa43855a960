import type { StatusSnapshot } from '../../src/control/status/statusSnapshot.ts';
import { field, taskOf } from '../../src/modules/economy/tasks/tasks.fixture.ts';
import { withPresentedQueues } from './buildQueues.ts';

/** The village that was read whole raises its fields level by level, as a template does: some 1,100 rows of steps. */
export function withTwoHundredTasks(status: StatusSnapshot): StatusSnapshot {
  const { build } = status;
  const villageId = build.lastUpdatedVillageId ?? '';
  const fields = build.reconciledStateByVillageId[villageId]?.slots.filter(({ slotId }) => slotId <= 18) ?? [];
  const tasks = Array.from({ length: 12 }, (_, round) =>
    fields.map(({ slotId, buildingKey }) => ({
      ...taskOf(`${round}-${slotId}`, field(slotId, buildingKey ?? '', 8 + round)),
      villageId,
    })),
  );
  const tasksByVillageId = { ...build.botTaskQueue.tasksByVillageId, [villageId]: tasks.flat().slice(0, 200) };
  return {
    ...status,
    build: withPresentedQueues({ ...build, botTaskQueue: { ...build.botTaskQueue, tasksByVillageId } }),
  };
}
