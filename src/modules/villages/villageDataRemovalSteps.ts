/*
 * Adapts stores with differing signatures to the one VillageRemovalStep shape that the removal
 * loops over. Each builder picks what its store needs from the village, passing worldUrl on as
 * serverHost or serverUrl where it is wanted, and hands back a StoreAnswer.
 */
import type { StoreAnswer, VillageRemovalStep } from './villageDataRemoval.ts';

type VillageScope = { serverHost: string; villageId: string };
type MilitaryAnswer = { ok: boolean; error?: string | null };

export function buildTasksRemovalStep(tasks: {
  inspectScopedVillage(scope: VillageScope): StoreAnswer;
  forgetScopedVillage(scope: VillageScope): StoreAnswer;
}): VillageRemovalStep {
  return {
    store: 'build-tasks',
    inspect: ({ worldUrl, villageId }) => tasks.inspectScopedVillage({ serverHost: worldUrl, villageId }),
    drop: ({ worldUrl, villageId }) => tasks.forgetScopedVillage({ serverHost: worldUrl, villageId }),
  };
}

/**
 * Without an inspect, a refusal here shows only in the drop phase, when the steps listed before it
 * have already dropped their data.
 */
export function buildSnapshotRemovalStep(forget: (villageId: string) => StoreAnswer): VillageRemovalStep {
  return { store: 'build-snapshot', drop: ({ villageId }) => forget(villageId) };
}

export function militaryStateRemovalStep(states: {
  readAllBuildingStates(options: { serverUrl: string }): MilitaryAnswer;
  forgetVillageBuildingStates(villageId: string, options: { serverUrl: string }): MilitaryAnswer;
}): VillageRemovalStep {
  return {
    store: 'military-state',
    // The village id plays no part: this asks whether the building states of the world can be read
    // at all.
    inspect: ({ worldUrl }) => storeAnswer(states.readAllBuildingStates({ serverUrl: worldUrl })),
    drop: ({ worldUrl, villageId }) =>
      storeAnswer(states.forgetVillageBuildingStates(villageId, { serverUrl: worldUrl })),
  };
}

/** Settings that name villages. While a shared workspace holds them they are not this device's to change. */
export function settingsRemovalStep(
  store: 'attack-protection' | 'market',
  settings: { isShared(): boolean; inspect(villageId: string): StoreAnswer; forget(villageId: string): StoreAnswer },
): VillageRemovalStep {
  return {
    store,
    // Sharing is asked about at the time of each call, not when the step is built. Answering ok
    // lets the removal go on to the next store.
    inspect: ({ villageId }) => (settings.isShared() ? { ok: true } : settings.inspect(villageId)),
    drop: ({ villageId }) => (settings.isShared() ? { ok: true } : settings.forget(villageId)),
  };
}

/**
 * Renames `error` to `reason`; a refusal with a null or empty error gets the fallback, on a drop
 * as well as on a read.
 */
function storeAnswer({ ok, error }: MilitaryAnswer): StoreAnswer {
  return ok ? { ok } : { ok, reason: error || 'military-state-unreadable' };
}
