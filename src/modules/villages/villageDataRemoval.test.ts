import { expect, test, vi } from 'vitest';
import { createConfig } from '../../config/config.ts';
import { createVillageDataRemoval } from './villageDataRemoval.ts';
import { buildVillageDataRemovalSteps } from './villageDataRemovalSteps.ts';

const VILLAGE = { villageId: ' 2 ', name: 'Millbrook', worldUrl: 'https://ts1.example.com' };

function arrange({ isShared = false } = {}) {
  const done: string[] = [];
  const does = (what: string) =>
    vi.fn((): { ok: boolean; error?: string } => {
      done.push(what);
      return { ok: true };
    });
  const stores = {
    isSharedSettingsActive: () => isShared,
    config: createConfig({}),
    buildTaskStore: { inspectScopedVillage: does('read tasks'), forgetScopedVillage: does('drop tasks') },
    militaryBuildingState: {
      readAllBuildingStates: does('read troops'),
      forgetVillageBuildingStates: does('drop troops'),
    },
    attackProtectionSettings: {
      inspectAttackProtectionVillage: does('read protection'),
      forgetAttackProtectionVillage: does('drop protection'),
    },
    marketSettings: { inspectMarketVillage: does('read market'), forgetMarketVillage: does('drop market') },
    forgetVillageBuildingSnapshot: does('drop snapshot'),
  };
  return { done, stores, ...createVillageDataRemoval({ steps: buildVillageDataRemovalSteps(stores) }) };
}

test('every store is read before the first one drops the village', () => {
  const { done, forgetVillageData, stores } = arrange();
  expect(forgetVillageData(VILLAGE)).toEqual({ ok: true, reason: null });
  expect(done).toEqual([
    ...['read tasks', 'read troops', 'read protection', 'read market'],
    ...['drop tasks', 'drop troops', 'drop protection', 'drop market', 'drop snapshot'],
  ]);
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
  expect(done).toEqual(['read tasks']);

  stores.buildTaskStore.forgetScopedVillage.mockImplementationOnce(() => {
    throw Object.assign(new Error('held'), { code: 'bot-build-task-store-lock-held' });
  });
  expect(forgetVillageData(VILLAGE).reason).toBe('build-tasks: bot-build-task-store-lock-held');
  expect(done).not.toContain('drop troops');
});

test.each([
  { request: { ...VILLAGE, villageId: ' ' }, reason: 'village-id-required' },
  { request: { ...VILLAGE, worldUrl: '' }, reason: 'world-not-selected' },
])('$reason', ({ request, reason }) => {
  expect(arrange().forgetVillageData(request)).toEqual({ ok: false, reason });
});
