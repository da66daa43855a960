/*
 * Checks that landed attacks leave the status by the time of the snapshot alone. One scan finds
 * two attacks, and later snapshots are built without scanning again.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { createScanScene } from '../../modules/attackDetection/scanScene.fixture.ts';
import { createAttackStatus } from './attackStatus.ts';
import { createStatusScene } from './statusScene.fixture.ts';

const NOW = Date.parse('2026-03-01T12:00:00Z');
const MINUTE = 60_000;

afterEach(() => void vi.useRealTimers());

test('an attack that has landed is gone, though nobody has scanned since', async () => {
  // Only Date is faked, so timers the scan may wait on still run.
  vi.useFakeTimers({ now: NOW, toFake: ['Date'] });
  const { game, runtime, scan } = createScanScene();
  game.incoming = [10, 60].map((minutes) => ({ movementId: `${minutes}`, secondsUntilArrival: minutes * 60 }));
  await scan();
  const { attackGroups } = createAttackStatus({
    runtime,
    isAttackDetectionEnabled: () => true,
    getJobsByAttackKeyForDisplay: () => new Map(),
  });
  const shownAfter = (minutes: number) => {
    const snapshot = createStatusScene({ now: NOW + minutes * MINUTE }).buildControlStatusSnapshot();
    return attackGroups(snapshot).villages.map(({ attackCount }) => attackCount);
  };
  // An attack is gone at the very minute it lands: at 10 one of two is left, and at 60 the village
  // itself drops out of the list.
  expect([0, 9, 10, 59, 60].map(shownAfter)).toEqual([[2], [2], [1], [1], []]);
});
