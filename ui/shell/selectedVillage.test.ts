import { expect, test, vi } from 'vitest';
import type { StatusSnapshot } from '../../src/control/status/statusSnapshot.ts';
import { SCENES } from '../preview/scenes.ts';
import { createSelectedVillage } from './selectedVillage.ts';
import { createStatusFeed } from './statusFeed.ts';

const CALM = SCENES.calm({ now: Date.parse('2026-12-26T13:42:00Z') }).status;
const [FIRST = '', SECOND = '', THIRD = ''] = CALM.villages.map(({ id }) => id);

/** A page whose back end answers with the given villages, the one open in the game named apart. */
function setUp(activeVillageId: string | null) {
  let villages = CALM.villages;
  const getBotStatus = async (): Promise<StatusSnapshot> => ({
    ...CALM,
    villages,
    liveStatus: CALM.liveStatus && { ...CALM.liveStatus, activeVillageId },
  });
  const selectLiveStatusVillage = vi.fn();
  const status = createStatusFeed({ getBotStatus });
  const village = createSelectedVillage({ selectLiveStatusVillage }, status);
  return {
    village,
    announced: selectLiveStatusVillage.mock.calls,
    poll: (ids: readonly string[]) => {
      villages = CALM.villages.filter(({ id }) => ids.includes(id));
      return status.refresh();
    },
  };
}

test('follows the game at first, then the owner, and replaces a village that is lost', async () => {
  const { village, announced, poll } = setUp(SECOND);
  await poll([FIRST, SECOND, THIRD]);
  expect(village.id()).toBe(SECOND);

  expect(village.pick(THIRD)).toBe(true);
  expect(village.pick(THIRD)).toBe(false);
  await poll([]);
  await poll([FIRST, SECOND, THIRD]);
  expect(village.id()).toBe(THIRD);

  await poll([FIRST]);
  expect([village.id(), village.generation()]).toEqual([FIRST, 3]);
  expect(announced).toEqual([
    [SECOND, { userInitiated: false }],
    [THIRD, { userInitiated: true }],
    [THIRD, { userInitiated: true }],
    [FIRST, { userInitiated: false }],
  ]);
});
