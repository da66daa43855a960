/*
 * Builds a complete scout order for tests; target id and mission vary, the rest is fixed.
 */
import type { ScoutMission, ScoutOrder } from './scoutQueue.ts';

export const orderFor = (targetVid: number, mission: ScoutMission = 'resources'): ScoutOrder => ({
  targetVid,
  targetX: -14,
  targetY: -3,
  targetName: 'Hillfort',
  playerName: 'Wynn',
  mission,
  count: 2,
  sourceVillageId: '11',
  sourceVillageName: 'Oakford',
});
