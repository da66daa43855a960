/*
 * Runs createVillageDataRemoval with the real step builders over fake stores that write their
 * calls into one shared list, `done`. Since reads and drops land in the same list, the tests can
 * check the order across stores. Further cases make one store refuse or throw and check where the
 * removal stops and which reason comes back.
 */
import { expect, test, vi } from 'vitest';
import { createVillageDataRemoval } from './villageDataRemoval.ts';
import {
  buildSnapshotRemovalStep,
  buildTasksRemovalStep,
  militaryStateRemovalStep,
  settingsRemovalStep,
} from './villageDataRemovalSteps.ts';

const VILLAGE = { villageId: ' 2 ', name: 'Millbrook', worldUrl: 'https://ts1.example.com' };

function arrange({ isShared = false } = {}) {
  const done: string[] = [];
  // The fake notes its name and succeeds. A Once mock set by a test replaces the noting as well,
  // so such a call is absent from `done`.
  const does = (what: string) =>
    vi.fn((): { ok: boolean; error?: string } => {
      done.push(what);
      return { ok: true };
    });
  const stores = {
    buildTaskStore: { inspectScopedVillage: does('read tasks'), forgetScopedVillage: does('drop tasks') },
    militaryBuildingState: {
      readAllBuildingStates: does('read troops'),
      forgetVillageBuildingStates: does('drop troops'),
    },
  };
  const settings = (name: string) => ({
    isShared: () => isShared,
    inspect: does(`read ${name}`),
    forget: does(`drop ${name}`),
  });
  const steps = [
    buildTasksRemovalStep(stores.buildTaskStore),
    militaryStateRemovalStep(stores.militaryBuildingState),
    settingsRemovalStep('attack-protection', settings('protection')),
    settingsRemovalStep('market', settings('market')),
    buildSnapshotRemovalStep(does('drop snapshot')),
  ];
  return { done, stores, ...createVillageDataRemoval({ getSteps: () => steps }) };
}

test('every store is read before the first one drops the village', () => {
  const { done, forgetVillageData, stores } = arrange();
  expect(forgetVillageData(VILLAGE)).toEqual({ ok: true, reason: null });
  // Four reads but five drops: the snapshot step has no inspect, so the first phase passes over
  // it.
  expect(done).toEqual([
    ...['read tasks', 'read troops', 'read protection', 'read market'],
    ...['drop tasks', 'drop troops', 'drop protection', 'drop market', 'drop snapshot'],
  ]);
  // The id went in as ' 2 ' and reaches the stores trimmed.
  const scope = { serverHost: VILLAGE.worldUrl, villageId: '2' };
  expect(stores.buildTaskStore.forgetScopedVillage).toHaveBeenCalledWith(scope);
});

test('settings that belong to the shared workspace are left alone', () => {
  const { done, forgetVillageData } = arrange({ isShared: true });
  expect(forgetVillageData(VILLAGE).ok).toBe(true);
  expect(done.filter((what) => /protection|market/.test(what))).toEqual([]);
});

test('the first store that refuses ends the removal', () => {
  const { done, forgetVillageData, stores } = arrange();
  stores.militaryBuildingState.readAllBuildingStates.mockReturnValueOnce({ ok: false });
  expect(forgetVillageData(VILLAGE)).toEqual({
    ok: false,
    store: 'military-state',
    reason: 'military-state: military-state-unreadable',
  });
  // The troops read did run, but its overridden answer noted nothing.
  expect(done).toEqual(['read tasks']);

  // The refusal above was for one call, so now the reads pass and the drop phase fails. The
  // error's code is reported in preference to its message 'held'.
  stores.buildTaskStore.forgetScopedVillage.mockImplementationOnce(() => {
    throw Object.assign(new Error('held'), { code: 'bot-build-task-store-lock-held' });
  });
  expect(forgetVillageData(VILLAGE).reason).toBe('build-tasks: bot-build-task-store-lock-held');
  expect(done).not.toContain('drop troops');
});

// Blank input is refused before a step runs, hence a result without a `store`.
test.each([
  { request: { ...VILLAGE, villageId: ' ' }, reason: 'village-id-required' },
  { request: { ...VILLAGE, worldUrl: '' }, reason: 'world-not-selected' },
])('$reason', ({ request, reason }) => {
  expect(arrange().forgetVillageData(request)).toEqual({ ok: false, reason });
});
